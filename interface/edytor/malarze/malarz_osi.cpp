/*
 * Paints the timeline in two layers. What stands still is drawn into `stojace_`, and again only
 * when the Klucz of its inputs differs; flying and carried pieces, the handle, the suggestion, the
 * blade and the playhead go over it afterwards. maluj sets `widok_` first, because odswiezStojace
 * compares it and malujStojace lays out the pieces with it. That step also leaves `widoczne_`
 * behind, which the moving layer reads even when the still one was reused. `slupki_` and `fala_`
 * are working memory shared by both layers.
 */
#include "interface/edytor/malarze/malarz_osi.h"

#include <QLinearGradient>
#include <cmath>
#include <numbers>

#include "interface/malarze/piksele.h"
#include "interface/malarze/szklo.h"
#include "interface/podstawy/plynnosc.h"
#include "interface/stan/l10n.h"

namespace muravel::interfejs {
namespace {

constexpr double rzad_filmu = 20;  // the film strip lies between ruler and clips
constexpr QColor ciemna = Barwy::tlo;

QLinearGradient pionowy(double gora, double dol,
                        std::initializer_list<std::pair<double, double>> biele) {
  QLinearGradient gradient(0, gora, 0, dol);
  for (const auto& [gdzie, krycie] : biele) gradient.setColorAt(gdzie, biel(krycie));
  return gradient;
}
QLinearGradient korpusSzkla(double gora, double dol, double sila) {
  return pionowy(gora, dol, {{0, 0.15 * sila}, {1, 0.095 * sila}});
}
QLinearGradient rantSzkla(double gora, double dol, double sila) {
  return pionowy(
      gora, dol,
      {{0, std::min(1.0, 0.62 * sila)}, {0.18, 0.16 * sila}, {0.82, 0.08 * sila}, {1, 0.3 * sila}});
}

void wypelnij(QPainter& p, const Kafel& kafel, const QBrush& czym) {
  p.setPen(Qt::NoPen);
  p.setBrush(czym);
  p.drawRoundedRect(kafel.obszar, kafel.promien, kafel.promien);
}
void obrysuj(QPainter& p, const Kafel& kafel, const QPen& czym) {
  p.setPen(czym);
  p.setBrush(Qt::NoBrush);
  p.drawRoundedRect(kafel.obszar, kafel.promien, kafel.promien);
}
void rantKafla(QPainter& p, const Kafel& kafel, double sila, double grubosc = 1.25) {
  const QRectF& o = kafel.obszar;
  obrysuj(p, kafel.mniejszy(0.5), QPen(QBrush(rantSzkla(o.top(), o.bottom(), sila)), grubosc));
}
void szkloKafla(QPainter& p, const Kafel& kafel, double sila) {
  wypelnij(p, kafel, korpusSzkla(kafel.obszar.top(), kafel.obszar.bottom(), sila));
}

// From the start of a line a dash every `co` px; the last one ends with the line.
void przerywana(QPainter& p, QPointF od, QPointF dokad, double dlugosc, double co) {
  const QPointF droga = dokad - od;
  const double cala = std::hypot(droga.x(), droga.y());
  // A line of 10 px with 4 and 7 gets dashes from 0 to 4 and from 7 to 10. With a length of zero
  // the loop doesn't run, so nothing is divided by it.
  for (double s = 0; s < cala; s += co)
    p.drawLine(od + droga * (s / cala), od + droga * (std::min(s + dlugosc, cala) / cala));
}
void przerywany(QPainter& p, const QRectF& r) {
  przerywana(p, r.topLeft(), r.topRight(), 4, 7);
  przerywana(p, r.bottomLeft(), r.bottomRight(), 4, 7);
  przerywana(p, r.topLeft(), r.bottomLeft(), 4, 7);
  przerywana(p, r.topRight(), r.bottomRight(), 4, 7);
}

// The ground of a lane across the view.
Kafel tloPasa(QPainter& p, double szerokosc, const Pas& pas, double brzeg, double krycie,
              double rant) {
  const QRectF o(3, pas.gora + brzeg, szerokosc - 6, pas.wysokosc - 2 * brzeg);
  const Kafel kafel{o, std::min(12.0, o.height() / 2)};
  wypelnij(p, kafel, biel(krycie));
  rantKafla(p, kafel, rant, 1);
  // Returned so that the caller can clip a wave to the rounded corners.
  return kafel;
}

// The holes of a film stand still while it moves behind them. Calls f(left edge) for each.
template <class F>
void dziurki(double lewa, double prawa, double szerokosc, F f) {
  // Holes sit on a grid of 16 px fixed to the view, at 2, 18, 34 and so on, are 8 px wide and keep
  // 4 px from both ends. A strip from 20 to 60 gets one, at 34: 18 is too close to the left end
  // and 50 would reach 58, past 56.
  if (prawa - lewa <= 14) return;
  for (double x = std::floor(std::max(lewa, 0.0) / 16) * 16 + 2;
       x + 8 < std::min(prawa - 4, szerokosc); x += 16)
    if (x > lewa + 4) f(x);
}

// An edge that the user has in his hand.
void mocnaKreska(QPainter& p, const WierszKlipow& wiersz, double x, QColor barwa, double grubosc) {
  p.setPen(QPen(barwa, grubosc, Qt::SolidLine, Qt::RoundCap));
  p.drawLine(QPointF(x, wiersz.gora - 3), QPointF(x, wiersz.gora + wiersz.wysokosc + 3));
}

}  // namespace

double pasKamery(const ModelEdytora& model, double wysokosc) {
  return pasKamery(model.kamery.ile(), static_cast<int>(model.sciezki.sciezkiWidoczne().size()),
                   wysokosc);
}

double goraOsi(const ModelEdytora& model, double wysokosc) {
  // Camera lanes take the place of the film strip: a lane height of 0 means there are none, and
  // then 26 px are left if the recording has a picture.
  if (const double pas = pasKamery(model, wysokosc); pas > 0)
    return pasmo_linijki + model.kamery.ile() * pas + 4;
  return pasmo_linijki + (model.nagranie.media().maObraz ? 26 : 0);
}

// Counts one track lane however many there are, since the lanes scroll. goraOsi is asked with
// height 0, so camera lanes enter with what pasKamery gives for that.
int najnizszaOs(const ModelEdytora& model) {
  constexpr double klipy = 88, pas = 38;
  const bool saPasy = !model.sciezki.sciezkiWidoczne().empty();
  return static_cast<int>(goraOsi(model, 0) + klipy + (saPasy ? pas : 0) + pod_osia);
}

UkladPasow ukladPasow(const ModelEdytora& model, double wysokosc) {
  const double gora = goraOsi(model, wysokosc);
  const double naUkryte =
      model.sciezki.maKolumnePasow() && !model.sciezki.sciezkiUkryte().empty() ? 36 : 0;
  return pasyOsi(static_cast<int>(model.sciezki.sciezkiWidoczne().size()),
                 wysokosc - gora - pod_osia - naUkryte, gora, model.widok.przewinieciePasow());
}

// These are compared before the still layer is reused, so whatever malujStojace comes to depend on
// must show up here, or an old picture stays. `podGlowica` is the piece under the playhead, not
// its time: the layer is redrawn when the playhead enters another piece, not while it moves within
// one. The lift of carried pieces is in because the film strip shrinks with it.
struct MalarzOsi::Klucz {
  QSizeF rozmiar;
  double skala, pps, poczatek, przewinieciePasow;
  std::uint64_t montaz;
  std::vector<std::tuple<std::int32_t, bool, bool>> sciezki;  // which lanes, which are heard
  bool ukryte;
  std::vector<Zasieg> obraz;
  std::optional<int> wybrany, podGlowica, aktywnyStyk;
  std::set<int> wielo;
  UstawienieKlipow ustawienie;
  double uniesienie, zajete;
  bool operator==(const Klucz&) const = default;
};

// The stamps get a function that paints one tile, used later through odbij. `sugerowana_` is
// filled with plain pink; sugestia sets the painter's opacity instead, so the pulse needs no other
// tile. The mode is fixed here, which is why the Klucz has no accent colour.
MalarzOsi::MalarzOsi(const ModelEdytora& model, Tryb tryb)
    : model_(model),
      akcent_(barwaFali(tryb)),
      plyta_([](QPainter& p, const Kafel& kafel) {
        szkloKafla(p, kafel, 1);
        rantKafla(p, kafel, 1);
      }),
      film_([](QPainter& p, const Kafel& kafel) { wypelnij(p, kafel, biel(0.08)); }, 0),
      otwor_([](QPainter& p, const Kafel& kafel) { wypelnij(p, kafel, Barwy::studnia); }, 0),
      sugerowana_([](QPainter& p, const Kafel& kafel) { wypelnij(p, kafel, Barwy::roz); }, 0) {}

void MalarzOsi::maluj(QPainter& p, QSizeF rozmiar, const ChwilaOsi& chwila) {
  ++Plynnosc::malowan;
  Plynnosc::licz("os.paint");
  if (Plynnosc::bez("os")) return;
  widok_ = WidokOsi::z(model_.widok.pps(), model_.widok.lewa());
  odswiezStojace(rozmiar, p.device()->devicePixelRatioF(), chwila);
  p.drawImage(QPointF(0, 0), stojace_);

  p.setRenderHint(QPainter::Antialiasing);
  const double szerokosc = rozmiar.width();
  const UkladPasow uklad = ukladPasow(model_, rozmiar.height());
  const WierszKlipow wiersz{goraOsi(model_, rozmiar.height()), uklad.wysokoscKlipow};
  {
    const Plynnosc::Krok krok("os.loty");
    lecace(p, szerokosc, wiersz, chwila);
  }
  const Plynnosc::Krok krok("os.reszta");
  if (chwila.uchwyt && !gesta(szerokosc, widoczne_.size())) uchwyt(p, wiersz, *chwila.uchwyt);
  sugestia(p, szerokosc, wiersz, chwila.puls);
  if (chwila.kursor && model_.widok.narzedzie() == Narzedzie::zyletka && chwila.kursor->y() >= 22)
    ostrze(p, wiersz, *chwila.kursor);
  if (chwila.niesione) niesione(p, szerokosc, wiersz, *chwila.niesione);
  glowica(p, rozmiar);
}

void MalarzOsi::odswiezStojace(QSizeF rozmiar, double skala, const ChwilaOsi& chwila) {
  std::vector<std::tuple<std::int32_t, bool, bool>> sciezki;
  for (const SciezkaPodgladu* s : model_.sciezki.sciezkiWidoczne())
    sciezki.emplace_back(s->trackID, s->doAnalizy, model_.sciezki.slyszalna(*s));
  auto klucz = std::make_shared<Klucz>(
      Klucz{rozmiar, skala, widok_.pps, widok_.poczatek, model_.widok.przewinieciePasow(),
            model_.montaz.wersja(), sciezki, !model_.sciezki.sciezkiUkryte().empty(),
            model_.wybor.obraz(), model_.wybor.selection(), model_.glowica.klipPod(),
            model_.wybor.aktywnyStyk(), model_.wybor.wielo(), chwila.ustawienie,
            chwila.niesione ? chwila.niesione->uniesienie : 0, chwila.zajete});
  if (klucz_ && *klucz == *klucz_) return;
  if (const QSize pikseli = (rozmiar * skala).toSize(); stojace_.size() != pikseli) {
    // Memory that is new to the process takes longer than all that is drawn into it, and a panel
    // that opens beside the timeline gives it another width on every frame.
    constexpr auto format = QImage::Format_ARGB32_Premultiplied;
    // Grows in either direction and doesn't shrink: after 1000 x 400 a request for 800 x 500 gives
    // 1000 x 500.
    if (pikseli.width() > pamiec_.width() || pikseli.height() > pamiec_.height())
      pamiec_ = QImage(pikseli.expandedTo(pamiec_.size()), format);
    // `stojace_` is a window onto the memory of `pamiec_` and doesn't own it: its rows are as far
    // apart as there, `pamiec_` must live as long, and when that is replaced the window has to be
    // made anew, as happens here.
    stojace_ =
        QImage(pamiec_.bits(), pikseli.width(), pikseli.height(), pamiec_.bytesPerLine(), format);
    stojace_.setDevicePixelRatio(skala);
  }
  // Reused memory still holds an earlier frame.
  stojace_.fill(Qt::transparent);
  QPainter obraz(&stojace_);
  obraz.setRenderHint(QPainter::Antialiasing);
  malujStojace(obraz, rozmiar, chwila);
  // Stored after the painting, so the Klucz describes what the image really holds.
  klucz_ = std::move(klucz);
}

void MalarzOsi::malujStojace(QPainter& p, QSizeF rozmiar, const ChwilaOsi& chwila) {
  using Krok = Plynnosc::Krok;
  const double szerokosc = rozmiar.width();
  {
    const Krok krok("os.widoczne");
    // The steps below read these two, so they come first. A run in `biegi_` spans the pieces of
    // `widoczne_` from `od` up to but not including `po`.
    widoczne_ = widoczneKlipy(model_.segments(), widok_, szerokosc, chwila.ustawienie);
    biegi_ = biegiWaskich(widoczne_);
  }
  const UkladPasow uklad = ukladPasow(model_, rozmiar.height());
  const WierszKlipow wiersz{goraOsi(model_, rozmiar.height()), uklad.wysokoscKlipow};

  // A dense row brings its own plate, wave and join marks, so the plates, shadows and waves of
  // single pieces are left out; highlights are still laid over it.
  const bool jestGesta = gesta(szerokosc, widoczne_.size());
  if (jestGesta) {
    const Krok krok("os.gesta");
    malujGesta(p, fala_, model_, widoczne_, widok_, szerokosc, wiersz, akcent_);
  } else {
    const Krok krok("os.plyty");
    if (!Plynnosc::bez("cien")) cienie(p, szerokosc, wiersz);
    plyty(p, wiersz);
  }
  {
    const Krok krok("os.wyroznione");
    wyroznione(p, wiersz);
  }
  {
    const Krok krok("os.fala+pasy");
    if (!jestGesta)
      fala(p, kawalki(), szerokosc, dzwiekNagrania(),
           {akcent_, wiersz.srodek(), wiersz.amplituda()});
    pasySciezek(p, rozmiar, uklad);
  }
  {
    const Krok krok("os.slowa");
    slowa_.maluj(p, widoczne_, widok_, szerokosc, chwila.zajete);
  }
  {
    const Krok krok("os.granice");
    granice(p, szerokosc, wiersz);
  }
  {
    const Krok krok("os.film");
    if (model_.kamery.maMulticam()) {
      pasyKamer(p, rozmiar);
    } else if (model_.nagranie.media().maObraz) {
      // One strip per run, not per piece, so thin neighbours share it. While pieces are carried it
      // shrinks, to 66 % at a lift of 1.
      std::vector<Widoczny> pasma;
      for (const Przebieg& b : biegi_)
        pasma.push_back({0, widoczne_[b.od].x0, widoczne_[b.po - 1].x1});
      pasmoFilmowe(p, pasma, szerokosc,
                   chwila.niesione ? 1 - 0.34 * chwila.niesione->uniesienie : 1);
    }
  }
  const Krok krok("os.ciecia");
  styki(p, szerokosc, wiersz);
}

// The blur of all plates together. It is the product of two profiles, one for each direction, so
// it takes one column and one row.
void MalarzOsi::cienie(QPainter& p, double szerokosc, const WierszKlipow& wiersz) {
  // Skipped when the runs aren't one to a piece, and above 120 plates.
  if (biegi_.size() > 120 || biegi_.size() != widoczne_.size()) return;
  constexpr double sigma = 5, zasieg = 3 * sigma, w_dol = 4, krycie = 0.45;
  const double skala = p.device()->devicePixelRatioF();
  // A step blurred by a Gaussian: 0.5 on the edge, about 0.9987 at 15 px, three sigma, inside. The
  // difference of two such steps is a blurred plate.
  const auto przejscie = [](double x) {
    return 0.5 * std::erfc(-x / (sigma * std::numbers::sqrt2));
  };

  std::vector<float> wzdluz(static_cast<std::size_t>(std::ceil(szerokosc * skala)));
  for (const Widoczny& w : widoczne_) {
    const QRectF o = kafelKlipu(w.x0, w.x1, 0, 1).obszar;
    const auto od =
        static_cast<std::size_t>(std::clamp((o.left() - zasieg) * skala, 0.0, szerokosc * skala));
    const auto po =
        static_cast<std::size_t>(std::clamp((o.right() + zasieg) * skala, 0.0, szerokosc * skala));
    for (std::size_t i = od; i < po; ++i) {
      const double x = (static_cast<double>(i) + 0.5) / skala;
      // Deeper than 15 px from both edges the value is within 0.3 % of 1, which spares two calls
      // of erfc per column. Values are added up because the blurs of close neighbours overlap.
      wzdluz[i] += x > o.left() + zasieg && x < o.right() - zasieg
                       ? 1
                       : static_cast<float>(przejscie(x - o.left()) - przejscie(x - o.right()));
    }
  }
  const double gora = wiersz.gora + w_dol - zasieg;
  const int wierszy = static_cast<int>((wiersz.wysokosc + 2 * zasieg) * skala);
  QImage cien(static_cast<int>(wzdluz.size()), wierszy, QImage::Format_Alpha8);
  for (int y = 0; y < wierszy; ++y) {
    const double odGory = (y + 0.5) / skala - zasieg;
    const auto sila = static_cast<float>(255 * krycie *
                                         (przejscie(odGory) - przejscie(odGory - wiersz.wysokosc)));
    std::uint8_t* const piksele = cien.scanLine(y);
    for (std::size_t i = 0; i < wzdluz.size(); ++i)
      piksele[i] = static_cast<std::uint8_t>(wzdluz[i] * sila + 0.5f);
  }
  p.drawImage(QRectF(0, gora, cien.width() / skala, cien.height() / skala), cien);
}

void MalarzOsi::plyty(QPainter& p, const WierszKlipow& wiersz) {
  const std::optional<int> wybrany = model_.wybor.selection();
  for (const Przebieg& b : biegi_) {
    const int numer = widoczne_[b.od].numer;
    // Glass is translucent, so a plate here and another in wyroznione would come out too bright. A
    // piece that shares its run with others keeps the common plate.
    if (b.po - b.od == 1 && (numer == wybrany || model_.wybor.wielo().contains(numer) ||
                             model_.kolory.czyPrzestawiony(numer)))
      continue;  // drawn as one of the highlighted
    plyta_.odbij(
        p, kafelKlipu(widoczne_[b.od].x0, widoczne_[b.po - 1].x1, wiersz.gora, wiersz.wysokosc));
  }
}

void MalarzOsi::wyroznione(QPainter& p, const WierszKlipow& wiersz) {
  const std::optional<int> wybrany = model_.wybor.selection(),
                           podGlowica = model_.glowica.klipPod();
  for (const auto& [numer, x0, x1] : widoczne_) {
    const bool zaznaczony = numer == wybrany || model_.wybor.wielo().contains(numer);
    const bool przestawiony = model_.kolory.czyPrzestawiony(numer);
    // The piece under the playhead already has its plate and just gets a light tint; selected and
    // moved ones get their glass here, as plyty leaves them out when they stand alone in a run.
    if (!zaznaczony && !przestawiony && numer != podGlowica) continue;
    const Kafel kafel = kafelKlipu(x0, x1, wiersz.gora, wiersz.wysokosc);
    const QRectF& o = kafel.obszar;
    if (zaznaczony || przestawiony) szkloKafla(p, kafel, zaznaczony ? 1.5 : 1);
    if (zaznaczony) {
      const QColor klip = argb(model_.kolory.kolorKlipu(numer));
      // Runs from the colour of the join on the left to that on the right. Join `numer` lies
      // before the piece of that number, `numer + 1` behind it; where a join has no colour the
      // clip's own steps in.
      const auto przejscie = [&](double krycie) {
        QLinearGradient g(o.left(), 0, o.right(), 0);
        g.setColorAt(0, kryjaca(barwaStyku(numer).value_or(klip), krycie));
        g.setColorAt(1, kryjaca(barwaStyku(numer + 1).value_or(klip), krycie));
        return QBrush(g);
      };
      wypelnij(p, kafel, przejscie(0.18));
      obrysuj(p, kafel.mniejszy(1.25), QPen(przejscie(1), 2.5));
    } else {
      wypelnij(p, kafel, przestawiony ? kryjaca(Barwy::fiolet, 0.12) : biel(0.05));
      rantKafla(p, kafel, 1);
    }
  }
}

std::vector<MalarzOsi::KawalekDzwieku> MalarzOsi::kawalki() const {
  std::vector<KawalekDzwieku> wynik;
  wynik.reserve(widoczne_.size());
  for (const auto& [numer, x0, x1] : widoczne_) wynik.push_back({model_.segments()[numer], x0, x1});
  return wynik;
}

std::optional<QColor> MalarzOsi::barwaStyku(int numer) const {
  const std::optional<std::uint32_t> barwa = model_.kolory.barwaStyku(numer);
  return barwa ? std::optional(argb(*barwa)) : std::nullopt;
}

MalarzOsi::Dzwiek MalarzOsi::dzwiekNagrania() const {
  return {model_.nagranie.piramida(), model_.nagranie.peaksRate()};
}

void MalarzOsi::fala(QPainter& p, std::span<const KawalekDzwieku> kawalki, double szerokosc,
                     const Dzwiek& dzwiek, const WygladFali& wyglad) {
  const double skala = p.device()->devicePixelRatioF();
  // Cleared to `brak`, so columns without a piece stay blank. The buffer serves the main row,
  // track lanes, flying and carried pieces, one after the other.
  slupki_.assign(static_cast<std::size_t>(std::ceil(szerokosc * skala)), {});
  // Peaks per device pixel: 100 a second at 50 px a second and scale 2 make 1.
  const double szczytowNaPiksel = dzwiek.szczytowNaSekunde / widok_.pps / skala;
  for (const auto& [seg, x0, x1] : kawalki) {
    // Thin pieces touch, wider ones keep a pixel free on both sides.
    const double odstep = x1 - x0 < 3 ? 0 : 1;
    const double od = std::max(0.0, std::floor((x0 + odstep) * skala));
    const double po =
        std::min(std::ceil((x1 - odstep) * skala), static_cast<double>(slupki_.size()));
    // Peak that would fall on column 0 if the piece reached that far; it may be negative. With the
    // numbers above, a piece that starts at 3 s and x = 20 gives 300 - 40 = 260, and column 40
    // lands on peak 300 again.
    const double pierwszy =
        model_.nagranie.czas(seg.r0) * dzwiek.szczytowNaSekunde - x0 * skala * szczytowNaPiksel;
    for (double k = od; k < po; ++k) {
      SlupekFali& slupek = slupki_[static_cast<std::size_t>(k)];
      if (seg.cisza) {
        slupek = {0, 0, SlupekFali::cisza};
        continue;
      }
      const auto z = static_cast<std::int64_t>(std::max(0.0, pierwszy + k * szczytowNaPiksel));
      const auto do_ =
          static_cast<std::int64_t>(std::max(0.0, pierwszy + (k + 1) * szczytowNaPiksel));
      // Zoomed in, several columns fall on the same peak and `do_` can equal `z`; at least one
      // peak is asked for, or the stretch would be empty.
      const auto [lo, hi] = dzwiek.piramida.obwiednia(z, std::max(do_, z + 1));
      slupek = {static_cast<float>(lo) / 127, static_cast<float>(hi) / 127, SlupekFali::dzwiek};
    }
  }
  fala_.rysuj(p, 0, slupki_, wyglad);
}

void MalarzOsi::pasySciezek(QPainter& p, QSizeF rozmiar, const UkladPasow& uklad) {
  if (uklad.pasy.empty()) return;
  const double szerokosc = rozmiar.width(), od = uklad.goraPasow - 1,
               po = rozmiar.height() - pod_osia;
  p.save();
  // Scrolled lanes would otherwise run up over the clips.
  p.setClipRect(QRectF(0, od, szerokosc, po - od));
  const std::vector<KawalekDzwieku> dzwieki = kawalki();
  std::size_t i = 0;
  for (const SciezkaPodgladu* sciezka : model_.sciezki.sciezkiWidoczne()) {
    // Lanes and visible tracks match by position, so the index moves on before a lane out of view
    // is skipped.
    const auto& [gora, wysokosc] = uklad.pasy[i++];
    if (gora > po || gora + wysokosc < od) continue;
    const bool slychac = model_.sciezki.slyszalna(*sciezka);
    const Kafel tlo = tloPasa(p, szerokosc, {gora, wysokosc}, wysokosc < 30 ? 1 : 3,
                              slychac ? 0.06 : 0.03, slychac ? 0.7 : 0.35);
    p.save();
    p.setClipPath(zaokraglony(tlo.obszar, tlo.promien), Qt::IntersectClip);
    fala(p, dzwieki, szerokosc, {sciezka->piramida, sciezka->peaksRate},
         {sciezka->doAnalizy ? akcent_ : Barwy::innaSciezka, gora + wysokosc / 2, 0.34 * wysokosc,
          slychac ? 1 : 0.35});
    p.restore();
  }
  p.restore();
  if (uklad.maxPrzewin > 0) {
    // The thumb is to the visible height as that is to the whole content, but at least 18 px. With
    // 100 px visible and 100 more to scroll it is 50 long; scrolled by 50 it starts 25 below the
    // top.
    const double widac = po - od,
                 dlugosc = std::max(18.0, widac * widac / (uklad.maxPrzewin + widac));
    const double przewin = std::clamp(model_.widok.przewinieciePasow(), 0.0, uklad.maxPrzewin);
    const double gora = od + (widac - dlugosc) * przewin / uklad.maxPrzewin;
    malujPlyte(p, {szerokosc - 5, gora, 3, dlugosc}, 1.5, biel(0.35));
  }
}

void MalarzOsi::granice(QPainter& p, double szerokosc, const WierszKlipow& wiersz) {
  const std::vector<KlipInfo>& klipy = model_.nagranie.projekt().info.klipy;
  if (klipy.size() < 2) return;
  for (std::size_t k = 1; k < klipy.size(); ++k) {
    // Finds the first visible piece, silence left out, whose start lies in the clip's range; `r1`
    // itself is already outside.
    const auto pierwszy = std::ranges::find_if(widoczne_, [&](const Widoczny& w) {
      const Seg& seg = model_.segments()[w.numer];
      return !seg.cisza && seg.r0 >= klipy[k].r0 && seg.r0 < klipy[k].r1;
    });
    if (pierwszy == widoczne_.end() || pierwszy->x0 < -80 || pierwszy->x0 > szerokosc + 80)
      continue;
    const double x = pierwszy->x0, od = wiersz.gora - 6, po = wiersz.gora + wiersz.wysokosc + 6;
    p.fillRect(QRectF(x - 2.5, od, 5, po - od), kryjaca(ciemna, 0.9));
    p.fillRect(QRectF(x - 0.8, od, 1.6, po - od), kryjaca(Barwy::tekst, 0.85));
    const Tekst nazwa(QString::fromStdString(klipy[k].nazwa), Typo::murv(8.5, ciemna, 600),
                      {300, 1});
    // The label starts 3 px in and is 8 px wider than the name, so with 12 px to spare it ends
    // inside the piece. The border line stays even without it.
    if (pierwszy->x1 - x <= nazwa.szerokosc() + 12) continue;
    const QRectF plakietka(x + 3, wiersz.gora + 3, 8 + nazwa.szerokosc(), 13);
    malujPlyte(p, plakietka, 3, kryjaca(Barwy::tekst, 0.85));
    nazwa.maluj(p, plakietka.adjusted(4, 0, 0, 0));
  }
}

void MalarzOsi::pasmoFilmowe(QPainter& p, std::span<const Widoczny> kawalki, double szerokosc,
                             double skala) {
  // The lower edge stays at 69 while the strip shrinks: 49 to 69 at full size, 55.8 to 69 at a
  // scale of 0.66.
  const double wysokosc = rzad_filmu * skala, gora = 69 - wysokosc;
  for (const Widoczny& k : kawalki) {
    const double lewa = std::round(2 * k.x0) / 2 + 2, prawa = std::round(2 * k.x1) / 2 - 2;
    if (prawa <= lewa + 1 || prawa < -8 || lewa > szerokosc + 8) continue;
    film_.odbij(p, {{lewa, gora, prawa - lewa, wysokosc}, std::min(7.0, (prawa - lewa) / 2)});
    dziurki(lewa, prawa, szerokosc, [&](double x) {
      otwor_.odbij(p, {{x, gora + wysokosc / 2 - 2, 8, 4}, 2});
    });
  }
}

void MalarzOsi::pasyKamer(QPainter& p, QSizeF rozmiar) {
  const double wysokosc = pasKamery(model_, rozmiar.height()), szerokosc = rozmiar.width();
  const int kamer = model_.kamery.ile();
  for (int k = 0; k < kamer; ++k)
    tloPasa(p, szerokosc, {pasmo_linijki + k * wysokosc, wysokosc}, wysokosc >= 30 ? 2 : 1, 0.04,
            0.5);

  struct Kawalek {
    WidzianeUjecie ujecie;
    double x0, x1;
  };
  const auto kawalki = [&](const std::vector<UjecieDto>& plan, const Widoczny& w) {
    std::vector<Kawalek> wynik;
    const Seg& seg = model_.segments()[w.numer];
    if (seg.cisza) return wynik;
    const double od = model_.nagranie.czas(seg.r0), po = model_.nagranie.czas(seg.r1);
    // Pixels per second of this piece, taken from its drawn width, so takes follow it when it is
    // shifted. From 10 s to 14 s at 100 to 300 px that is 50, and a take from 11 s to 12 s lies at
    // 150 to 200. The floor keeps an empty piece from dividing by zero.
    const double skala = (w.x1 - w.x0) / std::max(1e-9, po - od);
    for (const WidzianeUjecie& u : ujeciaMiedzy(plan, od, po))
      wynik.push_back({u, w.x0 + (u.od - od) * skala, w.x0 + (u.to - od) * skala});
    return wynik;
  };
  // A camera without a lane is left out, or it would be painted above or below the lanes.
  const auto widac = [&](const Kawalek& k) {
    return k.ujecie.kamera >= 0 && k.ujecie.kamera < kamer && k.x1 >= -8 && k.x0 <= szerokosc + 8;
  };
  const auto gora = [&](const Kawalek& k) {
    return pasmo_linijki + k.ujecie.kamera * wysokosc + 2;
  };

  const std::vector<UjecieDto>& pokazany = model_.kamery.planPokazany();
  const std::vector<UjecieDto> zadany = model_.kamery.ujecia();
  for (const Widoczny& w : widoczne_) {
    const std::vector<Kawalek> pokazane = kawalki(pokazany, w);
    p.setPen(QPen(biel(0.28), 1));
    for (const Kawalek& k : kawalki(zadany, w)) {  // asked for, but not what the picture shows
      // A request counts as met if the same camera is shown over part of it. Half a pixel of play
      // keeps takes that just touch from counting.
      const bool pokryty = std::ranges::any_of(pokazane, [&](const Kawalek& q) {
        return q.ujecie.kamera == k.ujecie.kamera && q.x0 < k.x1 - 0.5 && q.x1 > k.x0 + 0.5;
      });
      if (widac(k) && k.x1 - k.x0 >= 3 && !pokryty)
        przerywany(p, {k.x0 + 1, gora(k), std::max(1.0, k.x1 - k.x0 - 2), wysokosc - 5});
    }
    for (const Kawalek& k : pokazane) {
      if (!widac(k)) continue;
      const QRectF o(k.x0 + 0.5, gora(k), std::max(1.0, k.x1 - k.x0 - 1), wysokosc - 5);
      const Kafel kafel{o, std::min(7.0, o.width() / 2)};
      // The margin keeps a take from lighting up when the selection merely ends where it begins.
      const bool zaznaczony = std::ranges::any_of(model_.wybor.obraz(), [&](const Zasieg& z) {
        return z.start < k.ujecie.to - 1e-6 && z.end > k.ujecie.od + 1e-6;
      });
      const QColor barwa = argb(barwaKamery(k.ujecie.kamera));
      wypelnij(p, kafel, biel(0.05));
      wypelnij(p, kafel, kryjaca(barwa, zaznaczony ? 0.55 : 0.3));
      obrysuj(p, kafel.mniejszy(0.6),
              zaznaczony ? QPen(biel(0.95), 1.5) : QPen(kryjaca(barwa, 0.85), 1.25));
      if (o.height() >= 13)
        dziurki(o.left(), o.right(), szerokosc, [&](double x) {
          malujPlyte(p, {x, o.center().y() - 2, 8, 4}, 2, kryjaca(Barwy::studnia, 0.85));
        });
    }
  }
}

void MalarzOsi::styki(QPainter& p, double szerokosc, const WierszKlipow& wiersz) {
  const std::optional<int> wybrany = model_.wybor.selection(), aktywny = model_.wybor.aktywnyStyk();
  const bool jestGesta = gesta(szerokosc, widoczne_.size());
  const double grubosc = static_cast<double>(widoczne_.size()) > szerokosc / 4 ? 1.5 : 2;
  const double od = wiersz.gora + 10, po = wiersz.gora + wiersz.wysokosc - 10;
  double ostatnia = -1e9;  // column of the last mark: one a column is enough
  struct Kreska {
    double x;
    QColor barwa;
  };
  std::vector<Kreska> mocne, reczne;
  const auto zwykla = [&](const Kreska& k) {
    kreski_.dodaj(k.x - grubosc / 2, k.x + grubosc / 2, k.barwa);
  };
  kreski_.zacznij(p, szerokosc);
  // `numer` counts joins: join 3 lies before piece 3, and the end of the last piece has the number
  // of segments.
  const auto styk = [&](int numer, double x) {
    const QColor barwa = barwaStyku(numer).value_or(Barwy::tekstCichy);
    x = std::round(2 * x) / 2;
    // The active join is put aside for the end and doesn't claim its column. Otherwise `exchange`
    // notes the rounded column and returns the one before, so the first join in a column is drawn
    // and those right after it in the same column are dropped.
    if (numer == aktywny) {
      mocne.push_back({x, barwa});
    } else if (std::exchange(ostatnia, std::round(x)) != std::round(x)) {
      if (barwa == Barwy::fiolet)
        reczne.push_back({x, barwa});  // above the others
      else
        zwykla({x, barwa});
    }
  };
  for (const auto& [numer, x0, x1] : widoczne_) {
    // malujGesta has marked the joins of a dense row already; here remain the left join of the
    // selected piece and, through the piece after it, the right one.
    if (jestGesta && numer != wybrany && numer - 1 != wybrany) continue;
    if (numer > 0) styk(numer, x0);
    if (numer + 1 == model_.segments().size()) styk(numer + 1, x1);
  }
  // Later marks cover earlier ones, so the violet ones are added last; the active one is painted
  // after the whole batch.
  std::ranges::for_each(reczne, zwykla);
  kreski_.maluj(p, od, po);
  for (const auto& [x, barwa] : mocne) mocnaKreska(p, wiersz, x, barwa, 7);
}

void MalarzOsi::lecace(QPainter& p, double szerokosc, const WierszKlipow& wiersz,
                       const ChwilaOsi& chwila) {
  for (const LecacyKlip& lot : chwila.lecace) {
    const double lewa = widok_.x(lot.od) + 1;
    const double szer = std::max(2.0, (lot.dokad - lot.od) * widok_.pps - 2);
    if (lewa + szer <= 0 || lewa >= szerokosc) continue;
    const double gora = wiersz.gora + lot.gora;
    const Kafel kafel{{lewa, gora, szer, wiersz.wysokosc}, std::min(13.0, szer / 2)};
    const QColor barwa = lot.przeniesiony ? Barwy::fiolet : Barwy::alarm;
    wypelnij(p, kafel, biel(0.045 * lot.krycie));
    wypelnij(p, kafel, kryjaca(barwa, 0.1 * lot.krycie));
    obrysuj(p, kafel, QPen(kryjaca(barwa, 0.85 * lot.krycie), 1.5));
    // fala takes off a pixel on each side itself, so the tile is widened back by one to line the
    // wave up with it.
    const KawalekDzwieku kawalek{lot.seg, lewa - 1, lewa + szer + 1};
    fala(p, {&kawalek, 1}, szerokosc, dzwiekNagrania(),
         {akcent_, gora + wiersz.wysokosc / 2, wiersz.amplituda(), lot.krycie});
  }
}

void MalarzOsi::uchwyt(QPainter& p, const WierszKlipow& wiersz, Krawedz krawedz) {
  const bool koniec = krawedz.strona == Strona::koniec;
  // `koniec` counts as 1 here: the end of piece 4 is join 5, its start join 4.
  const QColor barwa = barwaStyku(krawedz.klip + koniec).value_or(Barwy::tekstCichy);
  for (const Widoczny& w : widoczne_)
    if (w.numer == krawedz.klip)
      mocnaKreska(p, wiersz, std::round(2 * (koniec ? w.x1 : w.x0)) / 2, kryjaca(barwa, 0.85), 5);
}

void MalarzOsi::sugestia(QPainter& p, double szerokosc, const WierszKlipow& wiersz, double puls) {
  const std::optional<Sugestia>& sugestia = model_.wybor.sugestia();
  if (!sugestia) return;
  const auto klip = std::ranges::find(widoczne_, sugestia->indeks, &Widoczny::numer);
  if (klip == widoczne_.end()) return;
  const Kafel kafel = kafelKlipu(klip->x0, klip->x1, wiersz.gora, wiersz.wysokosc);
  if (kafel.obszar.right() <= 0 || kafel.obszar.left() >= szerokosc) return;
  // From 0.16 at `puls` 0 to 0.26 at 1. Reset to 1 below, so the outline and the label don't
  // pulse.
  p.setOpacity(puls * 0.1 + 0.16);
  sugerowana_.odbij(p, kafel);
  p.setOpacity(1);
  obrysSugestii(p, szerokosc, kafel);
  const Tekst napis(T("⌫  {0} · delete · Esc", {opis(*sugestia)}),
                    Typo::murv(10.5, Qt::white, 700));
  const double pol = std::max(88.0, napis.szerokosc() / 2 + 12);
  // Keeps the pill 4 px inside the view: with a half width of 88 a piece centred at 20 moves it to
  // 92. In a view narrower than the pill the right edge wins, where std::clamp would have its
  // bounds reversed.
  const double srodek = std::min(std::max(kafel.obszar.center().x(), pol + 4), szerokosc - pol - 4);
  const QRectF pastylka(srodek - pol, wiersz.srodek() - 11, 2 * pol, 22);
  malujPlyte(p, pastylka, 11, Barwy::roz);
  napis.maluj(p, pastylka, Qt::AlignCenter);
}

// Its dashes take longer than all the rest of the pulse, and stand still.
void MalarzOsi::obrysSugestii(QPainter& p, double szerokosc, const Kafel& kafel) {
  const auto rysuj = [&](QPainter& gdzie) {
    QPen obrys(kryjaca(Barwy::roz, 0.9), 1.6, Qt::CustomDashLine, Qt::FlatCap);
    // Dash lengths count in pen widths, so dividing by 1.6 gives 5 px drawn and 3 px free.
    obrys.setDashPattern({5 / 1.6, 3 / 1.6});
    obrysuj(gdzie, kafel, obrys);
  };
  const double skala = p.device()->devicePixelRatioF();
  // On a new place, scale or width the outline is drawn directly and the old picture dropped. Only
  // when the next call finds the same values is a picture made, so scrolling doesn't build one for
  // every frame.
  if (obrys_.plyta != kafel.obszar || obrys_.skala != skala || obrys_.szerokosc != szerokosc) {
    obrys_ = {kafel.obszar, skala, szerokosc, {}};
    return rysuj(p);
  }
  // One pixel more for the half of the pen that lies outside, then cut to the view, or a zoomed-in
  // piece would ask for a huge image.
  QRectF widac = kafel.obszar.adjusted(-1, -1, 1, 1);
  widac.setLeft(std::max(widac.left(), 0.0));
  widac.setRight(std::min(widac.right(), szerokosc));
  const QRect pole = widac.toAlignedRect();
  if (obrys_.obraz.isNull()) {
    obrys_.obraz =
        QImage((QSizeF(pole.size()) * skala).toSize(), QImage::Format_ARGB32_Premultiplied);
    obrys_.obraz.setDevicePixelRatio(skala);
    obrys_.obraz.fill(Qt::transparent);
    QPainter obraz(&obrys_.obraz);
    obraz.setRenderHint(QPainter::Antialiasing);
    obraz.translate(-pole.topLeft());
    rysuj(obraz);
  }
  p.drawImage(pole.topLeft(), obrys_.obraz);
}

void MalarzOsi::ostrze(QPainter& p, const WierszKlipow& wiersz, QPointF kursor) {
  const double glowica = widok_.x(model_.glowica.playhead());
  // The model decides where the cut lands, given the time and the distance to the playhead in
  // pixels; the line is drawn there and not under the pointer. White means it's on the playhead.
  const auto [naGlowicy, czas] =
      model_.granice.ostrzeNa(widok_.czas(kursor.x()), kursor.x() - glowica);
  const double x = std::round(widok_.x(czas)) + 0.5;
  p.setPen(QPen(naGlowicy ? QColor(Qt::white) : kryjaca(Barwy::alarm, 0.9), 1.4, Qt::SolidLine,
                Qt::FlatCap));
  przerywana(p, {x, wiersz.gora - 4}, {x, wiersz.gora + wiersz.wysokosc + 4}, 4, 7);
}

void MalarzOsi::niesione(QPainter& p, double szerokosc, const WierszKlipow& wiersz,
                         const NiesioneKlipy& klipy) {
  std::vector<KawalekDzwieku> kawalki;
  double czas = klipy.poczatek;
  for (const Seg& seg : klipy.segmenty) {
    const double x0 = widok_.x(czas);
    // Lengths are samples over the sample rate. The clock also runs on for pieces off the screen,
    // or those behind them would move up.
    czas += static_cast<double>(seg.r1 - seg.r0) / model_.nagranie.sampleRate();
    const double x1 = widok_.x(czas);
    if (x1 >= -16 && x0 <= szerokosc + 16) kawalki.push_back({seg, x0, x1});
  }
  if (kawalki.empty()) return;
  if (klipy.cel) {
    const double x = std::round(widok_.x(*klipy.cel)) + 0.5;
    p.fillRect(QRectF(x - 1, wiersz.gora - 6, 2, wiersz.wysokosc + 12),
               kryjaca(Barwy::fiolet, 0.9));
  }
  // A lift of 1 raises the pieces 10 px, while their shadow ends up 1 px above the row.
  const double g = klipy.uniesienie, gora = wiersz.gora - 10 * g;
  const auto kafel = [&](const KawalekDzwieku& k, double y) {
    return Kafel{{k.x0 + 1, y, std::max(2.0, k.x1 - k.x0 - 2), wiersz.wysokosc}, 4};
  };
  // The shadows come before the first piece, so none falls on a neighbour.
  for (const auto& k : kawalki) wypelnij(p, kafel(k, gora + 9 * g), czern(0.38 * g));
  for (const auto& k : kawalki) {
    // The ground colour hides the row underneath, which the thin violet would let through.
    wypelnij(p, kafel(k, gora), ciemna);
    wypelnij(p, kafel(k, gora), kryjaca(Barwy::fiolet, 0.22));
  }
  fala(p, kawalki, szerokosc, dzwiekNagrania(),
       {akcent_, gora + wiersz.wysokosc / 2, wiersz.amplituda()});
  for (const auto& k : kawalki) obrysuj(p, kafel(k, gora), QPen(kryjaca(Barwy::fiolet, 0.85), 1.5));
  if (model_.nagranie.media().maObraz && !model_.kamery.maMulticam()) {
    std::vector<Widoczny> film;
    for (const auto& k : kawalki) film.push_back({0, k.x0, k.x1});
    p.save();
    p.translate(0, -10 * g);
    pasmoFilmowe(p, film, szerokosc, 1);
    p.restore();
  }
}

void MalarzOsi::glowica(QPainter& p, QSizeF rozmiar) {
  const double x = std::round(widok_.x(model_.glowica.playhead())) + 0.5;
  // The head reaches 7 px to either side, so it is still drawn when the line itself is just
  // outside.
  if (x < -8 || x > rozmiar.width() + 8) return;
  p.fillRect(QRectF(x - 1, 20, 2, rozmiar.height() - 20), Qt::white);
  malujPlyte(p, {x - 7, 3, 14, 17}, 5, Qt::white);
}

}  // namespace muravel::interfejs
