// A menu in the window: opens at a widget or a point, closes with a choice, Esc or a click beside
// it. Arrow keys, Enter and first letters work.
#pragma once
#include <QPointer>
#include <QWidget>
#include <functional>
#include <optional>
#include <vector>

#include "interface/malarze/ikony.h"

namespace muravel::interfejs {

struct PozycjaMenu {
  QString etykieta;
  std::function<void()> klik;  // none: it can't be chosen
  bool zaznaczona = false;     // a check mark
  QString opis;                // a second line, small
  QString dymek;
  std::optional<Ikona> ikona;
  bool kreskaNad = false;  // separates it from what stands above
};

struct UkladMenu {
  double szerokosc = 0;  // 0: as wide as its content
  double wysokosc = 34;  // of an entry
};

class Menu {
 public:
  static void pokazPod(QWidget& czym, std::vector<PozycjaMenu> pozycje, UkladMenu uklad = {});
  static void pokazPrzy(QWidget& wCzym, QPoint gdzie, std::vector<PozycjaMenu> pozycje,
                        UkladMenu uklad = {});
  static bool otwarte();
  static void zamknij();
};

}  // namespace muravel::interfejs
