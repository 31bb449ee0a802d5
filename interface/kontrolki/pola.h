// Text fields and scrolling.
#pragma once
#include <QLineEdit>
#include <QScrollArea>

#include "interface/kontrolki/kontrolka.h"
#include "interface/malarze/ikony.h"

namespace muravel::interfejs {

// The keyboard is in a text that can be edited: keys are letters there, not commands.
bool piszeWPolu();

// One line of text on glass.
class PoleTekstu : public QLineEdit {
 public:
  struct Opis {
    QString tekst, podpowiedz;
    std::function<void(const QString&)> zmiana;  // by the user
    std::function<void()> enter;
    std::function<void()> esc;
    QString nazwa;
    double wysokosc = 36;
    double promien = 10;
    std::optional<Ikona> ikona;  // before the text
    bool czyszczenie = false;    // a button that empties it, while there is text
  };
  explicit PoleTekstu(Opis opis);

  QSize sizeHint() const override;

 protected:
  void keyPressEvent(QKeyEvent* zdarzenie) override;
  void contextMenuEvent(QContextMenuEvent* zdarzenie) override;
  void focusOutEvent(QFocusEvent* zdarzenie) override;
  void resizeEvent(QResizeEvent* zdarzenie) override;
  void paintEvent(QPaintEvent* zdarzenie) override;

 private:
  class Czyszczenie;
  Opis opis_;
  Czyszczenie* czyszczenie_ = nullptr;
};

// Lines of text on glass; more than fit scroll.
class PoleWierszy : public QWidget {
 public:
  struct Opis {
    QString tekst;
    std::function<void(const QString&)> zmiana;
    QString nazwa;
    int wysokosc = 150;
  };
  explicit PoleWierszy(Opis opis);

 protected:
  void paintEvent(QPaintEvent* zdarzenie) override;

 private:
  class Edycja;
  Edycja* tekst_;
};

// Shows or hides its content by growing and shrinking.
class Rozwijane : public QWidget {
 public:
  Rozwijane(QWidget* tresc, bool rozwiniete);
  void rozwin(bool tak);

  QSize sizeHint() const override;
  QSize minimumSizeHint() const override { return {0, sizeHint().height()}; }

 protected:
  void resizeEvent(QResizeEvent* zdarzenie) override;

 private:
  QWidget* tresc_;
  Ruch ile_;
};

// Content that may be higher than its place, with a thin bar over its right edge.
class Przewijane : public QScrollArea {
 public:
  // While there is more than fits, or only at first; or beside the content, in room of its own.
  enum class Pasek { zawsze, znika, obok };
  static constexpr int szerokoscPaska = 10;
  explicit Przewijane(QWidget* tresc, Pasek pasek = Pasek::zawsze, QWidget* rodzic = nullptr);

  QSize sizeHint() const override;

 protected:
  void resizeEvent(QResizeEvent* zdarzenie) override;

 private:
  class Suwak;
  Suwak* suwak_;
};

}  // namespace muravel::interfejs
