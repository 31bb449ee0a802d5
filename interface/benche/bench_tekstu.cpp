// What the transcript costs: its computations, and frames of the window with it and without.
#include <random>

#include "interface/benche/testy.h"
#include "interface/podstawy/plynnosc.h"

namespace muravel::interfejs {
namespace {

class BenchTekstu {
 public:
  explicit BenchTekstu(Stanowisko& s) : s(s), m(s.m) {}

  QCoro::Task<> wszystko() {
    const int slow = m.nagranie.ileSlow();
    r.info("{} · {:.0f} s · {} słów · {} fragmentów", m.nagranie.projekt().info.nazwa,
           m.nagranie.analiza().duration, slow, s.segments().size());
    const auto wszystkieSlowa = [&](auto co) {
      // Captures by copy, because the returned function runs after the outer lambda's own
      // parameter is gone.
      return [=] {
        for (int i = 0; i < slow; ++i) co(i);
      };
    };
    const auto pokrycie = [this] { Pokrycie nowe(s.segments().lista()); };
    const auto losowo = [this] {
      // The lower bound of 1 s keeps the range from shrinking to nothing when the edit is empty or
      // very short.
      s.glowicaNa(losowa_(generator_) * std::max(s.trwanie(), 1.0));
      m.tekst.slowoPodGlowica();
    };
    zmierz("pokrycieMontazu", 200, pokrycie);
    zmierz("slowoPodGlowica", 200, losowo);
    zmierz("cieciaWTekscie", 50, [this] {  // a new edit makes it work them out again
      m.montaz.ustaw(nowaLista());
      m.tekst.cieciaWTekscie();
    });
    // One sample here is a pass over all the words, not one call: 3 ms with 6000 words means
    // 0.0005 ms for each.
    zmierz("slowoZostaje ×wszystkie słowa", 5,
           wszystkieSlowa([this](int i) { m.tekst.slowoZostaje(i); }));
    zmierz("pewnoscWyciecia ×wszystkie słowa", 5,
           wszystkieSlowa([this](int i) { m.tekst.pewnoscWyciecia(i); }));
    zmierz("→ jedno odświeżenie panelu", 200, [&] {
      pokrycie();
      losowo();
    });

    // Both states of the panel are measured, so the difference between the two lines is what the
    // transcript adds to a frame. The state found at the start is put back afterwards.
    const bool otwarty = m.tekst.tekstOtwarty();
    m.tekst.otworzTekst(false);
    co_await klatki("okno: oś bez tekstu    ");
    m.tekst.otworzTekst(true);
    co_await klatki("okno: tekst + oś       ");
    m.tekst.otworzTekst(otwarty);
    r.info("budżet klatki przy 60 Hz to 16.7 ms");
    r.koniec();
  }

 private:
  void zmierz(const char* co, int razy, const std::function<void()>& wykonaj) {
    std::vector<double> czasy;
    for (int i = 0; i < razy; ++i) {
      const double od = Plynnosc::praca();
      // Runs synchronously between two readings of the clock. The readings are in seconds, hence
      // the factor of 1000.
      wykonaj();
      czasy.push_back(1000 * (Plynnosc::praca() - od));
    }
    r.info("{:<38} {:.3f} ms", co, mediana(std::move(czasy)));
  }

  StanMontazu nowaLista() const {
    StanMontazu stan = m.montaz.stan();
    // The change does nothing to any piece, so the edit keeps its content however often this is
    // applied.
    stan.segments.zmien([](auto&) {});
    return stan;
  }

  // The label is taken by value, so the coroutine owns it across its suspensions.
  QCoro::Task<> klatki(std::string etykieta) {
    // Comes before the collecting starts, so the panel's opening or closing isn't counted among
    // the frames.
    co_await s.czekaj(900);
    s.zbierajKlatki();
    std::vector<double> kroki;
    for (int i = 0; i < 60; ++i) {
      const Stoper krok;
      // Sixty steps of 0.05 s from 30% of the edit: with 100 s the playhead goes from 30 to 32.95
      // s. Each step waits for its frame to end before the next one.
      s.glowicaNa(0.3 * s.trwanie() + 0.05 * i);
      co_await s.koniecKlatki();
      kroki.push_back(krok.ms());
    }
    co_await s.czekaj(400);
    const auto [budowa, raster] = s.zebrane();
    r.info(
        "{}: klatek {} · budowa mediana {} / 9 na 10 {} / najgorsza {} ms · raster mediana {} / "
        "9 na 10 {} ms · krok do końca klatki mediana {} ms",
        etykieta, budowa.size(), ms(mediana(budowa)), ms(kwantyl(budowa, 0.9)),
        ms(kwantyl(budowa, 1)), ms(mediana(raster)), ms(kwantyl(raster, 0.9)), ms(mediana(kroki)));
  }

  Stanowisko& s;
  ModelEdytora& m;
  Raport r{"tekstperf"};
  // A fixed seed, so every run visits the same sequence of positions and results can be compared.
  std::mt19937 generator_{7};
  std::uniform_real_distribution<double> losowa_{0, 1};
};

}  // namespace

QCoro::Task<> benchTekstu(Stanowisko& s) {
  // A named object in this coroutine's frame, since wszystko() suspends and goes on using its
  // members.
  BenchTekstu bench(s);
  co_await bench.wszystko();
}

}  // namespace muravel::interfejs
