/*
 * Fills the column with plates: cameras or a picture plate on top, then the main track, then the
 * other visible tracks in a clipped window, and a row of small buttons for hidden tracks. Each
 * notice from the model runs odswiez(), which calls zbuduj() if the set of tracks or cameras
 * differs from what was built, refreshes every plate and ends with uloz(). Positions come from the
 * same model and height each time, so nothing about them is stored. Plates know their track by its
 * ID or their camera by its number, and send clicks to the model.
 */
#include "interface/edytor/pasy.h"

#include <QPainter>
#include <QWheelEvent>
#include <cmath>

#include "interface/kontrolki/napisy.h"
#include "interface/kontrolki/uklad.h"
#include "interface/stan/l10n.h"

namespace muravel::interfejs {
namespace {

MurvButton* guzikSM(const QString& litera, const QString& dymek, QColor kolor,
                    std::function<void()> klik) {
  return new MurvButton({.tresc = {litera},
                         .klik = std::move(klik),
                         .akcent = kolor,
                         .rozmiar = 20,
                         .szerokosc = 20,
                         .wysokosc = 20,
                         .dymek = dymek});
}

// The letter changes with the fill to stay readable on it: callers pass black for the warning
// colour and white for the alarm one. Unlit, it is white.
void wlacz(MurvButton* guzik, bool tak, QColor litera) {
  guzik->zmien([&](auto& o) {
    o.pelny = tak;
    for (Czesc& czesc : o.tresc) czesc.kolor = tak ? litera : QColor(Qt::white);
  });
}

// A plate of the height that its lane has.
void ustawPastylke(Szklo* pastylka, double gora, double wysokosc) {
  // A lane 40 high gets a margin of 3, so a plate of 34 with a radius of 12. One of 26 gets a
  // margin of 1 and a plate of 24. A lane thinner than its margins ends at height 0, not below it.
  const double brzeg = wysokosc >= 30 ? 3 : 1, h = std::max(0.0, wysokosc - 2 * brzeg);
  pastylka->ustawPromien(std::min(12.0, h / 2));
  pastylka->setGeometry(QRectF(6, gora + brzeg, 237, h).toRect());
}

QHBoxLayout* rzadPastylki(Szklo* pastylka) {
  auto* const rzad = uklad<QHBoxLayout>(pastylka, 6);
  rzad->setContentsMargins(12, 0, 8, 0);
  return rzad;
}

}  // namespace

// The plate of one track. It keeps the trackID and not a reference, because the model's list may
// change between refreshes.
class KolumnaPasow::Sciezka : public Szklo {
 public:
  Sciezka(ModelEdytora& model, const SciezkaPodgladu& sciezka, QColor kolor, bool glowna,
          QWidget* rodzic)
      : Szklo({}, rodzic), model_(model), trackID_(sciezka.trackID), kolor_(kolor) {
    // The main track's contents sit at the bottom of its plate, those of the other lanes at
    // mid-height.
    auto* const rzad = rzadPastylki(this);
    rzad->addWidget(
        nazwa_ = new Napis({.tekst = T("Track {0}", {QString::number(sciezka.indeks)}),
                            .dymek = !sciezka.nazwa.empty() ? QString::fromStdString(sciezka.nazwa)
                                     : sciezka.doAnalizy    ? T("Used for cuts")
                                                            : QString()}),
        1, glowna ? Qt::AlignBottom : Qt::Alignment());
    const auto dodaj = [&](QWidget* co) {
      rzad->addWidget(co, 0, glowna ? Qt::AlignBottom : Qt::AlignVCenter);
    };
    dodaj(suwak_ = new SuwakSzklany(
              {.wartosc = sciezka.gain,
               .maksimum = Sciezki::najglosniej,
               .kolor = kolor,
               .zmiana = [this](double g) { model_.sciezki.ustawGlosnosc(trackID_, g); },
               .galka = 12,
               .tor = 5,
               .nazwa = T("volume")}));
    suwak_->setFixedSize(56, 22);
    // The main track can't be hidden from here, so a gap stands where the others have their eye
    // button.
    if (!glowna)
      dodaj(new MurvButton({.tresc = {Ikona::oko},
                            .klik = [this] { model_.sciezki.przelaczUkrycie(trackID_); },
                            .rozmiar = 20,
                            .szerokosc = 24,
                            .wysokosc = 20,
                            .dymek = T("hide")}));
    else
      rzad->addSpacing(26);
    dodaj(solo_ = guzikSM("S", T("solo"), Barwy::ostrzezenie,
                          [this] { model_.sciezki.przelaczSolo(trackID_); }));
    dodaj(mute_ = guzikSM("M", T("mute"), Barwy::alarm,
                          [this] { model_.sciezki.przelaczMute(trackID_); }));
    // Bottom-aligned contents would touch the plate's edge with the zero margin that
    // rzadPastylki() sets.
    if (glowna) rzad->setContentsMargins(12, 0, 8, 5);
  }

  void odswiez() {
    // The result of find() is used unchecked, so the track must still be on the list.
    // KolumnaPasow::odswiez() sees to that by rebuilding the plates before it refreshes them
    // whenever the IDs differ.
    const SciezkaPodgladu& sciezka =
        *std::ranges::find(model_.sciezki.wszystkie(), trackID_, &SciezkaPodgladu::trackID);
    // Dimming follows what slyszalna() says of the track, while S and M below show the track's own
    // flags.
    const bool slychac = model_.sciezki.slyszalna(sciezka);
    nazwa_->ustawKolor(kryjaca(Barwy::tekst, slychac ? 1 : 0.5));
    suwak_->pokazWartosc(sciezka.gain);
    suwak_->ustawKolor(kryjaca(kolor_, slychac ? 1 : 0.45));
    // A gain of 0.8 reads as 80%.
    suwak_->setToolTip(QString::number(std::lround(sciezka.gain * 100)) + "%");
    wlacz(solo_, sciezka.solo, Qt::black);
    wlacz(mute_, sciezka.mute, Qt::white);
  }

 private:
  ModelEdytora& model_;
  const std::int32_t trackID_;
  const QColor kolor_;
  Napis* nazwa_;
  SuwakSzklany* suwak_;
  MurvButton *solo_, *mute_;
};

// The plate of one camera. numer_ counts from 0 and is what the model is asked with; the badge and
// its accessible name show it plus one.
class KolumnaPasow::Kamera : public Szklo {
 public:
  Kamera(ModelEdytora& model, int numer, QWidget* rodzic)
      : Szklo({}, rodzic), model_(model), numer_(numer) {
    auto* const rzad = rzadPastylki(this);
    // The number must be within listaKamer(); zbuduj() counts up to kamery.ile().
    const KameraInfo& kamera = model.kamery.listaKamer()[static_cast<std::size_t>(numer)];
    rzad->addWidget(znaczek_ =
                        new MurvButton({.tresc = {QString::number(numer + 1)},
                                        .klik = [this] { model_.kamery.wybierzKamere(numer_); },
                                        .pelny = true,
                                        .rozmiar = 16,
                                        .szerokosc = 18,
                                        .wysokosc = 18,
                                        .nazwa = T("Camera {0}", {QString::number(numer + 1)})}));
    rzad->addWidget(nazwa_ = new Napis(QString::fromStdString(kamera.nazwa)), 1);
    rzad->addWidget(solo_ = guzikSM("S", T("Show only this camera"), Barwy::ostrzezenie,
                                    [this] { model_.kamery.przelaczSoloKamery(numer_); }));
    rzad->addWidget(mute_ = guzikSM("M", T("Turn this camera off in the picture and the export"),
                                    Barwy::alarm,
                                    [this] { model_.kamery.przelaczWylaczenieKamery(numer_); }));
  }
  void odswiez() {
    const Kamery::Ustawienia& u = model_.kamery.ustawienia();
    const bool swieci = model_.kamery.wlaczona(numer_);
    // The badge is filled at all times, so the strength of its colour alone tells whether the
    // camera is on.
    znaczek_->zmien(
        [&](auto& o) { o.akcent = kryjaca(argb(barwaKamery(numer_)), swieci ? 1 : 0.4); });
    nazwa_->ustawKolor(swieci ? Barwy::tekst : Barwy::tekstCichy);
    wlacz(solo_, u.kameraSolo.contains(numer_), Qt::black);
    wlacz(mute_, u.kameryWylaczone.contains(numer_), Qt::white);
  }

 private:
  ModelEdytora& model_;
  const int numer_;
  MurvButton* znaczek_;
  Napis* nazwa_;
  MurvButton *solo_, *mute_;
};

// The first odswiez() is sure to build: zbudowanychKamer_ starts at -1, which differs even from a
// count of 0. That matters because uloz() uses okienko_ without checking it, and zbuduj() is what
// creates it.
KolumnaPasow::KolumnaPasow(ModelEdytora& model, Tryb tryb) : model_(model), tryb_(tryb) {
  setFixedWidth(szerokosc);
  model.zmiany().sluchaj(zycie_, [this] { odswiez(); });
  odswiez();
}

void KolumnaPasow::zbuduj() {
  // The cast holds as long as every direct child is a widget, so don't give the column a layout or
  // a timer as a child. deleteLater() keeps the old ones alive until control is back in the event
  // loop, which matters when a click on one of them led here.
  for (QObject* const dziecko : QObjectList(children())) {
    static_cast<QWidget*>(dziecko)->hide();
    dziecko->deleteLater();
  }
  // These pointers would outlive their widgets. okienko_ is not cleared because it is always
  // assigned again below, and the lanes' plates go with it as its children.
  kamery_.clear();
  sciezki_.clear();
  ukryte_.clear();
  obraz_ = nullptr;
  glowna_ = nullptr;
  // Several cameras get a plate each, a single picture gets one common plate, and sound alone gets
  // none.
  if (model_.kamery.maMulticam()) {
    for (int i = 0; i < model_.kamery.ile(); ++i) kamery_.push_back(new Kamera(model_, i, this));
  } else if (model_.nagranie.media().maObraz) {
    obraz_ = new Szklo({}, this);
    rzadPastylki(obraz_)->addWidget(new Napis(T("Picture")));
  }
  const QColor akcent = barwaFali(tryb_);
  if (const SciezkaPodgladu* const s = model_.sciezki.sciezkaMontazu())
    glowna_ = new Sciezka(model_, *s, akcent, /*glowna=*/true, this);
  // Made even when there are no lanes. As their parent it cuts off whatever reaches beyond it,
  // which is how lanes scroll without covering the main track.
  okienko_ = new QWidget(this);
  for (const SciezkaPodgladu* const s : model_.sciezki.sciezkiWidoczne())
    sciezki_.push_back(new Sciezka(model_, *s, s->doAnalizy ? akcent : Barwy::innaSciezka,
                                   /*glowna=*/false, okienko_));
  // The click keeps the ID by value, since s points into the model's own data.
  for (const SciezkaPodgladu* const s : model_.sciezki.sciezkiUkryte())
    ukryte_.push_back(new MurvButton(
        {.tresc = {Czesc(Ikona::okoPrzekreslone).wielkosci(12), QString::number(s->indeks)},
         .klik = [this, id = s->trackID] { model_.sciezki.przelaczUkrycie(id); },
         .rozmiar = 22,
         .szerokosc = 36,
         .dymek = T("Track {0}", {QString::number(s->indeks)})},
        this));
  for (QObject* const dziecko : children()) static_cast<QWidget*>(dziecko)->show();
}

void KolumnaPasow::odswiez() {
  // What decides about a rebuild: the IDs in their order and which are hidden. Hiding a track
  // turns its false into true and rebuilds; a new gain, solo or mute leaves the list equal, so a
  // slider being dragged is not destroyed under the hand.
  std::vector<std::pair<std::int32_t, bool>> teraz;
  for (const SciezkaPodgladu& s : model_.sciezki.wszystkie())
    teraz.emplace_back(s.trackID, s.ukryta);
  if (teraz != zbudowane_ || zbudowanychKamer_ != model_.kamery.ile()) {
    zbudowane_ = std::move(teraz);
    zbudowanychKamer_ = model_.kamery.ile();
    zbuduj();
  }
  for (Kamera* const kamera : kamery_) kamera->odswiez();
  if (glowna_) glowna_->odswiez();
  for (Sciezka* const sciezka : sciezki_) sciezka->odswiez();
  // Done on every notice, not just after a rebuild, because the heights and the scroll position
  // are taken from the model too.
  uloz();
}

void KolumnaPasow::uloz() {
  const double h = height(), gora = goraOsi(model_, h);
  const UkladPasow pasy = ukladPasow(model_, h);
  const double kamera = pasKamery(model_, h);
  // With cameras 30 high, the third one starts 60 below pasmo_linijki.
  for (std::size_t i = 0; i < kamery_.size(); ++i)
    ustawPastylke(kamery_[i], pasmo_linijki + static_cast<double>(i) * kamera, kamera);
  if (obraz_) ustawPastylke(obraz_, pasmo_linijki, 26);
  if (glowna_) ustawPastylke(glowna_, gora, pasy.wysokoscKlipow);
  // The window for the lanes starts one pixel above them and ends above the bottom strip, giving
  // up 36 more when there are buttons for hidden tracks. In a very low column its height stops at
  // 0.
  const double od = pasy.goraPasow - 1, po = h - pod_osia - (ukryte_.empty() ? 0 : 36);
  okienko_->setGeometry(QRectF(0, od, width(), std::max(0.0, po - od)).toRect());
  // Lane positions are counted from the top of the column, the plates' from the top of okienko_,
  // hence the subtraction: with od at 180, a lane at 200 lands at 20. The double bound guards
  // against lists of unequal length.
  for (std::size_t i = 0; i < sciezki_.size() && i < pasy.pasy.size(); ++i)
    ustawPastylke(sciezki_[i], pasy.pasy[i].gora - od, pasy.pasy[i].wysokosc);
  int x = 6;
  // Buttons run from the left, each as wide as its hint plus a gap of 6: if the first is 36 wide,
  // the second starts at 48.
  for (MurvButton* const przycisk : ukryte_) {
    przycisk->setGeometry({QPoint(x, static_cast<int>(h) - 41), przycisk->sizeHint()});
    x += przycisk->width() + 6;
  }
}

void KolumnaPasow::resizeEvent(QResizeEvent*) { uloz(); }

// Scrolls when the pointer is over the lanes and there is something to scroll. The sign is turned,
// so a notch of +120 is passed on as -120.
void KolumnaPasow::wheelEvent(QWheelEvent* zdarzenie) {
  const UkladPasow pasy = ukladPasow(model_, height());
  if (pasy.maxPrzewin > 0 && zdarzenie->position().y() >= pasy.goraPasow)
    model_.widok.przewinPasy(-zdarzenie->angleDelta().y(), pasy.maxPrzewin);
}

}  // namespace muravel::interfejs
