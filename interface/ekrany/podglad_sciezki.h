#pragma once
#include <QCoroTask>
#include <QString>
#include <memory>
#include <optional>

#include "interface/podstawy/zmiany.h"

namespace muravel::interfejs {

class OdtwarzaczDzwieku;

// Five seconds of one audio track, to hear which it is. A later request ends the one before it.
class PodgladSciezki {
 public:
  PodgladSciezki();
  ~PodgladSciezki();

  Zmiany zmiany;

  void przelacz(std::uint32_t numer, std::string plik, std::int32_t sciezka);  // plays or stops
  void stop();

  std::optional<std::int32_t> gra() const { return gra_; }
  std::optional<std::int32_t> przygotowywana() const { return przygotowywana_; }
  const QString& blad() const { return blad_; }  // empty: none

 private:
  QCoro::Task<> graj(std::uint32_t numer, std::string plik, std::int32_t sciezka);

  std::optional<std::int32_t> gra_, przygotowywana_;
  QString blad_;
  unsigned prosby_ = 0;  // how many tracks were asked for
  std::unique_ptr<OdtwarzaczDzwieku> odtwarzacz_;
  Zycie zycie_;
};

}  // namespace muravel::interfejs
