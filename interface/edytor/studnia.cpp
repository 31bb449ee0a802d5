/*
 * Shows the video picture at the playhead, with camera tiles beside it, buttons over it and a
 * handle that sets its height. klatka() is the pulse: it asks the picture server for the frame,
 * passes it to the picture and the tiles and tells whether another call is worthwhile. Changes in
 * the model go through odswiez(), which refreshes the buttons. Collapsing and dragging go through
 * ustawWysokosc(), which sets the height limits and then lets rozmiesc() place the children.
 */
#include "interface/edytor/studnia.h"

#include <QMouseEvent>
#include <QPainter>
#include <cmath>

#include "interface/kontrolki/menu.h"
#include "interface/kontrolki/pliki.h"
#include "interface/kontrolki/uklad.h"
#include "interface/stan/l10n.h"

namespace muravel::interfejs {
namespace {

// The first two bound what the handle can set. The third is the height while the picture is
// hidden, and the minimum at other times too.
constexpr int najnizsza = 140, najwyzsza = 560, zwinietaMa = 52;
constexpr double najdluzejCzeka = 15;  // seconds, for a picture that may never come

QString opis(JakoscPodgladu jakosc) {
  switch (jakosc) {
    case JakoscPodgladu::pelna:
      return T("Full");
    case JakoscPodgladu::polowa:
      return T("Half");
    case JakoscPodgladu::cwiartka:
      return T("Quarter");
  }
  return {};
}

}  // namespace

// Paints the last picture it was given on black. It keeps its own QImage, so it can repaint
// without asking the server.
class StudniaObrazu::Obraz : public QWidget {
 public:
  using QWidget::QWidget;

  void pokaz(const QImage& obraz, bool czarny) {
    // Comparing cache keys tells whether it is the same image without looking at pixels. This
    // comes by once a frame, and an unchanged picture should cost no repaint.
    if (obraz.cacheKey() == obraz_.cacheKey() && czarny == czarny_) return;
    obraz_ = obraz;
    czarny_ = czarny;
    update();
  }

 protected:
  void paintEvent(QPaintEvent*) override {
    QPainter p(this);
    p.fillRect(rect(), Qt::black);
    if (!czarny_) malujCaly(p, rect(), obraz_);
  }

 private:
  QImage obraz_;
  bool czarny_ = false;
};

// The handle at the lower edge. It writes wysokosc_ of its owner directly and has ustawWysokosc()
// apply it.
class StudniaObrazu::Uchwyt : public QWidget {
 public:
  explicit Uchwyt(StudniaObrazu& czyj) : QWidget(&czyj), czyj_(czyj) {
    setFixedSize(220, 22);
    setCursor(Qt::SizeVerCursor);
    setAttribute(Qt::WA_Hover);
  }

 protected:
  void enterEvent(QEnterEvent*) override { jasny_.idz(1, std::chrono::milliseconds(120)); }
  void leaveEvent(QEvent*) override {
    // The mouse may run ahead of the handle during a drag; it stays lit then.
    if (!ciagnie_) jasny_.idz(0, std::chrono::milliseconds(120));
  }
  void mousePressEvent(QMouseEvent* z) override { ciagnie_ = true, od_ = z->globalPosition().y(); }
  void mouseMoveEvent(QMouseEvent* z) override {
    if (!ciagnie_) return;
    // Global coordinates, because the handle moves along with the height and local ones would
    // shift under the mouse. Each event counts from the one before: pressed at 500 and moved to
    // 507 gives 7, and od_ becomes 507.
    const double ile = z->globalPosition().y() - std::exchange(od_, z->globalPosition().y());
    czyj_.wysokosc_ =
        std::clamp(czyj_.wysokosc_ + static_cast<int>(std::lround(ile)), najnizsza, najwyzsza);
    czyj_.ustawWysokosc();
  }
  void mouseReleaseEvent(QMouseEvent*) override { ciagnie_ = false; }
  void paintEvent(QPaintEvent*) override {
    QPainter p(this);
    p.setRenderHint(QPainter::Antialiasing);
    // Lighting up widens the bar from 46 to 64 pixels and raises its opacity from 0.22 to 0.55.
    const double szerokosc = 46 + 18 * jasny_.wartosc();
    malujPlyte(p, {(width() - szerokosc) / 2, 13, szerokosc, 4}, pastylka,
               biel(0.22 + 0.33 * jasny_.wartosc()));
  }

 private:
  StudniaObrazu& czyj_;
  bool ciagnie_ = false;
  double od_ = 0;
  Ruch jasny_{0, [this] { update(); }};
};

// Siblings made later lie on top, so the order of creation puts the buttons above the picture and
// the handle. The listener is added after all the widgets that odswiez() touches exist.
StudniaObrazu::StudniaObrazu(ModelEdytora& model, Tryb tryb)
    : model_(model), akcent_(akcent(tryb)) {
  studnia_ = new Well(this);
  uklad(studnia_)->addWidget(obraz_ = new Obraz);
  uchwyt_ = new Uchwyt(*this);
  kafelki_ = new KafelkiKamer(model, tryb, this);
  kafelki_->hide();
  przyciski_ = new Szklo({.promien = 16, .wypelnienie = kryjaca(Barwy::tlo, 0.8)}, this);
  auto* const rzad = uklad<QHBoxLayout>(przyciski_, 4);
  rzad->setContentsMargins(4, 4, 4, 4);
  rzad->addWidget(zwijanie_ = new MurvButton({.klik =
                                                  [this] {
                                                    zwinieta_ = !zwinieta_;
                                                    ustawWysokosc();
                                                    model_.zmiany().powiadom();
                                                  },
                                              .rozmiar = 22}));
  rzad->addWidget(jakosc_ = new MurvButton({.klik = [this] { menuJakosci(); },
                                            .rozmiar = 22,
                                            .dymek = T("preview decoding resolution")}));
  rzad->addWidget(
      kolor_ = new MurvButton(
          {.klik = [this] { menuKolorow(); },
           .akcent = akcent_,
           .rozmiar = 22,
           .dymek = T("color lookup table for the entire video clip under the playhead")}));
  rzad->addWidget(komunikat_ = new Napis("", Typo::murv(11, Barwy::tekstCichy)));
  model_.zmiany().sluchaj(zycie_, [this] { odswiez(); });
  odswiez();
  ustawWysokosc();
}

void StudniaObrazu::ustawZrodlo(const Sonda& sonda) {
  const double klatki = sonda.klatki;
  // A rate within 0.005 of a whole number is written without decimals: 59.998 counts as 60, while
  // 29.97 is 0.03 away and keeps two.
  const bool cale = std::abs(klatki - std::round(klatki)) <= 0.005;
  jakosc_->zmien([&](auto& o) {
    o.dymek = sonda.wideo
                  ? T("{0}×{1} · {2} fps · preview decoding resolution; lower values reduce "
                      "CPU usage",
                      {QString::number(sonda.szerokosc), QString::number(sonda.wysokosc),
                       liczba(klatki, cale ? 0 : 2)})
                  : T("preview decoding resolution");
  });
}

void StudniaObrazu::odswiez() {
  jakosc_->zmien([&](auto& o) { o.tresc = {Ikona::predkosc, Odstep{5}, opis(serwer_.jakosc())}; });
  const bool zTablica = model_.tablice.tablica(model_.tablice.podGlowica());
  kolor_->zmien([&](auto& o) {
    o.tresc = {Ikona::paleta, Odstep{5}, zTablica ? QString("LUT") : T("color")};
    o.pelny = zTablica;
  });
  komunikat_->ustawTekst(model_.tablice.komunikat());
  komunikat_->setVisible(!model_.tablice.komunikat().isEmpty());
  przyciski_->adjustSize();
  // Cameras may turn up after the constructor has run; the tiles then need their column.
  // isHidden() reads the widget's own flag, so the answer does not depend on whether the window is
  // on the screen yet.
  if (!zwinieta_ && model_.kamery.maMulticam() && kafelki_->isHidden()) ustawWysokosc();
}

// Brings buttons, visibility and limits in line with zwinieta_ and wysokosc_; to be called after
// either changes.
void StudniaObrazu::ustawWysokosc() {
  zwijanie_->zmien([&](auto& o) {
    o.tresc = {zwinieta_ ? Ikona::strzalkaDol : Ikona::strzalkaGora};
    o.dymek = zwinieta_ ? T("show the picture") : T("hide the picture");
  });
  obraz_->setVisible(!zwinieta_);
  uchwyt_->setVisible(!zwinieta_);
  kafelki_->setVisible(!zwinieta_ && model_.kamery.maMulticam() &&
                       !srodowisko::bezKafelkow.wlaczona());
  setMinimumHeight(zwinietaMa);  // in a low window the timeline comes first
  // sizeHint() returns this maximum, so it is also the wished height. With 300 set by the handle,
  // the layout may give anything from 52 to 300. updateGeometry() makes it ask again.
  setMaximumHeight(zwinieta_ ? zwinietaMa : wysokosc_);
  updateGeometry();
  // Tiles can appear or vanish without a change of size, and then no resize event would place the
  // children.
  rozmiesc();
}

void StudniaObrazu::rozmiesc() {
  const int lewo = kafelki_->isHidden() ? 0 : KafelkiKamer::szerokosc + 9;
  kafelki_->setGeometry(0, 0, KafelkiKamer::szerokosc, height());
  studnia_->setGeometry(rect().adjusted(lewo, 0, 0, 0));
  // Centred under the picture, not under the whole widget: with a width of 1000 and no tiles it
  // stands at (1000 - 220) / 2 = 390.
  uchwyt_->move(lewo + (width() - lewo - uchwyt_->width()) / 2, height() - uchwyt_->height());
  przyciski_->move(lewo + 8, 8);
  przyciski_->adjustSize();
}

void StudniaObrazu::resizeEvent(QResizeEvent*) { rozmiesc(); }

bool StudniaObrazu::klatka(Odtwarzanie::Bieg bieg) {
  if (isHidden()) return false;
  // Nobody sees the picture while it is collapsed, so the server is told to rest and no further
  // call is asked for.
  if (zwinieta_) return serwer_.odpocznij(), false;
  const double glowica = model_.glowica.playhead();
  // The server has to move to the playhead first; the image and the empty state read below belong
  // to that call.
  const bool nowy = serwer_.pokaz(glowica, bieg);
  obraz_->pokaz(serwer_.obraz(), serwer_.pusto(glowica));
  if (!kafelki_->isHidden()) kafelki_->klatka(serwer_);
  // czekaOd_ keeps the moment the waiting began and is not renewed while it lasts. So the limit of
  // 15 seconds runs from the first missing frame, and after it only a new picture asks for more
  // calls.
  if (!serwer_.czeka())
    czekaOd_ = 0;
  else if (czekaOd_ == 0)
    czekaOd_ = teraz();
  return nowy || (czekaOd_ > 0 && teraz() - czekaOd_ < najdluzejCzeka);
}

// --- The menus

void StudniaObrazu::menuJakosci() {
  // The menu stands still over the picture, so playback stops before it opens.
  if (model_.glowica.playing()) model_.odtwarzacz().stop();
  std::vector<PozycjaMenu> pozycje;
  for (const auto jakosc :
       {JakoscPodgladu::pelna, JakoscPodgladu::polowa, JakoscPodgladu::cwiartka})
    pozycje.push_back({.etykieta = opis(jakosc),
                       .klik =
                           [this, jakosc] {
                             serwer_.ustawJakosc(jakosc);
                             model_.zmiany().powiadom();
                           },
                       .zaznaczona = jakosc == serwer_.jakosc()});
  Menu::pokazPod(*jakosc_, std::move(pozycje));
}

void StudniaObrazu::menuKolorow() {
  if (model_.glowica.playing()) model_.odtwarzacz().stop();
  // The clip is fixed when the menu opens. Its entries act on the clip named at the top, wherever
  // the playhead goes meanwhile.
  const int klip = model_.tablice.podGlowica();
  const std::string* const tablica = model_.tablice.tablica(klip);
  std::vector<PozycjaMenu> pozycje{
      {.etykieta = model_.tablice.nazwaKlipu(klip)},
      {.etykieta = T("unchanged"),
       .klik = [this, klip] { model_.tablice.usun(klip); },
       .zaznaczona = !tablica},
      {.etykieta = T("load LUT (.cube)"), .klik = [this, klip] { uruchom(wczytajTablice(klip)); }}};
  // Without a callback this entry only names the table in use. The string is copied, so the
  // pointer is not needed after this function.
  if (tablica) pozycje.push_back({.etykieta = QString::fromStdString(*tablica)});
  Menu::pokazPod(*kolor_, std::move(pozycje));
}

// The clip number is passed by value and so lives in the coroutine across the wait for the file
// dialog.
QCoro::Task<> StudniaObrazu::wczytajTablice(int klip) {
  const std::vector<std::string> pliki = co_await wybierzPliki(
      zycie_, this,
      {.tytul = T("Color lookup table for “{0}”", {model_.tablice.nazwaKlipu(klip)}),
       .opisRozszerzen = "LUT",
       .rozszerzenia = {"cube"}});
  // An empty answer leaves the clip's table as it was; of several files the first counts.
  if (!pliki.empty()) model_.tablice.ustaw(klip, pliki.front());
}

}  // namespace muravel::interfejs
