// Buttons. Their content is a row: {Ikona::nozyczki, Odstep{6}, T("cut"), Klawisz{"C"}}.
#pragma once
#include "interface/kontrolki/kontrolka.h"
#include "interface/malarze/tresc.h"

namespace muravel::interfejs {

// The pill button of glass, or filled with its accent.
class MurvButton : public Kontrolka {
 public:
  struct Opis {
    Tresc tresc;
    std::function<void()> klik;
    QColor akcent = Barwy::niebieski;
    bool pelny = false;
    double rozmiar = 28;
    std::optional<double> szerokosc, wysokosc;
    QString dymek;
    QColor kolorTekstu = Barwy::tekst;
    double wciecie = 0;  // more room on each side
    QString nazwa;       // for screen readers; else the content's text, else the tooltip
  };

  explicit MurvButton(Opis opis, QWidget* rodzic = nullptr);

  const Opis& opis() const { return opis_; }
  void ustaw(Opis opis);
  template <class F>
  void zmien(F&& f) {
    Opis nowy = opis_;
    f(nowy);
    ustaw(std::move(nowy));
  }

  void kliknij() override;
  QSize sizeHint() const override;
  QSize minimumSizeHint() const override;

 protected:
  void stanSieZmienil() override;
  void paintEvent(QPaintEvent* zdarzenie) override;

 private:
  StylTresci styl() const;
  QColor wypelnienie() const;

  Opis opis_;
  PlynnaBarwa barwa_{Barwy::szkloMocne, [this] { update(); }};
};

// The filled blue button of primary answers.
MurvButton* przyciskNiebieski(const QString& tekst, std::function<void()> klik,
                              QWidget* rodzic = nullptr);
MurvButton* przyciskZamknij(std::function<void()> klik, QWidget* rodzic = nullptr);

// The wide button of an action. White ones are glass.
class ActionButton : public Kontrolka {
 public:
  struct Opis {
    Tresc tresc;
    std::function<void()> klik;
    QColor kolor = Qt::white;
    double krycie = 1;
    Qt::Alignment wyrownanie = Qt::AlignHCenter;
    QString dymek, nazwa;
  };

  explicit ActionButton(Opis opis, QWidget* rodzic = nullptr);

  const Opis& opis() const { return opis_; }
  void ustaw(Opis opis);
  template <class F>
  void zmien(F&& f) {
    Opis nowy = opis_;
    f(nowy);
    ustaw(std::move(nowy));
  }

  void kliknij() override;
  QSize sizeHint() const override;
  QSize minimumSizeHint() const override;

 protected:
  void stanSieZmienil() override;
  void paintEvent(QPaintEvent* zdarzenie) override;

 private:
  StylTresci styl() const;
  QColor wypelnienie() const;

  Opis opis_;
  PlynnaBarwa barwa_{Barwy::szkloMocne, [this] { update(); }};
};

}  // namespace muravel::interfejs
