#pragma once
#include "interface/kontrolki/kontrolka.h"
#include "interface/malarze/ikony.h"

class QHBoxLayout;
class QVBoxLayout;

namespace muravel::interfejs {

// A recording or track whose sound the cut can follow. A click chooses it, or no longer does.
class WierszDzwieku : public Kontrolka {
 public:
  struct Opis {
    Ikona ikona = Ikona::korektor;
    QString tytul, opis;
    bool ostrzega = false;  // it can't take part
    bool wybrany = false;
    QColor akcent;
    std::function<void()> zmiana;  // after such a click; none: it can't be chosen
  };
  explicit WierszDzwieku(Opis opis);
  void dodaj(QWidget* przycisk);  // before the check mark

  QAccessible::Role rola() const override { return QAccessible::CheckBox; }
  bool zaznaczalna() const override { return opis_.zmiana != nullptr; }
  bool zaznaczona() const override { return opis_.wybrany; }
  void kliknij() override;

 protected:
  void paintEvent(QPaintEvent* zdarzenie) override;

 private:
  Opis opis_;
  QHBoxLayout* rzad_;
  Ruch wybor_;
};

// What stands above the rows: what was found, and the question which sound to cut by.
void zapytajODzwiek(QVBoxLayout& kolumna, const QString& znalezione);

}  // namespace muravel::interfejs
