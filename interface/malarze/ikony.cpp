/*
 * Draws icons that are written down as short texts. rysunek() gives the text, Czytnik reads it
 * into one path of strokes and one of filled areas, and obrys() joins both into a single outline,
 * kept for each icon and thickness. malujIkone() fits the grid to the field, chooses the thickness
 * and fills that outline. The kept outlines are shared without a lock, so painting has to stay on
 * one thread.
 */
#include "interface/malarze/ikony.h"

#include <QPainter>
#include <QPainterPath>
#include <charconv>
#include <map>
#include <string_view>

#include "interface/malarze/piksele.h"

namespace muravel::interfejs {
namespace {

// The side of the grid that the drawings use; y grows downwards.
constexpr double bok = 24;

// Letters draw, numbers follow: M and L points, H and V one coordinate, C a curve, Z closes.
//   O x y r              a circle
//   R x y width height r a rectangle with round corners
//   A x y r from turn    an arc around x, y; degrees, clockwise from the right
//   F                    what follows is filled as well
const char* rysunek(Ikona ikona) {
  // There is no default, so a compiler that warns about switches can point out an icon without a
  // drawing.
  switch (ikona) {
    case Ikona::blyskawica:
      return "F M13.2 3.5 L6 13.4 H11.2 L10.3 20.5 L18 10.4 H12.6 Z";
    case Ikona::chmuraGotowa:
      return "M7.4 18.5 C4.9 18.5 3 16.6 3 14.3 C3 12 4.6 10.3 6.7 10 C7.3 7.2 9.5 5.5 12.2 5.5 "
             "C15.3 5.5 17.5 7.6 17.9 10.4 C19.7 10.7 21 12.4 21 14.4 C21 16.7 19.2 18.5 17 18.5 Z "
             "M9.2 13.2 L11.3 15.3 L15 11.4";
    case Ikona::chmuraWysyla:
      return "M7 17.6 C4.7 17.2 3 15.6 3 13.3 C3 11 4.6 9.3 6.7 9 C7.3 6.2 9.5 4.5 12.2 4.5 "
             "C15.3 4.5 17.5 6.6 17.9 9.4 C19.7 9.7 21 11.4 21 13.4 C21 15.6 19.4 17.3 17.2 17.5 "
             "M12 20.5 V12.4 M8.9 15.2 L12 12.1 L15.1 15.2";
    case Ikona::cofnij:
      // The arc around (14.2, 13.9) starts at 270, its top, which is (14.2, 9.2): just where H14.2
      // ended. Half a turn over the right side takes it to (14.2, 18.6), and H9 goes back to the
      // left.
      return "M8.6 5 L4.4 9.2 L8.6 13.4 M4.8 9.2 H14.2 A14.2 13.9 4.7 270 180 H9";
    case Ikona::dymek:
      // The last line is only a tenth long: round caps make a dot of it.
      return "M6.5 4 H17.5 C19.2 4 20.5 5.3 20.5 7 V13.5 C20.5 15.2 19.2 16.5 17.5 16.5 H12.2 "
             "L7.6 20.4 V16.5 H6.5 C4.8 16.5 3.5 15.2 3.5 13.5 V7 C3.5 5.3 4.8 4 6.5 4 Z "
             "M12 7.4 V10.4 M12 13.1 V13.2";
    case Ikona::folder:
      return "M5.7 5 H9.4 L11.8 7.6 H18.3 C19.5 7.6 20.5 8.6 20.5 9.8 V16.8 C20.5 18 19.5 19 18.3 "
             "19 H5.7 C4.5 19 3.5 18 3.5 16.8 V7.2 C3.5 6 4.5 5 5.7 5 Z";
    case Ikona::glosnikWyciszony:
      // The second F ends the filling, so the loudspeaker is filled and the cross is only stroked.
      return "F M4 9.7 H7.3 L11.2 6 V18 L7.3 14.3 H4 Z F M15.2 9.4 L20.4 14.6 M20.4 9.4 L15.2 14.6";
    case Ikona::kamera:
      return "R3 6.8 12.4 10.4 2.8 M15.6 10.8 L20.8 7.9 V16.1 L15.6 13.2";
    case Ikona::klepsydra:
      return "M6.5 3.8 H17.5 M6.5 20.2 H17.5 M8 3.8 V6.4 C8 9.4 12 10.2 12 12 C12 10.2 16 9.4 16 "
             "6.4 V3.8 M8 20.2 V17.6 C8 14.6 12 13.8 12 12 C12 13.8 16 14.6 16 17.6 V20.2";
    case Ikona::korektor:
      return "M4.4 10.4 V13.6 M8.2 7.4 V16.6 M12 4.2 V19.8 M15.8 8 V16 M19.6 10.4 V13.6";
    case Ikona::kosz:
      return "M4.5 6.9 H19.5 M9.3 6.7 V5.3 C9.3 4.4 10 3.7 10.9 3.7 H13.1 C14 3.7 14.7 4.4 14.7 "
             "5.3 V6.7 M6.4 7.1 L7.2 18.2 C7.3 19.5 8.2 20.3 9.4 20.3 H14.6 C15.8 20.3 16.7 19.5 "
             "16.8 18.2 L17.6 7.1 M10.2 11 V16.2 M13.8 11 V16.2";
    case Ikona::kursor:
      return "F M6.4 4 L18.3 11.7 L12.8 12.8 L15.8 18.8 L13.9 19.8 L10.9 13.8 L6.9 17.6 Z";
    case Ikona::lupa:
      return "O10.6 10.6 6.1 M15.2 15.2 L20 20";
    case Ikona::minus:
      return "M5.5 12 H18.5";
    case Ikona::nastepny:
      return "F M6.5 6.5 L14.5 12 L6.5 17.5 Z M18 6 V18";
    case Ikona::notatka:
      return "M4.5 6.5 H19.5 M4.5 12 H19.5 M4.5 17.5 H13";
    case Ikona::nowosci:
      return "M10.5 5 C11.2 10 13.4 12.3 18.4 13 C13.4 13.7 11.2 16 10.5 21 C9.8 16 7.6 13.7 2.6 "
             "13 C7.6 12.3 9.8 10 10.5 5 Z M18.6 3 V7.2 M16.5 5.1 H20.7";
    case Ikona::nozyczki:
      return "O6.4 6.6 2.7 O6.4 17.4 2.7 M8.7 8.3 L20 17.4 M8.7 15.7 L20 6.6";
    case Ikona::odNowa:
      return "M12.2 2.2 L9 5.4 L12.2 8.6 M9.4 5.4 H12 A12 12.8 7.4 270 275";
    case Ikona::odtwarzaj:
      return "F M8 5.8 L18 12 L8 18.2 Z";
    case Ikona::oko:
      return "M2.8 12 C5.2 7.8 8.3 5.7 12 5.7 C15.7 5.7 18.8 7.8 21.2 12 C18.8 16.2 15.7 18.3 12 "
             "18.3 C8.3 18.3 5.2 16.2 2.8 12 Z O12 12 2.7";
    case Ikona::okoPrzekreslone:
      return "M6.2 7.7 C4.9 8.8 3.8 10.2 2.8 12 C5.2 16.2 8.3 18.3 12 18.3 C13.7 18.3 15.2 17.9 "
             "16.6 17 M9.4 6 C10.2 5.8 11.1 5.7 12 5.7 C15.7 5.7 18.8 7.8 21.2 12 C20.6 13 20 13.9 "
             "19.3 14.7 M4.2 4.2 L19.8 19.8";
    case Ikona::ostrze:
      return "R3.5 6.5 17 11 2.2 M8 12 H9.5 M14.5 12 H16 M12 11.9 V12.1";
    case Ikona::ostrzezenie:
      return "M12 4.4 L21 19.4 H3 Z M12 10 V13.6 M12 16.4 V16.5";
    case Ikona::paleta:
      return "M12 3.6 C7.1 3.6 3.4 7.2 3.4 12 C3.4 16.8 7.2 20.4 12 20.4 C13.7 20.4 14.3 19.2 13.7 "
             "17.9 C13 16.5 13.9 15.2 15.4 15.2 H17.5 C19.3 15.2 20.6 13.8 20.6 12 C20.6 7.2 16.9 "
             "3.6 12 3.6 Z M8 10.6 V10.7 M12 8 V8.1 M16 10.6 V10.7";
    case Ikona::pauza:
      // Each bar starts at y = 6 and is 2 wide and 12 high, with corners of 0.4.
      return "F R7 6 2 12 0.4 R15 6 2 12 0.4";
    case Ikona::plus:
      return "M12 5.5 V18.5 M5.5 12 H18.5";
    case Ikona::pobierz:
      return "M12 4 V15 M7.6 10.8 L12 15.2 L16.4 10.8 M5 19.8 H19";
    case Ikona::poprzedni:
      return "F M17.5 6.5 L9.5 12 L17.5 17.5 Z M6 6 V18";
    case Ikona::predkosc:
      // From 160, low on the left, 220 degrees over the top to 20, low on the right; the dial
      // stays open at the bottom.
      return "A12 14 8.6 160 220 M12 14 L15.8 9.4";
    case Ikona::ptaszek:
      return "M5.2 12.6 L10 17.2 L18.8 7.4";
    case Ikona::rozwin:
      return "M8 9.4 L12 5.4 L16 9.4 M8 14.6 L12 18.6 L16 14.6";
    case Ikona::serce:
      return "M12 19.6 C6.4 15.6 3.6 12.6 3.6 9.2 C3.6 6.6 5.6 4.8 7.9 4.8 C9.6 4.8 11.1 5.7 12 "
             "7.2 "
             "C12.9 5.7 14.4 4.8 16.1 4.8 C18.4 4.8 20.4 6.6 20.4 9.2 C20.4 12.6 17.6 15.6 12 19.6 "
             "Z";
    case Ikona::stop:
      return "F R7 7 10 10 1.2";
    case Ikona::stosWarstw:
      return "M12 3.8 L20.6 8.5 L12 13.2 L3.4 8.5 Z M3.6 12.3 L12 16.9 L20.4 12.3 M3.6 16 L12 20.6 "
             "L20.4 16";
    case Ikona::strzalkaDol:
      return "M6 9 L12 15 L18 9";
    case Ikona::strzalkaGora:
      return "M6 15 L12 9 L18 15";
    case Ikona::strzalkaLewo:
      return "M15 6 L9 12 L15 18";
    case Ikona::strzalkaPrawo:
      return "M9 6 L15 12 L9 18";
    case Ikona::ustawienia:
      return "O12 12 6.6 O12 12 2.3 M18.6 12 H20.8 M3.2 12 H5.4 M12 3.2 V5.4 M12 18.6 V20.8 "
             "M16.7 7.3 L18.2 5.8 M5.8 18.2 L7.3 16.7 M7.3 7.3 L5.8 5.8 M18.2 18.2 L16.7 16.7";
    case Ikona::wezel:
      return "O12 12.4 2.7 O12 4.6 1.7 O5.2 17.6 1.7 O18.8 17.6 1.7 M12 9.7 V6.3 M9.8 14 L6.6 16.5 "
             "M14.2 14 L17.4 16.5";
    case Ikona::zakaz:
      return "O12 12 8.4 M6.2 6.2 L17.8 17.8";
    case Ikona::zamknij:
      return "M6.4 6.4 L17.6 17.6 M17.6 6.4 L6.4 17.6";
    case Ikona::zerwane:
      return "M9.6 16.6 H7.6 A7.6 12 4.6 90 180 H8 M13.6 7.4 H16.4 A16.4 12 4.6 270 135 M4.6 4.6 "
             "L19.4 19.4";
  }
  return "";
}

// kreski takes the whole drawing, wypelnione just the parts after an F. A filled shape is
// therefore stroked too, and grows by half the thickness all round.
struct Ksztalt {
  QPainterPath kreski, wypelnione;
};

// Reads a drawing from front to back and uses up tekst_ on the way, so one reader yields one
// shape. It holds a view: the text has to outlive it, as the literals of rysunek() do.
class Czytnik {
 public:
  explicit Czytnik(std::string_view tekst) : tekst_(tekst) {}

  Ksztalt ksztalt() {
    Ksztalt wynik;
    bool wypelniaj = false;
    for (char litera = nastepna(); litera; litera = nastepna()) {
      if (litera == 'F') {
        // F draws nothing; it switches filling on and, the next time, off.
        wypelniaj = !wypelniaj;
        continue;
      }
      rysuj(litera, wynik.kreski);
      // The same numbers are read once more, into the other path. Each path has its own current
      // position, so the first thing after an F has to set one, as M, O or R do; H or V would
      // start from the wrong place.
      if (wypelniaj) rysujPonownie(litera, wynik.wypelnione);
    }
    return wynik;
  }

 private:
  // Digits, the point and the minus sort before 'A', so anything below it begins a number and the
  // last letter applies again: "L12 15 18 9" draws two lines. Numbers after M only move again. F
  // and Z take no numbers and have to be followed by a letter or the end, or ksztalt() would never
  // finish. Returns 0 at the end.
  char nastepna() {
    while (!tekst_.empty() && tekst_.front() == ' ') tekst_.remove_prefix(1);
    if (tekst_.empty()) return 0;
    const char znak = tekst_.front();
    if (znak >= 'A') {
      tekst_.remove_prefix(1);
      return ostatnia_ = znak;
    }
    return ostatnia_;  // more numbers for the same letter
  }
  double liczba() {
    while (!tekst_.empty() && tekst_.front() == ' ') tekst_.remove_prefix(1);
    double wynik = 0;
    // from_chars() ignores the locale, so the point works everywhere. Where no number stands it
    // consumes nothing and the result stays 0.
    const auto [koniec, blad] =
        std::from_chars(tekst_.data(), tekst_.data() + tekst_.size(), wynik);
    tekst_.remove_prefix(static_cast<std::size_t>(koniec - tekst_.data()));
    return wynik;
  }
  QPointF punkt() {
    // x goes into a variable so that it is surely read before y.
    const double x = liczba();
    return {x, liczba()};
  }

  void rysuj(char litera, QPainterPath& sciezka) {
    // The place just after the letter, to which rysujPonownie() goes back.
    przed_ = tekst_;
    rysujZ(litera, sciezka);
  }
  void rysujPonownie(char litera, QPainterPath& sciezka) {
    tekst_ = przed_;
    rysujZ(litera, sciezka);
  }
  void rysujZ(char litera, QPainterPath& sciezka) {
    switch (litera) {
      case 'M':
        return sciezka.moveTo(punkt());
      case 'L':
        return sciezka.lineTo(punkt());
      case 'H':
        return sciezka.lineTo(liczba(), sciezka.currentPosition().y());
      case 'V':
        return sciezka.lineTo(sciezka.currentPosition().x(), liczba());
      case 'C': {
        // Each reading moves on in the text, and the order in which arguments are evaluated isn't
        // fixed, so at most one reading stays inside the call.
        const QPointF a = punkt(), b = punkt();
        return sciezka.cubicTo(a, b, punkt());
      }
      case 'Z':
        return sciezka.closeSubpath();
      case 'O': {
        const QPointF srodek = punkt();
        const double r = liczba();
        return sciezka.addEllipse(srodek, r, r);
      }
      case 'R': {
        const QPointF rog = punkt(), rozmiar = punkt();
        const double r = liczba();
        return sciezka.addRoundedRect({rog, QSizeF(rozmiar.x(), rozmiar.y())}, r, r);
      }
      case 'A': {
        const QPointF srodek = punkt();
        const double r = liczba(), od = liczba(), obrot = liczba();
        const QRectF kolo(srodek.x() - r, srodek.y() - r, 2 * r, 2 * r);
        // Serves only to find out where the arc begins, without touching the real path. The angles
        // are negated because Qt counts them the other way.
        QPainterPath luk;
        luk.arcMoveTo(kolo, -od);
        // An arc goes on from where the line ended, or stands alone.
        if (QLineF(luk.currentPosition(), sciezka.currentPosition()).length() > 0.5)
          sciezka.moveTo(luk.currentPosition());
        // Adds a line from the current position to the start of the arc: at most half a unit long,
        // thanks to the check above.
        return sciezka.arcTo(kolo, -od, -obrot);
      }
      default:
        break;
    }
  }

  std::string_view tekst_, przed_;
  char ostatnia_ = 0;
};

// The icon as one outline, whose strokes are so thick.
const QPainterPath& obrys(Ikona ikona, double grubosc) {
  // Never destroyed, so painting late in the program's exit can't meet a dead map.
  static auto& znane = *new std::map<std::pair<Ikona, double>, QPainterPath>;
  // Inserts an empty path or finds the known one in a single search. References into a std::map
  // survive later insertions, so the returned one stays good.
  const auto [gdzie, nowy] = znane.try_emplace({ikona, grubosc});
  if (nowy) {
    const auto [kreski, wypelnione] = Czytnik(rysunek(ikona)).ksztalt();
    // Only the pen's geometry counts here; the colour comes with the filling.
    QPainterPathStroker pisak(QPen(Qt::white, grubosc, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    QPainterPath& calosc = gdzie->second;
    calosc = pisak.createStroke(kreski);
    // Strokes that cross overlap within the outline. The odd-even rule would leave holes there;
    // with this one they fill as one area, and a translucent colour doesn't get darker at the
    // crossings.
    calosc.setFillRule(Qt::WindingFill);
    if (!wypelnione.isEmpty()) calosc = calosc.united(wypelnione);  // no seam where they overlap
  }
  return gdzie->second;
}

}  // namespace

// At size 12 the thickness is 1.25 * 24 / 12 = 2.5 units, which is 1.25 on screen. From 15 up it
// stays 2, so all larger sizes share one kept outline, while each smaller size adds its own. The
// size has to be above 0, as it divides.
void malujIkone(QPainter& p, const QRectF& pole, Ikona ikona, double rozmiar, QColor kolor) {
  p.save();
  ustawZnak(p, pole, rozmiar, bok);
  // Small icons take thicker strokes: they never get thinner than a pixel and a quarter.
  p.fillPath(obrys(ikona, std::max(2.0, 1.25 * bok / rozmiar)), kolor);
  p.restore();
}

}  // namespace muravel::interfejs
