#pragma once

class QWidget;

namespace muravel::interfejs {

class StanAplikacji;
class Zycie;

// What the environment has the start screens do without a user: drop files, analyse, open a
// project, measure the graphics cards, take pictures of the window.
void akcjeStartowe(StanAplikacji& stan, QWidget& okno, Zycie& zycie);

}  // namespace muravel::interfejs
