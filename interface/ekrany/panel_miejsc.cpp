#include "interface/ekrany/panel_miejsc.h"

#include <QLabel>
#include <cmath>

#include "interface/bridge/wywolania.h"
#include "interface/ekrany/uklad.h"
#include "interface/kontrolki/napisy.h"
#include "interface/kontrolki/pliki.h"
#include "interface/kontrolki/przyciski.h"
#include "interface/kontrolki/szklo.h"
#include "interface/stan/l10n.h"
#include "interface/stan/miejsca.h"
#include "interface/stan/stan_aplikacji.h"

namespace muravel::interfejs {
namespace {

constexpr const char* klucze[] = {"miejsca.projekty", "miejsca.robocze"};
constexpr std::uint64_t maloMiejsca = 20'000'000'000;

QString gb(std::uint64_t bajty) {
  const double x = static_cast<double>(bajty) / 1e9;
  return (x >= 10 ? QString::number(std::llround(x)) : QString::number(x, 'f', 1)) + " GB";
}

Napis* notka(const QString& tekst, QColor kolor = Barwy::tekstCichy) {
  return new Napis({.tekst = tekst, .styl = Typo::small(kolor), .wiersze = 0});
}

}  // namespace

PanelMiejsc::PanelMiejsc(StanAplikacji& stan, QWidget* rodzic) : QWidget(rodzic), stan_(stan) {
  uklad(this);
  zbuduj();
  stan.zmiany.sluchaj(zycie_, [this] { zbuduj(); });
  uruchom(odswiez());
}

QString PanelMiejsc::zajete() const {
  if (stan_.wFazie<FazaGotowe>()) return T("Close the project to change these locations");
  if (stan_.wFazie<FazaPraca>() || stan_.wFazie<FazaSciezki>() || stan_.wFazie<FazaSynchro>())
    return T("Wait until the analysis finishes to change these locations");
  return {};
}

QWidget* PanelMiejsc::blok(Ktore ktore) {
  auto* const calosc = new QWidget;
  auto* const pion = uklad(calosc, 6);
  const std::optional<Miejsce>& miejsce = miejsca_[ktore];
  pion->addWidget(
      new Napis(ktore == projekty ? T("Projects") : T("Working files"), Typo::strong()));
  pion->addWidget(tekstDoKopiowania(miejsce ? QString::fromStdString(miejsce->sciezka) : QString(),
                                    Typo::small(Barwy::tekstCichy)));
  if (miejsce)
    pion->addWidget(notka(ktore == projekty
                              ? T("{0} projects, {1} free on this drive",
                                  {QString::number(miejsce->projektow), gb(miejsce->wolne)})
                              : T("they take {0}, {1} free on this drive",
                                  {gb(miejsce->zajete), gb(miejsce->wolne)})));
  auto* const rzad = new QHBoxLayout;
  rzad->setSpacing(6);
  const bool wolno = zajete().isEmpty() && !pracuje_ && !pytanie_;
  const auto przycisk = [&](const QString& tekst, bool mozna, std::function<void()> klik) {
    rzad->addWidget(new MurvButton(
        {.tresc = {tekst}, .klik = wolno && mozna ? std::move(klik) : nullptr, .rozmiar = 26}));
  };
  przycisk(T("Change"), true, [this, ktore] { uruchom(wybierz(ktore)); });
  przycisk(T("Restore Default"), Ustawienia::wspolne().tekst(klucze[ktore]).has_value(),
           [this, ktore] { uruchom(zmien(ktore, {})); });
  if (ktore == robocze) przycisk(T("Clear"), miejsce && miejsce->zajete > 0, [this] { wyczysc(); });
  rzad->addStretch(1);
  pion->addLayout(rzad);
  pion->addWidget(notka(
      ktore == projekty
          ? T("A project keeps the edit and the analysis; your recordings stay where they are")
          : T("Sound unpacked from recordings for playback; it rebuilds itself, so clearing it is "
              "safe")));
  return calosc;
}

void PanelMiejsc::zbuduj() {
  auto* const tresc = new QWidget;
  auto* const pion = uklad(tresc, 18);
  pion->addWidget(blok(projekty));
  pion->addWidget(blok(robocze));
  if (const QString powod = zajete(); !powod.isEmpty())
    pion->addWidget(notka(powod, Barwy::ostrzezenie));
  if (pracuje_) pion->addWidget(notka(T("Working"), Barwy::niebieskiJasny));
  if (pytanie_) {
    auto* const pole = new Szklo({.promien = 16, .wypelnienie = biel(0.04)});
    auto* const srodek = uklad(pole, 10);
    srodek->setContentsMargins(12, 12, 12, 12);
    srodek->addWidget(notka(pytanie_->tekst, Barwy::tekst));
    auto* const rzad = new QHBoxLayout;
    rzad->setSpacing(8);
    for (const Odpowiedz& odpowiedz : pytanie_->odpowiedzi)
      rzad->addWidget(new MurvButton({.tresc = {odpowiedz.etykieta},
                                      .klik =
                                          [this, akcja = odpowiedz.akcja] {
                                            pytanie_.reset();
                                            zbuduj();
                                            if (akcja) akcja();
                                          },
                                      .pelny = odpowiedz.glowna,
                                      .rozmiar = 26}));
    rzad->addStretch(1);
    srodek->addLayout(rzad);
    pion->addWidget(pole);
  }
  if (!komunikat_.isEmpty()) pion->addWidget(notka(komunikat_, Barwy::niebieskiJasny));
  pion->addStretch(1);
  if (tresc_) tresc_->deleteLater();  // a button of it may be calling
  if (tresc_) tresc_->hide(), layout()->removeWidget(tresc_);
  layout()->addWidget(tresc_ = tresc);
}

QCoro::Task<> PanelMiejsc::odswiez() {
  Ustawienia& ustawienia = Ustawienia::wspolne();
  const Miejsce p = co_await rdzen::miejsceProjektow(zycie_, ustawienia.tekst(klucze[projekty]));
  const Miejsce r = co_await rdzen::miejsceRoboczych(zycie_, ustawienia.tekst(klucze[robocze]));
  miejsca_[projekty] = p;
  miejsca_[robocze] = r;
  zbuduj();
}

QCoro::Task<> PanelMiejsc::wykonaj(std::function<QCoro::Task<>()> akcja) {
  pytanie_.reset();
  pracuje_ = true;
  zbuduj();
  try {
    co_await akcja();
  } catch (const std::exception& blad) {
    komunikat_ = T("Failed: {0}", {tekstBleduRdzenia(blad)});
  }
  pracuje_ = false;
  co_await odswiez();
}

void PanelMiejsc::zapytaj(Pytanie pytanie) {
  komunikat_.clear();
  pytanie_ = std::move(pytanie);
  zbuduj();
}

QCoro::Task<> PanelMiejsc::wybierz(Ktore ktore) {
  const std::vector<std::string> wybrane = co_await wybierzPliki(
      zycie_, this,
      {.co = PytanieOPliki::Co::folder,
       .tytul = ktore == projekty ? T("Where should Muravel keep projects?")
                                  : T("Where should Muravel keep working files?")});
  if (!wybrane.empty()) co_await zmien(ktore, wybrane.front());
}

QCoro::Task<> PanelMiejsc::zmien(Ktore ktore, Folder nowy) {
  const Folder stary = Ustawienia::wspolne().tekst(klucze[ktore]);
  if (nowy == stary) co_return;
  QStringList ostrzezenia;
  std::uint32_t juzTam = 0;
  if (nowy) {
    const OcenaFolderu ocena = co_await rdzen::ocenFolder(zycie_, *nowy);
    if (ocena.blad) {
      komunikat_ = T("Muravel cannot write to this folder: {0}", {tlumaczBladRdzenia(*ocena.blad)});
      co_return zbuduj();
    }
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
    if (ktore == robocze && ocena.wolne < maloMiejsca)
      ostrzezenia << T(
          "Only {0} free on this drive, working files of long recordings need tens of GB",
          {gb(ocena.wolne)});
  }
  const auto dalej = [this, ktore, stary, nowy, juzTam] {
    ktore == projekty ? pytajOProjekty(stary, nowy, juzTam) : pytajORobocze(stary, nowy);
  };
  if (ostrzezenia.isEmpty()) co_return dalej();
  zapytaj({ostrzezenia.join("\n"), {{T("Use It Anyway"), dalej}, {T("Cancel"), {}}}});
}

void PanelMiejsc::zastosuj(Ktore ktore, const Folder& nowy) {
  Ustawienia::wspolne().ustaw(klucze[ktore], nowy ? Json(*nowy) : Json());
  zastosujMiejsca();
  if (ktore == projekty) stan_.odswiezProjekty();
}

void PanelMiejsc::pytajOProjekty(Folder stary, Folder nowy, std::uint32_t juzTam) {
  const auto zastosujTylko = [this, nowy](QString komunikat) {
    uruchom(wykonaj([this, nowy, komunikat]() -> QCoro::Task<> {
      zastosuj(projekty, nowy);
      if (!komunikat.isEmpty()) komunikat_ = komunikat;
      co_return;
    }));
  };
  const std::uint32_t ile = miejsca_[projekty] ? miejsca_[projekty]->projektow : 0;
  if (ile == 0) return zastosujTylko({});
  QString pytanie = T(
      "Move your {0} projects to the new location? They are copied, checked and only then removed "
      "from the old one",
      {QString::number(ile)});
  if (juzTam > 0)
    pytanie += "\n" + T("{0} projects already in the new location stay as they are",
                        {QString::number(juzTam)});
  const auto przenies = [this, stary, nowy] {
    uruchom(wykonaj([this, stary, nowy]() -> QCoro::Task<> {
      const PrzeprowadzkaProjektow skadDokad{stary, nowy};
      const PrzeniesioneProjekty wynik = co_await rdzen::przeniesProjekty(zycie_, skadDokad);
      zastosuj(projekty, nowy);
      komunikat_ = T("Moved {0} projects", {QString::number(wynik.przeniesione)});
      if (wynik.pominiete > 0)
        komunikat_ += ", " + T("{0} were already there", {QString::number(wynik.pominiete)});
    }));
  };
  zapytaj({pytanie,
           {{T("Move"), przenies, true},
            {T("Leave Them"),
             [zastosujTylko] {
               zastosujTylko(T("Old projects stay in the old location, switch back to see them"));
             }},
            {T("Cancel"), {}}}});
}

void PanelMiejsc::pytajORobocze(Folder stary, Folder nowy) {
  const auto zmienIWyczysc = [this, stary, nowy](bool czysc) {
    uruchom(wykonaj([this, stary, nowy, czysc]() -> QCoro::Task<> {
      zastosuj(robocze, nowy);
      if (czysc) komunikat_ = T("Freed {0}", {gb(co_await rdzen::wyczyscRobocze(zycie_, stary))});
    }));
  };
  const std::uint64_t zajmuja = miejsca_[robocze] ? miejsca_[robocze]->zajete : 0;
  if (zajmuja == 0) return zmienIWyczysc(false);
  zapytaj({T("Delete the old working files ({0})? They rebuild themselves when a project is opened",
             {gb(zajmuja)}),
           {{T("Delete"), [zmienIWyczysc] { zmienIWyczysc(true); }, true},
            {T("Keep"), [zmienIWyczysc] { zmienIWyczysc(false); }},
            {T("Cancel"), {}}}});
}

void PanelMiejsc::wyczysc() {
  zapytaj({T("Delete working files ({0})? Projects stay as they are; the first opening of each "
             "project takes a "
             "little longer",
             {gb(miejsca_[robocze]->zajete)}),
           {{T("Delete"),
             [this] {
               uruchom(wykonaj([this]() -> QCoro::Task<> {
                 const Folder folder = Ustawienia::wspolne().tekst(klucze[robocze]);
                 komunikat_ = T("Freed {0}", {gb(co_await rdzen::wyczyscRobocze(zycie_, folder))});
               }));
             },
             true},
            {T("Cancel"), {}}}});
}

}  // namespace muravel::interfejs
