/*
 * Builds the general settings: language, updates, editor, the bridge section and, when there is a
 * card, the choice of where work runs. Most controls write their setting as soon as they change,
 * so there is nothing to confirm. The updates section also follows the shared Aktualizator: each
 * of its changes runs pokazStan, which turns the stage into a message and decides whether Install
 * is shown.
 */
#include "interface/ekrany/panele_ustawien.h"
#include "interface/kontrolki/przyciski.h"
#include "interface/kontrolki/uklad.h"
#include "interface/kontrolki/wybor.h"
#include "interface/stan/l10n.h"
#include "interface/stan/uslugi/aktualizator.h"
#include "interface/stan/ustawienia.h"
#include "interface/stan/wykonanie.h"

namespace muravel::interfejs {
namespace {

struct Wiadomosc {
  QString tekst;
  QColor kolor = Barwy::tekstCichy;
};

// Turns an error code of Aktualizator into text. A code without a branch here reads as a failed
// download, so a new kind of failure needs its own line.
Wiadomosc niepowodzenie(const std::string& powod) {
  const QString tekst =
      powod == "check"       ? T("Could not reach the update server")
      : powod == "signature" ? T("The update is not signed by Muravel and was not installed")
      : powod == "busy"      ? T("Muravel is still working, install the update when it finishes")
      : powod == "save"      ? T("Your edit could not be saved, so the update was not installed")
      : powod == "start"     ? T("The installer could not be started")
                             : T("The download failed");
  return {tekst, Barwy::ostrzezenie};
}

// An empty text means there is nothing to report, and pokazStan then hides the line. The switch
// has no default, which lets a compiler warn about a stage left out.
Wiadomosc oAktualizacji(const Aktualizator& a) {
  using enum EtapAktualizacji;
  switch (a.etap()) {
    case nic:
      return {};
    case sprawdzam:
      return {T("Checking")};
    case najnowsza:
      return {T("You have the latest version")};
    // wydanie() is read without a check, so this stage must not be set before the release is
    // known.
    case dostepna:
      return {T("New version {0} ({1}) is available",
                {a.wydanie()->wersja, QString::number(a.wydanie()->build)}),
              Barwy::niebieskiJasny};
    // Progress is a fraction: 0.426 gives 42.6 and is shown as 43%.
    case pobieram:
      return {T("Downloading update {0}%", {QString::number(std::lround(100 * a.postep()))}),
              Barwy::niebieskiJasny};
    case weryfikuje:
      return {T("Checking the update"), Barwy::niebieskiJasny};
    case instaluje:
      return {T("Installing"), Barwy::niebieskiJasny};
    case blad:
      return niepowodzenie(a.blad());
  }
  return {};
}

class PanelOgolny : public QWidget {
 public:
  explicit PanelOgolny(StanAplikacji& stan) {
    auto* const pion = uklad(this, 10);
    jezyk(*pion);
    odstep(*pion);
    aktualizacje(*pion);
    odstep(*pion);
    edytor(*pion);
    odstep(*pion);
    pion->addWidget(sekcjaMostu());
    if (jestKarta()) {  // else there is nothing to choose
      odstep(*pion);
      pion->addWidget(sekcjaWykonania(stan));
    }
    pion->addStretch(1);
  }

 private:
  static void odstep(QVBoxLayout& pion) {
    pion.addSpacing(8);
    pion.addWidget(kreska());
    pion.addSpacing(8);
  }

  static void jezyk(QVBoxLayout& pion) {
    Napis* const uwaga = notka();
    // Holds the note's pointer by value, because the list's callback keeps this lambda after the
    // function has returned.
    const auto opisz = [uwaga](const std::string& jaki) {
      uwaga->ustawTekst(jaki == "system"
                            ? T("System language, or English if yours is not supported. Menus "
                                "switch after a restart.")
                            : T("Menus switch language after a restart."));
    };
    // The stored value is a code such as "system" or "pl", not the label shown; opisz compares
    // against the same code.
    const std::string wybrany = Ustawienia::wspolne().wez(zapamietane::jezyk);
    opisz(wybrany);
    pion.addWidget(naglowekSekcji(T("Language")));
    pion.addWidget(new ListaWyboru(
        {.wartosc = wybrany,
         .opcje = {{"system", T("System Default")}, {"pl", "Polski"}, {"en", "English"}},
         .zmiana =
             [opisz](const std::string& jaki) {
               Ustawienia::wspolne().ustaw(zapamietane::jezyk, jaki);
               opisz(jaki);
             },
         .nazwa = T("Language")}));
    pion.addWidget(uwaga);
  }

  void aktualizacje(QVBoxLayout& pion) {
    // A reference to the shared object, not to a local copy, so the callbacks below can keep it
    // after this function ends.
    Aktualizator& a = Aktualizator::wspolny();
    pion.addWidget(naglowekSekcji(T("Updates")));
    pion.addWidget(new PoleWyboru({.wartosc = Aktualizator::automatyczne(),
                                   .etykieta = T("Check for updates automatically"),
                                   .zmiana = [&a](bool tak) { a.ustawAutomatyczne(tak); }}));
    pion.addWidget(notka(T("Only the version number is sent. You can also check by hand below.")));

    auto* const sprawdz = new QHBoxLayout;
    sprawdz->setSpacing(12);
    sprawdz->addWidget(new MurvButton({.tresc = {T("Check for Updates")},
                                       .klik = [&a] { uruchom(a.sprawdz()); },
                                       .rozmiar = 26}));
    sprawdz->addWidget(
        new Napis(QString::fromStdString(pelna_wersja()), Typo::small(Barwy::tekstCichy)), 1);
    pion.addLayout(sprawdz);

    auto* const stan = new QHBoxLayout;
    stan->setSpacing(12);
    stan->addWidget(stan_ = notka(), 1);
    stan->addWidget(zainstaluj_ =
                        przyciskNiebieski(T("Install"), [&a] { uruchom(a.zainstaluj()); }));
    pion.addLayout(stan);
    // Listening alone would show nothing until the next change; the direct call shows the stage of
    // a check or download begun before the panel was opened.
    a.zmiany.sluchaj(zycie_, [this] { pokazStan(); });
    pokazStan();
  }

  void pokazStan() {
    const Aktualizator& a = Aktualizator::wspolny();
    const Wiadomosc wiadomosc = oAktualizacji(a);
    stan_->ustawTekst(wiadomosc.tekst);
    stan_->ustawKolor(wiadomosc.kolor);
    stan_->setVisible(!wiadomosc.tekst.isEmpty());
    // Install needs a known release. It stays after a failure so that the user can try again, for
    // example after "busy", but not after "check", when the server wasn't reached.
    zainstaluj_->setVisible(a.wydanie() &&
                            (a.etap() == EtapAktualizacji::dostepna ||
                             (a.etap() == EtapAktualizacji::blad && a.blad() != "check")));
  }

  static void edytor(QVBoxLayout& pion) {
    pion.addWidget(naglowekSekcji(T("Editor")));
    // The setting says the opposite of the label: it is true when no question is asked. It is
    // therefore negated both here and when saved, and the two must change together.
    pion.addWidget(
        new PoleWyboru({.wartosc = !Ustawienia::wspolne().wez(zapamietane::powrotBezPytania),
                        .etykieta = T("Ask before going back to the main menu"),
                        .zmiana = [](bool pytaj) {
                          Ustawienia::wspolne().ustaw(zapamietane::powrotBezPytania, !pytaj);
                        }}));
  }

  Napis* stan_;
  MurvButton* zainstaluj_;
  Zycie zycie_;
};

}  // namespace

QWidget* panelOgolny(StanAplikacji& stan) { return new PanelOgolny(stan); }

}  // namespace muravel::interfejs
