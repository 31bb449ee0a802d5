#pragma once
#include <QTextEdit>

#include "interface/malarze/typo.h"

namespace muravel::interfejs {

// A text that can be selected and copied, by mouse and keys. It wraps, long paths anywhere.
class TekstDoKopiowania : public QTextEdit {
 public:
  TekstDoKopiowania(const QString& tekst, const StylTekstu& styl,
                    Qt::Alignment wyrownanie = Qt::AlignLeft);
  void ustawTekst(const QString& tekst);

  QSize sizeHint() const override;
  QSize minimumSizeHint() const override;
  bool hasHeightForWidth() const override { return true; }
  int heightForWidth(int szerokosc) const override;

 protected:
  void contextMenuEvent(QContextMenuEvent* zdarzenie) override;
  void wheelEvent(QWheelEvent* zdarzenie) override { zdarzenie->ignore(); }

 private:
  QSizeF rozmiar(double szerokosc) const;  // -1: unbroken

  StylTekstu styl_;
  Qt::Alignment wyrownanie_;
};

}  // namespace muravel::interfejs
