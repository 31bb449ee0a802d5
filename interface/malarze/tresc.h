// What stands in a button: icons, texts, key caps and gaps, side by side.
#pragma once
#include <QString>
#include <optional>
#include <variant>
#include <vector>

#include "interface/malarze/glif.h"
#include "interface/malarze/ikony.h"
#include "interface/malarze/typo.h"

namespace muravel::interfejs {

struct Klawisz {  // a key cap
  QString nazwa;
  bool operator==(const Klawisz&) const = default;
};
struct Odstep {
  double ile = 0;
  bool operator==(const Odstep&) const = default;
};

struct Czesc {
  Czesc(QString tekst) : co(std::move(tekst)) {}
  Czesc(Ikona ikona) : co(ikona) {}
  Czesc(Glif glif) : co(glif) {}
  Czesc(Klawisz klawisz) : co(std::move(klawisz)) {}
  Czesc(Odstep odstep) : co(odstep) {}

  // In place of what the button chooses.
  Czesc&& barwy(QColor k) && { return kolor = k, std::move(*this); }
  Czesc&& wielkosci(double r) && { return rozmiar = r, std::move(*this); }
  Czesc&& stylu(StylTekstu s) && { return styl = s, std::move(*this); }

  std::variant<QString, Ikona, Glif, Klawisz, Odstep> co;
  std::optional<QColor> kolor;
  std::optional<double> rozmiar;  // icons and glyphs
  std::optional<StylTekstu> styl;
  bool operator==(const Czesc&) const = default;
};
using Tresc = std::vector<Czesc>;

QString tekstTresci(const Tresc& tresc);  // what a screen reader says

struct StylTresci {
  StylTekstu tekst;
  double ikony = 16;
  QColor kolorIkon = Barwy::tekst;
};

double szerokoscTresci(const Tresc& tresc, const StylTresci& styl);
// Where there is too little room, the longest text ends with an ellipsis.
void malujTresc(QPainter& p, const QRectF& pole, const Tresc& tresc, const StylTresci& styl,
                Qt::Alignment wyrownanie = Qt::AlignHCenter);

inline constexpr double wysokoscKlawisza = 20;
double szerokoscKlawisza(const QString& nazwa);
void malujKlawisz(QPainter& p, const QRectF& pole, const QString& nazwa);

}  // namespace muravel::interfejs
