#include "interface/model/tablice_kolorow.h"

#include <charconv>

#include "interface/bridge/wywolania.h"
#include "interface/podstawy/bledy.h"
#include "interface/stan/l10n.h"
#include "wspolne/tekst.h"

namespace muravel::interfejs {

TabliceKolorow::TabliceKolorow(const Nagranie& nagranie, const Montaz& montaz, Otoczenie& otoczenie)
    : nagranie_(nagranie), montaz_(montaz), otoczenie_(otoczenie) {
  if (!nagranie.projekt().montaz) return;
  for (const auto& [numer, nazwa] : nagranie.projekt().montaz->kolory) {
    int klip = 0;
    const char* const koniec = numer.data() + numer.size();
    if (const auto r = std::from_chars(numer.data(), koniec, klip);
        r.ec == std::errc() && r.ptr == koniec)
      tablice_[klip] = nazwa;
  }
}

const std::string* TabliceKolorow::tablica(int klip) const {
  const auto jest = tablice_.find(klip);
  return jest == tablice_.end() ? nullptr : &jest->second;
}

QString TabliceKolorow::nazwaKlipu(int klip) const {
  const ProjektInfo& info = nagranie_.projekt().info;
  const bool jeden = info.klipy.size() < 2 || klip < 0 || klip >= std::ssize(info.klipy);
  return QString::fromStdString(jeden ? info.zrodloNazwa
                                      : info.klipy[static_cast<std::size_t>(klip)].nazwa);
}

void TabliceKolorow::ustaw(int klip, const std::filesystem::path& plik) {
  const WynikTablicy wynik = rdzen::wchlonLut(nagranie_.id(), plik);
  if (wynik.blad || !wynik.nazwa)
    throw BladDoPokazania(
        "LUT: " + (wynik.blad ? T(wynik.blad->komunikat, tekstyQt(wynik.blad->argumenty)) : "")
                      .toStdString());
  tablice_[klip] = *wynik.nazwa;
  zmieniono();
}

void TabliceKolorow::usun(int klip) {
  if (tablice_.erase(klip)) zmieniono();
}

void TabliceKolorow::zmieniono() {
  wersja_ = nowaWersja();
  otoczenie_.doZapisu.powiadom();
  otoczenie_.zmiany.powiadom();
}

std::vector<KolorObrazuDto> TabliceKolorow::zakresy() const {
  std::vector<KolorObrazuDto> wynik;
  if (tablice_.empty()) return wynik;
  const std::filesystem::path folder = std::filesystem::path(nagranie_.projekt().folder) / "kolory";
  const ListaFragmentow& segments = montaz_.segments();
  for (int i = 0; i < segments.size(); ++i) {
    if (segments[i].cisza) continue;
    const std::string* const nazwa = tablica(nagranie_.klip(segments[i].r0));
    if (!nazwa) continue;
    const KolorObrazuDto kolor{segments.startKlipu(i), segments.startKlipu(i + 1),
                               tekst_sciezki(folder / *nazwa)};
    if (!wynik.empty() && wynik.back().lut == kolor.lut && wynik.back().do_ == kolor.od)
      wynik.back().do_ = kolor.do_;
    else
      wynik.push_back(kolor);
  }
  return wynik;
}

std::vector<std::pair<std::string, std::string>> TabliceKolorow::doZapisu() const {
  std::vector<std::pair<std::string, std::string>> wynik;
  for (const auto& [klip, nazwa] : tablice_) wynik.emplace_back(std::to_string(klip), nazwa);
  return wynik;
}

}  // namespace muravel::interfejs
