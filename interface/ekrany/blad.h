#pragma once
#include <QWidget>
#include <functional>

namespace muravel::interfejs {

// What went wrong, and the way back.
class EkranBledu : public QWidget {
 public:
  EkranBledu(const QString& tekst, std::function<void()> wroc);
};

}  // namespace muravel::interfejs
