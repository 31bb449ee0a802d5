// What a request to the desktop's portal ends with. D-Bus finds a signal's receiver by its name.
#pragma once
#include <QObject>
#include <QVariantMap>
#include <functional>

namespace muravel::interfejs {

class OdpowiedzPortalu : public QObject {
  Q_OBJECT

 public:
  enum Koniec : uint { wybrano, zrezygnowano };  // any other: nobody could answer
  std::function<void(uint koniec, const QVariantMap& wynik)> odbierz;

 public slots:
  void przyjmij(uint koniec, const QVariantMap& wynik) { odbierz(koniec, wynik); }
};

}  // namespace muravel::interfejs
