/*
 * Remembers a colour table's file name for each camera or recording, by number. podGlowica gives
 * the number at the playhead, with which tablica and plik find the table. ustaw and usun change
 * the map and end in zmieniono, which sets the message and a new version and then informs the
 * saving and the view. przyjmij replaces the whole map and gives only a new version; it reads the
 * form that doZapisu writes, with numbers as text.
 */
#include "interface/model/tablice_kolorow.h"

#include <charconv>

#include "interface/bridge/wywolania.h"
#include "interface/podstawy/bledy.h"
#include "interface/stan/l10n.h"
#include "wspolne/tekst.h"

namespace muravel::interfejs {

TabliceKolorow::TabliceKolorow(const Nagranie& nagranie, const Glowica& glowica,
                               const Kamery& kamery, Otoczenie& otoczenie)
    : nagranie_(nagranie), glowica_(glowica), kamery_(kamery), otoczenie_(otoczenie) {
  if (nagranie.projekt().montaz) przyjmij(nagranie.projekt().montaz->kolory);
}

void TabliceKolorow::przyjmij(const std::vector<std::pair<std::string, std::string>>& zapisane) {
  tablice_.clear();
  for (const auto& [numer, nazwa] : zapisane) {
    int klip = 0;
    const char* const koniec = numer.data() + numer.size();
    // The whole text must be a number that fits an int: "12" is taken, while "12a" and an empty
    // text are skipped. If a number comes twice, the later name stays.
    if (const auto r = std::from_chars(numer.data(), koniec, klip);
        r.ec == std::errc() && r.ptr == koniec)
      tablice_[klip] = nazwa;
  }
  wersja_ = nowaWersja();
}

int TabliceKolorow::podGlowica() const {
  if (!kamery_.maMulticam()) return glowica_.klipPodGlowica();
  // No camera at the playhead, or a negative number, counts as camera 0.
  return std::max(kamery_.kameraPodGlowica().value_or(0), 0);
}

const std::string* TabliceKolorow::tablica(int klip) const {
  const auto jest = tablice_.find(klip);
  return jest == tablice_.end() ? nullptr : &jest->second;
}

std::optional<std::string> TabliceKolorow::plik(int klip) const {
  const std::string* const nazwa = tablica(klip);
  if (!nazwa) return std::nullopt;
  return tekst_sciezki(std::filesystem::path(nagranie_.projekt().folder) / "kolory" /
                       nazwa_pliku(*nazwa));
}

QString TabliceKolorow::nazwaKlipu(int klip) const {
  if (kamery_.maMulticam() && klip >= 0 && klip < kamery_.ile())
    return QString::fromStdString(kamery_.listaKamer()[static_cast<std::size_t>(klip)].nazwa);
  const ProjektInfo& info = nagranie_.projekt().info;
  // With three recordings, 1 gives the second one's name, while 3 or -1 falls back to the name of
  // the source.
  const bool jeden = info.klipy.size() < 2 || klip < 0 || klip >= std::ssize(info.klipy);
  return QString::fromStdString(jeden ? info.zrodloNazwa
                                      : info.klipy[static_cast<std::size_t>(klip)].nazwa);
}

void TabliceKolorow::ustaw(int klip, const std::filesystem::path& plik) {
  // The map changes only after the core has accepted the file, so the previous table stays when
  // this throws.
  const WynikTablicy wynik = rdzen::wchlonLut(nagranie_.id(), plik);
  if (wynik.blad || !wynik.nazwa)
    throw BladDoPokazania(
        "LUT: " + (wynik.blad ? T(wynik.blad->komunikat, tekstyQt(wynik.blad->argumenty)) : "")
                      .toStdString());
  tablice_[klip] = *wynik.nazwa;
  zmieniono(T("color: {0} → “{1}”", {QString::fromStdString(*wynik.nazwa), nazwaKlipu(klip)}));
}

void TabliceKolorow::usun(int klip) {
  // A number without a table is no error: the message and the notices come all the same.
  tablice_.erase(klip);
  zmieniono(T("color removed from “{0}”", {nazwaKlipu(klip)}));
}

void TabliceKolorow::zmieniono(QString komunikat) {
  komunikat_ = std::move(komunikat);
  gasniecie_.za(std::chrono::seconds(8));
  // Set before the notices, so that whoever reacts to them already sees the new version.
  wersja_ = nowaWersja();
  otoczenie_.doZapisu.powiadom();
  otoczenie_.zmiany.powiadom();
}

std::vector<std::pair<std::string, std::string>> TabliceKolorow::doZapisu() const {
  std::vector<std::pair<std::string, std::string>> wynik;
  // The map is sorted by number, so the same tables are written in the same order.
  for (const auto& [klip, nazwa] : tablice_) wynik.emplace_back(std::to_string(klip), nazwa);
  return wynik;
}

}  // namespace muravel::interfejs
