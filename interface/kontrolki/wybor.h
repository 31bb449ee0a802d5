// Choices: one of a few side by side, one from a list, yes or no.
#pragma once
#include <algorithm>

#include "interface/kontrolki/kontrolka.h"
#include "interface/kontrolki/napisy.h"
#include "interface/kontrolki/szklo.h"

namespace muravel::interfejs {

template <class T>
struct Opcja {
  T wartosc;
  QString etykieta;
};

// Equal segments on a pill of glass. The arrow keys choose the neighbour.
class Segmenty : public Szklo {
 public:
  struct Opis {
    QStringList etykiety;
    int wybrana = -1;
    std::vector<QColor> kolory;  // of the chosen one
    double wysokosc = 36, rozmiar = 13;
    std::function<void(int)> zmiana;
    QString nazwa;  // for screen readers
  };
  explicit Segmenty(Opis opis);
  void ustaw(Opis opis);

 private:
  class Polowa;
  Opis opis_;
  std::vector<Polowa*> polowy_;
};

template <class T>
struct OpisSegmentu {
  std::vector<Opcja<T>> opcje;
  std::optional<T> wartosc;
  std::function<QColor(const T&)> kolor = [](const T&) { return Barwy::niebieski; };
  double wysokosc = 36, rozmiar = 13;
  std::function<void(const T&)> zmiana;
  QString nazwa;
};

template <class T>
class SegmentSkina : public Segmenty {
 public:
  using Opis = OpisSegmentu<T>;
  explicit SegmentSkina(const Opis& opis) : Segmenty(przelozony(opis)) {}
  void ustaw(const Opis& opis) { Segmenty::ustaw(przelozony(opis)); }

 private:
  static Segmenty::Opis przelozony(const Opis& o) {
    Segmenty::Opis wynik{.wysokosc = o.wysokosc, .rozmiar = o.rozmiar, .nazwa = o.nazwa};
    for (const auto& opcja : o.opcje) {
      if (wynik.wybrana < 0 && opcja.wartosc == o.wartosc)
        wynik.wybrana = static_cast<int>(wynik.etykiety.size());
      wynik.etykiety << opcja.etykieta;
      wynik.kolory.push_back(o.kolor(opcja.wartosc));
    }
    wynik.zmiana = [opcje = o.opcje, zmiana = o.zmiana](int ktora) {
      zmiana(opcje[static_cast<std::size_t>(ktora)].wartosc);
    };
    return wynik;
  }
};

// A drop-down list. It shows what is chosen from it, then tells of that.
class ListaWyboru : public Kontrolka {
 public:
  struct Opis {
    std::string wartosc;
    std::vector<Opcja<std::string>> opcje;
    std::function<void(const std::string&)> zmiana;
    QString nazwa;
  };
  explicit ListaWyboru(Opis opis);

  QAccessible::Role rola() const override { return QAccessible::ComboBox; }
  void kliknij() override;  // opens the list
  QSize sizeHint() const override;

 protected:
  void keyPressEvent(QKeyEvent* zdarzenie) override;
  void paintEvent(QPaintEvent* zdarzenie) override;

 private:
  void wybierz(const std::string& wartosc);
  QString etykieta() const;  // empty: the value is none of the options

  Opis opis_;
};

// A check box and its label; a click anywhere on them changes it, then tells of that.
class PoleWyboru : public Kontrolka {
 public:
  struct Opis {
    bool wartosc = false;
    QString etykieta;
    std::function<void(bool)> zmiana;
  };
  explicit PoleWyboru(Opis opis);
  bool wartosc() const { return opis_.wartosc; }

  QAccessible::Role rola() const override { return QAccessible::CheckBox; }
  bool zaznaczalna() const override { return true; }
  bool zaznaczona() const override { return opis_.wartosc; }
  void kliknij() override;
  QSize sizeHint() const override;
  QSize minimumSizeHint() const override;
  bool hasHeightForWidth() const override { return true; }
  int heightForWidth(int szerokosc) const override;

 protected:
  void paintEvent(QPaintEvent* zdarzenie) override;

 private:
  Tekst napis(double szerokosc) const;

  Opis opis_;
  Ruch ptaszek_;
};

}  // namespace muravel::interfejs
