#include "interface/model/zapis.h"

#include "interface/bridge/wywolania.h"
#include "interface/stan/l10n.h"
#include "wspolne/bledy.h"
#include "wspolne/tekst.h"

namespace muravel::interfejs {

using namespace std::chrono_literals;

Zapis::Zapis(Nagranie& nagranie, const Montaz& montaz, const Glowica& glowica, const Kamery& kamery,
             const Sciezki& sciezki, const TabliceKolorow& tablice,
             const DziennikOdsluchu& dziennik, Otoczenie& otoczenie)
    : nagranie_(nagranie),
      montaz_(montaz),
      glowica_(glowica),
      kamery_(kamery),
      sciezki_(sciezki),
      tablice_(tablice),
      dziennik_(dziennik),
      otoczenie_(otoczenie),
      stan_{Stan::zapisany, T("saved")} {
  otoczenie_.doZapisu.sluchaj(zycie_, [this] {
    ++zmian_;
    if (!odlozony_.chodzi()) najpozniej_ = teraz() + 3;
    const double zostalo = std::clamp(najpozniej_ - teraz(), 0.0, 0.8);
    odlozony_.za(std::chrono::milliseconds(std::lround(zostalo * 1000)));
    ustawStan({Stan::zapisuje, T("saving")});
  });
}

Zapis::~Zapis() {
  strzez([this] {
    if (niezapisane())
      static_cast<void>(rdzen::zapiszMontaz(Zycie::procesu(), nagranie_.id(), montazDto()));
  });
}

QCoro::Task<bool> Zapis::zapiszTeraz() {
  odlozony_.stop();
  const std::uint64_t prosba = ++prosb_;
  const auto wejscie = co_await kolej_.wejdz(zycie_);
  // One that began after this call, while it waited, had the same state or a newer one.
  co_return objetychProsb_ >= prosba ? udany_ : co_await zapisz();
}

QCoro::Task<bool> Zapis::zapisz() {
  objetychProsb_ = prosb_;
  const std::uint64_t zmian = zmian_;
  udany_ = false;
  trwa_ = true;
  try {
    co_await rdzen::zapiszMontaz(zycie_, nagranie_.id(), montazDto());
    udany_ = true;
    plik_ = stanPliku();
    zapisanychZmian_ = zmian;
    if (!niezapisane()) ustawStan({Stan::zapisany, T("saved")});
  } catch (const std::exception& blad) {
    pokazBlad(blad);
  }
  trwa_ = false;
  co_return udany_;
}

QCoro::Task<bool> Zapis::zapiszJako(std::string nazwa) {
  if (!co_await zapiszTeraz()) co_return false;
  const auto wejscie = co_await kolej_.wejdz(zycie_);  // changes made meanwhile go to the copy
  try {
    NazwaProjektu kopia{std::string(przyciety(nazwa))};
    if (kopia.tekst.empty())
      kopia.tekst =
          T("{0} copy", {QString::fromStdString(nagranie_.projekt().info.nazwa)}).toStdString();
    const ProjektInfo info = co_await rdzen::zapiszJako(zycie_, nagranie_.id(), kopia);
    otoczenie_.log("zapisz jako → {} „{}\"", info.id.tekst, info.nazwa);
    const std::filesystem::path stary = nagranie_.projekt().folder;
    nagranie_.przejdzNaKopie(info, tekst_sciezki(stary.parent_path() / info.id.tekst));
    if (!co_await zapisz()) co_return false;
    if (!niezapisane())
      ustawStan({Stan::zapisany, T("saved as “{0}”", {QString::fromStdString(info.nazwa)})});
    co_return true;
  } catch (const std::exception& blad) {
    pokazBlad(blad);
    co_return false;
  }
}

void Zapis::ustawStan(Stan stan) {
  if (stan == stan_) return;
  stan_ = std::move(stan);
  otoczenie_.zmiany.powiadom();
}

// The bar has room for a few words: what happened, not that it did to the projects folder.
void Zapis::pokazBlad(const std::exception& blad) {
  const auto* const znany = dynamic_cast<const Blad*>(&blad);
  const bool folder = znany && znany->jest(bledy::biblioteka);
  const QString powod = folder ? powodBledu(*znany) : tekstBleduRdzenia(blad);
  ustawStan({Stan::nieudany, T("NOT SAVED") + ": " + powod});
}

std::optional<StanPliku> Zapis::stanPliku() const try {
  return stan_pliku(std::filesystem::path(nagranie_.projekt().folder) / "montaz.json");
} catch (const BladSystemu&) {
  return std::nullopt;
}

MontazDto Zapis::montazDto() const {
  const StanMontazu& stan = montaz_.stan();
  const MontazDto zapisany = nagranie_.projekt().montaz.value_or(MontazDto());
  MontazDto dto{.segments = stan.segments.lista(),
                .handMade = stan.handMade->lista(),
                .playhead = glowica_.playhead(),
                .review = dziennik_.odsluchTeraz(),
                .sciezki = zapisany.sciezki,
                .kolory = tablice_.doZapisu(),
                .przeniesione = stan.przeniesione->lista(),
                .luz = stan.luzZastosowany,
                .luzKonce = stan.mapaLuzu->luzKonce,
                .luzPoczatki = stan.mapaLuzu->luzPoczatki,
                .plan = kamery_.doZapisu()};
  if (!sciezki_.wszystkie().empty()) {
    dto.sciezki.clear();
    for (const SciezkaPodgladu& s : sciezki_.wszystkie())
      dto.sciezki.push_back({.trackID = s.trackID,
                             .gain = s.gain,
                             .mute = s.mute,
                             .solo = s.solo,
                             .ukryta = s.ukryta,
                             .doAnalizy = s.doAnalizy});
    for (const SciezkaMontazu& s : zapisany.sciezki)  // those of recordings that are away
      if (!std::ranges::count(dto.sciezki, s.trackID, &SciezkaMontazu::trackID))
        dto.sciezki.push_back(s);
  }
  return dto;
}

}  // namespace muravel::interfejs
