// The colour table that each camera or joined recording is seen through. A recording is its number
// among them.
#pragma once
#include <filesystem>
#include <map>

#include "interface/model/kamery.h"
#include "interface/podstawy/czas.h"

namespace muravel::interfejs {

class TabliceKolorow {
 public:
  TabliceKolorow(const Nagranie& nagranie, const Glowica& glowica, const Kamery& kamery,
                 Otoczenie& otoczenie);

  int podGlowica() const;                      // whose picture is at the playhead
  const std::string* tablica(int klip) const;  // its file's name; null: the colours are its own
  std::optional<std::string> plik(int klip) const;
  QString nazwaKlipu(int klip) const;

  // Takes the table into the project. BladDoPokazania when it is none.
  void ustaw(int klip, const std::filesystem::path& plik);
  void usun(int klip);

  const QString& komunikat() const { return komunikat_; }  // what became of it, for 8 s
  std::uint64_t wersja() const { return wersja_; }
  std::vector<std::pair<std::string, std::string>> doZapisu() const;
  void przyjmij(const std::vector<std::pair<std::string, std::string>>& zapisane);

 private:
  void zmieniono(QString komunikat);

  const Nagranie& nagranie_;
  const Glowica& glowica_;
  const Kamery& kamery_;
  Otoczenie& otoczenie_;
  std::map<int, std::string> tablice_;
  std::uint64_t wersja_ = 1;
  QString komunikat_;
  Minutnik gasniecie_{[this] {
    komunikat_.clear();
    otoczenie_.zmiany.powiadom();
  }};
};

}  // namespace muravel::interfejs
