// The ways out: a film, sound, or a timeline for another editing program.
#pragma once
#include "interface/model/model_edytora.h"
#include "interface/stan/stan_aplikacji.h"

class QWidget;

namespace muravel::interfejs {

struct AkcjeEksportu {
  std::function<void()> zamknij;  // comes before the others
  std::function<void(std::string rodzaj)> zapisz;
  std::function<void(ProgramMostu)> wyslij;
};
QWidget* oknoEksportu(QWidget& gdzie, ModelEdytora& model, Tryb tryb, AkcjeEksportu akcje);

// Asks where to, and exports.
QCoro::Task<> zapiszEksport(Zycie& zycie, QWidget* okno, ModelEdytora& model, std::string rodzaj);

std::string rozszerzenieEksportu(std::string_view rodzaj);

}  // namespace muravel::interfejs
