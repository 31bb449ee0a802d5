/*
 * Collects recordings by click or by drop, shows which ones wait, and lets the user choose a mode
 * and go on. Both ways in end at stan_.wrzuc, and the handlers change only StanAplikacji, not the
 * widgets. The field listens to stan_.zmiany, and odswiez then sets the whole view from the state:
 * the middle, the mode switch with its description, and the Continue button. The tint of a drag is
 * apart from that and lives in odcien_.
 */
#include "interface/ekrany/wrzucanie.h"

#include <QDragEnterEvent>
#include <QMimeData>

#include "interface/kontrolki/pliki.h"
#include "interface/kontrolki/plotno.h"
#include "interface/kontrolki/pola.h"
#include "interface/kontrolki/przenikanie.h"
#include "interface/kontrolki/przyciski.h"
#include "interface/kontrolki/uklad.h"
#include "interface/podstawy/bledy.h"
#include "interface/stan/l10n.h"

namespace muravel::interfejs {
namespace {

using namespace std::chrono_literals;

constexpr double promien = 26;

QWidget* zacheta(QColor barwa) {
  auto* calosc = new QWidget;
  auto* kolumna = uklad(calosc);
  kolumna->addWidget(
      new FalaZnak({.gora = mieszanka(barwa, Qt::white, 0.35), .dol = barwa, .skala = 1.5}, 1,
                   {260, 120}, FalaZnak::Spoczynek::poChwili),
      0, Qt::AlignHCenter);
  kolumna->addSpacing(14);
  kolumna->addWidget(new Napis(
      {.tekst = T("drop a clip"), .styl = Typo::naglowek(), .wyrownanie = Qt::AlignCenter}));
  kolumna->addSpacing(4);
  kolumna->addWidget(new Napis({.tekst = T("drag files here or click to browse"),
                                .styl = Typo::murv(15, Barwy::tekstCichy),
                                .wyrownanie = Qt::AlignCenter}));
  return calosc;
}

// The dropped files that wait to be cut.
QWidget* czekajacyMaterial(const std::vector<std::string>& pliki, QColor barwa,
                           std::function<void()> odrzuc) {
  // Beyond three files the rest are only counted: five give three names and "+2".
  constexpr std::size_t pokazywane = 3;
  auto* karta =
      new Szklo({.promien = 20, .margines = {20, 16, 12, 16}, .wypelnienie = Barwy::szkloMocne});
  auto* rzad = uklad<QHBoxLayout>(karta, 16);
  auto* ikona =
      new Plotno(MalarzIkony{pliki.size() > 1 ? Ikona::stosWarstw : Ikona::korektor, 34, barwa});
  ikona->setFixedWidth(34);
  rzad->addWidget(ikona);
  auto* nazwy = new QVBoxLayout;
  nazwy->setSpacing(3);
  for (std::size_t i = 0; i < std::min(pliki.size(), pokazywane); ++i) {
    auto* nazwa = new Napis(nazwaPliku(pliki[i]), Typo::murv(15, Barwy::tekst, 500));
    nazwa->setMaximumWidth(320);
    nazwy->addWidget(nazwa);
  }
  if (pliki.size() > pokazywane)
    nazwy->addWidget(new Napis("+" + QString::number(pliki.size() - pokazywane),
                               Typo::murv(15, Barwy::tekstCichy, 500)));
  rzad->addLayout(nazwy);
  rzad->addWidget(new MurvButton({.tresc = {Czesc(Ikona::zamknij).wielkosci(14)},
                                  .klik = std::move(odrzuc),
                                  .rozmiar = 22,
                                  .szerokosc = 28,
                                  .wysokosc = 28,
                                  .dymek = T("discard")}),
                  0, Qt::AlignTop);

  auto* calosc = new QWidget;
  // The outer widget takes the full width, so that the card can keep its own and stand in the
  // middle.
  uklad(calosc)->addWidget(karta, 0, Qt::AlignHCenter);
  return calosc;
}

// No mode yet explains both; otherwise only the chosen one is described.
QString opisTrybu(std::optional<Tryb> tryb) {
  if (!tryb) return T("cleanup cuts and tidies up; digest throws out a lot of repetition");
  return *tryb == Tryb::scripted ? T("for cutting and tidying up, with full control")
                                 : T("for throwing out a lot of repetition");
}

}  // namespace

PoleWrzucania::PoleWrzucania(StanAplikacji& stan)
    : stan_(stan),
      srodek_(new Przenikanie(200ms, 0.96, nullptr, Przenikanie::Wysokosc::tresci)),
      tryb_(new SegmentSkina<Tryb>(
          {.opcje = {{Tryb::scripted, T("Cleanup")}, {Tryb::freeroam, T("Digest")}}})),
      opisTrybu_(new Napis({.styl = Typo::small(), .wyrownanie = Qt::AlignCenter})),
      dalej_(new MurvButton({})) {
  setAcceptDrops(true);
  setAccessibleName(T("drop a clip") + ": " + T("drag files here or click to browse"));
  tryb_->setFixedWidth(440);

  auto* dol = new QWidget;
  auto* miejsce = uklad(dol);
  // The gap of 22 above the button belongs to the part that folds, so it goes away together with
  // the button.
  miejsce->setContentsMargins(0, 22, 0, 0);
  miejsce->addWidget(dalej_, 0, Qt::AlignHCenter);
  miejsceDalej_ = new Rozwijane(dol, false);

  auto* kolumna = uklad(this);
  kolumna->setContentsMargins(24, 24, 24, 24);
  kolumna->addStretch();
  kolumna->addWidget(srodek_);
  kolumna->addSpacing(34);
  kolumna->addWidget(tryb_, 0, Qt::AlignHCenter);
  kolumna->addSpacing(12);
  kolumna->addWidget(opisTrybu_);
  kolumna->addWidget(miejsceDalej_);
  kolumna->addStretch();
  stan_.zmiany.sluchaj(zycie_, [this] { odswiez(); });
  // Fills the view for the first time; until then the Continue button and the description have no
  // content.
  odswiez();
}

// Runs on every change of the state, so it has to be cheap to repeat and must not rely on what
// changed.
void PoleWrzucania::odswiez() {
  const bool puste = stan_.pliki().empty();
  const QColor barwa = akcent(stan_.tryb());
  // Only an empty field acts as a button. Once files wait, it loses the hand cursor and its place
  // in the tab order, in step with the check in kliknij.
  setCursor(puste ? Qt::PointingHandCursor : Qt::ArrowCursor);
  setFocusPolicy(puste ? Qt::TabFocus : Qt::NoFocus);
  // The middle is replaced only if the files or the mode differ from what it shows; otherwise any
  // other change of the state would start the transition again. The mode counts because the colour
  // comes from it. On the first call pokazane_ is empty and differs from everything.
  if (const auto co = std::pair(stan_.pliki(), stan_.tryb()); pokazane_ != co) {
    pokazane_ = co;
    srodek_->pokaz(puste ? zacheta(barwa)
                         : czekajacyMaterial(stan_.pliki(), barwa, [this] { stan_.odrzuc(); }));
  }
  tryb_->ustaw({.opcje = {{Tryb::scripted, T("Cleanup")}, {Tryb::freeroam, T("Digest")}},
                .wartosc = stan_.tryb(),
                .kolor = [](Tryb tryb) { return akcent(tryb); },
                .wysokosc = 52,
                .rozmiar = 18,
                .zmiana = [this](Tryb tryb) { stan_.ustawTryb(tryb); },
                .nazwa = T("mode")});
  opisTrybu_->ustawTekst(opisTrybu(stan_.tryb()));
  // Without a mode the button has no action, and its tooltip says what to choose first.
  dalej_->ustaw({.tresc = {T("Continue")},
                 .klik = stan_.tryb() ? std::function([this] { stan_.dalej(); }) : nullptr,
                 .akcent = barwa,
                 .pelny = stan_.tryb().has_value(),
                 .rozmiar = 32,
                 .dymek = stan_.tryb() ? QString() : T("choose Cleanup or Digest first")});
  miejsceDalej_->rozwin(!puste);
}

// pyta_ keeps a second click from opening another picker while one is open.
void PoleWrzucania::kliknij() {
  if (stan_.pliki().empty() && !pyta_) uruchom(wybierz());
}

// Sets pyta_ before it waits, and clears it before the files are handed on. An empty answer leaves
// the state as it was.
QCoro::Task<> PoleWrzucania::wybierz() {
  pyta_ = true;
  auto pliki = co_await wybierzPliki(zycie_, this,
                                     {.co = PytanieOPliki::Co::wiele,
                                      .tytul = T("Choose recordings"),
                                      .opisRozszerzen = T("Recordings"),
                                      .rozszerzenia = rozszerzeniaNagran()});
  pyta_ = false;
  if (!pliki.empty()) stan_.wrzuc(std::move(pliki));
}

void PoleWrzucania::dragEnterEvent(QDragEnterEvent* zdarzenie) {
  // An enter event that is not accepted brings no drop, so text without addresses is refused here.
  // Addresses of any kind pass, and dropEvent sorts them.
  if (!zdarzenie->mimeData()->hasUrls()) return;
  zdarzenie->acceptProposedAction();
  odcien_.idz(1, 120ms);
}

void PoleWrzucania::dragLeaveEvent(QDragLeaveEvent*) { odcien_.idz(0, 120ms); }

void PoleWrzucania::dropEvent(QDropEvent* zdarzenie) {
  // A drop is not followed by a leave event, so the tint has to fade from here as well.
  odcien_.idz(0, 120ms);
  std::vector<std::string> pliki;
  // Web addresses are left out: two files and a web link give two paths. If nothing remains, the
  // state is not touched.
  for (const QUrl& adres : zdarzenie->mimeData()->urls())
    if (adres.isLocalFile()) pliki.push_back(adres.toLocalFile().toStdString());
  zdarzenie->acceptProposedAction();
  if (!pliki.empty()) stan_.wrzuc(std::move(pliki));
}

void PoleWrzucania::paintEvent(QPaintEvent*) {
  QPainter p(this);
  const QColor odcien = kryjaca(akcent(stan_.tryb()), 0.22 * odcien_.wartosc());
  // The focus frame shows only while the field is empty, as only then does a key press or click on
  // it do something.
  const bool fokus = widacFokus() && stan_.pliki().empty();
  // The drawing is kept under the key of tint and focus, which is all it depends on besides the
  // size. Anything else that the lambda comes to use must join the key, or an old picture may
  // stay.
  obraz_.maluj(p, *this, {odcien, fokus}, [&](QPainter& q) {
    malujPlyte(q, rect(), promien, nalozona(odcien, Barwy::szklo));
    if (fokus)
      malujFokus(q, rect(), promien);
    else
      malujRant(q, rect(), promien, 1);
  });
}

}  // namespace muravel::interfejs
