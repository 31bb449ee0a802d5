// Painters of the drawn elements: plain values that draw themselves into any size.
#pragma once
#include <QColor>
#include <QSizeF>
#include <optional>

class QPainter;

namespace muravel::interfejs {

// Fifteen bars that sway like speech.
struct MalarzFali {
  QColor gora, dol;
  std::optional<QColor> poswiata;
  double skala = 1;
  double faza = 0;  // seconds times speed

  void maluj(QPainter& p, QSizeF rozmiar) const;
  bool operator==(const MalarzFali&) const = default;
};

struct MalarzSuwaka {
  double ulamek = 0;
  QColor kolor;
  double nacisk = 0;  // 0: at rest; 1: the thumb is a clear lens
  double galka = 14, tor = 6;

  void maluj(QPainter& p, QSizeF rozmiar) const;
  bool operator==(const MalarzSuwaka&) const = default;
};

}  // namespace muravel::interfejs
