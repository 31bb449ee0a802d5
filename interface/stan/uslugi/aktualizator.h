// Keeps the program current. It reads the maker's feed, fetches a newer installer, has the core
// check who signed it, lets everything be saved, starts the installer and ends the program.
//
// The feed only says that there is something newer. It chooses neither where that comes from nor
// where it is put, and nothing runs that the maker's key didn't sign.
#pragma once
#include <filesystem>

#include "interface/podstawy/czas.h"
#include "interface/podstawy/zmiany.h"
#include "interface/stan/uslugi/wydania.h"
#include "wspolne/wersja.h"

namespace muravel::interfejs {

enum class EtapAktualizacji {
  nic,  // nothing is known
  sprawdzam,
  najnowsza,
  dostepna,
  pobieram,
  weryfikuje,
  instaluje,
  blad
};

class Aktualizator {
 public:
  // `udawanyBuild` makes a trial: all goes as if that build ran, but no installer is started.
  explicit Aktualizator(std::optional<int> udawanyBuild = {}) : udawanyBuild_(udawanyBuild) {}
  static Aktualizator& wspolny();

  // The program's to set: whether something runs that its end would break off, and how it ends.
  std::function<bool()> zajety = [] { return false; };
  std::function<void()> zakonczProgram = [] {};

  // From now on it checks by itself, if the user wants that. Not before the welcome was answered:
  // that ends with `ustawAutomatyczne`.
  void start();
  static bool automatyczne();
  void ustawAutomatyczne(bool tak);

  enum class Sprawdzenie { naZyczenie, wTle };  // in the background only good news shows
  QCoro::Task<> sprawdz(Sprawdzenie jakie = Sprawdzenie::naZyczenie);
  QCoro::Task<> zainstaluj();  // what `wydanie` tells of

  Zmiany zmiany;
  EtapAktualizacji etap() const { return etap_; }
  const std::optional<WydanieWKanale>& wydanie() const { return wydanie_; }  // newer than this one
  double postep() const { return postep_; }                                  // of the download
  // Why the stage is `blad`: "check", "download", "signature", "busy", "save" or "start".
  const std::string& blad() const { return blad_; }

 private:
  int mojBuild() const { return udawanyBuild_.value_or(numer_wydania); }
  void pokazPrzyklad(std::string_view etap);
  QCoro::Task<> proba();
  QCoro::Task<> instaluj(WydanieWKanale wydanie);
  QCoro::Task<std::filesystem::path> pobierz(WydanieWKanale wydanie);
  void ustaw(EtapAktualizacji etap, std::string blad = {});
  void powiedz(const std::string& co) const;

  std::optional<int> udawanyBuild_;
  EtapAktualizacji etap_ = EtapAktualizacji::nic;
  std::optional<WydanieWKanale> wydanie_;
  double postep_ = 0;
  std::string blad_;
  bool wToku_ = false;
  bool wTle_ = false;  // a check that nobody has asked for yet
  Minutnik nastepne_{[this] {
    nastepne_.za(std::chrono::hours(4));
    uruchom(sprawdz(Sprawdzenie::wTle));
  }};
  Zycie zycie_;
};

}  // namespace muravel::interfejs
