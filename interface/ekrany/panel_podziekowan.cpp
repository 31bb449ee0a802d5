/*
 * Builds the settings tab that credits the models, the libraries and the typeface. Three constant
 * tables hold the entries; panelPodziekowan walks them in turn under a heading each, and wiersz
 * turns one entry into one block of the column. The tables hold plain C strings so that they can
 * be constexpr, and the text becomes a QString only when its row is built. To credit something
 * more, an entry in a table is enough: the layout follows from it.
 */
#include <QUrl>

#include "interface/ekrany/panele_ustawien.h"
#include "interface/kontrolki/uklad.h"
#include "interface/stan/l10n.h"
#include "interface/stan/uslugi/adresy.h"

namespace muravel::interfejs {
namespace {

// None of the pointers may be null: wiersz reads the first character of adres, licencja and notka
// without a check. An empty string is how an entry says that it has no such part.
struct Zasluga {
  const char *nazwa, *autor, *licencja, *adres;
  // Kept untranslated, as a constexpr table can't hold a translated QString; wiersz passes it to T
  // when the row is made.
  const char* notka = "";  // for T
};

// The last entry has an empty licence and address, so it shows as plain text with nothing beside
// it. stronaParakeeta has to be a compile-time constant to stand in this table.
constexpr Zasluga modele[] = {
    {"Whisper", "OpenAI", "MIT", "https://github.com/openai/whisper/blob/main/LICENSE",
     "decoder fine-tuned by Muravel (Whisper Fenka)"},
    {"Parakeet TDT 0.6B v3", "NVIDIA", "CC BY 4.0",
     "https://huggingface.co/nvidia/parakeet-tdt-0.6b-v3", "used unchanged"},
    {"Parakeet TDT 0.6B v3 ONNX", "Ilya Stupakov", "CC BY 4.0", stronaParakeeta,
     "conversion of the model above"},
    {"Silero VAD", "Silero Team", "MIT",
     "https://github.com/snakers4/silero-vad/blob/master/LICENSE", "used unchanged"},
    {"Korund, Tarnik, Prelan, Wolmar CutNet 4, Drevik", "Muravel", "", "",
     "own work, not derived from the models above"},
};

constexpr Zasluga biblioteki[] = {
    {"ONNX Runtime", "Microsoft", "MIT",
     "https://github.com/microsoft/onnxruntime/blob/main/LICENSE"},
    {"DirectML", "Microsoft", "MIT", "https://github.com/microsoft/DirectML/blob/master/LICENSE"},
    {"FFmpeg", "FFmpeg", "LGPL 2.1, GPL 2", "https://ffmpeg.org/legal.html"},
    {"libmpv", "mpv", "LGPL 2.1, GPL 2", "https://github.com/mpv-player/mpv/blob/master/Copyright"},
    {"Qt", "The Qt Company", "LGPL 3", "https://doc.qt.io/qt-6/lgpl.html"},
    {"QCoro", "Daniel Vrátil", "MIT", "https://github.com/qcoro/qcoro/blob/main/LICENSES/MIT.txt"},
    {"JSON for Modern C++", "Niels Lohmann", "MIT",
     "https://github.com/nlohmann/json/blob/develop/LICENSE.MIT"},
    {"{fmt}", "Victor Zverovich", "MIT", "https://github.com/fmtlib/fmt/blob/master/LICENSE"},
    {"Eigen", "Eigen", "MPL 2.0", "https://www.mozilla.org/MPL/2.0/"},
    {"FFTW", "Matteo Frigo, Steven G. Johnson", "GPL 2",
     "https://www.fftw.org/doc/License-and-Copyright.html"},
    {"ICU", "Unicode", "Unicode License", "https://www.unicode.org/copyright.html"},
    {"libsodium", "Frank Denis", "ISC",
     "https://github.com/jedisct1/libsodium/blob/master/LICENSE"},
    {"OpenSSL", "OpenSSL", "Apache 2.0", "https://www.openssl.org/source/license.html"},
    {"curl", "Daniel Stenberg", "curl", "https://curl.se/docs/copyright.html"},
    {"libsecret", "GNOME", "LGPL 2.1", "https://gitlab.gnome.org/GNOME/libsecret"},
    {"PulseAudio", "PulseAudio", "LGPL 2.1",
     "https://www.freedesktop.org/wiki/Software/PulseAudio/"},
};

constexpr Zasluga kroje[] = {{"Manrope", "Mikhail Sharanda", "SIL OFL 1.1",
                              "https://openfontlicense.org/",
                              "The typeface of the whole interface."}};

// The widget comes back without a parent; the layout the caller adds it to takes it over. Inside,
// notka(...) is the function from the header and z.notka the field.
QWidget* wiersz(const Zasluga& z) {
  auto* const calosc = new QWidget;
  auto* const pion = uklad(calosc, 2);
  auto* const rzad = new QHBoxLayout;
  rzad->setSpacing(10);
  const QString nazwa = QString::fromUtf8(z.nazwa);
  // *z.adres is the first character, so this asks whether the string is empty. Whisper has an
  // address and gets a link; Muravel's own entry has none and gets a label that stretches over the
  // row.
  if (*z.adres)
    rzad->addWidget(odnosnikDo(nazwa, QUrl(z.adres)));
  else
    rzad->addWidget(new Napis({.tekst = nazwa, .styl = Typo::strong(), .wiersze = 0}), 1);
  if (*z.licencja) rzad->addWidget(new Napis(z.licencja, Typo::small(Barwy::tekstCichy)), 1);
  pion->addLayout(rzad);
  pion->addWidget(notka(QString::fromUtf8(z.autor)));
  if (*z.notka) pion->addWidget(notka(T(z.notka)));
  return calosc;
}

}  // namespace

QWidget* panelPodziekowan() {
  auto* const panel = new QWidget;
  auto* const pion = uklad(panel, 10);
  pion->addWidget(
      notka(T("Muravel is built on the open-source models and libraries below. Thank "
              "you to their authors.")));
  // The table comes in by reference, so it keeps its array type and length and the loop works for
  // tables of different sizes. By value it would shrink to a pointer that can't be looped over.
  const auto grupa = [&](const QString& tytul, const auto& zaslugi) {
    pion->addSpacing(10);
    pion->addWidget(naglowekSekcji(tytul));
    for (const Zasluga& z : zaslugi) pion->addWidget(wiersz(z));
  };
  grupa(T("Models"), modele);
  grupa(T("Libraries"), biblioteki);
  grupa(T("Typeface"), kroje);
  // Takes the spare height, so the rows stay together at the top.
  pion->addStretch(1);
  return panel;
}

}  // namespace muravel::interfejs
