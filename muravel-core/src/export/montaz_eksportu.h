// An edit as the timeline files of other programs hold it.
#pragma once
#include "export/os_eksportu.h"
#include "wspolne/siatka_klatek.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace muravel {

struct MontazEksportu {
  std::string nazwa;
  // What the pieces are taken from: the recording, its clips, or the cameras, the main recording
  // first. At least one, and all have sound.
  std::vector<ZrodloEksportu> zrodla;
  // Synchronised files whose sound lies on tracks of its own beside the main recording's.
  std::vector<ZrodloEksportu> zewnetrzne;
  std::vector<ElementOsi> klipy;
  std::uint64_t czestotliwosc = 0;  // of the pieces' positions, per second
  bool dzwiekWylaczony = false;     // of the main recording

  // Whether every camera gets a track of its own, beside the one with the cut.
  bool wiele_kamer() const { return zrodla.size() > 1 && !zewnetrzne.empty(); }
};

// The sources in the order in which the timeline needs them. Unused ones are left out, but not
// cameras.
std::vector<std::size_t> kolejnosc_zrodel(const MontazEksportu& montaz);

// The used source whose picture decides how the timeline looks; the first one when none has any.
std::size_t zrodlo_odniesienia(const MontazEksportu& montaz);

// A stretch of the main recording that the edit plays without a cut, whatever the camera.
struct OdcinekCiagly {
  std::int64_t w_nagraniu = 0, dlugosc = 0, pozycja = 0;

  friend bool operator==(const OdcinekCiagly&, const OdcinekCiagly&) = default;
};
std::vector<OdcinekCiagly> odcinki_ciagle(const MontazEksportu& montaz);

// What a camera recorded of such a stretch.
std::optional<ElementOsi> pokrycie_kamery(const MontazEksportu& montaz, std::size_t kamera,
                                          const OdcinekCiagly& odcinek);

std::int64_t najblizsza_klatka(double sekundy, const Ulamek& klatek_na_sekunde);

// A piece in whole frames of the timeline. Pieces that meet in samples meet here too.
struct KlatkiElementu {
  std::int64_t start = 0, koniec = 0;  // on the timeline
  std::int64_t wejscie = 0;            // in the file

  std::int64_t dlugosc() const { return koniec - start; }
};

// What a timeline needs of a file. Probes round, and some files don't know their length.
struct Uzycie {
  double trwanie = 0;       // seconds
  std::int64_t klatek = 0;  // of the timeline, at least
};

// How a timeline counts and looks.
class Sekwencja {
 public:
  explicit Sekwencja(const MontazEksportu& montaz);

  std::size_t odniesienie = 0;  // zrodlo_odniesienia
  bool ma_obraz = false;
  Ulamek klatek_na_sekunde{30, 1};
  std::uint32_t szerokosc = 1920, wysokosc = 1080;
  std::int64_t klatek = 0;                 // of all pieces together
  std::vector<Uzycie> zrodla, zewnetrzne;  // of the edit

  double sekundy(std::int64_t probki) const;
  std::int64_t klatki(double sekundy) const {
    return najblizsza_klatka(sekundy, klatek_na_sekunde);
  }

  // `czas` is where the piece begins in a file that holds the frames [od, koniec).
  KlatkiElementu klatki(const ElementOsi& element, double czas, std::int64_t od,
                        std::int64_t koniec) const;

  struct Nagrane {
    ElementOsi element;
    double czas;  // the recorder's own, where it begins
  };
  // What a recorder has of a clip. One that was started late begins whole frames after the clip:
  // so all sound of a clip keeps together, to the sample.
  std::optional<Nagrane> nagrane(const ZrodloEksportu& rejestrator, const ElementOsi& klip) const;

 private:
  void zbierz_uzycie(const MontazEksportu& montaz);

  std::uint64_t czestotliwosc_;
};

}  // namespace muravel
