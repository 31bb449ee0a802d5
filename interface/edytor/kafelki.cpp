/*
 * Draws a column of live camera pictures, each with a number, a name and a speech level, under two
 * buttons for the automatic cutting. Tiles are fed along two paths: klatka brings the current
 * picture and sound level for each frame, while odswiez, run whenever the model reports a change,
 * brings what the model says about the cameras. Either path repaints a tile just when something it
 * draws has changed. Clicks and menu choices go straight to model_.kamery; the tile's own look
 * waits for the next odswiez.
 */
#include "interface/edytor/kafelki.h"

#include <QContextMenuEvent>
#include <QPainter>

#include "interface/kontrolki/menu.h"
#include "interface/kontrolki/pola.h"
#include "interface/kontrolki/uklad.h"
#include "interface/malarze/szklo.h"
#include "interface/stan/l10n.h"

namespace muravel::interfejs {
namespace {

constexpr int wysokoscPrzelacznika = 36, odstep = 8;
constexpr double promien = 14, cisza = 12;  // up to that level nobody speaks at the camera

// A level of 12 or less gives the shortest bar, 2 px; 26 gives 2 + 14 * 0.5 = 9 px, and from 40 up
// it stays at 16 px.
double wysokoscSlupka(double poziom) {
  return 2 + 14 * std::clamp((poziom - cisza) / 28, 0.0, 1.0);
}

}  // namespace

// Fits the picture inside the place without cropping and centres it: 1920 x 1080 in 200 x 150
// becomes 200 x 112.5, with 18.75 left free above and below. A null image draws nothing.
void malujCaly(QPainter& p, const QRectF& pole, const QImage& obraz) {
  if (obraz.isNull()) return;
  QRectF kadr({}, QSizeF(obraz.size()).scaled(pole.size(), Qt::KeepAspectRatio));
  kadr.moveCenter(pole.center());
  p.setRenderHint(QPainter::SmoothPixmapTransform);
  p.drawImage(kadr, obraz);
}

class KafelkiKamer::Kafelek : public Kontrolka {
 public:
  Kafelek(ModelEdytora& model, int kamera)
      : model_(model), kamera_(kamera), barwa_(argb(barwaKamery(kamera))) {
    // The model counts cameras from 0, the user from 1.
    const QString numer = QString::number(kamera + 1);
    setToolTip(T("Camera {0}. Click or press {0} to show it.", {numer}));
    setAccessibleName(nazwa().isEmpty() ? numer : nazwa());
    aktywna(true);
  }

  void klatka(const QImage& obraz) {
    // Copies of one QImage share their cache key, so a picture that hasn't changed between two
    // frames costs no repaint.
    if (obraz.cacheKey() != obraz_.cacheKey()) {
      obraz_ = obraz;
      update();
    }
    const auto czas = model_.glowica.rawTime();
    const double poziom = czas ? model_.kamery.kameraMowi(kamera_, *czas) : 0;
    // One step of level is half a pixel of bar, so between 12 and 40 it takes a change of more
    // than 1 to repaint. poziom_ keeps the level last drawn, not the last one measured: a slow
    // drift adds up until it shows. Crossing the threshold counts by itself, because it changes
    // the bar's opacity.
    if (std::abs(wysokoscSlupka(poziom) - wysokoscSlupka(poziom_)) > 0.5 ||
        (poziom > cisza) != (poziom_ > cisza)) {
      poziom_ = poziom;
      update();
    }
  }

  void odswiez() {
    const Wyglad teraz{.naEkranie = model_.kamery.kameraPodGlowica() == kamera_,
                       .szeroka = model_.kamery.ustawienia().kameraSzeroka == kamera_,
                       .wlaczona = model_.kamery.wlaczona(kamera_)};
    // The new look is stored in any case; the old one is only compared with it.
    if (std::exchange(wyglad_, teraz) != teraz) update();
  }

  bool zaznaczalna() const override { return true; }
  bool zaznaczona() const override { return wyglad_.naEkranie; }
  void kliknij() override { model_.kamery.wybierzKamere(kamera_); }

 protected:
  void contextMenuEvent(QContextMenuEvent* zdarzenie) override {
    strzez([&] { pokazMenu(zdarzenie->pos()); });
  }

  void paintEvent(QPaintEvent*) override {
    QPainter p(this);
    p.setRenderHint(QPainter::Antialiasing);
    // Set before the save below, so it outlasts the restore and dims the whole tile, outline
    // included.
    if (!wyglad_.wlaczona) p.setOpacity(0.4);
    const QRectF pole(rect());
    malujPlyte(p, pole, promien, Qt::black);
    // The clip is for the picture and its shade alone. Without the restore, the outline and the
    // focus ring would be cut by it as well.
    p.save();
    p.setClipPath(zaokraglony(pole, promien));
    malujCaly(p, pole, obraz_);
    QLinearGradient cien(0, pole.bottom() - 34, 0, pole.bottom());  // the name stays readable
    cien.setColorAt(0, czern(0));
    cien.setColorAt(1, czern(0.65));
    p.fillRect(QRectF(0, pole.bottom() - 34, pole.width(), 34), cien);
    p.restore();

    const QRectF kolo(8, pole.bottom() - 24, 16, 16);
    malujPlyte(p, kolo, pastylka, barwa_);
    Tekst(QString::number(kamera_ + 1), Typo::murv(11, Barwy::tlo, 700))
        .maluj(p, kolo, Qt::AlignCenter);
    // The bar stands 8 px above the lower edge and grows upwards; its top moves, not its foot.
    const double slupek = wysokoscSlupka(poziom_);
    malujPlyte(p, {pole.right() - 12, pole.bottom() - 8 - slupek, 4, slupek}, 2,
               kryjaca(barwa_, poziom_ > cisza ? 1 : 0.25));
    // The name starts 6 px after the number's circle, which ends at 24, and stops 18 px before the
    // right edge, clear of the level bar that begins 12 px from it.
    const QRectF podpis(30, kolo.top(), pole.width() - 30 - 18, kolo.height());
    Tekst(nazwa(), Typo::murv(11), {.szerokosc = podpis.width(), .wiersze = 1}).maluj(p, podpis);
    if (wyglad_.szeroka)
      malujIkone(p, {pole.right() - 26, 6, 20, 20}, Ikona::stosWarstw, 16, Barwy::tekst);

    if (widacFokus())
      malujFokus(p, pole, promien);
    else
      malujObwodke(p, pole, promien, wyglad_.naEkranie ? 2.5 : 1,
                   wyglad_.naEkranie ? barwa_ : biel(podKursorem() ? 0.3 : 0.1));
  }

 private:
  // Whatever else paintEvent should take from the model belongs in here: odswiez repaints on a
  // difference between two of these and on nothing else.
  struct Wyglad {
    bool naEkranie = false, szeroka = false, wlaczona = true;
    friend bool operator==(const Wyglad&, const Wyglad&) = default;
  };

  const KameraInfo& opis() const {
    return model_.kamery.listaKamer().at(static_cast<std::size_t>(kamera_));
  }
  QString nazwa() const { return QString::fromStdString(opis().nazwa); }

  void pokazMenu(QPoint gdzie) {
    Kamery& kamery = model_.kamery;
    // The actions hold the model's cameras and a copy of the number, not the tile, so they don't
    // depend on the tile still being there.
    std::vector<PozycjaMenu> pozycje{
        {.etykieta = T("Wide shot, everyone in frame"),
         .klik = [&kamery, k = kamera_] { kamery.ustawKamereSzeroka(k); },
         .zaznaczona = kamery.ustawienia().kameraSzeroka == kamera_}};
    for (const SciezkaPodgladu& sciezka : model_.sciezki.wszystkie()) {
      const std::int32_t id = sciezka.trackID;
      if (std::ranges::find(kamery.listaKamer(), std::optional(id), &KameraInfo::sciezkaDzwieku) !=
          kamery.listaKamer().end())
        continue;  // no microphone of its own
      // Only the wide shot is in the list so far, so this is the first track that qualifies. The
      // heading appears once, and not at all if every track is some camera's own sound.
      if (pozycje.size() == 1)
        pozycje.push_back({.etykieta = T("Microphones of people in this shot"), .kreskaNad = true});
      const auto& mikrofony = kamery.ustawienia().kameraMikrofonu;
      pozycje.push_back(
          {.etykieta = QString::fromStdString(sciezka.nazwa),
           .klik = [&kamery, id, k = kamera_] { kamery.ustawMikrofonKamery(id, k); },
           .zaznaczona = std::ranges::find(mikrofony, std::pair<std::int32_t, std::int32_t>(
                                                          id, kamera_)) != mikrofony.end()});
    }
    Menu::pokazPrzy(*this, gdzie, std::move(pozycje), {.wysokosc = 48});
  }

  ModelEdytora& model_;
  const int kamera_;
  const QColor barwa_;
  QImage obraz_;
  double poziom_ = 0;
  Wyglad wyglad_;
};

KafelkiKamer::KafelkiKamer(ModelEdytora& model, Tryb tryb, QWidget* rodzic)
    : QWidget(rodzic), model_(model) {
  setFixedWidth(szerokosc);
  auto* const pion = uklad(this, odstep);
  auto* const rzad = new QHBoxLayout;
  rzad->setSpacing(odstep);
  // Made without an action; odswiez sets that, together with the visible content, and changes both
  // while a plan is being computed.
  rzad->addWidget(
      zaMowca_ = new MurvButton(
          {.akcent = akcent(tryb),
           .wysokosc = wysokoscPrzelacznika,
           .dymek = T("Recut the cameras from the sound: whoever speaks is on screen. Keys 1 to 9 "
                      "switch by hand."),
           .wciecie = -7,
           .nazwa = T("Camera follows the speaker")}),
      1);
  // The button takes the width that the row has left, whatever its text would ask for.
  zaMowca_->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
  rzad->addWidget(przywroc_ =
                      new MurvButton({.tresc = {Ikona::odNowa},
                                      .klik = [this] { model_.kamery.przywrocPlanProgramu(); },
                                      .szerokosc = wysokoscPrzelacznika,
                                      .wysokosc = wysokoscPrzelacznika,
                                      .dymek = T("Restore the program's camera choice")}));
  pion->addLayout(rzad);
  lista_ = new QWidget;
  uklad(lista_, odstep);
  pion->addWidget(new Przewijane(lista_), 1);
  model_.zmiany().sluchaj(zycie_, [this] { odswiez(); });
  // Must stay last: it uses both buttons and lista_, which have no value before the lines above.
  odswiez();
}

void KafelkiKamer::odswiez() {
  const Kamery& kamery = model_.kamery;
  // Tiles are only ever added, in the order of the cameras, so a place in kafelki_ is also the
  // camera's number; klatka relies on that.
  for (int i = static_cast<int>(kafelki_.size()); i < kamery.ile(); ++i) {
    kafelki_.push_back(new Kafelek(model_, i));
    lista_->layout()->addWidget(kafelki_.back());
    ustawWysokosci();
  }
  for (Kafelek* const kafelek : kafelki_) kafelek->odswiez();
  zaMowca_->zmien([&](auto& o) {
    o.pelny = kamery.zaMowca();
    o.tresc =
        kamery.liczyProgram()
            ? Tresc{Ikona::klepsydra}
            : Tresc{
                  Czesc(T("Camera follows the speaker")).stylu(Typo::murv(11, Barwy::tekst, 600))};
    // No action while the program computes its plan, so a click can't switch the mode in the
    // middle of it.
    o.klik = kamery.liczyProgram() ? nullptr
                                   : std::function([this] { model_.kamery.przelaczZaMowca(); });
  });
  przywroc_->setVisible(kamery.planZmienionyReka());
}

void KafelkiKamer::ustawWysokosci() {
  if (kafelki_.empty()) return;
  // Up to four tiles share the height, and further ones are reached by scrolling. At a height of
  // 840 four tiles get (840 - 36 - 8) / 4 - 8 = 191 px each; a single one would get 788 and is
  // held at 400. The check for no tiles above also keeps this from dividing by zero.
  const int naraz = std::min(static_cast<int>(kafelki_.size()), 4);
  for (Kafelek* const kafelek : kafelki_)
    kafelek->setFixedHeight(
        std::clamp((height() - wysokoscPrzelacznika - odstep) / naraz - odstep, 40, 400));
}

void KafelkiKamer::klatka(const SerwerObrazu& obrazy) {
  for (std::size_t i = 0; i < kafelki_.size(); ++i)
    kafelki_[i]->klatka(obrazy.kamera(static_cast<int>(i)));
}

void KafelkiKamer::resizeEvent(QResizeEvent*) { ustawWysokosci(); }

}  // namespace muravel::interfejs
