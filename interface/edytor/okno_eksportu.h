// The ways out: a film, sound, or a timeline for another editing program.
#pragma once
#include "interface/model/model_edytora.h"
#include "interface/stan/stan_aplikacji.h"

class QWidget;

namespace muravel::interfejs {

// `wybrano` gets the format, after `zamknij`.
QWidget* oknoEksportu(QWidget& gdzie, ModelEdytora& model, Tryb tryb, std::function<void()> zamknij,
                      std::function<void(std::string)> wybrano);

// Asks where to, and exports.
QCoro::Task<> zapiszEksport(Zycie& zycie, QWidget* okno, ModelEdytora& model, std::string rodzaj);

std::string rozszerzenieEksportu(std::string_view rodzaj);

}  // namespace muravel::interfejs
