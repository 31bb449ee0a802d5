// Texts: labels, section headers, links, key caps, the product's name.
#pragma once
#include "interface/kontrolki/kontrolka.h"
#include "interface/malarze/tresc.h"

class QUrl;

namespace muravel::interfejs {

// A text that is read. By default one line, cut with an ellipsis where there is no room.
class Napis : public Kontrolka {
 public:
  struct Opis {
    QString tekst;
    StylTekstu styl = Typo::small();
    Qt::Alignment wyrownanie = Qt::AlignLeft | Qt::AlignVCenter;
    int wiersze = 1;  // 0: wraps, and is as high as it has to be
    QString dymek;
  };

  explicit Napis(Opis opis);
  explicit Napis(const QString& tekst, const StylTekstu& styl = Typo::small())
      : Napis({.tekst = tekst, .styl = styl}) {}

  const Opis& opis() const { return opis_; }
  void ustaw(Opis opis);
  void ustawTekst(const QString& tekst);
  void ustawKolor(QColor kolor);

  QAccessible::Role rola() const override { return QAccessible::StaticText; }
  QSize sizeHint() const override;
  QSize minimumSizeHint() const override;
  bool hasHeightForWidth() const override { return opis_.wiersze != 1; }
  int heightForWidth(int szerokosc) const override;

 protected:
  void stanSieZmienil() override {}
  void mousePressEvent(QMouseEvent* zdarzenie) override { zdarzenie->ignore(); }
  void mouseReleaseEvent(QMouseEvent* zdarzenie) override { zdarzenie->ignore(); }
  void resizeEvent(QResizeEvent* zdarzenie) override;
  void paintEvent(QPaintEvent* zdarzenie) override;

 private:
  Opis opis_;
  Tekst caly_, tekst_;  // unbroken, and as it fits
};

Napis* naglowekSekcji(const QString& tekst);

class Odnosnik : public Kontrolka {
 public:
  struct Opis {
    QString tekst;
    std::function<void()> klik;
    bool zewnetrzny = false;  // leads out of the program
    StylTekstu styl = Typo::control();
  };
  explicit Odnosnik(Opis opis);

  QAccessible::Role rola() const override { return QAccessible::Link; }
  void kliknij() override { zawolaj(opis_.klik); }
  QSize sizeHint() const override;

 protected:
  void paintEvent(QPaintEvent* zdarzenie) override;

 private:
  Opis opis_;
  Tekst tekst_, strzalka_;
};

// Opens the address outside the program.
Odnosnik* odnosnikDo(const QString& tekst, const QUrl& adres);

// A key cap.
class Kbd : public Kontrolka {
 public:
  explicit Kbd(const QString& nazwa);

  QAccessible::Role rola() const override { return QAccessible::StaticText; }
  QSize sizeHint() const override;

 protected:
  void paintEvent(QPaintEvent* zdarzenie) override;

 private:
  const QString nazwa_;
};

// "Muravel" and its version, on one baseline.
QWidget* wordmark();

}  // namespace muravel::interfejs
