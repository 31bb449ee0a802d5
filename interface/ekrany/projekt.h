#pragma once
#include <QWidget>

#include "bridge/rekordy.h"

namespace muravel::interfejs {

class StanAplikacji;

// Tells what an opened project holds, as long as there is no editor to show it.
class EkranProjektu : public QWidget {
 public:
  EkranProjektu(const ProjektOtwarty& projekt, StanAplikacji& stan);
};

}  // namespace muravel::interfejs
