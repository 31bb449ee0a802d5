// The colour table that each of the joined recordings is seen through. A recording is its number.
#pragma once
#include <filesystem>
#include <map>

#include "interface/model/montaz.h"
#include "interface/model/otoczenie.h"

namespace muravel::interfejs {

class TabliceKolorow {
 public:
  TabliceKolorow(const Nagranie& nagranie, const Montaz& montaz, Otoczenie& otoczenie);

  const std::string* tablica(int klip) const;  // its file's name; null: the colours are its own
  QString nazwaKlipu(int klip) const;

  // Takes the table into the project. BladDoPokazania when it is none.
  void ustaw(int klip, const std::filesystem::path& plik);
  void usun(int klip);

  std::vector<KolorObrazuDto> zakresy() const;  // on the edit's timeline
  std::uint64_t wersja() const { return wersja_; }
  std::vector<std::pair<std::string, std::string>> doZapisu() const;

 private:
  void zmieniono();

  const Nagranie& nagranie_;
  const Montaz& montaz_;
  Otoczenie& otoczenie_;
  std::map<int, std::string> tablice_;
  std::uint64_t wersja_ = 1;
};

}  // namespace muravel::interfejs
