// Several recordings as one sound: at the same time, or one after another. Hours of them never
// stand in memory.
#pragma once
#include "audio/dzwiek.h"
#include "audio/wav_roboczy.h"
#include "support/przerwanie.h"
#include "wspolne/blad.h"
#include "wspolne/rekordy.h"

#include <filesystem>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace muravel {

// "Nie ma czego złożyć.", or a clip whose rate isn't the first one's.
class BladKlipow : public Blad {
 public:
  using Blad::Blad;
};

// Sources that sound together, each at its gain, added up as they are read. A source with fewer
// channels repeats its last one, and one that ends early is silent from there on. The middle of
// surround sound is heard in stereo too.
class Miks : public ZrodloDzwieku {
 public:
  struct Wejscie {
    std::unique_ptr<ZrodloDzwieku> zrodlo;
    float gain = 1;
  };
  // At least one source, all at one rate.
  Miks(std::vector<Wejscie> wejscia, std::size_t kanalow, std::int64_t ramek)
      : wejscia_(std::move(wejscia)), kanalow_(kanalow), ramek_(ramek) {}

  std::size_t kanalow() const override { return kanalow_; }
  std::uint32_t czestotliwosc() const override { return wejscia_.front().zrodlo->czestotliwosc(); }
  std::int64_t ramek() const override { return ramek_; }
  Kanaly czytaj(std::int64_t od, std::int64_t ile) override;

  // In the order of the sources; those without a gain fall silent.
  void ustaw_glosnosci(std::span<const float> gain);

 private:
  std::vector<Wejscie> wejscia_;
  std::size_t kanalow_;
  std::int64_t ramek_;
};

enum class DlugoscMiksu { pierwszego, najdluzszego };

// The mix of recordings; the first one decides the rate, and channels too unless a stereo one is
// heard beside a mono one. No recording gives a sound without channels.
std::unique_ptr<ZrodloDzwieku> wczytaj_zrodlo_miksu(
    std::span<const ZrodloMiksu> zrodla, const Przerwanie& przerwanie = {},
    DlugoscMiksu dlugosc = DlugoscMiksu::pierwszego);

// The same mix, into a WAV file.
void zapisz_zrodlo_wav(std::span<const ZrodloMiksu> zrodla, const std::filesystem::path& cel,
                       DlugoscMiksu dlugosc = DlugoscMiksu::pierwszego);

// Stereo whose channels are the same sound becomes mono. Reads all of it.
std::unique_ptr<ZrodloDzwieku> stereo_czy_mono(std::unique_ptr<ZrodloDzwieku> dzwiek,
                                               const Przerwanie& przerwanie = {});

struct DolaczonyKlip {
  std::string nazwa;                       // of its file
  std::uint64_t poczatek = 0, koniec = 0;  // frames of the joined sound
};

struct PolaczoneKlipy {
  std::uint32_t czestotliwosc = 0;
  std::size_t kanalow = 0;
  std::vector<DolaczonyKlip> klipy;  // those that have sound
};

// Writes clips one after another into a WAV file, which has as many channels as the one with most.
PolaczoneKlipy zmiksuj(std::span<const std::filesystem::path> klipy,
                       const std::filesystem::path& cel, const Przerwanie& przerwanie = {});

}  // namespace muravel
