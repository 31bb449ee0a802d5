#pragma once
#include <QWidget>

#include "interface/ekrany/nakladki.h"

namespace muravel::interfejs {

class MurvButton;
class Napis;
class Przenikanie;

// The frame of every screen but the editor: a title row above it.
class Powloka : public QWidget {
 public:
  Powloka(StanAplikacji& stan, const Nakladki& nakladki);

  void pokaz(QWidget* ekran);  // fades in over the one before, which is deleted

 private:
  void odswiez();

  StanAplikacji& stan_;
  Napis* braki_;  // of the models
  QWidget* lepsze_;
  Przenikanie* ekran_;
  Zycie zycie_;
};

// The name of the model that analyses, and the choice between several.
class MenuModelu : public QWidget {
 public:
  explicit MenuModelu(StanAplikacji& stan);

 private:
  void odswiez();
  void otworz();

  StanAplikacji& stan_;
  Napis* nazwa_;
  MurvButton* wybor_;
  Zycie zycie_;
};

}  // namespace muravel::interfejs
