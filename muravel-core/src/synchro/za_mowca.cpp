#include "synchro/za_mowca.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <numeric>
#include <utility>

#include "audio/wav.h"
#include "support/liczenie.h"
#include "synchro/kamery.h"
#include "synchro/plan_kamer.h"

namespace muravel {
namespace {

constexpr std::int32_t cisza = -1, naraz = -2;  // instead of a camera: nobody speaks, several do

std::size_t krokow(double sekund) {
  return std::max<std::size_t>(static_cast<std::size_t>(sekund / krok_aktywnosci), 1);
}

// The level that a twentieth of the values stays below.
float dno(std::vector<float> wartosci) {
  const auto dno = wartosci.begin() + static_cast<std::ptrdiff_t>(double(wartosci.size()) * 0.05);
  std::ranges::nth_element(wartosci, dno);
  return *dno;
}

// --- Loudness curves

// Decibels over time. The recorder ran from step `od` to `ku`; elsewhere another one may stand in,
// but not for a camera.
struct Krzywa {
  std::vector<float> glosnosc;
  std::size_t od = 0, ku = 0;
  Zasieg czas;  // the same exactly, in seconds
};

Krzywa krzywa_glosnosci(const SciezkaNaOsi& sciezka) {
  constexpr float cyfrowa_cisza = -100;
  CzytnikWav dzwiek(sciezka.plik);
  const auto okno = std::max<std::int64_t>(
      static_cast<std::int64_t>(dzwiek.czestotliwosc() * krok_aktywnosci), 1);
  const std::int64_t poczatek = sciezka.zasieg.poczatek.nr, koniec = sciezka.zasieg.koniec.nr;
  Krzywa krzywa;
  std::vector<float>& glosnosc = krzywa.glosnosc;
  glosnosc.reserve(dzwiek.ramek() / okno);
  for (std::int64_t od = 0; od + okno <= dzwiek.ramek(); od += okno) {
    const bool nagrane = !sciezka.wideo || (od + okno > poczatek && od < koniec);
    const double moc = nagrane ? srednia_kwadratow(do_mono(dzwiek.czytaj(od, okno))) : 0;
    glosnosc.push_back(10 * std::log10(std::max(moc, 1e-12)));
  }
  const double hz = dzwiek.czestotliwosc();
  krzywa.czas = {double(poczatek) / hz, double(koniec) / hz};
  krzywa.ku = std::min<std::size_t>(koniec / okno, glosnosc.size());
  krzywa.od = std::min<std::size_t>((poczatek + okno - 1) / okno, krzywa.ku);
  // A recorder that was off for a while doesn't make the rest look like speech.
  std::vector<float> slyszalne;
  std::ranges::copy_if(glosnosc, std::back_inserter(slyszalne),
                       [](float w) { return w > cyfrowa_cisza; });
  if (slyszalne.empty()) return krzywa;
  const float najciszej = dno(std::move(slyszalne));
  for (float& w : glosnosc)
    if (!(w > cyfrowa_cisza)) w = najciszej;
  return krzywa;
}

struct DzwiekKamery {
  Krzywa krzywa;
  std::int32_t kamera;
};

// Each camera's own sound, where it has a place on the timeline.
std::vector<DzwiekKamery> dzwiek_kamer(const UlozenieNaOsi& ulozenie,
                                       std::span<const Kamera> kamery) {
  std::vector<DzwiekKamery> wynik;
  for (std::size_t i = 0; i < kamery.size(); ++i) {
    const auto sciezka = std::ranges::find(ulozenie.sciezki, sciezka_dzwieku(kamery[i].plik),
                                           &SciezkaNaOsi::trackID);
    if (sciezka != ulozenie.sciezki.end() && sciezka->wideo)
      wynik.push_back({krzywa_glosnosci(*sciezka), static_cast<std::int32_t>(i)});
  }
  return wynik;
}

double korelacja(std::span<const float> a, std::span<const float> b) {
  const double n = double(a.size());
  const double srednia_a = std::accumulate(a.begin(), a.end(), 0.0) / n;
  const double srednia_b = std::accumulate(b.begin(), b.end(), 0.0) / n;
  double iloczyny = 0, kwadraty_a = 0, kwadraty_b = 0;
  for (std::size_t i = 0; i < a.size(); ++i) {
    const double x = a[i] - srednia_a, y = b[i] - srednia_b;
    iloczyny += x * y;
    kwadraty_a += x * x;
    kwadraty_b += y * y;
  }
  return iloczyny / (std::sqrt(kwadraty_a) * std::sqrt(kwadraty_b) + 1e-12);
}

// How surely two recorders heard the same while both ran: the longer that was, the more it says.
double podobienstwo(const Krzywa& a, const Krzywa& b) {
  const std::size_t od = std::max(a.od, b.od), ku = std::min(a.ku, b.ku);
  if (od >= ku) return 0;
  const auto wspolne = [&](const Krzywa& krzywa) {
    return std::span(krzywa.glosnosc).subspan(od, ku - od);
  };
  return std::atanh(0.999 * korelacja(wspolne(a), wspolne(b))) * std::sqrt(double(ku - od));
}

// --- Cameras that split their films

struct CzescFilmu {
  std::int32_t kamera;  // as which it counts
  Zasieg czas;
  const Krzywa* mikrofon = nullptr;  // that hears most alike
  double podobienstwo = -1;
};

// The parts of one film never ran together, but for a moment.
bool razem(const Zasieg& a, const Zasieg& b) {
  return std::min(a.end, b.end) - std::max(a.start, b.start) > 1;
}

bool sa_kolejne_filmy(const UlozenieNaOsi& ulozenie) {
  Probka ostatni_poczatek{0}, pierwszy_koniec{std::numeric_limits<std::int64_t>::max()};
  for (const SciezkaNaOsi& sciezka : ulozenie.sciezki) {
    if (!sciezka.wideo) continue;
    ostatni_poczatek = std::max(ostatni_poczatek, sciezka.zasieg.poczatek);
    pierwszy_koniec = std::min(pierwszy_koniec, sciezka.zasieg.koniec);
  }
  return pierwszy_koniec - ostatni_poczatek <= std::int64_t{ulozenie.czestotliwosc};
}

// The plan knows one camera for each speaker. Where that one had not begun yet or had ended, the
// other parts of its film are shown: those that hear the same microphone best.
std::vector<Ujecie> z_czesci_filmow(std::vector<Ujecie> plan, std::span<const DzwiekKamery> kamery,
                                    std::span<const Krzywa> mikrofony) {
  constexpr double styk = 0.005;  // seconds by which sound can miss where two parts meet
  std::vector<CzescFilmu> czesci;
  for (const auto& [krzywa, kamera] : kamery) {
    CzescFilmu& czesc = czesci.emplace_back(kamera, krzywa.czas);
    for (const Krzywa& mikrofon : mikrofony)
      if (const double p = podobienstwo(krzywa, mikrofon); p > czesc.podobienstwo)
        czesc.mikrofon = &mikrofon, czesc.podobienstwo = p;
  }
  std::ranges::sort(czesci, {}, &CzescFilmu::podobienstwo);  // the last one has the last word

  const std::vector<Ujecie> ujecia = plan;
  const double koniec = double(mikrofony.front().glosnosc.size()) * krok_aktywnosci;
  for (std::size_t i = 0; i < ujecia.size(); ++i) {
    const double nastepne = i + 1 < ujecia.size() ? ujecia[i + 1].od : koniec;
    const auto pokazana = std::ranges::find(czesci, ujecia[i].kamera, &CzescFilmu::kamera);
    if (pokazana == czesci.end()) continue;
    for (const CzescFilmu& czesc : czesci)
      if (&czesc == &*pokazana ||
          (czesc.mikrofon == pokazana->mikrofon && !razem(czesc.czas, pokazana->czas)))
        plan = plan_ustaw(plan,
                          {std::max(czesc.czas.start - styk, ujecia[i].od),
                           std::min(czesc.czas.end + styk, nastepne)},
                          czesc.kamera);
  }
  std::erase_if(plan, [&](const Ujecie& ujecie) { return ujecie.od >= koniec; });
  return plan;
}

// For each camera the loudest of its microphones, each above its own floor.
std::vector<std::vector<float>> aktywnosc_kamer(std::span<const AktywnoscMikrofonu> mikrofony,
                                                std::size_t kamer) {
  std::vector<std::vector<float>> wynik(kamer);
  for (const auto& [glosnosc, kamera] : mikrofony) {
    if (glosnosc.empty() || kamera < 0 || std::cmp_greater_equal(kamera, kamer)) continue;
    const float najciszej = dno(glosnosc);
    std::vector<float>& aktywnosc = wynik[kamera];
    aktywnosc.resize(std::max(aktywnosc.size(), glosnosc.size()));
    for (std::size_t i = 0; i < glosnosc.size(); ++i)
      aktywnosc[i] = std::max(aktywnosc[i], glosnosc[i] - najciszej);
  }
  return wynik;
}

// --- Who speaks

// How far each value stands above the curve's floor, as a mean over a quarter of a second.
std::vector<double> wyrownana(std::span<const float> glosnosc) {
  const float najciszej = dno({glosnosc.begin(), glosnosc.end()});
  std::vector<double> sumy{0};
  for (const float w : glosnosc) sumy.push_back(sumy.back() + (w - najciszej));
  const std::size_t okno = krokow(0.25), polowa = okno / 2;
  std::vector<double> wynik(glosnosc.size());
  for (std::size_t i = 0; i < wynik.size(); ++i) {
    const std::size_t od = i - std::min(i, polowa);
    const std::size_t do_ = std::min(i + okno - polowa, wynik.size());
    wynik[i] = (sumy[do_] - sumy[od]) / double(do_ - od);
  }
  return wynik;
}

// The camera of whoever speaks at each step.
std::vector<std::int32_t> mowiacy(std::span<const AktywnoscMikrofonu> mikrofony,
                                  std::size_t krokow) {
  constexpr double mowa = 12, przewaga = 6;  // decibels
  std::vector<std::vector<double>> krzywe;
  for (const AktywnoscMikrofonu& mikrofon : mikrofony)
    krzywe.push_back(wyrownana(std::span(mikrofon.glosnosc).first(krokow)));

  std::vector<std::int32_t> wynik(krokow, cisza);
  for (std::size_t i = 0; i < krokow; ++i) {
    const auto poziom = [&](std::size_t k) { return krzywe[k][i]; };
    std::size_t pierwszy = 0;
    for (std::size_t k = 1; k < krzywe.size(); ++k)
      if (poziom(k) > poziom(pierwszy)) pierwszy = k;
    if (!(poziom(pierwszy) > mowa)) continue;
    std::optional<std::size_t> drugi;
    for (std::size_t k = 0; k < krzywe.size(); ++k)
      if (k != pierwszy && (!drugi || poziom(k) > poziom(*drugi))) drugi = k;

    const std::int32_t kamera = mikrofony[pierwszy].kamera;
    const bool sam = !drugi || poziom(pierwszy) - poziom(*drugi) >= przewaga ||
                     poziom(*drugi) <= mowa || mikrofony[*drugi].kamera == kamera;
    wynik[i] = sam ? kamera : naraz;
  }
  return wynik;
}

// What the picture should change to, and for how many steps that must last first.
struct Propozycja {
  std::int32_t kamera;
  std::size_t potrzeba;
};

}  // namespace

std::vector<Ujecie> plan_za_mowca(std::span<const AktywnoscMikrofonu> mikrofony,
                                  std::optional<std::int32_t> kamera_szeroka) {
  constexpr double wyprzedzenie = 0.15, najkrotsze_ujecie = 2;  // seconds
  const std::size_t najkrotsza_mowa = krokow(0.7), dluga_cisza = krokow(4);
  if (mikrofony.empty()) return {{0, 0}};
  const std::size_t krokow = std::ranges::min(mikrofony, {}, [](const AktywnoscMikrofonu& m) {
                               return m.glosnosc.size();
                             }).glosnosc.size();
  if (krokow == 0) return {{0, 0}};

  const std::vector<std::int32_t> kamery = mowiacy(mikrofony, krokow);
  const auto pierwsza = std::ranges::find_if(kamery, [](std::int32_t k) { return k >= 0; });
  std::int32_t biezaca = kamera_szeroka.value_or(pierwsza == kamery.end() ? 0 : *pierwsza);
  std::vector<Ujecie> plan{{0, biezaca}};

  std::size_t ciszy = 0;
  const auto propozycja = [&](std::int32_t kamera) -> Propozycja {
    if (kamera >= 0) {
      ciszy = 0;
      return {kamera, najkrotsza_mowa};
    }
    if (!kamera_szeroka) return {biezaca, 0};
    if (kamera == naraz || ++ciszy >= dluga_cisza) return {*kamera_szeroka, 1};
    return {biezaca, 0};
  };

  std::int32_t kandydat = biezaca;  // the shown camera: none
  std::size_t od = 0;               // the step from which on the candidate is proposed
  for (std::size_t i = 0; i < krokow; ++i) {
    const auto [kamera, potrzeba] = propozycja(kamery[i]);
    if (kandydat != kamera) od = i;
    kandydat = kamera;
    if (kamera == biezaca) continue;
    if (i + 1 - od < potrzeba) continue;
    const double czas = std::max(
        {double(od) * krok_aktywnosci - wyprzedzenie, plan.back().od + najkrotsze_ujecie, 0.0});
    if (czas > double(i) * krok_aktywnosci) continue;
    plan.push_back({czas, kamera});
    biezaca = kamera;
  }
  return uporzadkuj_ujecia(std::move(plan));
}

PlanZaMowca zbuduj_plan_kamer(const UlozenieNaOsi& ulozenie, const Projekt& projekt,
                              Montaz& montaz) {
  const std::vector<Kamera> kamery = lista_kamer(projekt);
  std::vector<DzwiekKamery> kamer;  // read when first needed
  const auto najpodobniejsza = [&](const Krzywa& mikrofon) {
    if (kamer.empty()) kamer = dzwiek_kamer(ulozenie, kamery);
    const auto kamera = std::ranges::max_element(
        kamer, {}, [&](const DzwiekKamery& k) { return podobienstwo(k.krzywa, mikrofon); });
    return kamera == kamer.end() ? 0 : kamera->kamera;
  };

  std::vector<AktywnoscMikrofonu> mikrofony;
  std::vector<Krzywa> krzywe;  // of recorders
  auto przypisane = montaz.kameraMikrofonu.value_or(std::map<std::string, std::int32_t>{});
  for (const SciezkaNaOsi& sciezka : ulozenie.sciezki) {
    if (sciezka.wideo) continue;
    Krzywa mikrofon = krzywa_glosnosci(sciezka);
    const auto [wpis, nowy] = przypisane.try_emplace(std::to_string(sciezka.trackID));
    if (nowy) wpis->second = najpodobniejsza(mikrofon);
    mikrofony.push_back({mikrofon.glosnosc, wpis->second});
    krzywe.push_back(std::move(mikrofon));
  }
  if (mikrofony.empty())
    for (auto& [krzywa, kamera] : dzwiek_kamer(ulozenie, kamery))
      mikrofony.push_back({std::move(krzywa.glosnosc), kamera});
  else
    montaz.kameraMikrofonu = std::move(przypisane);

  std::vector<Ujecie> plan{{0, 0}};
  if (!kamery.empty()) plan = plan_za_mowca(mikrofony, montaz.kameraSzeroka);
  if (!krzywe.empty() && sa_kolejne_filmy(ulozenie))
    plan = z_czesci_filmow(
        std::move(plan), kamer.empty() ? dzwiek_kamer(ulozenie, kamery) : std::move(kamer), krzywe);
  return {.plan = std::move(plan), .aktywnosc = aktywnosc_kamer(mikrofony, kamery.size())};
}

}  // namespace muravel
