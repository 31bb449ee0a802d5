/*
 * Cuts a recording into windows, encodes them and keeps their encoder states in a work file for
 * later reading. A request for a range of windows either reads all of them back or encodes the
 * whole range again, storing the states and running the CTC head on windows it hasn't heard yet.
 * The store is only a saving: when its file can't be made or written, the states are computed
 * anew.
 */
#include "korund/nagranie.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "media/robocze.h"
#include "support/srodowisko.h"
#include "support/uuid.h"
#include "wspolne/liczby.h"

namespace muravel {
namespace {

std::span<const float> wytnij(std::span<const float> probki, const Odcinek& odcinek) {
  // The end is limited to the recording and the start to that end, so a stretch past the last
  // sample gives an empty span and the subtraction can't wrap. Of 48000 samples, 2.5 to 4 s takes
  // 40000 to 47999.
  const std::size_t ku = std::min(nasycona<std::size_t>(odcinek.koniec * 16000), probki.size());
  const std::size_t od = std::min(nasycona<std::size_t>(odcinek.start * 16000), ku);
  return probki.subspan(od, ku - od);
}

SluchCtc posluchaj(const ModelKorunda& model, const Odcinek& okno, std::span<const float> stany) {
  // Rounded up, so that a last step that is only partly filled still counts.
  const double ramek = std::ceil((okno.koniec - okno.start) / SluchCtc::krok);
  SluchCtc ctc{okno.start, {0, model.pakiet.alfabet.klas}};
  ctc.logp.dane = glowica_ctc(model.whisper, stany, nasycona<std::size_t>(ramek));
  // The rows follow from what the head gave back, not from the number of frames asked for.
  ctc.logp.wierszy = ctc.logp.dane.size() / ctc.logp.kolumn;
  return ctc;
}

}  // namespace

MagazynEnkodera::MagazynEnkodera(std::size_t okien) : zapisane_(okien) {
  try {
    miejsce_.emplace("", katalog_roboczy() / fmt::format("whisper-enc-{}.tmp", nowy_uuid()));
    plik_ = Plik::nowy(miejsce_->sciezka());
  } catch (const std::exception&) {  // the states are encoded again when needed
  }
}

void MagazynEnkodera::zachowaj(std::size_t okno, std::span<const float> stany) {
  if (!plik_) return;
  try {
    // Each window has its own place, its number times the size of the span. Writing and reading
    // must therefore use spans of one size, or the places shift.
    plik_->zapisz(std::as_bytes(stany), okno * stany.size_bytes());
    // Marked only after the write went through, so `ma` stays false for a window whose write
    // failed.
    zapisane_[okno] = true;
  } catch (const BladSystemu&) {
  }
}

bool MagazynEnkodera::wczytaj(std::size_t okno, std::span<float> stany) const {
  try {
    // A read that comes up short counts as a failure too, though it may have filled part of
    // `stany`.
    return plik_ && plik_->czytaj(std::as_writable_bytes(stany), okno * stany.size_bytes()) ==
                        stany.size_bytes();
  } catch (const BladSystemu&) {
    return false;
  }
}

NagranieKorunda::NagranieKorunda(const ModelKorunda& model, std::span<const float> probki)
    : model_(model),
      probki_(probki),
      okna_(okna_transkrypcji(probki, model.pakiet.ustawienia.okno)),
      magazyn_(okna_.size()) {}

std::vector<float> NagranieKorunda::stany_enkodera(std::size_t od, std::size_t ku) {
  const auto okno = [&](std::vector<float>& stany, std::size_t i) {
    return std::span(stany).subspan((i - od) * stanow_okna, stanow_okna);
  };
  const auto zachowane = [&] {
    for (std::size_t i = od; i < ku; ++i)
      if (!magazyn_.ma(i)) return false;
    return true;
  };
  // All or nothing: one window missing from the store means that the whole range is encoded again.
  // An empty range ends here with an empty result.
  if (zachowane()) {
    std::vector<float> stany((ku - od) * stanow_okna);
    for (std::size_t i = od; i < ku; ++i)
      if (!magazyn_.wczytaj(i, okno(stany, i))) throw Blad("whisper: magazyn enkodera");
    return stany;
  }
  std::vector<float> stany = zakoduj(std::span(okna_).subspan(od, ku - od));
  for (std::size_t i = od; i < ku; ++i) {
    magazyn_.zachowaj(i, okno(stany, i));
    // Appended only when it is the next one, which keeps `ctc_[i]` the answer for window i. With
    // windows 0 and 1 known, encoding 1 again adds nothing, 2 is added, and 3 on its own would not
    // be.
    if (i == ctc_.size()) ctc_.push_back(posluchaj(model_, okna_[i], okno(stany, i)));
  }
  return stany;
}

// Unlike `stany_enkodera`, it encodes the window again when reading fails, and it changes neither
// the store nor `ctc_`.
std::vector<float> NagranieKorunda::stan_okna(std::size_t okno) const {
  std::vector<float> stany(stanow_okna);
  if (magazyn_.ma(okno) && magazyn_.wczytaj(okno, stany)) return stany;
  return zakoduj(std::span(okna_).subspan(okno, 1));
}

std::vector<float> NagranieKorunda::zakoduj(std::span<const Odcinek> odcinki) const {
  constexpr std::size_t wartosci = ramek_mel * pasm_whispera;
  // One buffer for the whole batch, 3000 × 128 = 384000 values to a window, in the order of the
  // stretches.
  std::vector<float> mel(odcinki.size() * wartosci);
  for (std::size_t i = 0; i < odcinki.size(); ++i)
    log_mel_whispera(wytnij(probki_, odcinki[i]), model_.pakiet.filtry,
                     std::span(mel).subspan(i * wartosci, wartosci));
  return uruchom_enkoder(model_.whisper, mel);
}

std::size_t rozmiar_paczki() {
  const std::string tekst = srodowisko().whisper_paczka.tekst().value_or("");
  // Zero is treated like no number at all: both give 2.
  const auto podany = liczba_z_tekstu<std::uint64_t>(tekst);
  return podany.value_or(0) > 0 ? *podany : 2;
}

}  // namespace muravel
