// Buttons. Their content is a row: {Ikona::nozyczki, Odstep{6}, T("cut"), Klawisz{"C"}}.
#pragma once
#include <tuple>

#include "interface/kontrolki/kontrolka.h"
#include "interface/malarze/tresc.h"

namespace muravel::interfejs {

// How a button looks just now: hovered, pressed, disabled.
struct WygladPrzycisku {
  QColor wypelnienie;
  StylTresci styl;
  double wciecie = 0;  // from each side to the content
  double rant = 1;
  double krycie = 1;
  Qt::Alignment wyrownanie = Qt::AlignHCenter;
};

// A pill with a row of content. Its description tells the looks and the size.
template <class O>
class Przycisk : public Kontrolka {
 public:
  using Opis = O;
  Przycisk(Opis opis, QWidget* rodzic);

  const Opis& opis() const { return opis_; }
  void ustaw(Opis opis);
  template <class F>
  void zmien(F&& f) {
    Opis nowy = opis_;
    f(nowy);
    ustaw(std::move(nowy));
  }

  void kliknij() override;
  QSize sizeHint() const override { return opis_.wymiary(); }
  QSize minimumSizeHint() const override { return opis_.najmniejsze(); }

 protected:
  void stanSieZmienil() override;
  void paintEvent(QPaintEvent* zdarzenie) override;

 private:
  Opis opis_;
  PlynnaBarwa barwa_{Barwy::szkloMocne, [this] { update(); }};
};

struct OpisMurvButton {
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

  auto pokazywane() const {
    return std::tie(tresc, pelny, rozmiar, szerokosc, wysokosc, wciecie, kolorTekstu);
  }
  WygladPrzycisku wyglad(const Kontrolka& przycisk) const;
  QSize wymiary() const;
  QSize najmniejsze() const;
};

// The pill button of glass, or filled with its accent.
class MurvButton : public Przycisk<OpisMurvButton> {
 public:
  explicit MurvButton(Opis opis, QWidget* rodzic = nullptr) : Przycisk(std::move(opis), rodzic) {}
};

// The filled blue button of primary answers.
MurvButton* przyciskNiebieski(const QString& tekst, std::function<void()> klik);
MurvButton* przyciskZamknij(std::function<void()> klik);

struct OpisActionButton {
  Tresc tresc;
  std::function<void()> klik;
  QColor kolor = Qt::white;
  Qt::Alignment wyrownanie = Qt::AlignHCenter;
  QString dymek, nazwa;

  auto pokazywane() const { return std::tie(tresc, wyrownanie); }
  WygladPrzycisku wyglad(const Kontrolka& przycisk) const;
  QSize wymiary() const;
  QSize najmniejsze() const;
};

// The wide button of an action. White ones are glass.
class ActionButton : public Przycisk<OpisActionButton> {
 public:
  explicit ActionButton(Opis opis) : Przycisk(std::move(opis), nullptr) {}
};

extern template class Przycisk<OpisMurvButton>;
extern template class Przycisk<OpisActionButton>;

}  // namespace muravel::interfejs
