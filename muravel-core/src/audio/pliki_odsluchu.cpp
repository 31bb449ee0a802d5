/*
 * Makes files for hearing an edit or several tracks at once. For an edit, Sklejka joins the
 * segments, the result goes into one float WAV, and the joint positions become pieces in seconds,
 * which edl_tekst can turn into edit list lines. Tracks are read in step, block by block, and
 * written as pairs of channels. wav_zgodne later judges such a joined file by its header.
 */
#include "audio/pliki_odsluchu.h"

#include <algorithm>

#include <fmt/format.h>

#include "audio/sklejka.h"
#include "audio/wav.h"
#include "wspolne/bledy.h"
#include "wspolne/liczby.h"
#include "wspolne/tekst.h"

namespace muravel {

namespace fs = std::filesystem;

namespace {

// A track's part of the joined file: silent where the track has ended.
Kanaly stereo(const Kanaly& sciezka, std::size_t ramek) {
  Kanaly wynik(2, std::vector<float>(ramek));
  domiksuj(wynik, 0, widok(sciezka), 1);
  return wynik;
}

}  // namespace

std::vector<KawalekEdl> sklej_z_przenikaniem(const fs::path& wav, const std::vector<Seg>& segmenty,
                                             const fs::path& cel) {
  CzytnikWav zrodlo(wav);
  Sklejka sklejka(zrodlo, segmenty, Sklejka::SkokWstecz::wyciszony);
  zapisz_wav(sklejka, FormatProbek::zmiennoprzecinkowe32, cel);

  const auto sekundy = [&](std::int64_t ramek) {
    return static_cast<double>(ramek) / sklejka.czestotliwosc();
  };
  std::vector<KawalekEdl> kawalki;
  const std::vector<std::int64_t>& poczatki = sklejka.poczatki();
  // One more start than pieces: 0, 100 and 300 give lengths of 100 and 200. Segments that Sklejka
  // left out have no piece, so indices may differ from those in `segmenty`.
  for (std::size_t i = 1; i < poczatki.size(); ++i)
    kawalki.push_back({cel, sekundy(poczatki[i - 1]), sekundy(poczatki[i] - poczatki[i - 1])});
  return kawalki;
}

std::string edl_tekst(const std::vector<KawalekEdl>& kawalki) {
  std::string tekst;
  for (const auto& [plik, poczatek, dlugosc] : kawalki) {
    const std::string sciezka = tekst_sciezki(plik);
    // The size in bytes lets a path hold commas: `a,b.wav` becomes `%7%a,b.wav`.
    tekst += fmt::format("%{}%{},{},{}\n", sciezka.size(), sciezka, dziesietny_tekst(poczatek),
                         dziesietny_tekst(dlugosc));
  }
  return tekst;
}

void zapisz_sciezki_razem(const std::vector<fs::path>& sciezki, const fs::path& cel) {
  if (sciezki.empty()) throw Blad("brak ścieżek");
  // The header counts channels in 16 bits: 32767 tracks take 65534, one more would need 65536.
  if (sciezki.size() >= 32768) throw Blad("za dużo ścieżek");
  std::vector<CzytnikWav> czytniki;
  for (const fs::path& sciezka : sciezki) {
    const CzytnikWav& nowy = czytniki.emplace_back(sciezka);
    if (nowy.czestotliwosc() != czytniki.front().czestotliwosc())
      throw Blad(fmt::format("ścieżki w różnym tempie: {} i {} Hz",
                             czytniki.front().czestotliwosc(), nowy.czestotliwosc()));
  }
  try {
    // The first track sets the length: shorter ones are padded by stereo, longer ones are cut
    // here.
    const std::int64_t ramek = czytniki.front().ramek();
    PisarzWav pisarz(cel, {2 * sciezki.size(), czytniki.front().czestotliwosc()},
                     static_cast<std::uint64_t>(ramek));
    for (std::int64_t od = 0; od < ramek; od += ramek_na_raz) {
      const std::int64_t ile = std::min(ramek_na_raz, ramek - od);
      Kanaly blok;
      for (CzytnikWav& czytnik : czytniki)
        std::ranges::move(stereo(czytnik.czytaj(od, ile), static_cast<std::size_t>(ile)),
                          std::back_inserter(blok));
      pisarz.dopisz(blok);
    }
    pisarz.zakoncz();
  } catch (const BladZapisuWav& blad) {
    throw Blad(bledy::przy_pliku, {tekst_sciezki(cel)}, blad.powod());
  }
}

bool wav_zgodne(const fs::path& sciezka, std::size_t ile_sciezek, const fs::path& razem) {
  try {
    // Samples aren't compared. Three tracks need six channels, and `sciezka` has to be the track
    // that set the length.
    const NaglowekWav wzor = naglowek_wav(sciezka), naglowek = naglowek_wav(razem);
    return ile_sciezek > 0 && naglowek.kompletny() && naglowek.kanalow == 2 * ile_sciezek &&
           naglowek.czestotliwosc == wzor.czestotliwosc && naglowek.zmiennoprzecinkowe &&
           naglowek.bity == 32 && naglowek.ramek() == wzor.ramek();
  } catch (const Blad&) {
    return false;
  }
}

}  // namespace muravel
