// The cameras of a synchronised project, and which of them is shown when. Times are source seconds,
// a camera is its index, -1 a black picture. With one camera nothing here does anything.
#pragma once
#include <QCoroTask>
#include <set>

#include "interface/model/historia.h"
#include "interface/podstawy/zycie.h"

namespace muravel::interfejs {

std::uint32_t barwaKamery(int kamera);  // 0xAARRGGBB

// What a plan shows between two times. Its first shot holds before it begins, too.
struct WidzianeUjecie {
  int kamera;
  double od, to;
};
std::vector<WidzianeUjecie> ujeciaMiedzy(const std::vector<UjecieDto>& plan, double od, double to);

class Kamery {
 public:
  Kamery(const Nagranie& nagranie, Montaz& montaz, const Glowica& glowica, Wybor& wybor,
         Historia& historia, Otoczenie& otoczenie)
      : nagranie_(nagranie),
        montaz_(montaz),
        glowica_(glowica),
        wybor_(wybor),
        historia_(historia),
        otoczenie_(otoczenie) {}

  // Once the model is there, for a synchronised project. The first time the core then makes a plan
  // that follows whoever speaks.
  QCoro::Task<> wczytajKamery();
  const std::vector<KameraInfo>& listaKamer() const { return kamery_; }
  int ile() const { return static_cast<int>(kamery_.size()); }
  bool maMulticam() const { return ile() > 1; }
  std::optional<PlanKamerDto> doZapisu() const;     // nothing: the saved one stays
  PlanUjec przyjmij(const PlanKamerDto& zapisany);  // its choices hold now; gives its shots

  std::vector<UjecieDto> ujecia() const;  // the plan; without one the first camera is shown

  // --- What is shown: the plan without hidden cameras, camera 0 where a file has no picture
  const std::vector<UjecieDto>& planPokazany() const;
  std::optional<int> kameraW(double czas) const;
  std::optional<int> kameraPodGlowica() const;  // nothing in inserted silence
  bool czernKamer() const;
  double kameraMowi(int kamera, double czas) const;  // how much is spoken at it
  Zasieg pokrycie(int kamera) const;  // where its picture is in sync with what is heard

  struct Kawalek {
    std::string plik;
    double od, dlugosc;  // where it starts in that file, and source seconds
    friend bool operator==(const Kawalek&, const Kawalek&) = default;
  };
  std::vector<Kawalek> kawalkiKamer(const Seg& seg, const std::string& glownyPlik) const;

  // --- Edits of the plan, each a step to undo
  void wybierzKamere(int kamera);  // at the playhead: while playing from there on, else its shot
  void przelaczZaMowca();          // between the plan that follows the speaker and the other one
  void przywrocPlanProgramu();
  void usunKlipyObrazu();  // another camera in the selected stretches

  bool zaMowca() const { return plan().zaMowca; }
  bool planZmienionyReka() const;  // it follows the speaker, but isn't what the core made
  bool liczyProgram() const { return liczy_; }

  // --- Choices; undo leaves them
  struct Ustawienia {
    std::vector<std::pair<std::int32_t, std::int32_t>> kameraMikrofonu;  // sound track, camera
    std::optional<std::int32_t> kameraSzeroka;  // stands in for hidden ones
    std::set<std::int32_t> kameryWylaczone, kameraSolo;
  };
  const Ustawienia& ustawienia() const { return ustawienia_; }
  bool wlaczona(int kamera) const;  // the picture may come from it
  void przelaczWylaczenieKamery(int kamera);
  void przelaczSoloKamery(int kamera);
  void ustawKamereSzeroka(int kamera);  // the same one again: none
  void ustawMikrofonKamery(std::int32_t trackID, int kamera);

  // --- Stretches of picture on the lanes, selected in Wybor::obraz
  std::optional<Zasieg> klipObrazu(int kamera, double x) const;  // at edited time x
  enum class Zaznacz { tylko, przelacz, dodaj };                 // a click; with Ctrl; with Shift
  void kliknijObraz(int kamera, double x, Zaznacz jak);
  void zgasZaznaczenieObrazu();

 private:
  PlanUjec plan() const { return montaz_.stan().kamery.value_or(PlanUjec{}); }
  const std::vector<UjecieDto>& obowiazujacy() const;
  void zmienUjecia(std::vector<UjecieDto> ujecia);
  void bezKroku(PlanUjec plan);
  void odswiez();
  void poUstawieniach();
  std::vector<UjecieDto> zPokryciem(const std::vector<UjecieDto>& plan) const;

  enum class Wynik { zapamietaj, zastosuj, zastosuj_bez_kroku };
  void policz(Wynik wynik);
  QCoro::Task<> policzProgram(Wynik wynik);

  const Nagranie& nagranie_;
  Montaz& montaz_;
  const Glowica& glowica_;
  Wybor& wybor_;
  Historia& historia_;
  Otoczenie& otoczenie_;

  std::vector<KameraInfo> kamery_;
  std::vector<std::pair<std::int32_t, Zasieg>> zgodne_;  // by sound track: where each is in sync
  Ustawienia ustawienia_;
  std::optional<std::vector<UjecieDto>> planProgramu_;  // what the core made last
  std::vector<WspolnaLista<float>> aktywnosc_;
  double krokAktywnosci_ = 0.05;
  bool liczy_ = false;
  std::optional<Wynik> ponownie_;  // something has changed while it was being made

  struct Pokazany {
    std::uint64_t ujecia = 0;  // the version that it was made for
    std::vector<UjecieDto> plan;
  };
  mutable std::optional<Pokazany> pokazany_;
  Zycie zycie_;
};

}  // namespace muravel::interfejs
