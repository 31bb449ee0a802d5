// The transcript as a reader meets it: at the playhead, and longer than its place.
#include "interface/edytor/tekst_panel.h"

#include <QScrollArea>
#include <QScrollBar>

#include "interface/model/projekt_probny.h"
#include "interface/poczekaj.h"
#include "interface/rdzen_probny.h"
#include "interface/stan/stan_aplikacji.h"

namespace muravel::interfejs {
namespace {

TEST(TekstPanel, OpensAtThePlayheadAndScrolls) {
  uruchomRdzenProbny();
  std::vector<Zasieg> slowa;
  for (int i = 0; i < 900; ++i) slowa.push_back({i * 0.11, i * 0.11 + 0.1});
  ModelProbny model({.fragmenty = {{0, 100000}}, .slowa = std::move(slowa)});
  QWidget okno;
  TekstPanel panel(model, Tryb::scripted, new QWidget, &okno);
  panel.resize(380, 500);
  model.wybor.ustawPlayhead(50);
  okno.resize(380, 500);
  okno.show();
  model.zmiany().powiadom();
  QScrollBar& pasek = *panel.findChild<QScrollArea*>()->verticalScrollBar();
  EXPECT_GT(pasek.maximum(), 500);
  EXPECT_NEAR(pasek.value(), pasek.maximum() / 2.0, 100);
  QCoreApplication::processEvents();
  EXPECT_GT(pasek.maximum(), 500);
}

}  // namespace
}  // namespace muravel::interfejs
