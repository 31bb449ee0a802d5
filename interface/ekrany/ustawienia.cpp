/*
 * Builds the settings window: a column of tabs on the left and the panel of the chosen tab beside
 * it. A table of Segregator entries gives each tab its label, icon and a function that makes its
 * panel, so a panel exists only once its tab is shown. A click on a Zakladka calls pokaz, which
 * marks that tab, drops the panel before it and builds the new one. The window also follows the
 * height of the widget it opens over. notka serves the report and changes windows too.
 */
#include "interface/ekrany/ustawienia.h"

#include "interface/ekrany/panele_ustawien.h"
#include "interface/kontrolki/pola.h"
#include "interface/kontrolki/szklo.h"
#include "interface/kontrolki/tafla.h"
#include "interface/kontrolki/uklad.h"
#include "interface/podstawy/srodowisko.h"
#include "interface/stan/l10n.h"
#include "wspolne/wersja.h"

namespace muravel::interfejs {

using namespace std::chrono_literals;

Napis* notka(const QString& tekst, QColor kolor) {
  return new Napis({.tekst = tekst, .styl = Typo::small(kolor), .wiersze = 0});
}

QWidget* kreska() {
  auto* const linia = new Szklo({.promien = 0, .wypelnienie = biel(0.08), .rant = 0});
  linia->setFixedHeight(1);
  return linia;
}

// Waits for the next turn of the event loop before it scrolls, so work under way can finish first.
// With co as the timer's context, the callback is dropped if co is destroyed meanwhile, and its
// reference is not used. The walk goes on past the first Przewijane, so nested lists each bring co
// into view.
void przewinDo(QWidget& co) {
  QTimer::singleShot(0, &co, [&co] {
    for (QWidget* nad = co.parentWidget(); nad; nad = nad->parentWidget())
      if (auto* const lista = dynamic_cast<Przewijane*>(nad)) lista->ensureWidgetVisible(&co);
  });
}

namespace {

struct Segregator {
  const char* nazwa;
  QString etykieta;
  Ikona ikona;
  std::function<QWidget*()> panel;
};

// The functions hold stan by reference, so it must outlive the table. The first field is the key
// by which the window finds the tab to open with, and is not shown.
std::vector<Segregator> segregatory(StanAplikacji& stan) {
  return {{"ogolne", T("General"), Ikona::ustawienia, [&] { return panelOgolny(stan); }},
          {"miejsca", T("Storage"), Ikona::folder, [&] { return panelMiejsc(stan); }},
          {"program", "Improvement Program", Ikona::korektor, panelProgramu},
          {"mcp", "MCP", Ikona::wezel, panelMcp},
          {"podziekowania", T("Acknowledgements"), Ikona::serce, panelPodziekowan}};
}

// One of the tabs, by name.
class Zakladka : public Kontrolka {
 public:
  Zakladka(const Segregator& co, std::function<void()> klik)
      : klik_(std::move(klik)), ikona_(co.ikona), etykieta_(co.etykieta) {
    setFixedHeight(36);
    setAccessibleName(etykieta_);
    aktywna(true);
  }

  void wybierz(bool tak) {
    wybrana_ = tak;
    tlo_.idz(biel(tak ? 0.1 : 0), 120ms);
    update();
  }

  QAccessible::Role rola() const override { return QAccessible::PageTab; }
  bool zaznaczalna() const override { return true; }
  bool zaznaczona() const override { return wybrana_; }
  void kliknij() override { klik_(); }

 protected:
  void paintEvent(QPaintEvent*) override {
    QPainter p(this);
    // A tab under the pointer gets the same bright text as the chosen one; only the plate behind
    // it tells them apart.
    const QColor kolor = wybrana_ || podKursorem() ? Barwy::tekst : Barwy::tekstCichy;
    malujPlyte(p, rect(), promien, tlo_.kolor());
    if (widacFokus()) malujFokus(p, rect(), promien);
    malujIkone(p, QRectF(12, 0, 17, height()), ikona_, 17, kolor);
    const QRectF obok = QRectF(rect()).adjusted(40, 0, -12, 0);
    Tekst(etykieta_, Typo::control(kolor), {.szerokosc = obok.width(), .wiersze = 1})
        .maluj(p, obok);
  }

 private:
  static constexpr double promien = 12;
  std::function<void()> klik_;
  Ikona ikona_;
  QString etykieta_;
  bool wybrana_ = false;
  PlynnaBarwa tlo_{biel(0), [this] { update(); }};
};

// Used both for the Tafla and in dopasuj; the two must agree, or the height comes out wrong.
constexpr QMargins margines(24, 22, 24, 22);

class OknoUstawien : public QWidget {
 public:
  // The table is filled before the body runs, since lewaKolumna makes one tab per entry. miejsce_
  // and the tabs must both exist before pokaz is called at the end.
  OknoUstawien(StanAplikacji& stan, std::function<void()> zamknij, QWidget& gdzie)
      : segregatory_(segregatory(stan)) {
    setFixedWidth(720);
    dopasuj(gdzie);
    gdzie.installEventFilter(this);
    auto* const pion = uklad(this, 16);
    pion->addWidget(naglowekOkna(T("Settings"), std::move(zamknij)));
    auto* const obok = new QHBoxLayout;
    obok->setSpacing(24);
    obok->addWidget(lewaKolumna());
    miejsce_ = new QWidget;
    uklad(miejsce_);
    obok->addWidget(miejsce_, 1);
    pion->addLayout(obok, 1);

    const std::string wybrany = srodowisko::ustawienia.tekst().value_or("");
    // Compares as text, because wybrany is a std::string. A name that matches no tab opens the
    // first one.
    const auto ktory = std::ranges::find(segregatory_, wybrany, &Segregator::nazwa);
    pokaz(ktory == segregatory_.end() ? 0 : std::size_t(ktory - segregatory_.begin()));
  }

 protected:
  bool eventFilter(QObject* gdzie, QEvent* zdarzenie) override {
    if (zdarzenie->type() != QEvent::Resize) return false;
    // The cast holds because the filter is installed on gdzie alone, which is a QWidget. Returning
    // false lets the resize go on to that widget.
    dopasuj(*static_cast<QWidget*>(gdzie));
    layout()->update();  // the panel around it hears of that
    return false;
  }

 private:
  void dopasuj(const QWidget& gdzie) {
    // With the margins the window is at most 740 high and leaves 80 of gdzie free: for a height of
    // 700 that is 620, less 22 above and 22 below, so 576.
    setFixedHeight(std::min(740, gdzie.height() - 80) - margines.top() - margines.bottom());
  }

  QWidget* lewaKolumna() {
    auto* const kolumna = new QWidget;
    kolumna->setFixedWidth(224);
    auto* const pion = uklad(kolumna, 4);
    for (std::size_t i = 0; i < segregatory_.size(); ++i) {
      zakladki_.push_back(new Zakladka(segregatory_[i], [this, i] { pokaz(i); }));
      pion->addWidget(zakladki_.back());
    }
    pion->addStretch(1);
    for (const std::string& linia :
         {"Muravel " + std::string(wersja_programu), "build " + std::to_string(numer_wydania)}) {
      auto* const napis = new Napis(QString::fromStdString(linia), Typo::small(Barwy::tekstCichy));
      napis->setContentsMargins(12, 0, 0, 0);
      pion->addWidget(napis);
    }
    return kolumna;
  }

  // Hides the old panel at once, since deleteLater keeps it until the event loop comes round and
  // both would show till then. Choosing the open tab again builds its panel anew. ktory must be an
  // index into segregatory_.
  void pokaz(std::size_t ktory) {
    for (std::size_t i = 0; i < zakladki_.size(); ++i) zakladki_[i]->wybierz(i == ktory);
    if (panel_) {
      panel_->hide();
      panel_->deleteLater();
    }
    auto* const tresc = segregatory_[ktory].panel();
    tresc->setMaximumWidth(440);
    miejsce_->layout()->addWidget(panel_ = new Przewijane(tresc));
  }

  std::vector<Segregator> segregatory_;
  // In the order of segregatory_, so one index serves both.
  std::vector<Zakladka*> zakladki_;
  QWidget* miejsce_;
  QWidget* panel_ = nullptr;
};

}  // namespace

// Both the window and the Tafla need zamknij, so it is copied for each and not moved.
QWidget* oknoUstawien(StanAplikacji& stan, std::function<void()> zamknij, QWidget& gdzie) {
  return new Tafla(new OknoUstawien(stan, zamknij, gdzie), zamknij, margines, &gdzie);
}

}  // namespace muravel::interfejs
