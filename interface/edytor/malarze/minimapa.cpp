/*
 * Paints the minimap in three layers: selected clips at the bottom, then a kept image with the
 * sound and the flagged clips, then the shading, the frame of the view and the playhead. The kept
 * image is transparent where nothing is drawn, so the selection shows through it, and it is made
 * anew only when its key changes. The other two layers read the model at each call, so playback
 * and scrolling don't cost a new image.
 */
#include "interface/edytor/malarze/minimapa.h"

#include <QPainter>
#include <cmath>

#include "interface/edytor/malarze/fala.h"
#include "interface/malarze/barwy.h"
#include "interface/malarze/piksele.h"
#include "interface/malarze/szklo.h"
#include "interface/podstawy/plynnosc.h"

namespace muravel::interfejs {

MalarzMinimapy::MalarzMinimapy(const ModelEdytora& model, Tryb tryb)
    : model_(model), fala_(mieszanka(barwaFali(tryb), argb(0xFF0D1117), 0.12)) {}

void MalarzMinimapy::maluj(QPainter& p, QSizeF rozmiar) {
  const double skala = p.device()->devicePixelRatioF();
  const QSize pikseli(static_cast<int>(std::ceil(rozmiar.width() * skala)),
                      static_cast<int>(std::ceil(rozmiar.height() * skala)));
  // The stored key starts with a QSize of -1 by -1, so the first call draws. During a drag the old
  // key stands in for the new one, unless the size in pixels has changed.
  Klucz klucz{pikseli, model_.montaz.wersja()};
  // An edge is dragged along the timeline; here the edit changes when it is let go.
  if (model_.historia.przesuwanie() && pikseli == klucz_.pikseli) klucz = klucz_;
  if (klucz != klucz_) {
    spod_ = QImage(pikseli, QImage::Format_ARGB32_Premultiplied);
    spod_.setDevicePixelRatio(skala);
    spod_.fill(Qt::transparent);
    QPainter obraz(&spod_);
    obraz.setRenderHint(QPainter::Antialiasing);
    malujSpod(obraz, rozmiar);
    klucz_ = std::move(klucz);
  }
  p.setRenderHint(QPainter::Antialiasing);
  malujWybrane(p, rozmiar);  // changes while playing: the image below the rest would take too long
  p.drawImage(QPointF(0, 0), spod_);
  malujWierzch(p, rozmiar);
}

void MalarzMinimapy::malujWybrane(QPainter& p, QSizeF rozmiar) {
  const ListaFragmentow& segments = model_.segments();
  // Edited seconds in one pixel. The floor of 0.001 s keeps the divisions below from dividing by
  // zero when the edit is empty.
  const double naPiksel = std::max(segments.editedDuration(), 0.001) / rozmiar.width();
  // A set, as the single selection may also be among the many: a translucent plate painted twice
  // would come out denser.
  std::set<int> wybrane = model_.wybor.wielo();
  if (const auto wybrany = model_.wybor.selection()) wybrane.insert(*wybrany);
  for (const int i : wybrane)
    if (segments.ma(i))
      malujPlyte(p,
                 {segments.startKlipu(i) / naPiksel, 2,
                  std::max(segments.dlugoscKlipu(i) / naPiksel, 2.0), rozmiar.height() - 4},
                 3, kryjaca(argb(model_.kolory.kolorKlipu(i)), 0.18));
}

void MalarzMinimapy::malujSpod(QPainter& p, QSizeF rozmiar) {
  Plynnosc::licz("minimapa.spod");
  if (Plynnosc::bez("minimapa")) return;
  const double szer = rozmiar.width(), wys = rozmiar.height();
  const ListaFragmentow& segments = model_.segments();
  const double naPiksel = std::max(segments.editedDuration(), 0.001) / szer;  // seconds
  const double szczytow = model_.nagranie.peaksRate();
  const std::vector<int>& doPrzegladu = model_.kolory.flagged();

  std::vector<std::uint32_t> pasek(static_cast<std::size_t>(std::ceil(szer)) + 1);  // colours
  for (int i = 0; i < segments.size(); ++i) {
    const double x0 = segments.startKlipu(i) / naPiksel, x1 = segments.startKlipu(i + 1) / naPiksel;
    const Seg& seg = segments[i];
    if (!seg.cisza) {
      // Both ends are rounded outwards, so neighbours may share a column. At 0.5 s to a pixel, a
      // clip from 10.25 s has x0 = 20.5 and begins in column 20, a quarter second before its own
      // sound; hence the clamps to zero below.
      for (double j = std::floor(x0); j < std::min(std::ceil(x1), szer); ++j) {
        const double t0 = (j - x0) * naPiksel + model_.nagranie.czas(seg.r0);
        const auto od = static_cast<std::int64_t>(std::max(0.0, t0) * szczytow);
        const auto po = static_cast<std::int64_t>(std::max(0.0, t0 + naPiksel) * szczytow);
        // When a column holds less than one peak, od and po can be equal; od + 1 still gives a
        // range to read. A hi of 127 reaches 0.36 of the height both up and down.
        const double a =
            model_.nagranie.piramida().obwiednia(od, std::max(od + 1, po)).hi / 127.0 * 0.36 * wys;
        p.fillRect(
            QRectF(QPointF(ostryX(p, j), wys / 2 - a), QPointF(ostryX(p, j + 1), wys / 2 + a)),
            fala_);
      }
    }
    // The search needs the flagged numbers in ascending order.
    if (std::ranges::binary_search(doPrzegladu, i)) {
      const std::uint32_t barwa = model_.kolory.kolorKlipu(i);
      // Reaches at least 1.5 px past x0, so that a very short clip can be seen: 10.2 to 10.4 fills
      // columns 10 and 11.
      const auto do_ =
          std::min(pasek.size(), static_cast<std::size_t>(std::ceil(std::max(x0 + 1.5, x1))));
      for (auto j = static_cast<std::size_t>(x0); j < do_; ++j)
        pasek[j] = Kolory::pilniejsza(pasek[j], barwa);
    }
  }
  odcinki(pasek, std::identity(), [&](std::size_t i, std::size_t po) {
    if (pasek[i])
      p.fillRect(ostry(p, {static_cast<double>(i), wys - 4, static_cast<double>(po - i), 3}),
                 kryjaca(argb(pasek[i]), 0.95));
  });
}

void MalarzMinimapy::malujWierzch(QPainter& p, QSizeF rozmiar) {
  const double szer = rozmiar.width(), wys = rozmiar.height();
  const double naPiksel = std::max(model_.segments().editedDuration(), 0.001) / szer;
  const Widok& widok = model_.widok;
  if (!widok.polozenie().dopasowany) {
    const double od = widok.lewa() / naPiksel, po = (widok.lewa() + widok.span()) / naPiksel;
    p.fillRect(QRectF(0, 0, od, wys), czern(0.5));
    p.fillRect(QRectF(po, 0, szer - po, wys), czern(0.5));
    // However far the timeline is zoomed in, the frame keeps a width of 8 px.
    malujPlyte(p, {od, 3, std::max(po - od, 8.0), wys - 6}, 9, biel(0.16));
  }
  const double x = std::round(model_.glowica.playhead() / naPiksel) + 0.5;
  p.fillRect(QRectF(x - 1, 0, 2, wys), Qt::white);
}

}  // namespace muravel::interfejs
