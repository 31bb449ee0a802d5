// Training material on its way to the maker's service: what users who agreed to it let others learn
// from. The core packs and sends it; here stands when, and what the window says of it.
#pragma once
#include <QCoroTask>
#include <QString>
#include <filesystem>

#include "bridge/rekordy.h"
#include "interface/podstawy/czas.h"
#include "interface/podstawy/zmiany.h"

namespace muravel::interfejs {

class Wysylka {
 public:
  static Wysylka& wspolna();

  // The user's consent. Without it nothing is packed or sent; taken back, it ends what runs and
  // deletes what waits.
  static bool wlaczona();
  static bool zapytano();  // has the user answered at all?
  static void ustawZgode(bool tak);
  // Breaks off what is being sent and deletes what waits. Consent stays as it is.
  static QCoro::Task<> porzucCzekajace();

  Zmiany zmiany;

  // About what goes on; empty: there is nothing to say.
  const QString& komunikat() const { return komunikat_; }
  std::optional<double> postep() const { return postep_; }  // of sending
  bool gasnie() const { return gasnie_; }                   // the text is about to go

  struct Material {  // of one export
    IdProjektu projekt;
    std::filesystem::path korekty;
    bool usunKorekty = true;  // when they aren't needed any more
    std::vector<ZrodloMiksu> zrodla;
  };
  // Packs it, unless these very corrections of the project have gone already, and sends all that
  // waits. Failures only stand in the log: the next export or start tries again.
  QCoro::Task<> zakolejkuj(Material material, WerdyktWysylki werdykt);
  QCoro::Task<> wyslijCzekajace();

 private:
  QCoro::Task<> przygotuj(const Material& material);
  QCoro::Task<> wyslij(std::uint32_t paczek);
  void ustaw(const QString& komunikat);
  bool mozeZgasnac() const { return !komunikat_.isEmpty() && !postep_ && przygotowania_ == 0; }
  void zgas();

  QString komunikat_;
  std::optional<double> postep_;
  bool gasnie_ = false;
  bool wysyla_ = false;
  int przygotowania_ = 0;  // packings under way
  Minutnik gasniecie_{[this] { zgas(); }};
};

}  // namespace muravel::interfejs
