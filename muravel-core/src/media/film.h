// A film on its way from recordings into a file: pictures come from a ZrodloObrazu for each
// recording and go to one PisarzFilmu. Failures are BladEksportu.
#pragma once
#include "audio/dzwiek.h"
#include "media/sonda.h"
#include "platforma/pliki.h"
#include "support/przerwanie.h"
#include "wspolne/siatka_klatek.h"

#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <variant>

struct AVFrame;

namespace muravel {

enum class KodekWideo { h264, prores_proxy, prores_lt, prores_standard, prores_hq, prores_4444 };

// A picture as the film's encoder takes it. Copies share it.
using Obraz = std::shared_ptr<const AVFrame>;

struct FormatObrazu {
  int szerokosc = 0, wysokosc = 0;
  Ulamek piksel{1, 1};  // a pixel's width to its height
  int piksele = -1;     // AVPixelFormat
  Barwy barwy;
};

Obraz klatka_czarna(const FormatObrazu& format);

struct UstawieniaFilmu {
  KodekWideo kodek = KodekWideo::h264;
  int szerokosc = 0, wysokosc = 0;  // even
  Ulamek piksel{1, 1};
  Ulamek klatek_na_sekunde;
  std::int64_t przeplywnosc = 0;  // bits per second; ProRes doesn't ask
  bool alfa = false;              // kept by prores_4444 alone
  Barwy barwy;
  double kluczowych_na_sekunde = 0.5;  // of H.264: more make jumps quick
};

// Read as the film grows; a null pointer is silent. Or a recording, whose tracks the film takes
// over as they are.
using DzwiekFilmu = std::variant<ZrodloDzwieku*, std::filesystem::path>;

class PisarzFilmu {
 public:
  PisarzFilmu(const std::filesystem::path& cel, const UstawieniaFilmu& ustawienia,
              const DzwiekFilmu& dzwiek, Przerwanie przerwanie);
  ~PisarzFilmu();

  const FormatObrazu& format() const;
  std::string koder() const;  // the encoder that this computer has

  void dodaj(const Obraz& obraz);  // the next frame
  void zakoncz();                  // the file now stands under its name

 private:
  struct Stan;
  std::unique_ptr<Stan> stan_;
};

enum class Skalowanie {
  dokladne,  // for a film that lasts: bars keep the picture's shape
  szybkie,   // for a glance at it: as large as asked
};

// What happens to a recording's pictures before they fit the film.
struct Obrobka {
  std::int32_t obrot = 0;                       // degrees clockwise, until they stand upright
  Ulamek piksel{1, 1};                          // of the upright picture
  std::optional<std::filesystem::path> kolory;  // a colour table
  FormatObrazu format;
  Skalowanie skalowanie = Skalowanie::dokladne;
};

// Tells whether a table's file is still the same; nothing when there is none.
std::optional<StanPliku> stan_tablicy(const std::filesystem::path& tablica);

struct CzasObrazu {
  double od = 0, do_ = 0;
};

// What the times of a film count from: where its sound begins, as edits do, or the file.
enum class ZegarFilmu { dzwiek, plik };

class ZrodloObrazu {
 public:
  ZrodloObrazu(const std::filesystem::path& plik, Obrobka obrobka, Przerwanie przerwanie);
  ZrodloObrazu(ZrodloObrazu&&) noexcept;
  ~ZrodloObrazu();

  // For the screen; `ustaw_format` says how large. Without any rotation the film's own. Throws a
  // Blad that names the film.
  static ZrodloObrazu do_ogladania(const std::filesystem::path& plik,
                                   std::optional<std::int32_t> obrot, ZegarFilmu zegar,
                                   Przerwanie przerwanie);

  StrumienWideo opis() const;  // its colours may be unknown
  void ustaw_format(const FormatObrazu& format);

  // What is seen when that second of the recording's sound is heard. Times that grow are quick.
  Obraz klatka(double sekunda);

  // The same step by step, for whoever shows something on the way. First a jump, if that is the
  // shortest way;
  void podejdz(double sekunda);
  // then picture after picture: false once it is reached.
  bool dalej(double sekunda);
  Obraz obraz();

  // When the picture reached last is seen, on the same clock: the first one from the beginning, the
  // last one for ever.
  CzasObrazu widoczny() const;
  std::uint64_t skokow() const;  // how often it had to jump in the file

  // For the pictures from now on. A table whose file has changed is read again.
  void ustaw_kolory(const std::optional<std::filesystem::path>& kolory);

 private:
  struct Stan;
  explicit ZrodloObrazu(std::unique_ptr<Stan> stan);
  std::unique_ptr<Stan> stan_;
};

// The longest time between two keyframes in the first 20 seconds; nothing without any. A BladMediow
// when the film can't be opened.
std::optional<double> odstep_klatek_kluczowych(const std::filesystem::path& film);

// --- Pictures for the screen: BGRA, rows from the top

FormatObrazu format_ekranu(int szerokosc, int wysokosc);

// The pixels of such a picture without gaps; they live as long as their owner.
struct PikseleObrazu {
  int szerokosc = 0, wysokosc = 0;
  std::shared_ptr<const void> wlasciciel;
  std::span<const std::uint8_t> bajty;
};
PikseleObrazu piksele(const Obraz& obraz);

}  // namespace muravel
