/*
 * Shows where the analysis runs and lets the user choose and measure it. A choice is stored,
 * applied and shown again through pokaz(), which rewrites the section from the settings and the
 * latest measurement. The measurement itself belongs to the shared Pomiar and not to the section:
 * it reports its start and end through zmiany, so a section open at that moment redraws. Changes
 * of the application state touch just the button, since work in progress forbids measuring.
 */
#include "interface/ekrany/panele_ustawien.h"
#include "interface/kontrolki/plotno.h"
#include "interface/kontrolki/przyciski.h"
#include "interface/kontrolki/uklad.h"
#include "interface/kontrolki/wybor.h"
#include "interface/malarze/ikony.h"
#include "interface/podstawy/zmiany.h"
#include "interface/stan/l10n.h"
#include "interface/stan/stan_aplikacji.h"
#include "interface/stan/wykonanie.h"

namespace muravel::interfejs {
namespace {

// The measurement goes on when its window closes, and shows where that opens again.
struct Pomiar {
  bool trwa = false;
  Zmiany zmiany;

  // Created on first use and never deleted, so a measurement still running has its object to
  // return to however many sections were closed.
  static Pomiar& wspolny() {
    static Pomiar& wspolny = *new Pomiar;
    return wspolny;
  }

  QCoro::Task<> zrob() {
    // One measurement at a time: a second call finds trwa already true and ends here.
    if (std::exchange(trwa, true)) co_return;
    zmiany.powiadom();
    try {
      co_await zmierzWykonanie(Zycie::procesu());
    } catch (const std::exception&) {  // what was known before stays
    }
    // Applied before trwa falls and the listeners are told, so pokaz() reads the new state. The
    // lines from here also run after a failure, or the button would stay locked.
    zastosujOrt();
    trwa = false;
    zmiany.powiadom();
  }
};

// Without a measurement, or with no array in the field, the result is an empty array, so callers
// can loop over it unchecked.
Json wyniki(const std::optional<Json>& dobor) {
  const Json wszystkie = dobor ? dobor->value("wyniki", Json()) : Json();
  return wszystkie.is_array() ? wszystkie : Json::array();
}

// One measured device: what it is, whether it is the chosen one, and how fast.
QWidget* wierszWyniku(const Json& wynik, bool wybrany) {
  auto* const wiersz = new QWidget;
  auto* const rzad = uklad<QHBoxLayout>(wiersz, 8);
  const auto tekst = [&](const char* klucz) {
    return QString::fromStdString(tekstPola(wynik, klucz).value_or(""));
  };
  rzad->addWidget(new Napis(tekst("urzadzenie") == "cpu" ? T("Processor") : tekst("nazwa")));
  if (wybrany) {
    auto* const ptaszek = new Plotno<MalarzIkony>({Ikona::ptaszek, 14, Barwy::niebieskiJasny});
    ptaszek->setFixedSize(16, 16);
    rzad->addWidget(ptaszek);
  }
  rzad->addStretch(1);
  // A result without a number of seconds is shown as a device that failed.
  const auto sekundy = liczbaPola(wynik, "sekundy");
  rzad->addWidget(sekundy ? new Napis(T("{0} s per minute of audio", {liczba(*sekundy, 1)}),
                                      Typo::small(Barwy::tekstCichy))
                          : new Napis(T("failed"), Typo::small(Barwy::ostrzezenie)));
  return wiersz;
}

class SekcjaWykonania : public QWidget {
 public:
  explicit SekcjaWykonania(StanAplikacji& stan) : stan_(stan) {
    auto* const pion = uklad(this, 10);
    pion->addWidget(naglowekSekcji(T("Processing")));
    pion->addWidget(wybor_ = new SegmentSkina<std::string>(opisWyboru()));
    pion->addWidget(oWyborze_ = notka());
    pion->addSpacing(8);

    auto* const pole = new Szklo({.promien = 16, .wypelnienie = biel(0.04)});
    auto* const srodek = uklad(pole, 8);
    srodek->setContentsMargins(14, 12, 14, 12);
    auto* const tytul = new QHBoxLayout;
    tytul->setSpacing(10);
    tytul->addWidget(new Napis(T("This computer"), Typo::strong()));
    tytul->addWidget(mierze_ = new Napis(T("Measuring"), Typo::small(Barwy::niebieskiJasny)));
    tytul->addStretch(1);
    tytul->addWidget(zmierz_ = new MurvButton({.rozmiar = 22}));
    srodek->addLayout(tytul);
    srodek->addLayout(pomiary_ = new QVBoxLayout);
    pomiary_->setSpacing(6);
    pion->addWidget(pole);

    Pomiar::wspolny().zmiany.sluchaj(zycie_, [this] { pokaz(); });
    stan.zmiany.sluchaj(zycie_, [this] { pokazPrzycisk(); });
    pokaz();
  }

 private:
  SegmentSkina<std::string>::Opis opisWyboru() {
    return {
        .opcje = {{"auto", T("Automatic")}, {"cpu", T("Processor")}, {"dml", T("Graphics card")}},
        .wartosc = Ustawienia::wspolne().wez(zapamietane::wykonanie),
        .wysokosc = 32,
        .zmiana =
            [this](const std::string& jakie) {
              Ustawienia::wspolne().ustaw(zapamietane::wykonanie, jakie);
              zastosujOrt();
              pokaz();
            },
        .nazwa = T("Processing")};
  }

  QString opisWybranego(const std::string& wybor) const {
    if (wybor == "cpu") return T("Analysis always runs on the processor.");
    if (wybor == "dml")
      return T(
          "Analysis runs on the graphics card (DirectML). If the card fails, the analysis "
          "finishes on the processor.");
    // The card counts only while dml is the applied choice; a card whose name isn't known gets the
    // general word.
    const QString teraz = zastosowanyOrt().wybor != "dml" ? T("processor")
                          : kartaWykonania() ? QString::fromStdString(*kartaWykonania())
                                             : T("graphics card");
    return T(
        "Muravel measures once which is faster here, the processor or a graphics card with "
        "at least 4 GB of memory, and uses it. Now: {0}.",
        {teraz});
  }

  void pokaz() {
    auto opis = opisWyboru();
    // Copied out now, because opis is moved away in the next line.
    const std::string wybor = *opis.wartosc;
    wybor_->ustaw(std::move(opis));
    oWyborze_->ustawTekst(opisWybranego(wybor) + " " + T("Applies from the next analysis."));

    const std::optional<Json> dobor = aktualnyDobor();
    zmierzono_ = !wyniki(dobor).empty();
    // takeAt() hands over the item without freeing anything, so widget and item are both deleted
    // here; the next item then stands at 0 until none is left.
    while (QLayoutItem* const stary = pomiary_->takeAt(0)) {
      delete stary->widget();
      delete stary;
    }
    if (!zmierzono_)
      pomiary_->addWidget(
          notka(T("Not measured yet. Automatic measures before the first "
                  "analysis, it takes up to a minute.")));
    // The tick marks the device that automatic has chosen, so it appears under no other choice.
    // The two defaults differ, null and "?", so a result lacking its device doesn't match a choice
    // that is lacking too. dobor is set whenever there is a result to loop over.
    for (const Json& wynik : wyniki(dobor))
      if (wynik.is_object())
        pomiary_->addWidget(wierszWyniku(
            wynik, wybor == "auto" &&
                       dobor->value("wybor", Json()) == wynik.value("urzadzenie", Json("?"))));
    if (dobor && dobor->contains("zawiodla"))
      pomiary_->addWidget(notka(T("The graphics card failed during an analysis, so automatic "
                                  "stays on the processor"),
                                Barwy::ostrzezenie));
    if (const auto& karty = opisKartTeraz(); !karty.empty())
      pomiary_->addWidget(notka(T("Cards found: {0}", {tekstyQt(karty).join(", ")})));
    pokazPrzycisk();
  }

  void pokazPrzycisk() {
    const bool trwa = Pomiar::wspolny().trwa;
    mierze_->setVisible(trwa);
    zmierz_->zmien([&](auto& o) {
      o.tresc = {zmierzono_ ? T("Measure Again") : T("Measure Now")};
      // No click while measuring or working. The lambda holds nothing of this section, so it
      // doesn't depend on the section staying open.
      o.klik = trwa || stan_.wFazie<FazaPraca>()
                   ? nullptr
                   : std::function([] { uruchom(Pomiar::wspolny().zrob()); });
    });
  }

  StanAplikacji& stan_;
  SegmentSkina<std::string>* wybor_;
  Napis *oWyborze_, *mierze_;
  MurvButton* zmierz_;
  QVBoxLayout* pomiary_;
  bool zmierzono_ = false;
  Zycie zycie_;
};

}  // namespace

QWidget* sekcjaWykonania(StanAplikacji& stan) { return new SekcjaWykonania(stan); }

}  // namespace muravel::interfejs
