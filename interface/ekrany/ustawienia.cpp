#include "interface/ekrany/ustawienia.h"

#include <cmath>

#include "interface/ekrany/panel_miejsc.h"
#include "interface/ekrany/uklad.h"
#include "interface/kontrolki/napisy.h"
#include "interface/kontrolki/pola.h"
#include "interface/kontrolki/przyciski.h"
#include "interface/kontrolki/szklo.h"
#include "interface/kontrolki/tafla.h"
#include "interface/kontrolki/wybor.h"
#include "interface/podstawy/srodowisko.h"
#include "interface/stan/l10n.h"
#include "interface/stan/stan_aplikacji.h"
#include "interface/stan/wykonanie.h"
#include "wspolne/wersja.h"

namespace muravel::interfejs {
namespace {

constexpr const char* bezPytania = "edytor.powrotBezPytania";

Napis* notka(const QString& tekst, QColor kolor = Barwy::tekstCichy) {
  return new Napis({.tekst = tekst, .styl = Typo::small(kolor), .wiersze = 0});
}

// Language, the editor, and what analyses.
class PanelOgolne : public QWidget {
 public:
  explicit PanelOgolne(StanAplikacji& stan) : stan_(stan) {
    uklad(this);
    zbuduj();
    stan.zmiany.sluchaj(zycie_, [this] { zbuduj(); });
  }

 private:
  void zbuduj() {
    auto* const tresc = new QWidget;
    auto* const pion = uklad(tresc, 8);
    jezyk(*pion);
    pion->addSpacing(12);
    edytor(*pion);
    pion->addSpacing(12);
    przetwarzanie(*pion);
    pion->addSpacing(12);
    tenKomputer(*pion);
    pion->addStretch(1);
    if (tresc_) {  // one of its controls may be calling
      tresc_->hide();
      layout()->removeWidget(tresc_);
      tresc_->deleteLater();
    }
    layout()->addWidget(tresc_ = tresc);
  }

  void jezyk(QVBoxLayout& pion) {
    const std::string wybrany = Ustawienia::wspolne().tekst("jezyk").value_or("system");
    pion.addWidget(naglowekSekcji(T("Language")));
    pion.addWidget(new ListaWyboru<std::string>({.wartosc = wybrany,
                                                 .opcje = {{"system", T("System Default")},
                                                           {"pl", QString("Polski")},
                                                           {"en", QString("English")}},
                                                 .zmiana =
                                                     [this](const std::string& jaki) {
                                                       Ustawienia::wspolne().ustaw("jezyk", jaki);
                                                       zbuduj();
                                                     },
                                                 .nazwa = T("Language")}));
    pion.addWidget(notka(wybrany == "system" ? T("System language, or English if yours is not "
                                                 "supported. Menus switch after a restart.")
                                             : T("Menus switch language after a restart.")));
  }

  void edytor(QVBoxLayout& pion) {
    pion.addWidget(naglowekSekcji(T("Editor")));
    pion.addWidget(new PoleWyboru({.wartosc = !Ustawienia::wspolne().czyBool(bezPytania, false),
                                   .etykieta = T("Ask before going back to the main menu"),
                                   .zmiana = [this](bool pytaj) {
                                     Ustawienia::wspolne().ustaw(bezPytania, !pytaj);
                                     zbuduj();
                                   }}));
  }

  void przetwarzanie(QVBoxLayout& pion) {
    const std::string ort = Ustawienia::wspolne().tekst("ort").value_or("auto");
    pion.addWidget(naglowekSekcji(T("Processing")));
    pion.addWidget(new SegmentSkina<std::string>(
        {.opcje = {{"auto", T("Automatic")}, {"cpu", T("Processor")}, {"dml", T("Graphics card")}},
         .wartosc = ort,
         .wysokosc = 32,
         .zmiana =
             [this](const std::string& jakie) {
               Ustawienia::wspolne().ustaw("ort", jakie);
               zastosujOrt();
               zbuduj();
             },
         .nazwa = T("Processing")}));
    const QString teraz = zastosowanyOrt().wybor != "dml" ? T("processor")
                          : kartaWykonania() ? QString::fromStdString(*kartaWykonania())
                                             : T("graphics card");
    pion.addWidget(notka((ort == "cpu"   ? T("Analysis always runs on the processor.")
                          : ort == "dml" ? T("Analysis runs on the graphics card (DirectML). If "
                                             "the card fails, the analysis finishes "
                                             "on the processor.")
                                         : T("Muravel measures once which is faster here, the "
                                             "processor or a graphics card with at "
                                             "least 4 GB of memory, and uses it. Now: {0}.",
                                             {teraz})) +
                         " " + T("Applies from the next analysis.")));
  }

  void tenKomputer(QVBoxLayout& pion) {
    auto* const pole = new Szklo({.promien = 16, .wypelnienie = biel(0.04)});
    auto* const srodek = uklad(pole, 8);
    srodek->setContentsMargins(14, 12, 14, 12);
    auto* const tytul = new QHBoxLayout;
    const std::optional<Json> dobor = aktualnyDobor();
    const bool mierzono = dobor && dobor->contains("wyniki") && !dobor->at("wyniki").empty();
    tytul->addWidget(new Napis(T("This computer"), Typo::strong()));
    if (mierzy_) tytul->addWidget(new Napis(T("Measuring"), Typo::small(Barwy::tekstCichy)));
    tytul->addStretch(1);
    const bool mozna = !mierzy_ && !stan_.wFazie<FazaPraca>();
    tytul->addWidget(
        new MurvButton({.tresc = {mierzono ? T("Measure Again") : T("Measure Now")},
                        .klik = mozna ? std::function([this] { uruchom(zmierz()); }) : nullptr,
                        .rozmiar = 22}));
    srodek->addLayout(tytul);
    if (!mierzono)
      srodek->addWidget(
          notka(T("Not measured yet. Automatic measures before the first analysis, it takes up to "
                  "a minute.")));
    else
      for (const Json& wynik : dobor->at("wyniki")) {
        const bool procesor = wynik.value("urzadzenie", "") == "cpu";
        const Json sekundy = wynik.value("sekundy", Json());
        auto* const rzad = new QHBoxLayout;
        rzad->addWidget(
            new Napis(procesor ? T("Processor") : QString::fromStdString(wynik.value("nazwa", ""))),
            1);
        rzad->addWidget(sekundy.is_number()
                            ? notka(T("{0} s per minute of audio",
                                      {QString::number(sekundy.get<double>(), 'f', 1)}))
                            : notka(T("failed"), Barwy::ostrzezenie));
        srodek->addLayout(rzad);
      }
    if (dobor && dobor->contains("zawiodla"))
      srodek->addWidget(notka(
          T("The graphics card failed during an analysis, so automatic stays on the processor"),
          Barwy::ostrzezenie));
    pion.addWidget(pole);
  }

  QCoro::Task<> zmierz() {
    mierzy_ = true;
    zbuduj();
    try {
      co_await zmierzWykonanie(zycie_);
    } catch (const std::exception&) {  // what was known before stays
    }
    zastosujOrt();
    mierzy_ = false;
    zbuduj();
  }

  StanAplikacji& stan_;
  bool mierzy_ = false;
  QWidget* tresc_ = nullptr;
  Zycie zycie_;
};

struct Segregator {
  const char* nazwa;
  const char* etykieta;
  Ikona ikona;
  QWidget* (*zbuduj)(StanAplikacji&);
};
constexpr Segregator segregatory[] = {
    {"ogolne", "General", Ikona::ustawienia,
     [](StanAplikacji& stan) -> QWidget* { return new PanelOgolne(stan); }},
    {"miejsca", "Storage", Ikona::folder,
     [](StanAplikacji& stan) -> QWidget* { return new PanelMiejsc(stan); }}};

class OknoUstawien : public QWidget {
 public:
  OknoUstawien(StanAplikacji& stan, std::function<void()> zamknij, int wysokosc) : stan_(stan) {
    setFixedSize(720, wysokosc);
    auto* const pion = uklad(this, 16);
    pion->addWidget(naglowekOkna(T("Settings"), std::move(zamknij)));
    auto* const obok = new QHBoxLayout;
    obok->setSpacing(24);
    auto* const lewa = new QVBoxLayout;
    lewa->setSpacing(4);
    for (const Segregator& s : segregatory) {
      auto* const wpis =
          new MurvButton({.tresc = {Czesc(s.ikona).wielkosci(16), Odstep{8}, T(s.etykieta)},
                          .klik = [this, &s] { pokaz(s); },
                          .akcent = Barwy::szkloNad,
                          .szerokosc = 200});
      wpisy_.push_back({&s, wpis});
      lewa->addWidget(wpis);
    }
    lewa->addStretch(1);
    lewa->addWidget(
        new Napis("Muravel " + QString::fromUtf8(wersja_programu.data(), wersja_programu.size()),
                  Typo::small(Barwy::tekstCichy)));
    lewa->addWidget(
        new Napis(QString("build %1").arg(numer_wydania), Typo::small(Barwy::tekstCichy)));
    obok->addLayout(lewa);
    miejsce_ = new QWidget;
    uklad(miejsce_);
    obok->addWidget(miejsce_, 1);
    pion->addLayout(obok, 1);
    const std::string wybrany = srodowisko::ustawienia.tekst().value_or("");
    const auto gdzie = std::ranges::find(segregatory, wybrany, &Segregator::nazwa);
    pokaz(gdzie == std::end(segregatory) ? segregatory[0] : *gdzie);
  }

 private:
  void pokaz(const Segregator& ktory) {
    for (const auto& [s, wpis] : wpisy_)
      wpis->zmien([&](auto& o) {
        o.pelny = s == &ktory;
        o.kolorTekstu = o.pelny ? Barwy::tekst : Barwy::tekstCichy;
      });
    if (panel_) {
      panel_->hide();
      panel_->deleteLater();
    }
    auto* const tresc = ktory.zbuduj(stan_);
    tresc->setMaximumWidth(440);
    miejsce_->layout()->addWidget(panel_ = new Przewijane(tresc));
  }

  StanAplikacji& stan_;
  std::vector<std::pair<const Segregator*, MurvButton*>> wpisy_;
  QWidget* miejsce_;
  QWidget* panel_ = nullptr;
};

}  // namespace

QWidget* oknoUstawien(StanAplikacji& stan, std::function<void()> zamknij, QWidget& gdzie) {
  const int wysokosc = std::min(740, gdzie.height() - 80) - 44;
  return new Tafla(new OknoUstawien(stan, zamknij, wysokosc), zamknij, {24, 22, 24, 22}, &gdzie);
}

}  // namespace muravel::interfejs
