#pragma once
#include <QCoroTask>
#include <functional>
#include <memory>
#include <vector>

#include "interface/podstawy/czas.h"

namespace muravel::interfejs {

// What has to be done before the program ends: the editor saves its edit.
class PrzedZamknieciem {
 public:
  using Hak = std::function<QCoro::Task<>()>;
  static PrzedZamknieciem& wspolne();

  void dodaj(Zycie& czyj, Hak hak);  // until its owner ends

  // All of it in order. What fails doesn't keep the rest; what takes longer goes on beside it.
  // False: not everything was done.
  QCoro::Task<bool> wykonaj(std::optional<std::chrono::milliseconds> najdluzej = {});
  int trwa() const { return trwa_; }  // how many still go on

 private:
  struct Wpis;
  enum class Wynik { zrobione, nieudane, trwa };
  QCoro::Task<> wykonaj(std::shared_ptr<Wpis> wpis, Odbior<Wynik> koniec);

  std::vector<std::shared_ptr<Wpis>> wpisy_;
  int trwa_ = 0;
};

}  // namespace muravel::interfejs
