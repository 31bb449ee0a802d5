/*
 * Reduces the visible pieces to one record per column of device pixels, evens out the loudness
 * between neighbours, and paints from these records alone. malujGesta leads: kolumny gathers
 * material, loudness and the most urgent join, wygladzone smooths the loudness, and odcinki then
 * joins equal columns into single rectangles. The plate goes down first, the wave over it and the
 * join marks last. Nothing is kept between calls but what the caller's Fala holds.
 */
#include "interface/edytor/malarze/gesta.h"

#include <cmath>
#include <numeric>

#include "interface/malarze/barwy.h"

namespace muravel::interfejs {
namespace {

struct Kolumna {
  bool material = false;
  double glosnosc = 0, waga = 0;
  std::uint32_t styk = 0;  // the colour of one that lies there
};

// A join made by hand outranks its certainty; without either it gets the colour for unknown.
std::uint32_t stykPrzed(const Kolory& kolory, int i) {
  if (kolory.stykReczny(i)) return Kolory::reczny;
  const std::optional<double> pewnosc = kolory.pewnoscStyku(i);
  return pewnosc ? kolory.barwa(*pewnosc) : Kolory::nieznany;
}

// The mean of eight peaks spread over a stretch of the recording: the loudest would fill the row.
double glosnosc(const PiramidaSzczytow& piramida, double od, double ile) {
  constexpr int prob = 8;
  double suma = 0;
  for (int i = 0; i < prob; ++i) {
    const double gdzie = std::max(0.0, od + ile * (i + 0.5) / prob);
    // A sample past the end adds nothing yet still counts in the division by eight, so it weighs
    // as silence.
    if (gdzie >= static_cast<double>(piramida.dlugosc())) continue;
    const auto n = static_cast<std::int64_t>(gdzie);
    const auto [lo, hi] = piramida.obwiednia(n, n + 1);
    suma += std::max(hi, -lo);
  }
  return suma / prob;
}

// Both walks go left to right, so the pieces must be sorted by x. `pierwszy` skips those that
// ended before the column and stays put for a piece that reaches into the next one.
std::vector<Kolumna> kolumny(const ModelEdytora& model, std::span<const Widoczny> widoczne,
                             const WidokOsi& widok, int ile, double skala) {
  std::vector<Kolumna> wynik(static_cast<std::size_t>(ile));
  const double szczytowNaSekunde = model.nagranie.peaksRate();
  std::size_t pierwszy = 0;
  for (int j = 0; j < ile; ++j) {
    Kolumna& kolumna = wynik[static_cast<std::size_t>(j)];
    const double od = j / skala, po = (j + 1) / skala;
    while (pierwszy < widoczne.size() && widoczne[pierwszy].x1 <= od) ++pierwszy;
    for (std::size_t w = pierwszy; w < widoczne.size() && widoczne[w].x0 < po; ++w) {
      const auto& [numer, x0, x1] = widoczne[w];
      const double lewa = std::max(od, x0), prawa = std::min(po, x1);
      if (lewa < prawa) {
        // Share of the column that the piece covers: at scale 2 a column is 0.5 px wide, so 0.25
        // px weigh 0.5. Silence adds weight without loudness and pulls the mean down.
        const double udzial = (prawa - lewa) * skala;
        kolumna.material = true;
        kolumna.waga += udzial;
        if (const Seg& seg = model.segments()[numer]; !seg.cisza)
          kolumna.glosnosc +=
              udzial *
              glosnosc(model.nagranie.piramida(),
                       (model.nagranie.czas(seg.r0) + (lewa - x0) / widok.pps) * szczytowNaSekunde,
                       (prawa - lewa) / widok.pps * szczytowNaSekunde);
      }
      // Half-open, so a join on the border of two columns is counted in one of them.
      if (numer > 0 && x0 >= od && x0 < po)
        kolumna.styk = Kolory::pilniejsza(kolumna.styk, stykPrzed(model.kolory, numer));
      if (numer + 1 == model.segments().size() && x1 >= od && x1 < po)
        kolumna.styk = Kolory::pilniejsza(kolumna.styk, Kolory::nieznany);
    }
    if (kolumna.waga > 0) kolumna.glosnosc /= kolumna.waga;
  }
  return wynik;
}

// Each column takes something of its neighbours, or the row flickers while the view moves.
std::vector<double> wygladzone(const std::vector<Kolumna>& kolumny, int promien) {
  const int ile = static_cast<int>(kolumny.size());
  std::vector<double> wynik(kolumny.size());
  for (int i = 0; i < ile; ++i) {
    if (!kolumny[static_cast<std::size_t>(i)].material) continue;
    double suma = 0, wagi = 0;
    for (int k = std::max(0, i - promien); k <= std::min(ile - 1, i + promien); ++k) {
      const Kolumna& sasiad = kolumny[static_cast<std::size_t>(k)];
      if (!sasiad.material) continue;
      // Weights fall off like a triangle: radius 2 gives 1, 2, 3, 2, 1. Columns without material
      // are left out, so a gap doesn't dim the edge beside it.
      const double waga = promien - std::abs(k - i) + 1;
      suma += waga * sasiad.glosnosc;
      wagi += waga;
    }
    wynik[static_cast<std::size_t>(i)] = suma / wagi;
  }
  return wynik;
}

}  // namespace

void malujGesta(QPainter& p, Fala& fala, const ModelEdytora& model,
                std::span<const Widoczny> widoczne, const WidokOsi& widok, double szerokosc,
                const WierszKlipow& wiersz, QColor akcent) {
  const double skala = p.device()->devicePixelRatioF();
  const std::vector<Kolumna> k =
      kolumny(model, widoczne, widok, static_cast<int>(std::ceil(szerokosc * skala)), skala);
  const std::vector<double> glosnosci =
      wygladzone(k, std::max(1, static_cast<int>(std::round(2 * skala))));
  const double gora = wiersz.gora, dol = wiersz.gora + wiersz.wysokosc;
  const auto pole = [&](std::size_t od, std::size_t po, double y0, double y1) {
    return QRectF(static_cast<double>(od) / skala, y0, static_cast<double>(po - od) / skala,
                  y1 - y0);
  };

  odcinki(k, &Kolumna::material, [&](std::size_t od, std::size_t po) {
    if (!k[od].material) return;
    p.fillRect(pole(od, po, gora, dol), biel(0.12));
    p.fillRect(pole(od, po, gora, gora + 1), biel(0.4));
    p.fillRect(pole(od, po, dol - 1, dol), biel(0.2));
  });
  std::vector<SlupekFali> slupki(k.size());
  for (std::size_t i = 0; i < k.size(); ++i) {
    const double h = glosnosci[i] / 127 * wiersz.amplituda();
    // Below a twentieth of a device pixel the column stays empty; above it the wave gets at least
    // half a device pixel to each side, or quiet stretches would vanish.
    if (h * skala <= 0.05) continue;
    const auto gdzie = static_cast<float>(std::max(h, 0.5 / skala) / wiersz.amplituda());
    slupki[i] = {-gdzie, gdzie, SlupekFali::dzwiek};
  }
  fala.rysuj(p, 0, slupki, {akcent, wiersz.srodek(), wiersz.amplituda(), 0.78, WygladFali::pelna});
  odcinki(k, &Kolumna::styk, [&](std::size_t od, std::size_t po) {
    if (k[od].styk) p.fillRect(pole(od, po, dol - 3, dol + 3), kryjaca(argb(k[od].styk), 0.95));
  });
}

}  // namespace muravel::interfejs
