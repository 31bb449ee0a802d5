// The whole edit in a narrow strip: its sound, what is selected, what is worth a look, and the part
// that the timeline shows.
#pragma once
#include <QImage>

#include "interface/edytor/malarze/klatka.h"
#include "interface/stan/stan_aplikacji.h"

namespace muravel::interfejs {

class MalarzMinimapy {
 public:
  MalarzMinimapy(const ModelEdytora& model, Tryb tryb);
  void maluj(QPainter& p, QSizeF rozmiar);

 private:
  struct Klucz {
    QSize pikseli;
    std::uint64_t montaz = 0;
    bool operator==(const Klucz&) const = default;
  };
  void malujWybrane(QPainter& p, QSizeF rozmiar);
  void malujSpod(QPainter& p, QSizeF rozmiar);
  void malujWierzch(QPainter& p, QSizeF rozmiar);

  const ModelEdytora& model_;
  const QColor fala_;
  QImage spod_;
  Klucz klucz_;
};

}  // namespace muravel::interfejs
