// A talk of two people before three cameras and two microphones, as a saved project: 40 pieces in
// 106 seconds, with words that were cut out between every other two. One piece lasts long, one has
// no words. The second and third camera began later.
#pragma once
#include "audio/wav.h"
#include "muravel-core/media/polecenia.h"
#include "project/biblioteka.h"
#include "tony.h"

namespace muravel {

// The constructor plans the talk in memory, as words, pieces and silences; zapiszWszystko then
// turns the same plan into recordings and a project, so the analysis agrees with what can be
// heard.
class Wywiad {
 public:
  // Writes the recordings into one folder, the project into another; gives its id.
  static std::string zapisz(const std::filesystem::path& nagrania,
                            const std::filesystem::path& projekty) {
    std::filesystem::create_directories(nagrania);
    std::filesystem::create_directories(projekty);
    return Wywiad().zapiszWszystko(nagrania, projekty);
  }

 private:
  static constexpr int czestotliwosc = 48000, kawalkow = 40, dlugi = 20, bezSlow = 30;
  static constexpr double przerwa = 0.9, coSlowo = 0.4;

  Wywiad() {
    constexpr double dlugosci[] = {1.9, 1.3, 2.3, 1.1, 1.5};
    double teraz = 0;
    for (int i = 0; i < kawalkow; ++i) {
      // Five lengths add up to 8.1 s, so 40 pieces take 64.8 s; piece 20 lasts 7 s instead of 1.9,
      // and 40 gaps of 0.9 s bring the total to 105.9 s.
      const double koniec = teraz + (i == dlugi ? 7 : dlugosci[i % 5]);
      // 17 and 40 have no common factor, so the remainders don't repeat. Piece 3 gets 51 % 40 =
      // 11, hence 0.42; the values stay between 0.2 and 0.98.
      const double pewnosc = 0.2 + i * 17 % kawalkow * 0.02;  // no two alike, as in real life
      if (i > 0) analiza_.cuts.push_back({teraz - przerwa, teraz, przerwa, pewnosc});
      analiza_.segments.push_back({probka(teraz), probka(koniec)});
      // Words begin 0.1 s into a piece and must end before it does: a piece of 1.9 s holds four,
      // since a fifth would end at 1.94.
      if (i == bezSlow)
        analiza_.noSpeech.push_back(bezSlow);
      else
        for (double t = teraz + 0.1; t + trwanie_nuty < koniec; t += coSlowo) slowo(t, i % 2);
      // Lies from 0.3 to 0.54 s within the gap of 0.9 s, so it touches neither piece. Added after
      // the piece's own words, it keeps the list in order of time, which the silences below need.
      if (i % 2) slowo(koniec + 0.3, 0);  // was cut out
      teraz = koniec + przerwa;
    }
    analiza_.duration = teraz;
    double cisza = 0;
    for (const Word& slowo : analiza_.words) {
      // Words within a piece are 0.4 - 0.24 = 0.16 s apart, just enough to count as a silence.
      if (slowo.start - cisza >= 0.15) analiza_.silences.push_back({cisza, slowo.start});
      cisza = slowo.end;
    }
    analiza_.silences.push_back({cisza, teraz});
  }

  static std::int64_t probka(double czas) { return std::llround(czas * czestotliwosc); }
  void slowo(double kiedy, int kto) {
    constexpr std::pair<Ton, const char*> slowa[] = {
        {Ton::tak, "tak"}, {Ton::nie, "nie"}, {Ton::dobrze, "dobrze"}, {Ton::dom, "dom"}};
    // The four words take turns, by the number of words so far.
    const auto& [ton, tekst] = slowa[analiza_.words.size() % std::size(slowa)];
    mowia_[kto].push_back({kiedy, ton});
    analiza_.words.push_back({tekst, kiedy, kiedy + trwanie_nuty, 0.9, 0.8});
  }

  // What a microphone hears that is so near to each of them.
  Dzwiek slychac(double blisko0, double blisko1) const {
    std::vector<float> razem = zagraj(mowia_[0], analiza_.duration, czestotliwosc);
    const std::vector<float> drugi = zagraj(mowia_[1], analiza_.duration, czestotliwosc);
    for (std::size_t i = 0; i < razem.size(); ++i)
      razem[i] = float(blisko0 * razem[i] + blisko1 * drugi[i]);
    return {{std::move(razem)}, czestotliwosc};
  }

  void wysluchaj(const std::vector<float>& dzwiek) {
    // 240 samples, or 5 ms. A shorter rest at the end gets no peak.
    constexpr std::size_t krok = czestotliwosc / 200;
    analiza_.peakStep = krok;
    for (std::size_t i = 0; i + krok <= dzwiek.size(); i += krok) {
      const auto [lo, hi] = std::ranges::minmax(std::span(dzwiek).subspan(i, krok));
      analiza_.lo.push_back(static_cast<std::int8_t>(lo * 127));
      analiza_.hi.push_back(static_cast<std::int8_t>(hi * 127));
    }
    // One probability for two peaks, so every 10 ms, judged by the first of the pair. A tone in
    // the mix reaches 0.8 * 0.5 * 127, cut to 50, far above the limit.
    for (std::size_t i = 0; i + 1 < analiza_.hi.size(); i += 2)
      analiza_.prob.push_back(analiza_.hi[i] > 5 ? 0.9F : 0.05F);
  }

  std::string zapiszWszystko(const std::filesystem::path& nagrania,
                             const std::filesystem::path& projekty) {
    analiza_.name = "wywiad";
    analiza_.sampleRate = czestotliwosc;
    analiza_.thresholds = {0.85, 0.6, 0.3};
    analiza_.mode = "scripted";
    std::vector<PlikSynchro> pliki;
    const auto dodaj = [&](const std::string& nazwa, double off) {
      const bool kamera = nazwa.ends_with(".mov");
      // The list is looked at before the file is added, so only the first camera gets obraz.
      pliki.push_back({.nazwa = nazwa,
                       .sciezka = nagrania / nazwa,
                       .off = off,
                       .s = 1,
                       .obraz = pliki.empty(),
                       .doCiecia = !kamera});
    };
    const std::filesystem::path razem = nagrania / "razem.wav";
    const Dzwiek wszystko = slychac(0.8, 0.8);
    // Has to be written before the loop below, where ffmpeg takes the cameras' sound from it.
    zapisz_wav(wszystko, FormatProbek::calkowite16, razem);
    wysluchaj(wszystko.kanaly[0]);
    for (int i = 0; i < 3; ++i) {
      // 0, 2.48 and 4.96 s: steps of 62 whole frames at 25 a second. The same figure skips the
      // start of the sound, and -shortest ends the endless test picture with it.
      const double off = 2.48 * i;
      dodaj("kamera-" + std::to_string(i + 1) + ".mov", off);
      ffmpeg(fmt::format("-f lavfi -i testsrc2=s=320x180:r=25 -ss {} -i '{}' -shortest "
                         "-c:v libx264 -preset ultrafast -g 25 -pix_fmt yuv420p -c:a pcm_s16le",
                         off, razem.string()),
             nagrania / pliki.back().nazwa);
    }
    for (int kto = 0; kto < 2; ++kto) {
      dodaj("mikrofon-" + std::to_string(kto + 1) + ".wav", 0);
      // Each microphone hears its own speaker in full and the other at a tenth.
      zapisz_wav(slychac(kto ? 0.1 : 1, kto ? 1 : 0.1), FormatProbek::calkowite16,
                 nagrania / pliki.back().nazwa);
    }
    Projekt opis{.nazwa = "Wywiad",
                 .zrodloNazwa = pliki[0].nazwa,
                 .sciezka = pliki[0].sciezka,
                 .tryb = "scripted",
                 .trwanie = analiza_.duration,
                 .synchro = pliki};
    return nowy_projekt(projekty, opis, analiza_, {.segments = analiza_.segments}).id;
  }

  AnalysisResult analiza_;
  // The tones of each speaker, by the number that slowo gets as kto.
  std::vector<Nuta> mowia_[2];
};

}  // namespace muravel
