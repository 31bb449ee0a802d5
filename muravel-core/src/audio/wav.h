// WAV files of any size: beyond 4 GiB they are written as RF64. A file appears under its name only
// when it is complete.
#pragma once
#include "audio/dzwiek.h"
#include "platforma/pliki.h"

#include "support/przerwanie.h"
#include "wspolne/blad.h"

#include <filesystem>

namespace muravel {

struct NaglowekWav {
  std::uint64_t poczatek_danych = 0;  // where the first sample lies in the file
  std::uint64_t dlugosc_danych = 0;   // bytes that are there, in whole blocks
  std::uint64_t zadeklarowane = 0;    // bytes that the file says it holds
  std::uint64_t rozmiar_pliku = 0;
  std::uint32_t czestotliwosc = 0;
  std::uint16_t kanalow = 0;
  std::uint16_t blok = 0;  // bytes of one frame: a sample of every channel
  std::uint16_t bity = 0;  // of a sample as it is stored, padding included
  bool zmiennoprzecinkowe = false;
  bool rf64 = false;

  std::uint64_t ramek() const { return dlugosc_danych / blok; }
  // Nothing is missing, and nothing follows the samples.
  bool kompletny() const;
};

// Throws with the path and the reason.
NaglowekWav naglowek_wav(const std::filesystem::path& sciezka);
bool jest_wav(const std::filesystem::path& sciezka);

class CzytnikWav : public ZrodloDzwieku {
 public:
  explicit CzytnikWav(const std::filesystem::path& sciezka);  // throws as naglowek_wav does

  const NaglowekWav& naglowek() const { return naglowek_; }

  std::size_t kanalow() const override { return naglowek_.kanalow; }
  std::uint32_t czestotliwosc() const override { return naglowek_.czestotliwosc; }
  std::int64_t ramek() const override { return static_cast<std::int64_t>(naglowek_.ramek()); }
  Kanaly czytaj(std::int64_t od, std::int64_t ile) override;

 private:
  std::filesystem::path sciezka_;
  Plik plik_;
  NaglowekWav naglowek_;
  std::vector<std::byte> bufor_;  // the span as it lies in the file
};

// A sound that couldn't be written: "zapis: " and why.
class BladZapisuWav : public Blad {
 public:
  explicit BladZapisuWav(Blad powod);
  const Blad& powod() const { return powod_; }

 private:
  Blad powod_;
};

enum class FormatProbek { calkowite16, calkowite24, zmiennoprzecinkowe32 };

struct FormatWav {
  std::size_t kanalow = 0;
  std::uint32_t czestotliwosc = 0;
  FormatProbek probki = FormatProbek::zmiennoprzecinkowe32;

  std::size_t blok() const;  // bytes of one frame
};

// Writes a file block by block. Until `zakoncz` whatever stood under its name stays; without it
// nothing new remains. Failures are BladZapisuWav.
class PisarzWav {
 public:
  enum class Dlugosc {
    dokladna,     // the file must get exactly that many frames
    spodziewana,  // it takes what comes; a good guess saves moving what was written
  };
  PisarzWav(std::filesystem::path cel, const FormatWav& format, std::uint64_t ramek,
            Dlugosc dlugosc = Dlugosc::dokladna);

  void dopisz(WidokKanalow kanaly);
  void dopisz(const Kanaly& kanaly);
  // All of a sound, block by block.
  void dopisz(ZrodloDzwieku& dzwiek, const Przerwanie& przerwanie = {});
  void zakoncz();

 private:
  void oproznij_bufor();

  FormatWav format_;
  Dlugosc dlugosc_;
  std::uint64_t zadeklarowane_;  // bytes of samples
  std::uint64_t dopisane_ = 0;
  std::size_t poczatek_danych_;  // room for the header of a file as long as declared
  NowaTresc tresc_;
  Plik plik_;
  std::vector<std::byte> bufor_;  // what isn't in the file yet
  std::size_t w_buforze_;
};

// A file of this sound alone. Without channels nothing is written.
void zapisz_wav(ZrodloDzwieku& dzwiek, FormatProbek probki, const std::filesystem::path& cel,
                const Przerwanie& przerwanie = {});
void zapisz_wav(const Dzwiek& dzwiek, FormatProbek probki, const std::filesystem::path& cel);

}  // namespace muravel
