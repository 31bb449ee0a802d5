// Pictures of the transcript beside the timeline: as it is, selected, cut, with a pause.
#include "interface/benche/przelaczniki.h"
#include "interface/benche/testy.h"
#include "interface/benche/zrzuty.h"
#include "interface/edytor/tekst_panel.h"

namespace muravel::interfejs {
namespace {

class PodgladTekstu {
 public:
  explicit PodgladTekstu(Stanowisko& s)
      : s(s), m(s.m), katalog_(katalogZrzutow(przelaczniki::podgladKatalog, "podglad")) {}

  QCoro::Task<> wszystko() {
    const bool otwarty = m.tekst.tekstOtwarty();
    m.tekst.otworzTekst(false);
    co_await s.czekaj(500);  // it may still be closing
    const std::optional<int> slowo = zostajace();
    // The third of the five words that zaznaczenie() selects, so they lie around the place where
    // the panel opens.
    if (slowo) glowicaNaSlowo(*slowo + 2);  // the panel opens there
    m.tekst.otworzTekst(true);
    co_await s.czekaj(900);
    co_await zrzut("tekst.png");
    if (slowo)
      co_await zaznaczenie(*slowo);
    else
      r.info("brak zostającego słowa po 20., bez zrzutów zaznaczenia");
    // Runs after the cut made by zaznaczenie(), so its picture shows both the cut and the pause.
    // Neither is undone here; that is left to the runner's snapshot.
    co_await pauza();
    r.info("zrzuty: {}", katalog_.toStdString());
    pomiar();
    // Put back here because the runner's snapshot leaves the panel as it finds it.
    m.tekst.otworzTekst(otwarty);
    r.koniec();
  }

 private:
  QCoro::Task<> zrzut(const char* nazwa) {
    co_await s.czekaj(250);
    co_await s.koniecKlatki();
    auto* const panel = znajdz<TekstPanel>(s.edytor);
    const bool widac = panel && panel->isVisible() && !panel->size().isEmpty();
    // Grabs the whole window, clipped to the panel's rectangle, so the panel appears as it does in
    // place. Without a visible panel the image is null and no file is written.
    const QImage obraz = widac ? panel->window()->grab(wOknie(*panel)).toImage() : QImage();
    if (widac) zapiszPng(obraz, katalog_ + "/" + nazwa);
    // Each has something to show that those before hadn't.
    r.sprawdz(widac && std::ranges::count(poprzednie_, obraz) == 0, "zrzut {}", nazwa);
    // Added only after the comparison, or every picture would match itself and fail.
    poprzednie_.push_back(obraz);
  }
  static QRect wOknie(const QWidget& widzet) {
    return {widzet.mapTo(widzet.window(), QPoint()), widzet.size()};
  }

  void glowicaNaCzas(double czas) {
    // Words carry times of the recording while the playhead is set in time of the edit, so the
    // time is converted first.
    s.glowicaNa(s.segments().editedTime(m.nagranie.probka(czas), m.glowica.playhead()));
  }
  void glowicaNaSlowo(int i) {
    const auto [start, end] = m.nagranie.zasiegSlowa(i);
    // The middle of the word keeps clear of its borders with the neighbours: 10.0 to 10.4 s gives
    // 10.2 s.
    glowicaNaCzas((start + end) / 2);
  }

  // A word after the 20th that the edit keeps, with four others behind it.
  std::optional<int> zostajace() const {
    // The limit makes sure that word i + 4 exists. Only word i itself is checked to be kept; the
    // four after it may already be cut.
    for (int i = 21; i + 4 < m.nagranie.ileSlow(); ++i)
      if (m.tekst.slowoZostaje(i)) return i;
    return std::nullopt;
  }

  QCoro::Task<> zaznaczenie(int i) {
    m.tekst.zaznaczSlowa(Transkrypcja::Slowa{i, i + 4});
    co_await zrzut("tekst-zaznaczenie.png");
    m.edycjaTekstem.odwrocSlowa(i, i + 4);
    co_await zrzut("tekst-po-wycieciu.png");
  }

  QCoro::Task<> pauza() {
    const int fragmentow = s.segments().size();
    // With six pieces or more it asks for number 3, with fewer for the last but one: 5 pieces give
    // 3, and 4 give 2.
    s.zaznacz(s.zMaterialem(fragmentow < 6 ? fragmentow - 2 : 3), Strona::koniec);
    m.edycja.wstawCisze();
    const auto& znaczniki = m.tekst.cieciaWTekscie();
    const auto znacznik = std::ranges::find_if(znaczniki, [](const CiecieWTekscie& c) {
      // A pause with no word before it is passed over, as the playhead is about to be set on that
      // word.
      return c.rodzaj == RodzajZnacznika::pauza && c.slowoPrzed >= 0;
    });
    if (znacznik != znaczniki.end()) {
      const int slowo = znacznik->slowoPrzed;
      // Clears the selection left by zaznaczenie(), so the picture shows the pause without it.
      m.tekst.zaznaczSlowa(std::nullopt);
      glowicaNaCzas(m.nagranie.zasiegSlowa(slowo).start);
    }
    co_await zrzut("tekst-pauza.png");
  }

  void pomiar() {
    std::vector<double> czasy;
    for (int i = 0; i < 40; ++i) {
      const Stoper stoper;
      // Part of what is timed: each round starts with nothing kept of the edit, as after a change.
      m.montaz.odswiez();
      const Pokrycie pokrycie(s.segments().lista());
      // Every seventh word of the first 1400, so at most 200 questions a round; 700 words give
      // 100.
      for (int slowo = 0; slowo < std::min(m.nagranie.ileSlow(), 1400); slowo += 7)
        m.tekst.slowoZostaje(slowo);
      m.tekst.slowoPodGlowica();
      czasy.push_back(stoper.ms());
    }
    r.info("pomiar panelu · {} słów · {} fragmentów · klatka panelu {} ms (budżet 20 Hz to 50 ms)",
           m.nagranie.ileSlow(), s.segments().size(), ms(mediana(std::move(czasy))));
  }

  Stanowisko& s;
  ModelEdytora& m;
  Raport r{"podglad"};
  const QString katalog_;
  std::vector<QImage> poprzednie_;
};

}  // namespace

QCoro::Task<> podgladTekstu(Stanowisko& s) {
  PodgladTekstu podglad(s);
  co_await podglad.wszystko();
}

}  // namespace muravel::interfejs
