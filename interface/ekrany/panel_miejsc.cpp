/*
 * Shows where projects and working files are kept, and lets the user change, move or clear them.
 * The core's answers land in bloki_ through odswiez, and pokaz derives the texts and button
 * actions from them and from StanAplikacji. A change goes from wybierz through zmien, which checks
 * the folder, to a question and then to wykonaj, which locks the panel, runs the work and
 * refreshes. One question is open at a time, and while it is, the buttons of both blocks have no
 * action.
 */
#include <cmath>
#include <map>

#include "interface/bridge/wywolania.h"
#include "interface/ekrany/panele_ustawien.h"
#include "interface/kontrolki/do_kopiowania.h"
#include "interface/kontrolki/pliki.h"
#include "interface/kontrolki/przyciski.h"
#include "interface/kontrolki/szklo.h"
#include "interface/kontrolki/uklad.h"
#include "interface/podstawy/obok.h"
#include "interface/stan/l10n.h"
#include "interface/stan/miejsca.h"
#include "interface/stan/stan_aplikacji.h"
#include "platforma/pliki.h"

namespace muravel::interfejs {
namespace {

// In bytes, counted as gb does, so 20 GB. Exactly this much free gives no warning yet.
constexpr std::uint64_t maloMiejsca = 20'000'000'000;

// Counts a GB as 10^9 bytes. From 10 up it rounds to whole numbers, so 12'600'000'000 gives "13
// GB"; smaller values go through liczba.
QString gb(std::uint64_t bajty) {
  const double x = static_cast<double>(bajty) / 1e9;
  return (x >= 10 ? QString::number(std::llround(x)) : liczba(x, 1)) + " GB";
}

using Ktore = CoTrzymane;
using enum CoTrzymane;

class PanelMiejsc : public QWidget {
 public:
  explicit PanelMiejsc(StanAplikacji& stan);

 private:
  // One button under a question. The first in the list gets the keyboard.
  struct Odpowiedz {
    QString etykieta;
    std::function<void()> akcja;  // none: only ends the question
    bool glowna = false;
  };
  // The widgets are filled in by blok and belong to Qt. wyczysc stays null for projects, so test
  // it before use.
  struct Blok {
    std::optional<Miejsce> miejsce;  // once the core has told
    TekstDoKopiowania* folder;
    Napis* opis;
    MurvButton *zmien, *domyslne, *wyczysc = nullptr;
  };

  QWidget* blok(Ktore ktore);
  QString zajete() const;  // why nothing can be changed now; empty: it can
  void pokaz();
  void powiedz(const QString& komunikat);
  void zapytaj(const QString& pytanie, std::vector<Odpowiedz> odpowiedzi);
  void zamknijPytanie();
  QCoro::Task<> odswiez();
  QCoro::Task<> wykonaj(std::function<QCoro::Task<>()> akcja);

  QCoro::Task<> wybierz(Ktore ktore);
  QCoro::Task<> zmien(Ktore ktore, Folder nowy);
  void pytajOProjekty(Folder nowy, std::uint32_t juzTam);
  void pytajORobocze(Folder stary, Folder nowy);
  void wyczysc();

  StanAplikacji& stan_;
  std::map<Ktore, Blok> bloki_;
  Napis *powod_, *pracuje_, *komunikat_;
  QVBoxLayout* miejscePytania_;
  QWidget* pytanie_ = nullptr;
  // Filled by zapytaj before the question appears and used by zamknijPytanie to return the focus.
  std::optional<PoprzedniFokus> przedPytaniem_;
  bool wToku_ = false;
  // The last value seen of stan_.przenosi(), kept to notice when a move ends. Its initializer
  // reads stan_, which therefore has to be declared earlier.
  bool przenosi_ = stan_.przenosi();
  Zycie zycie_;
};

// Both blocks and all the labels must exist before the first pokaz, which reads them without
// checking. Until the core answers, the blocks show no folder or sizes.
PanelMiejsc::PanelMiejsc(StanAplikacji& stan) : stan_(stan) {
  auto* const pion = uklad(this, 10);
  pion->addWidget(blok(projekty));
  pion->addSpacing(8);
  pion->addWidget(kreska());
  pion->addSpacing(8);
  pion->addWidget(blok(robocze));
  pion->addSpacing(8);
  pion->addWidget(powod_ = notka({}, Barwy::ostrzezenie));
  pion->addWidget(pracuje_ = notka(T("Working"), Barwy::niebieskiJasny));
  pion->addLayout(miejscePytania_ = new QVBoxLayout);
  pion->addWidget(komunikat_ = notka({}, Barwy::niebieskiJasny));
  pion->addStretch(1);
  // exchange returns the previous value, so true before and false now means that a move has just
  // ended. Work of this panel is left out because wykonaj refreshes after it.
  stan.zmiany.sluchaj(zycie_, [this] {
    // Another panel's move has ended, or that of the program's start.
    if (std::exchange(przenosi_, stan_.przenosi()) && !przenosi_ && !wToku_) uruchom(odswiez());
    pokaz();
  });
  pokaz();
  uruchom(odswiez());
}

QWidget* PanelMiejsc::blok(Ktore ktore) {
  // Creates the entry. The reference stays good when the other block is added, as std::map doesn't
  // move its elements.
  Blok& b = bloki_[ktore];
  auto* const calosc = new QWidget;
  auto* const pion = uklad(calosc, 6);
  const QString tytul = ktore == projekty ? T("Projects") : T("Working files");
  pion->addWidget(naglowekSekcji(tytul));
  pion->addWidget(b.folder = new TekstDoKopiowania({}, Typo::small(Barwy::tekstCichy)));
  pion->addWidget(b.opis = notka({}, Barwy::tekst));
  auto* const rzad = new QHBoxLayout;
  rzad->setSpacing(6);
  const auto przycisk = [&](const QString& tekst) {
    auto* const nowy =
        new MurvButton({.tresc = {tekst}, .rozmiar = 26, .nazwa = tytul + ": " + tekst});
    rzad->addWidget(nowy);
    return nowy;
  };
  b.zmien = przycisk(T("Change"));
  b.domyslne = przycisk(T("Restore Default"));
  if (ktore == robocze) b.wyczysc = przycisk(T("Clear"));
  rzad->addStretch(1);
  pion->addSpacing(4);
  pion->addLayout(rzad);
  pion->addSpacing(4);
  pion->addWidget(notka(
      ktore == projekty
          ? T("A project keeps the edit and the analysis; your recordings stay where they are")
          : T("Sound unpacked from recordings for playback; it rebuilds itself, so clearing it is "
              "safe")));
  return calosc;
}

// A move in progress gives no reason here, even though it locks the buttons: pokaz shows "Working"
// for it instead.
QString PanelMiejsc::zajete() const {
  if (stan_.przenosi()) return {};
  if (stan_.wFazie<FazaGotowe>()) return T("Close the project to change these locations");
  if (stan_.wDrodze()) return T("Wait until the analysis finishes to change these locations");
  return {};
}

// The one place that decides what can be clicked. Call it after any change to wToku_, pytanie_ or
// bloki_, or the buttons keep their old actions.
void PanelMiejsc::pokaz() {
  const bool pracuje = wToku_ || stan_.przenosi();
  const bool wolno = zajete().isEmpty() && !pracuje && !pytanie_;
  for (const Ktore ktore : {projekty, robocze}) {
    const Blok& b = bloki_.at(ktore);
    const auto& m = b.miejsce;
    const auto daj = [&](MurvButton* przycisk, bool mozna, std::function<void()> klik) {
      przycisk->zmien([&](auto& o) { o.klik = wolno && mozna ? std::move(klik) : nullptr; });
    };
    daj(b.zmien, true, [this, ktore] { uruchom(wybierz(ktore)); });
    // Restoring the default makes sense only when a folder has been chosen.
    daj(b.domyslne, wybraneMiejsce(ktore).has_value(),
        [this, ktore] { uruchom(zmien(ktore, {})); });
    // wyczysc reads the size without checking that it is known, so the button must have no action
    // until the core has told it.
    if (b.wyczysc) daj(b.wyczysc, m && m->zajete > 0, [this] { wyczysc(); });
    if (!m) continue;
    b.opis->ustawTekst(ktore == projekty ? T("{0} projects, {1} free on this drive",
                                             {QString::number(m->projektow), gb(m->wolne)})
                                         : T("they take {0}, {1} free on this drive",
                                             {gb(m->zajete), gb(m->wolne)}));
  }
  powod_->ustawTekst(zajete());
  powod_->setVisible(!zajete().isEmpty());
  pracuje_->setVisible(pracuje);
  komunikat_->setVisible(!komunikat_->opis().tekst.isEmpty());
}

void PanelMiejsc::powiedz(const QString& komunikat) {
  komunikat_->ustawTekst(komunikat);
  pokaz();
}

// Waits for both answers before storing either, so the blocks change together and the loop below
// finds a place in each.
QCoro::Task<> PanelMiejsc::odswiez() {
  const Miejsce p = co_await rdzen::miejsceProjektow(zycie_, wybraneMiejsce(projekty));
  const Miejsce r = co_await rdzen::miejsceRoboczych(zycie_, wybraneMiejsce(robocze));
  bloki_[projekty].miejsce = p;
  bloki_[robocze].miejsce = r;
  for (auto& [ktore, b] : bloki_) b.folder->ustawTekst(QString::fromStdString(b.miejsce->sciezka));
  pokaz();
}

// Wraps a change: locks the buttons, runs it, turns an exception into a message and refreshes. The
// refresh also follows a failure, since part of the work may have been done, and the lock is
// lifted only after it, when the figures are current.
QCoro::Task<> PanelMiejsc::wykonaj(std::function<QCoro::Task<>()> akcja) {
  wToku_ = true;
  pokaz();
  try {
    // akcja is a parameter taken by value for a reason: a coroutine lambda keeps its captures in
    // the lambda object, which has to live until the coroutine ends.
    co_await akcja();
  } catch (const std::exception& blad) {
    powiedz(T("Failed: {0}", {tekstBleduRdzenia(blad)}));
  }
  co_await odswiez();
  wToku_ = false;
  pokaz();
}

// Needs at least one answer, because the first item of the row is taken as a button to focus.
// Returns at once; the answer arrives later through its akcja.
void PanelMiejsc::zapytaj(const QString& pytanie, std::vector<Odpowiedz> odpowiedzi) {
  przedPytaniem_.emplace(*this);
  auto* const pole = new Szklo({.promien = 16, .wypelnienie = biel(0.04)});
  auto* const pion = uklad(pole, 10);
  pion->setContentsMargins(12, 12, 12, 12);
  pion->addWidget(notka(pytanie, Barwy::tekst));
  auto* const rzad = new QHBoxLayout;
  rzad->setSpacing(8);
  for (const Odpowiedz& odpowiedz : odpowiedzi)
    rzad->addWidget(new MurvButton({.tresc = {odpowiedz.etykieta},
                                    .klik =
                                        [this, akcja = odpowiedz.akcja] {
                                          // Closed before the action runs, as the action may open
                                          // the next question and fill pytanie_ again: "Use It
                                          // Anyway" can lead straight to the question about
                                          // moving.
                                          zamknijPytanie();
                                          if (akcja) akcja();
                                        },
                                    .pelny = odpowiedz.glowna,
                                    .rozmiar = 26}));
  rzad->addStretch(1);
  pion->addLayout(rzad);
  miejscePytania_->addWidget(pytanie_ = pole);
  pole->show();  // else it can't have the keyboard yet
  // Clears the message of the previous change and, through pokaz, takes the actions from the
  // buttons now that pytanie_ is set.
  powiedz({});
  rzad->itemAt(0)->widget()->setFocus(Qt::TabFocusReason);
  przewinDo(*pole);
}

void PanelMiejsc::zamknijPytanie() {
  pytanie_->hide();  // one of its buttons is calling
  // pytanie_ must be null before pokaz, or the buttons would stay without actions. The focus goes
  // back last, once they have them again.
  std::exchange(pytanie_, nullptr)->deleteLater();
  pokaz();
  przedPytaniem_->oddaj();
}

QCoro::Task<> PanelMiejsc::wybierz(Ktore ktore) {
  const std::vector<std::string> wybrane = co_await wybierzPliki(
      zycie_, this,
      {.co = PytanieOPliki::Co::folder,
       .tytul = ktore == projekty ? T("Where should Muravel keep projects?")
                                  : T("Where should Muravel keep working files?")});
  // An empty list means that no folder was picked, and the place stays as it was.
  if (!wybrane.empty()) co_await zmien(ktore, wybrane.front());
}

// An absent nowy stands for the default place, which skips the folder check and its warnings. A
// folder that can't be written to ends the change; the other findings are gathered into one
// question that the user may override.
QCoro::Task<> PanelMiejsc::zmien(Ktore ktore, Folder nowy) {
  const Folder stary = wybraneMiejsce(ktore);
  if (nowy == stary) co_return;
  QStringList ostrzezenia;
  std::uint32_t juzTam = 0;
  if (nowy) {
    const OcenaFolderu ocena = co_await rdzen::ocenFolder(zycie_, *nowy);
    if (ocena.blad)
      co_return powiedz(T("Muravel cannot write to this folder: {0}", {T(*ocena.blad)}));
    juzTam = ocena.projektow;
    if (ocena.onedrive)
      ostrzezenia << T(
          "This folder is synced with OneDrive, so gigabytes of files would be uploaded to the "
          "cloud");
    if (ocena.sieciowy)
      ostrzezenia << T("This is a network drive, which is much slower than a local one");
    if (ocena.wymienny)
      ostrzezenia << T(
          "This is a removable drive, so projects are missing whenever it is unplugged");
    // Free space is weighed only for working files: 15 GB free warns for them but not for
    // projects.
    if (ktore == robocze && ocena.wolne < maloMiejsca)
      ostrzezenia << T(
          "Only {0} free on this drive, working files of long recordings need tens of GB",
          {gb(ocena.wolne)});
  }
  // Captures copies, because this coroutine will have ended by the time the question is answered.
  const auto dalej = [this, ktore, stary, nowy, juzTam] {
    ktore == projekty ? pytajOProjekty(nowy, juzTam) : pytajORobocze(stary, nowy);
  };
  if (ostrzezenia.isEmpty()) co_return dalej();
  zapytaj(ostrzezenia.join("\n"), {{T("Use It Anyway"), dalej}, {T("Cancel"), {}}});
}

// Switches at once when no projects are known in the current place. Otherwise it asks whether to
// move them, leave them or give up.
void PanelMiejsc::pytajOProjekty(Folder nowy, std::uint32_t juzTam) {
  const auto zastosujTylko = [this, nowy](QString komunikat) {
    uruchom(wykonaj([this, nowy, komunikat]() -> QCoro::Task<> {
      // Once its folder is there, a missing one means that the drive isn't connected.
      const Miejsce miejsce = co_await rdzen::miejsceProjektow(zycie_, nowy);
      // Makes the projects folder only inside a chosen place that exists. For the default, or a
      // path that is missing now, nothing is created.
      co_await naBoku(zycie_, [nowy, folder = miejsce.sciezka] {
        if (nowy && istnieje(*nowy)) utworz_katalogi(folder);
        return Nic{};
      });
      // Saved after the steps that can fail: an exception above goes to wykonaj and the old place
      // stays in force.
      wybierzMiejsce(stan_, projekty, nowy);
      if (!komunikat.isEmpty()) powiedz(komunikat);
    }));
  };
  const auto& miejsce = bloki_[projekty].miejsce;
  const std::uint32_t ile = miejsce ? miejsce->projektow : 0;
  // None, or none that can be seen.
  if (ile == 0)
    return zastosujTylko(stan_.brakProjektow().isEmpty()
                             ? QString()
                             : T("Old projects stay in the old location, switch back to see them"));
  QString pytanie = T(
      "Move your {0} projects to the new location? They are copied, checked and only then removed "
      "from the old one",
      {QString::number(ile)});
  if (juzTam > 0)
    pytanie += "\n" + T("{0} projects already in the new location stay as they are",
                        {QString::number(juzTam)});
  // With 3 projects moved and 2 skipped the message reads "Moved 3 projects, 2 were already
  // there".
  const auto zProjektami = [this, nowy] {
    uruchom(wykonaj([this, nowy]() -> QCoro::Task<> {
      const PrzeniesioneProjekty wynik = co_await doKonca(zycie_, przeniesProjekty(stan_, nowy));
      QString komunikat = T("Moved {0} projects", {QString::number(wynik.przeniesione)});
      if (wynik.pominiete > 0)
        komunikat += ", " + T("{0} were already there", {QString::number(wynik.pominiete)});
      powiedz(komunikat);
    }));
  };
  zapytaj(pytanie,
          {{T("Move"), zProjektami, true},
           {T("Leave Them"),
            [zastosujTylko] {
              zastosujTylko(T("Old projects stay in the old location, switch back to see them"));
            }},
           {T("Cancel"), {}}});
}

// The old place is passed along because the choice is switched first: by the time of clearing,
// wybraneMiejsce already names the new one. Without files in the old place there is nothing to
// ask.
void PanelMiejsc::pytajORobocze(Folder stary, Folder nowy) {
  const auto zmienIWyczysc = [this, stary, nowy](bool czysc) {
    uruchom(wykonaj([this, stary, nowy, czysc]() -> QCoro::Task<> {
      wybierzMiejsce(stan_, robocze, nowy);
      if (czysc) powiedz(T("Freed {0}", {gb(co_await rdzen::wyczyscRobocze(zycie_, stary))}));
    }));
  };
  const auto& miejsce = bloki_[robocze].miejsce;
  const std::uint64_t zajmuja = miejsce ? miejsce->zajete : 0;
  if (zajmuja == 0) return zmienIWyczysc(false);
  zapytaj(T("Delete the old working files ({0})? They rebuild themselves when a project is opened",
            {gb(zajmuja)}),
          {{T("Delete"), [zmienIWyczysc] { zmienIWyczysc(true); }, true},
           {T("Keep"), [zmienIWyczysc] { zmienIWyczysc(false); }},
           {T("Cancel"), {}}});
}

// The size in the question comes from the last refresh, while the freed amount is what the core
// reports after clearing, so the two may differ.
void PanelMiejsc::wyczysc() {
  const auto usun = [this] {
    uruchom(wykonaj([this]() -> QCoro::Task<> {
      powiedz(
          T("Freed {0}", {gb(co_await rdzen::wyczyscRobocze(zycie_, wybraneMiejsce(robocze)))}));
    }));
  };
  zapytaj(T("Delete working files ({0})? Projects stay as they are; the first opening of each "
            "project takes a little longer",
            {gb(bloki_[robocze].miejsce->zajete)}),
          {{T("Delete"), usun, true}, {T("Cancel"), {}}});
}

}  // namespace

QWidget* panelMiejsc(StanAplikacji& stan) { return new PanelMiejsc(stan); }

}  // namespace muravel::interfejs
