/*
 * Shows what changed in each release, and tells whether there is something the user has not seen
 * yet. The window opens at once with a loading sign; wczytaj fetches the releases and puts the
 * list, or a message, in its place. Opening it stores the installed build under widzianyBuild, the
 * value that jestCosNowego compares with the installed one.
 */
#include "interface/ekrany/zmiany_wersji.h"

#include "interface/ekrany/panele_ustawien.h"
#include "interface/kontrolki/pola.h"
#include "interface/kontrolki/szklo.h"
#include "interface/kontrolki/tafla.h"
#include "interface/kontrolki/uklad.h"
#include "interface/podstawy/bledy.h"
#include "interface/stan/l10n.h"
#include "interface/stan/uslugi/wydania.h"
#include "interface/stan/ustawienia.h"
#include "wspolne/wersja.h"

namespace muravel::interfejs {
namespace {

// The width serves both the window and the measuring of the list, whose wrapped lines depend on
// it.
constexpr int szerokosc = 470, najwyzszaLista = 320;

QWidget* pastylkaZainstalowanej() {
  auto* const pole =
      new Szklo({.promien = pastylka, .wypelnienie = kryjaca(Barwy::fiolet, 0.24), .rant = 0});
  auto* const srodek = uklad(pole);
  srodek->setContentsMargins(9, 2, 9, 2);
  srodek->addWidget(new Napis(T("installed"), Typo::murv(11, Barwy::tekst, 600)));
  return pole;
}

QWidget* wpis(const Wydanie& wydanie) {
  auto* const calosc = new QWidget;
  auto* const pion = uklad(calosc, 6);
  auto* const tytul = new QHBoxLayout;
  tytul->setSpacing(8);
  tytul->addWidget(new Napis(wydanie.wersja, Typo::strong()));
  tytul->addWidget(
      new Napis("build " + QString::number(wydanie.build), Typo::small(Barwy::tekstCichy)));
  // Marks the entry of the build that is running; if it is not in the list, no entry is marked.
  if (wydanie.build == numer_wydania) tytul->addWidget(pastylkaZainstalowanej());
  tytul->addStretch(1);
  tytul->addWidget(new Napis(wydanie.data(), Typo::small(Barwy::tekstCichy)));
  pion->addLayout(tytul);
  for (const QString& punkt : wydanie.punkty()) {
    auto* const rzad = new QHBoxLayout;
    rzad->setSpacing(8);
    // Aligned to the top, so the bullet stays by the first line when a point wraps.
    rzad->addWidget(new Napis("•", Typo::small(Barwy::tekstCichy)), 0, Qt::AlignTop);
    rzad->addWidget(notka(punkt, Barwy::tekst), 1);
    pion->addLayout(rzad);
  }
  return calosc;
}

QWidget* lista(const std::vector<Wydanie>& wydania) {
  auto* const tresc = new QWidget;
  auto* const pion = uklad(tresc, 20);
  pion->setContentsMargins(0, 0, 12, 0);
  for (const Wydanie& wydanie : wydania) pion->addWidget(wpis(wydanie));
  pion->addStretch(1);
  auto* const przewijane = new Przewijane(tresc);
  // As high as its content, up to 320: entries that need 180 get 180, and those that need 900 get
  // 320 and scroll.
  przewijane->setFixedHeight(std::min(najwyzszaLista, pion->totalHeightForWidth(szerokosc)));
  return przewijane;
}

QWidget* wczytywanie() {
  auto* const calosc = new QWidget;
  auto* const rzad = uklad<QHBoxLayout>(calosc, 10);
  rzad->addWidget(new FalaZnak({.gora = Barwy::tekst, .dol = Barwy::tekstCichy, .skala = 0.25}, 1,
                               {58, 22}, FalaZnak::Spoczynek::nigdy));
  rzad->addWidget(notka(T("Loading")), 1);
  return calosc;
}

class OknoZmian : public QWidget {
 public:
  explicit OknoZmian(std::function<void()> zamknij) {
    setFixedWidth(szerokosc);
    auto* const pion = uklad(this, 18);
    pion->addWidget(naglowekOkna(T("What's new"), zamknij));
    // A holder with a layout of its own, in which wczytaj later exchanges the one widget.
    auto* const miejsce = new QWidget;
    uklad(miejsce)->addWidget(tresc_ = wczytywanie());
    pion->addWidget(miejsce);
    pion->addWidget(przyciskNiebieski(T("Close"), zamknij), 0, Qt::AlignRight);
    // Counts as seen once the window opens, even if the list then fails to load.
    Ustawienia::wspolne().ustaw(zapamietane::widzianyBuild, numer_wydania);
    // Comes last, because wczytaj replaces tresc_ through its parent's layout and both must be in
    // place by then.
    uruchom(wczytaj());
  }

 private:
  QCoro::Task<> wczytaj() {
    // Stays empty if fetching throws, so a failure and an empty list lead to the same message.
    std::vector<Wydanie> wydania;
    try {
      wydania = co_await pobierzWydania(zycie_);
    } catch (const std::exception&) {  // the window says so
    }
    QWidget* const nowa =
        wydania.empty() ? notka(T("Could not load the list of changes.")) : lista(wydania);
    // replaceWidget hands the old layout item to the caller but leaves the old widget alive, so
    // each is deleted by itself. The exchange points tresc_ at the new widget before the old one
    // goes.
    delete tresc_->parentWidget()->layout()->replaceWidget(tresc_, nowa);
    delete std::exchange(tresc_, nowa);
  }

  QWidget* tresc_;
  Zycie zycie_;
};

}  // namespace

QWidget* oknoZmian(StanAplikacji&, std::function<void()> zamknij, QWidget& gdzie) {
  return new Tafla(new OknoZmian(zamknij), zamknij, {24, 22, 24, 22}, &gdzie);
}

// With build 41 seen and 42 installed this is true, until the window is opened and stores 42.
bool jestCosNowego() {
  return Ustawienia::wspolne().wez(zapamietane::widzianyBuild) < numer_wydania;
}

}  // namespace muravel::interfejs
