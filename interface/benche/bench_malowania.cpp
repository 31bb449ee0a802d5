// What painting costs: the timeline frame by frame, and every part of the window after an edit.
#include <cxxabi.h>

#include "interface/benche/koszt_malowania.h"
#include "interface/benche/przelaczniki.h"
#include "interface/benche/testy.h"
#include "interface/benche/zrzuty.h"

namespace muravel::interfejs {
namespace {

class BenchOsi {
 public:
  // Keeps a reference to the editor's own timeline, so what gets measured is the live widget with
  // the project that is open, not a copy.
  explicit BenchOsi(Stanowisko& s) : s(s), os_(s.edytor.os()) {}

  void wszystko() {
    // A hidden timeline is reported as a failed check and the report is still closed, so the log
    // shows why there are no numbers.
    if (!os_.isVisible()) {
      r.sprawdz(false, "oś jest w drzewie widżetów");
      return r.koniec();
    }
    klatek_ = static_cast<int>(std::lround(przelaczniki::renderKlatek.liczba().value_or(40)));
    s.m.widok.ustawSzerokosc(os_.width());
    r.info("{} · {:.0f} s · {} klipów · {} słów · {} klatek · {}×{}",
           s.m.nagranie.projekt().info.nazwa, s.trwanie(), s.segments().size(),
           s.m.nagranie.ileSlow(), klatek_, os_.width(), os_.height());
    s.pokazCalosc();
    opisz("całość w kadrze", zmierz());
    s.pokaz(s.trwanie() / 2, skalaZblizenia());
    opisz("zbliżenie 20 s ", zmierz());
    if (!przelaczniki::renderPng.tekst().value_or("").empty()) zrzuty();
    r.koniec();
  }

 private:
  // Pixels per second at which 20 s fill the timeline: a width of 1000 px gives 50 px/s.
  double skalaZblizenia() const { return os_.width() / 20.0; }

  KosztMalowania zmierz() {
    std::vector<KosztMalowania> koszty;
    for (int i = 0; i < klatek_ + 5; ++i) {
      // The playhead moves on by a hundredth of the edit before each painting and wraps after 100,
      // so 45 rounds go from 0% to 44% of the length.
      s.glowicaNa(i % 100 * s.trwanie() / 100);
      const KosztMalowania koszt = zmierzMalowanie(os_);
      // The first five rounds only warm up what the timeline keeps between paintings; the median
      // is taken from the klatek_ rounds after them.
      if (i >= 5) koszty.push_back(koszt);
    }
    return mediany(koszty);
  }
  void opisz(const char* co, KosztMalowania koszt) const {
    // The rate follows from both parts together: 4 ms of paint and 6 ms of raster make 10 ms, so
    // 100 fps.
    r.info("{}: paint {} ms + raster {} ms  ({:.1f} fps)", co, ms(koszt.paint), ms(koszt.raster),
           1000 / koszt.razem());
  }

  void zrzuty() {
    const QString katalog = katalogZrzutow(przelaczniki::renderPng, "render");
    s.pokazCalosc();
    s.glowicaNa(0.42 * s.trwanie());
    s.m.wybor.selectClip(s.segments().size() / 3);
    zapiszPng(obrazWidzetu(os_), katalog + "/calosc.png");
    const double pps = skalaZblizenia();
    // The view starts 8 s before the playhead, which puts it 40% of the way across the 20 s shown.
    // The shift is given in pixels and divided by the scale: 100 px at 50 px/s moves the view by 2
    // s.
    s.pokaz(s.m.glowica.playhead() - 8 + przelaczniki::renderPrzesun.liczba().value_or(0) / pps,
            pps);
    zapiszPng(obrazWidzetu(os_), katalog + "/zblizenie.png");
    r.info("zrzuty: {}", katalog.toStdString());
  }

  Stanowisko& s;
  Os& os_;
  Raport r{"render"};
  int klatek_ = 0;
};

std::string nazwaKlasy(const QWidget& widzet) {
  // The demangled name is allocated with malloc, hence free as the deleter. When demangling fails
  // the pointer is null and the raw name is used.
  const std::unique_ptr<char, decltype(&std::free)> nazwa(
      abi::__cxa_demangle(typeid(widzet).name(), nullptr, nullptr, nullptr), &std::free);
  const std::string cala = nazwa ? nazwa.get() : typeid(widzet).name();
  const auto przestrzen = cala.find("interfejs::");
  // Cuts everything up to and including the first "interfejs::", which is 11 characters long, so
  // muravel::interfejs::Os becomes Os. Names of other libraries stay whole.
  return przestrzen == std::string::npos ? cala : cala.substr(przestrzen + 11);
}

void zmierzSkladniki(Stanowisko& s, const std::string& etykieta) {
  // Goes through all descendants of the window, at every depth. Each is painted without its
  // children, so a container's cost doesn't count theirs again.
  for (QWidget* const widzet : s.edytor.window()->findChildren<QWidget*>()) {
    if (!widzet->isVisible() || widzet->size().isEmpty()) continue;
    std::vector<KosztMalowania> koszty;
    for (int i = 0; i < 10; ++i) {
      s.m.montaz.odswiez();  // nothing that was kept of the edit holds any more
      const KosztMalowania koszt = zmierzMalowanie(*widzet);
      // Two of the ten rounds are for warming up, and the median comes from the other eight.
      if (i >= 2) koszty.push_back(koszt);
    }
    const KosztMalowania koszt = mediany(koszty);
    // Anything below half a millisecond is left out, to keep the list to the widgets that matter.
    if (koszt.razem() >= 0.5)
      linia(fmt::format("[skladniki] {} · {} {}×{}: paint {} + raster {} ms", etykieta,
                        nazwaKlasy(*widzet), widzet->width(), widzet->height(), ms(koszt.paint),
                        ms(koszt.raster)));
  }
}

}  // namespace

QCoro::Task<> benchOsi(Stanowisko& s) {
  co_await s.czekaj(500);  // the transcript may still be folding
  BenchOsi(s).wszystko();
}

QCoro::Task<> benchSkladnikow(Stanowisko& s) {
  co_await s.czekaj(2000);
  co_await s.gotowyEdytor();  // with all its lanes
  const double szerokosc = s.m.widok.szerokoscWidoku();
  s.pokazCalosc();
  co_await s.czekaj(500);
  zmierzSkladniki(s, "całość");
  for (const int pps : {40, 400}) {
    // Centres the view on the middle of the edit: 1200 px at 40 px/s show 30 s, so it starts 15 s
    // before the middle. A short edit would give a negative start, hence the clamp to 0.
    s.pokaz(std::max(0.0, s.trwanie() / 2 - szerokosc / pps / 2), pps);
    co_await s.czekaj(500);
    zmierzSkladniki(s, fmt::format("{} px/s", pps));
  }
  linia("[skladniki] KONIEC");
  // Only tells the event loop to stop; the coroutine still returns to its caller in the usual way.
  QCoreApplication::exit();
}

}  // namespace muravel::interfejs
