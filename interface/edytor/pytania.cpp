/*
 * Builds the editor's questions, the window for saving under another name and the small slider for
 * cut padding. Each function lays its widget over gdzie, gives it the keyboard focus and returns
 * it. Answers and requests to close go out through the caller's callbacks; the code here does not
 * delete the widget itself. The three questions share pytanie() and differ in their texts, in the
 * order of the answers and in what false means for them.
 */
#include "interface/edytor/pytania.h"

#include <QMouseEvent>
#include <QPainter>
#include <cmath>

#include "interface/kontrolki/pola.h"
#include "interface/kontrolki/suwak.h"
#include "interface/kontrolki/tafla.h"
#include "interface/kontrolki/uklad.h"
#include "interface/kontrolki/wybor.h"
#include "interface/stan/l10n.h"

namespace muravel::interfejs {
namespace {

const QMargins margines(24, 22, 24, 22);

// The stretch takes up the free room on the side opposite to the alignment: before the buttons for
// AlignRight, after them for AlignLeft. The new row belongs to pion.
QHBoxLayout* przyciski(QVBoxLayout& pion, std::initializer_list<QWidget*> ktore,
                       Qt::Alignment gdzie) {
  auto* const rzad = new QHBoxLayout;
  rzad->setSpacing(8);
  if (gdzie & Qt::AlignRight) rzad->addStretch(1);
  for (QWidget* const przycisk : ktore) rzad->addWidget(przycisk);
  if (gdzie & Qt::AlignLeft) rzad->addStretch(1);
  pion.addLayout(rzad);
  return rzad;
}

// What becomes of the edit; or why it can't be saved.
Napis* oZapisie(const Zapis::Stan& zapis, const QString& zwykle) {
  // After a failed save the usual text, which promises that the project saves itself, would be
  // untrue, so the reason for the failure takes its place.
  const bool nieudany = zapis.jaki == Zapis::Stan::nieudany;
  return new Napis({.tekst = nieudany ? zapis.tekst : zwykle,
                    .styl = Typo::small(nieudany ? Barwy::alarm : Barwy::tekstCichy),
                    .wiersze = 0});
}

// Two answers, the likelier one first. Whoever only closes it has said no.
QWidget* pytanie(QWidget& gdzie, int szerokosc, const QString& tytul,
                 std::initializer_list<QWidget*> uwagi,
                 std::initializer_list<std::pair<QString, bool>> odpowiedzi,
                 std::function<void(bool)> odpowiedz) {
  auto* const tresc = new QWidget;
  tresc->setFixedWidth(szerokosc);
  auto* const pion = uklad(tresc, 10);
  pion->addWidget(
      new Napis({.tekst = tytul, .styl = Typo::murv(15, Barwy::tekst, 700), .wiersze = 0}));
  for (QWidget* const uwaga : uwagi) pion->addWidget(uwaga);
  pion->addSpacing(4);
  std::vector<MurvButton*> guziki;
  // pelny is worked out before the new button joins the list, so it is true for the first answer
  // and false for the second.
  for (const auto& [napis, jaka] : odpowiedzi)
    guziki.push_back(new MurvButton({.tresc = {napis},
                                     .klik = [odpowiedz, jaka] { odpowiedz(jaka); },
                                     .pelny = guziki.empty(),
                                     .wysokosc = 30}));
  // Two answers are expected: fewer would read past the end of the list, and a third would be made
  // but never placed.
  przyciski(*pion, {guziki[0], guziki[1]}, Qt::AlignLeft);
  // Closing the pane counts as false, so each question must give false to the answer that changes
  // nothing.
  auto* const tafla = new Tafla(
      tresc, [odpowiedz] { odpowiedz(false); }, margines, &gdzie);
  // Focus goes to the first answer, and is set once the content is in its pane.
  guziki[0]->setFocus();
  return tafla;
}

}  // namespace

QWidget* pytanieOPowrot(QWidget& gdzie, const Zapis::Stan& zapis, bool eksportTrwa,
                        std::function<void(OdpowiedzOPowrocie)> odpowiedz) {
  // The tick box is both shown among the remarks and read by the answer below, so it is made first
  // and held by pointer. It is part of the question, which therefore has to exist until the answer
  // has been given.
  auto* const pole = new PoleWyboru({.etykieta = T("don't ask again")});
  return pytanie(
      gdzie, 380, T("back to the main menu?"),
      {oZapisie(zapis, eksportTrwa
                           ? T("the project saves automatically, but the export is cancelled")
                           : T("the project saves automatically, nothing is lost")),
       pole},
      {{T("back"), true}, {T("stay"), false}},
      [odpowiedz = std::move(odpowiedz), pole](bool wraca) {
        // The tick is reported with either answer, also when the pane is merely closed: that gives
        // false together with the box as it stands.
        odpowiedz({wraca, pole->wartosc()});
      });
}

// Staying comes first here, so it gets the filled button and the focus, while the answer that
// closes is the one giving true. The text speaks of a cancelled export without asking whether
// there is one, so this question fits when an export is running.
QWidget* pytanieOZamkniecie(QWidget& gdzie, const Zapis::Stan& zapis,
                            std::function<void(bool)> odpowiedz) {
  return pytanie(
      gdzie, 400, T("close Muravel?"),
      {oZapisie(zapis, T("the project saves automatically, but the export is cancelled"))},
      {{T("stay"), false}, {T("cancel the export and close"), true}}, std::move(odpowiedz));
}

// True opens the clips; closing the pane leaves the current edit open. The remark mentions the
// export just when eksportTrwa says that one is running.
QWidget* pytanieOKlipy(QWidget& gdzie, const QString& nadawca, const Zapis::Stan& zapis,
                       bool eksportTrwa, std::function<void(bool)> odpowiedz) {
  return pytanie(
      gdzie, 400, T("Open the clips sent from {0}?", {nadawca}),
      {oZapisie(zapis, eksportTrwa
                           ? T("Your current edit is saved, but its export is cancelled.")
                           : T("Your current edit is saved and will stay in recent projects."))},
      {{T("Open"), true}, {T("Not now"), false}}, std::move(odpowiedz));
}

QWidget* oknoZapiszJako(QWidget& gdzie, ModelEdytora& model, std::function<void()> zamknij) {
  // A plain widget with a Zycie added, so that the coroutine started below can tell whether the
  // window is still there when the copy is done.
  struct Tresc : QWidget {
    Zycie zycie;
  };
  auto* const tresc = new Tresc;
  tresc->setFixedWidth(420);
  const QString nazwa = QString::fromStdString(model.nagranie.projekt().info.nazwa);
  auto* const pion = uklad(tresc, 14);
  pion->addWidget(naglowekOkna(T("SAVE AS"), zamknij));

  // Made without an action, because potwierdz needs this pointer to be captured first. The action
  // is put in once potwierdz exists.
  auto* const zapisz = new MurvButton({.tresc = {T("save")}, .pelny = true, .wysokosc = 28});
  // The text and the flag are shared pointers because potwierdz is copied into the button and the
  // field. All copies have to see the same typed name and the same save in progress, also after
  // this function has returned.
  const auto wpisana = std::make_shared<QString>(T("{0} copy", {nazwa}));
  const auto zapisuje = std::make_shared<bool>(false);
  const auto potwierdz = [=, &model] {
    // Enter in the field comes here without passing through the button, so the conditions are
    // checked again: one save at a time, and a name that is more than spaces.
    if (*zapisuje || wpisana->trimmed().isEmpty()) return;
    *zapisuje = true;
    zapisz->zmien([](auto& o) { o.klik = nullptr; });
    // Everything the coroutine needs comes in as parameters, which live in its frame; captures
    // would be gone with the temporary lambda at the first suspension. The name and the callback
    // are copies. The model is a reference, so it must outlive the save, and the window is not
    // touched after the wait except through okno.
    uruchom([](Tresc& t, ModelEdytora& m, std::string jak,
               std::function<void()> koniec) -> QCoro::Task<> {
      const Czekanie okno(t.zycie);  // closed meanwhile: the copy is made all the same
      co_await m.zapis.zapiszJako(jak);
      if (okno.zywa()) koniec();
    }(*tresc, model, wpisana->trimmed().toStdString(), zamknij));
  };
  zapisz->zmien([&](auto& o) { o.klik = potwierdz; });
  auto* const pole =
      new PoleTekstu({.tekst = *wpisana,
                      .podpowiedz = T("new project name"),
                      .zmiana =
                          [=](const QString& tekst) {
                            *wpisana = tekst;
                            // Runs at each change of the text. A name of spaces alone takes the
                            // action away from the button, and typing during a save does not give
                            // it back.
                            const bool mozna = !*zapisuje && !tekst.trimmed().isEmpty();
                            zapisz->zmien([&](auto& o) {
                              o.klik = mozna ? std::function<void()>(potwierdz) : nullptr;
                            });
                          },
                      .enter = potwierdz,
                      .esc = zamknij,
                      .nazwa = T("new project name")});
  pion->addWidget(pole);
  pion->addWidget(new Napis(
      {.tekst = T("Creates a separate project with a copy of this edit and analysis. “{0}” "
                  "stays in the library as it is now; further changes apply to the copy.",
                  {nazwa}),
       .styl = Typo::small(Barwy::tekstCichy),
       .wiersze = 0}));
  przyciski(*pion,
            {new MurvButton({.tresc = {T("Cancel")}, .klik = zamknij, .wysokosc = 28}), zapisz},
            Qt::AlignRight);
  auto* const tafla = new Tafla(tresc, zamknij, margines, &gdzie);
  // The suggested name is selected whole, so typing replaces it at once.
  pole->selectAll();
  pole->setFocus();
  return tafla;
}

namespace {

// Shared by the plate and the blurred patch painted under it, so that their rounded corners agree.
constexpr double promienLuzu = 26;

// Catches every press beside the small window that it holds.
class Podklad : public QWidget {
 public:
  // As large as gdzie, so that a press anywhere around the plate lands here and closes the slider.
  Podklad(QWidget& gdzie, std::function<void()> zamknij)
      : QWidget(&gdzie), zamknij_(std::move(zamknij)) {
    setGeometry(gdzie.rect());
  }
  // Public for the sake of suwakLuzu(), which ties its listener to the life of this widget.
  Zycie zycie;

 protected:
  void mousePressEvent(QMouseEvent*) override { zamknij_(); }
  void paintEvent(QPaintEvent*) override {
    const QRect okienko = childrenRect();
    // The blur is made at the first painting and kept, so the plate must have its final size and
    // place before this is shown. Shifting by the corner puts the right part of the background
    // into the small pixmap: for a plate at (300, 44), that point is drawn at (0, 0).
    if (rozmyte_.isNull()) {
      rozmyte_ = pustyObraz(*this, okienko.size());
      QPainter p(&rozmyte_);
      p.translate(-okienko.topLeft());
      malujRozmyteSpod(p, *this, okienko, promienLuzu);
    }
    QPainter(this).drawPixmap(okienko.topLeft(), rozmyte_);
  }

 private:
  std::function<void()> zamknij_;
  QPixmap rozmyte_;
};

}  // namespace

QWidget* suwakLuzu(QWidget& gdzie, ModelEdytora& model, QColor kolor, const QWidget& przycisk,
                   std::function<void()> zamknij) {
  // The backdrop is the parent of the plate and the widget returned, so deleting it takes the
  // slider, the label and the listener with it.
  auto* const podklad = new Podklad(gdzie, std::move(zamknij));
  auto* const plyta = new Szklo({.promien = promienLuzu,
                                 .margines = {16, 10, 16, 10},
                                 .wypelnienie = kryjaca(Barwy::tlo, 0.86)},
                                podklad);
  auto* const rzad = uklad<QHBoxLayout>(plyta, 12);
  auto* const napis = new Napis(
      {.styl = Typo::num(15, Barwy::tekst, 600), .wyrownanie = Qt::AlignRight | Qt::AlignVCenter});
  // A fixed width keeps the slider still while the number gains or loses digits.
  napis->setFixedWidth(68);
  // Shows whole milliseconds: 0.05 becomes "+50 ms", while zero has no plus and a quieter colour.
  // The label is captured by value, since copies of this lambda outlive the function.
  const auto pokaz = [napis](double luz) {
    const auto ms = std::lround(luz * 1000);
    napis->ustawTekst((ms > 0 ? "+" : "") + QString::number(ms) + " ms");
    napis->ustawKolor(ms > 0 ? Barwy::tekst : Barwy::tekstCichy);
  };
  // One step is 0.01 s, that is 10 ms. Each movement sets the padding in the model, and the end of
  // the gesture is reported apart, through puscLuz().
  auto* const suwak = new SuwakSzklany({.wartosc = model.luz.luz(),
                                        .maksimum = Luz::najwiecej,
                                        .krok = 0.01,
                                        .kolor = kolor,
                                        .zmiana =
                                            [&model, pokaz](double luz) {
                                              model.luz.ustawLuz(luz);
                                              pokaz(luz);
                                            },
                                        .koniec = [&model] { model.luz.puscLuz(); },
                                        .galka = 20,
                                        .tor = 8,
                                        .nazwa = T("cut padding")});
  suwak->setFixedSize(180, 28);
  rzad->addWidget(suwak);
  rzad->addWidget(napis);
  // The listener uses the slider and the label, so it is bound to the backdrop's zycie and not to
  // the model's own lifetime.
  model.zmiany().sluchaj(podklad->zycie, [&model, suwak, pokaz] {  // undo changes it too
    suwak->pokazWartosc(model.luz.luz());
    pokaz(model.luz.luz());
  });
  pokaz(model.luz.luz());
  // The width is needed for centring below, so the plate is sized after the label has its text and
  // before it is moved.
  plyta->adjustSize();
  const QPoint pod = przycisk.mapTo(&gdzie, QPoint(przycisk.width() / 2, przycisk.height() + 8));
  // Centred under the button, but at least 8 from both sides. In a gdzie 1000 wide, a plate of 300
  // under a button centred at 950 would start at 800 and is held at 692. The inner max keeps the
  // upper bound from falling below the lower one, which std::clamp does not allow; where there is
  // too little room the plate starts at 8.
  plyta->move(
      std::clamp(pod.x() - plyta->width() / 2, 8, std::max(8, gdzie.width() - plyta->width() - 8)),
      pod.y());
  // A child added to a parent that is already visible stays hidden until it is shown, and it has
  // to be visible to take the focus.
  podklad->show();
  suwak->setFocus();
  return podklad;
}

}  // namespace muravel::interfejs
