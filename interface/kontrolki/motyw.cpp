/*
 * Sets the look and the common behaviour of all widgets in the program. zalozMotyw installs a
 * style on top of Fusion, a palette, a font, the accessibility factory and one event filter on the
 * application. That filter sees events before their widgets do: it notes whether mouse or keys
 * were used last, drops clicks that come too late, and shows tooltips as child widgets inside the
 * window instead of Qt's own. One tooltip exists at a time, together with a note of whose it is.
 */
#include "interface/kontrolki/motyw.h"

#include <QApplication>
#include <QHelpEvent>
#include <QPainter>
#include <QPointer>
#include <QProxyStyle>

#include "interface/kontrolki/dostepnosc.h"
#include "interface/kontrolki/klikniecia.h"
#include "interface/kontrolki/kontrolka.h"
#include "interface/malarze/ikony.h"
#include "interface/malarze/szklo.h"
#include "interface/malarze/typo.h"

namespace muravel::interfejs {
namespace {

// In place of the style's own, which the file dialog shows.
std::optional<Ikona> ikonaDialogu(QStyle::StandardPixmap co) {
  switch (co) {
    case QStyle::SP_ArrowBack:
      return Ikona::strzalkaLewo;
    case QStyle::SP_ArrowForward:
      return Ikona::strzalkaPrawo;
    case QStyle::SP_FileDialogToParent:
      return Ikona::strzalkaGora;
    case QStyle::SP_FileDialogNewFolder:
      return Ikona::plus;
    case QStyle::SP_DirIcon:
    case QStyle::SP_DirOpenIcon:
    case QStyle::SP_DirHomeIcon:
    case QStyle::SP_DriveHDIcon:
      return Ikona::folder;
    case QStyle::SP_FileIcon:
      return Ikona::korektor;
    default:
      return {};
  }
}

QIcon ikonaQt(Ikona ikona) {
  QIcon wynik;
  // Drawn at each size, so that QIcon can pick a sharp picture instead of scaling one.
  for (const int rozmiar : {16, 24, 32, 48}) {
    QPixmap obraz(rozmiar, rozmiar);
    obraz.fill(Qt::transparent);
    QPainter p(&obraz);
    malujIkone(p, obraz.rect(), ikona, rozmiar, Barwy::tekst);
    // The painter must let go of the pixmap before it is copied into the icon.
    p.end();
    wynik.addPixmap(obraz);
  }
  return wynik;
}

class Styl : public QProxyStyle {
 public:
  Styl() : QProxyStyle("Fusion") {}

  int styleHint(StyleHint co, const QStyleOption* opcje, const QWidget* widok,
                QStyleHintReturn* wynik) const override {
    switch (co) {
      // Both delays are in milliseconds.
      case SH_ToolTip_WakeUpDelay:
        return 500;
      case SH_ToolTip_FallAsleepDelay:
        return 100;
      case SH_BlinkCursorWhenTextSelected:
      case SH_DialogButtonBox_ButtonsHaveIcons:
        return 0;
      default:
        return QProxyStyle::styleHint(co, opcje, widok, wynik);
    }
  }
  int pixelMetric(PixelMetric co, const QStyleOption* opcje, const QWidget* widok) const override {
    return co == PM_TextCursorWidth ? 2 : QProxyStyle::pixelMetric(co, opcje, widok);
  }
  QIcon standardIcon(StandardPixmap co, const QStyleOption* opcje,
                     const QWidget* widok) const override {
    const auto ikona = ikonaDialogu(co);
    return ikona ? ikonaQt(*ikona) : QProxyStyle::standardIcon(co, opcje, widok);
  }
};

class Dymek : public QWidget {
 public:
  Dymek(QWidget& okno, const QString& tresc)
      : QWidget(&okno), tekst_(tresc, Typo::small(), {.szerokosc = 340}) {
    // Otherwise a tooltip that appears under the pointer would make its owner get a Leave event,
    // which hides it again. Klikniecia also skips widgets with this attribute, so a tooltip
    // doesn't count as something new under the pointer.
    setAttribute(Qt::WA_TransparentForMouseEvents);
    // toSize rounds to the nearest, and the extra half turns that into rounding up: a text 100.2
    // wide gives 120.7, so 121, where 120 would be too narrow for it.
    resize((tekst_.rozmiar() + QSizeF(2 * 10 + 0.5, 2 * 6 + 0.5)).toSize());
  }

  // Below what it explains, or at the pointer where that is large.
  void postaw(const QRect& czego, QPoint kursor) {
    constexpr int odstep = 8;
    // A large widget's edge may be far from the pointer, so a strip of 30 pixels around the
    // pointer stands in for it. At height 300 it covers 290 to 319, and the tooltip starts at 328.
    const bool duze = czego.height() > 80 || czego.width() > 480;
    const QRect cel = duze ? QRect(kursor - QPoint(0, 10), QSize(1, 30)) : czego;
    const QSize okno = parentWidget()->size();
    const int pod = cel.bottom() + 1 + odstep, nad = cel.top() - odstep - height();
    // Centred on the target but kept 8 pixels inside the window; the max keeps the bounds in order
    // when the tooltip is wider than that. It goes above only if it doesn't fit below.
    move(std::clamp(cel.center().x() - width() / 2, odstep,
                    std::max(odstep, okno.width() - odstep - width())),
         pod + height() + odstep <= okno.height() ? pod : nad);
    show();
    raise();
  }

 protected:
  void paintEvent(QPaintEvent*) override {
    QPainter p(this);
    malujPlyte(p, rect(), 6, Barwy::dymek);
    tekst_.maluj(p, rect(), Qt::AlignCenter);
  }

 private:
  Tekst tekst_;
};

// What holds for all widgets: their tooltips lie inside the window, and late clicks don't reach
// them.
class Dymki : public QObject {
 public:
  using QObject::QObject;

 protected:
  bool eventFilter(QObject* kto, QEvent* zdarzenie) override {
    // Comes first, so that a press which is dropped as late still counts as use of the mouse.
    zapamietajWejscie(*zdarzenie);
    if (kto->isWidgetType() && klikniecia_.spoznione(static_cast<QWidget&>(*kto), *zdarzenie))
      return true;
    switch (zdarzenie->type()) {
      case QEvent::ToolTip: {
        auto* const czego = dynamic_cast<QWidget*>(kto);
        // Not handled here, so Qt offers the event to the parent, and a child without a tooltip
        // shows that of what it lies in.
        if (!czego || czego->toolTip().isEmpty()) return false;
        schowaj();
        QWidget& okno = *czego->window();
        const QPoint kursor = static_cast<QHelpEvent*>(zdarzenie)->globalPos();
        dymek_ = new Dymek(okno, czego->toolTip());
        dymek_->postaw({czego->mapTo(&okno, QPoint()), czego->size()}, okno.mapFromGlobal(kursor));
        czyj_ = czego;
        // Stops the event, or Qt would show its own tooltip as well.
        return true;
      }
      case QEvent::Leave:
      case QEvent::Hide:
        // Leave and Hide arrive for all widgets, but only those of the owner end the tooltip.
        if (kto == czyj_) schowaj();
        return false;
      case QEvent::MouseButtonPress:
      case QEvent::Wheel:
      case QEvent::KeyPress:
      case QEvent::WindowDeactivate:
        schowaj();
        return false;
      default:
        return false;
    }
  }

 private:
  void schowaj() {
    if (dymek_) dymek_->deleteLater();
    if (dymek_) dymek_->hide();
    dymek_ = nullptr;
    czyj_ = nullptr;
  }

  Klikniecia klikniecia_;
  // The tooltip is a child of the window and dies with it, and its owner may be deleted at any
  // time; both pointers then become null by themselves.
  QPointer<Dymek> dymek_;
  QPointer<QWidget> czyj_;
};

QPalette paleta() {
  QPalette p;
  p.setColor(QPalette::Window, Barwy::tlo);
  // Lists and text fields paint no ground of their own, so that what lies under them shows
  // through.
  p.setColor(QPalette::Base, Qt::transparent);
  p.setColor(QPalette::AlternateBase, Qt::transparent);
  for (const auto rola : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText,
                          QPalette::BrightText, QPalette::ToolTipText, QPalette::HighlightedText})
    p.setColor(rola, Barwy::tekst);
  p.setColor(QPalette::PlaceholderText, Barwy::tekstCichy);
  p.setColor(QPalette::Button, Barwy::dymek);
  p.setColor(QPalette::ToolTipBase, Barwy::dymek);
  p.setColor(QPalette::Highlight, kryjaca(Barwy::niebieskiJasny, 0.7));
  p.setColor(QPalette::Link, Barwy::tekst);
  return p;
}

}  // namespace

// Needs an existing QApplication and is meant for one call, since each call adds another event
// filter. Qt takes over the style, and the filter belongs to the application.
void zalozMotyw(QApplication& aplikacja) {
  QApplication::setStyle(new Styl);
  QApplication::setPalette(paleta());
  QApplication::setFont(Typo::small().czcionka());
  aplikacja.installEventFilter(new Dymki(&aplikacja));
  zainstalujDostepnosc();
}

}  // namespace muravel::interfejs
