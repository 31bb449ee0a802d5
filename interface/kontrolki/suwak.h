#pragma once
#include "interface/kontrolki/kontrolka.h"
#include "interface/malarze/znaki.h"

namespace muravel::interfejs {

// The glass slider: its thumb becomes a lens while it is held. Arrow keys move it by its step, or a
// hundredth.
class SuwakSzklany : public Kontrolka {
 public:
  struct Opis {
    double wartosc = 0, maksimum = 1;
    double krok = 0;  // 0: continuous
    QColor kolor = Barwy::niebieski;
    std::function<void(double)> zmiana;
    std::function<void()> koniec;  // of a drag, or a key
    double galka = 14, tor = 6;
    QString nazwa;  // for screen readers
  };
  explicit SuwakSzklany(Opis opis);

  void ustawKolor(QColor kolor);
  void pokazWartosc(double wartosc);                    // without telling anybody
  std::optional<double> poKlawiszu(int klawisz) const;  // where a key moves it, if it does

  QAccessible::Role rola() const override { return QAccessible::Slider; }
  std::optional<Zakres> zakres() const override;
  void ustawWartosc(double wartosc) override;

 protected:
  void mousePressEvent(QMouseEvent* zdarzenie) override;
  void mouseMoveEvent(QMouseEvent* zdarzenie) override;
  void mouseReleaseEvent(QMouseEvent* zdarzenie) override;
  void keyPressEvent(QKeyEvent* zdarzenie) override;
  void keyReleaseEvent(QKeyEvent* zdarzenie) override { zdarzenie->ignore(); }
  void paintEvent(QPaintEvent* zdarzenie) override;

 private:
  void ustawZ(double x);

  Opis opis_;
  bool trzymany_ = false;
  Ruch nacisk_;
};

}  // namespace muravel::interfejs
