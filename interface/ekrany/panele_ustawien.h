// The tabs of the settings window. Each shows what is set when it is made; a change holds at once.
#pragma once
#include "interface/kontrolki/napisy.h"

namespace muravel::interfejs {

class StanAplikacji;

QWidget* panelOgolny(StanAplikacji& stan);
QWidget* panelMiejsc(StanAplikacji& stan);  // where projects and work files are kept
QWidget* panelProgramu();                   // training material: consent, and taking it back
QWidget* panelMcp();                        // AI assistants
QWidget* panelPodziekowan();

// Parts of the general tab: processor and graphics card; how other editing programs are connected.
QWidget* sekcjaWykonania(StanAplikacji& stan);
QWidget* sekcjaMostu();

// What they are laid out with.
Napis* notka(const QString& tekst = {}, QColor kolor = Barwy::tekstCichy);  // wraps
QWidget* kreska();
void przewinDo(QWidget& co);  // when it has its place

}  // namespace muravel::interfejs
