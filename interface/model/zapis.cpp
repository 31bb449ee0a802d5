/*
 * Carries the edit from memory to the stored project and takes in what others have stored there. A
 * change signal sets a timer, the timer asks for a save, and `kolej_` lets one request at a time
 * through to the core. `dysk_->znany` is the last version known here: the core is told it with
 * each write, and when the write is refused it is the common base for merging both changes before
 * the next try. `zmian_` against `zapisanychZmian_` tells whether anything is still unsaved.
 */
#include "interface/model/zapis.h"

#include "interface/bridge/wywolania.h"
#include "interface/model/luz.h"
#include "interface/model/uzgodnienie.h"
#include "interface/podstawy/obok.h"
#include "interface/stan/l10n.h"
#include "wspolne/bledy.h"
#include "wspolne/tekst.h"

namespace muravel::interfejs {

using namespace std::chrono_literals;

Zapis::Zapis(Nagranie& nagranie, const Montaz& montaz, Glowica& glowica, Historia& historia,
             Kamery& kamery, Sciezki& sciezki, TabliceKolorow& tablice,
             const DziennikOdsluchu& dziennik, Otoczenie& otoczenie)
    : nagranie_(nagranie),
      montaz_(montaz),
      glowica_(glowica),
      historia_(historia),
      kamery_(kamery),
      sciezki_(sciezki),
      tablice_(tablice),
      dziennik_(dziennik),
      otoczenie_(otoczenie),
      stan_{Stan::zapisany, T("saved")} {
  otoczenie_.doZapisu.sluchaj(zycie_, [this] {
    ++zmian_;
    // The deadline is set only when no save is pending. With changes every 0.5 s from 0 on, the
    // one at 2.5 s finds 0.5 s left instead of 0.8, and the save starts at 3 s.
    if (!odlozony_.chodzi()) najpozniej_ = teraz() + 3;
    const double zostalo = std::clamp(najpozniej_ - teraz(), 0.0, 0.8);
    odlozony_.za(std::chrono::milliseconds(std::lround(zostalo * 1000)));
    ustawStan({Stan::zapisuje, T("saving")});
  });
}

Zapis::~Zapis() {
  // The coroutine gets values and a share of `dysk_`, nothing that refers to this object, because
  // it goes on after the members are gone.
  strzez([this] {
    if (niezapisane())
      uruchom(dokoncz(dysk_, nagranie_.id(), otworzony(dysk_->znany.value_or(MontazDto())),
                      montazDto()));
  });
}

QCoro::Task<PodmienionyMontaz> Zapis::podmien(std::shared_ptr<Dysk> dysk, IdProjektu id,
                                              MontazDto montaz) {
  const auto wejscie = co_await dysk->kolej.wejdz(Zycie::procesu());
  // `znany` is read only after the wait for the queue: a write that was ahead may have renewed it,
  // and with the older value this one would be refused because of our own save.
  PodmienionyMontaz wynik =
      co_await rdzen::podmienMontaz(Zycie::procesu(), id, std::move(montaz), dysk->znany);
  // After a refusal `znany` stays as it was, since the callers still need it as the base of the
  // merge.
  if (wynik.zapisany) dysk->znany = wynik.montaz;
  co_return wynik;
}

// There is no window any more that could show what came of it.
QCoro::Task<> Zapis::dokoncz(std::shared_ptr<Dysk> dysk, IdProjektu id, MontazDto baza,
                             MontazDto montaz) {
  try {
    for (;;) {
      const PodmienionyMontaz wynik = co_await podmien(dysk, id, montaz);
      if (wynik.zapisany) co_return;
      // The merge comes before the next line, which replaces the base that it needs.
      montaz = uzgodnij(baza, montaz, wynik.montaz).montaz;
      dysk->znany = baza = wynik.montaz;
    }
  } catch (const std::exception&) {  // the user left although it couldn't be saved
  }
}

QCoro::Task<bool> Zapis::zapiszTeraz() {
  odlozony_.stop();
  // Requests are numbered so that waiting ones can share a save. While 1 is being saved, 2 and 3
  // wait; 2 then starts a save that covers up to 3, and 3 just returns its result.
  const std::uint64_t prosba = ++prosb_;
  const auto wejscie = co_await kolej_.wejdz(zycie_);
  // One that began after this call, while it waited, had the same state or a newer one.
  co_return objetychProsb_ >= prosba ? udany_ : co_await zapisz();
}

QCoro::Task<Zapis::Proba> Zapis::sprobuj() {
  odlozony_.stop();
  const auto wejscie = co_await kolej_.wejdz(zycie_);
  co_return niezapisane() ? co_await zapiszRaz() : Proba::zapisany;
}

QCoro::Task<bool> Zapis::zapisz() {
  // The caller must hold `kolej_`. The count is taken before the state is read, so no later
  // request passes for covered.
  objetychProsb_ = prosb_;
  if (!niezapisane() && !sluchanoDalej()) co_return udany_ = true;
  udany_ = false;
  for (;;) {
    const Proba proba = co_await zapiszRaz();
    if (proba == Proba::nieudany) odlozony_.za(3s);  // there may be room again
    if (proba != Proba::wyprzedzony) co_return udany_ = proba == Proba::zapisany;
    // Merging would replace the edit in the middle of a gesture, so the save is put off and
    // `udany_` stays false.
    if (reka()) {  // nothing changes under it
      odlozony_.za(300ms);
      co_return false;
    }
    przyjmij(*cudzy_);
  }
}

QCoro::Task<Zapis::Proba> Zapis::zapiszRaz() {
  // Noted before the wait. If 7 changes were counted at the start and 8 at the end, 7 are marked
  // as saved and the state goes on showing that saving isn't done.
  const std::uint64_t zmian = zmian_;
  try {
    PodmienionyMontaz wynik = co_await doKonca(zycie_, podmien(dysk_, nagranie_.id(), montazDto()));
    if (!wynik.zapisany) {
      cudzy_ = std::move(wynik.montaz);
      co_return Proba::wyprzedzony;
    }
    zapisanychZmian_ = zmian;
    if (!niezapisane()) ustawStan({Stan::zapisany, T("saved")});
    co_return Proba::zapisany;
  } catch (const std::exception& blad) {
    pokazBlad(blad);
    co_return Proba::nieudany;
  }
}

QCoro::Task<bool> Zapis::odswiez() {
  const auto wejscie = co_await kolej_.wejdz(zycie_);
  const ZapisanyProjekt zapisany =
      co_await rdzen::zapisanyProjekt(zycie_, nagranie_.id(), stanPlikow_);
  // Returning before `stanPlikow_` is renewed lets the next call ask with the old value again.
  if (!zapisany.info || reka()) co_return false;
  stanPlikow_ = zapisany.stan;
  nagranie_.ustawInfo(*zapisany.info);
  if (!zapisany.montaz || zapisany.montaz == dysk_->znany) co_return false;
  co_return przyjmij(*zapisany.montaz);
}

bool Zapis::przyjmij(const MontazDto& cudzy) {
  const bool mamSwoje = niezapisane();
  const auto [wspolny, spor] = mamSwoje ? uzgodnij(otworzony(dysk_->znany.value_or(MontazDto())),
                                                   montazDto(), otworzony(cudzy))
                                        : Uzgodniony{otworzony(cudzy)};
  // Only now may the base change: the merge above, and `montazDto` within it, start from the old
  // one.
  dysk_->znany = cudzy;
  nagranie_.ustawPlan(wspolny.plan);  // for cameras that aren't loaded yet

  StanMontazu nowy = stanZ(wspolny, nagranie_);
  nowy.kamery = montaz_.stan().kamery;
  nowy.slady = montaz_.stan().slady;  // each looks first whether its place is as it was
  if (wspolny.plan && kamery_.maMulticam()) nowy.kamery = kamery_.przyjmij(*wspolny.plan);
  sciezki_.przyjmij(wspolny.sciezki);
  tablice_.przyjmij(wspolny.kolory);
  const bool inny = nowy != montaz_.stan();
  // An edit that came out the same adds no step to the history.
  if (inny) historia_.przyjmij(std::move(nowy));
  if (!slucha) glowica_.ustaw(cudzy.playhead);

  // With changes of our own the counters stay apart, because the merged edit has yet to be
  // written.
  if (!mamSwoje) {
    porzuc();
    ustawStan({Stan::zapisany, T("saved")});
  }
  if (spor) ++sporow_;
  otoczenie_.odtwarzacz.przeplanuj();
  otoczenie_.zmiany.powiadom();
  return inny;
}

// As it is when a project opens with it: on the film's frames. What an analysis stores isn't yet,
// and whoever has opened it would seem to have moved every edge.
MontazDto Zapis::otworzony(MontazDto zapisany) const {
  wpisz(doKlatek(nagranie_, stanZ(zapisany, nagranie_)), zapisany);
  return zapisany;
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
    // Not `zapiszTeraz`, which would wait for the turn that is held here. The recording has
    // already gone over to the copy, so this writes there.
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

// Where the user is now, and how long he has listened, is worth a save when he leaves, but it is no
// change.
bool Zapis::sluchanoDalej() const {
  const MontazDto zapisany = dysk_->znany.value_or(MontazDto()), teraz = montazDto();
  const auto sluchano = [](const MontazDto& m) { return m.review ? m.review->playSeconds : 0; };
  // A playhead moved from 12.0 to 12.5 s counts, one moved to 12.05 doesn't; for the seconds heard
  // any difference counts.
  return std::abs(teraz.playhead - zapisany.playhead) >= 0.1 ||
         sluchano(teraz) != sluchano(zapisany);
}

MontazDto Zapis::montazDto() const {
  // Starting from the stored edit keeps what isn't filled in below: the review when `slucha` is
  // false, and the entries of tracks that aren't loaded here.
  MontazDto dto = dysk_->znany.value_or(MontazDto());
  wpisz(montaz_.stan(), dto);
  dto.playhead = glowica_.playhead();
  if (slucha) dto.review = dziennik_.odsluchTeraz();
  dto.kolory = tablice_.doZapisu();
  dto.plan = kamery_.doZapisu();
  for (const SciezkaPodgladu& s : sciezki_.wszystkie()) {  // others' recordings are away
    const auto znana = std::ranges::find(dto.sciezki, s.trackID, &SciezkaMontazu::trackID);
    (znana == dto.sciezki.end() ? dto.sciezki.emplace_back() : *znana) = {.trackID = s.trackID,
                                                                          .gain = s.gain,
                                                                          .mute = s.mute,
                                                                          .solo = s.solo,
                                                                          .ukryta = s.ukryta,
                                                                          .doAnalizy = s.doAnalizy};
  }
  return dto;
}

}  // namespace muravel::interfejs
