#include "interface/odtwarzanie/serwer_obrazu.h"

#include "interface/bridge/wywolania.h"

namespace muravel::interfejs {
namespace {

// The picture stays in the core's memory for as long as it is shown.
QImage naObraz(KlatkaDto klatka) {
  using Dane = decltype(klatka.dane);
  const auto szerokosc = static_cast<int>(klatka.szerokosc),
             wysokosc = static_cast<int>(klatka.wysokosc);
  auto* const dane = new Dane(std::move(klatka.dane));
  return {dane->data(),
          szerokosc,
          wysokosc,
          4 * szerokosc,
          QImage::Format_RGB32,
          [](void* d) { delete static_cast<Dane*>(d); },
          dane};
}

}  // namespace

SerwerObrazu::~SerwerObrazu() {
  if (otwarty_) std::ignore = rdzen::obrazZamknij(Zycie::procesu());
}

QCoro::Task<> SerwerObrazu::otworz(std::string plik, int szerokosc, int obrot) {
  co_await rdzen::obrazOtworz(zycie_, plik,
                              OpcjeObrazu{static_cast<std::uint32_t>(szerokosc), obrot});
  otwarty_ = true;
  wyslanyPlan_ = 0;
}

bool SerwerObrazu::pokaz(double czas, Odtwarzanie::Bieg bieg) {
  if (!otwarty_) return false;
  if (const std::uint64_t plan = plan_.wersja(); std::exchange(wyslanyPlan_, plan) != plan) {
    std::vector<KawalekObrazuDto> kawalki;
    for (const KawalekObrazu& k : plan_.kawalki())
      kawalki.push_back({k.poczatek, k.koniec, k.zrodlo});
    rdzen::obrazPlan(kawalki);
    czas_ = -1;
  }
  rdzen::obrazGlowica({czas, bieg.gra, bieg.tempo});
  const std::optional<double> jest = rdzen::obrazKlatkaOs(czas);
  if (!jest || *jest == czas_) return false;
  std::optional<KlatkaDto> klatka = rdzen::obrazKlatkaDane();
  if (!klatka) return false;
  czas_ = *jest;
  obraz_ = naObraz(std::move(*klatka));
  return true;
}

}  // namespace muravel::interfejs
