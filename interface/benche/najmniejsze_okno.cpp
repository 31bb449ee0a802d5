// How small the window can be before rows and columns get less room than they need.
#include <QBoxLayout>

#include "interface/benche/testy.h"

namespace muravel::interfejs {
namespace {

// Layouts that are shorter than what they hold. Qt squeezes them without a word.
int przepelnione(const QWidget& okno) {
  int ile = 0;
  for (const QWidget* const widzet : okno.findChildren<QWidget*>()) {
    if (!widzet->isVisible() || !widzet->layout()) continue;
    std::vector<QLayout*> uklady{widzet->layout()};
    // Goes by index because nested layouts are appended while the loop runs, which would
    // invalidate iterators.
    for (std::size_t i = 0; i < uklady.size(); ++i) {
      for (int j = 0; j < uklady[i]->count(); ++j)
        if (QLayout* const wewnetrzny = uklady[i]->itemAt(j)->layout())
          uklady.push_back(wewnetrzny);
      const auto* const rzad = dynamic_cast<QBoxLayout*>(uklady[i]);
      // Only rows and columns are judged. Layouts of other kinds still had their nested ones
      // queued above.
      if (!rzad) continue;
      const bool poziomy = rzad->direction() == QBoxLayout::LeftToRight ||
                           rzad->direction() == QBoxLayout::RightToLeft;
      const QSize trzeba = rzad->minimumSize(), jest = rzad->geometry().size();
      // Compares along the layout's own direction only and adds 0 or 1. A row that needs 300 px
      // and has 300 fits; with 299 it counts.
      ile += poziomy ? trzeba.width() > jest.width() : trzeba.height() > jest.height();
    }
  }
  return ile;
}

class NajmniejszeOkno {
 public:
  explicit NajmniejszeOkno(Stanowisko& s) : s(s), okno_(*s.edytor.window()) {}

  QCoro::Task<> wszystko() {
    const QSize rozmiar = okno_.size(), prog = okno_.minimumSize();
    const bool zTekstem = s.m.tekst.tekstOtwarty();
    // Without lowering the minimum, the window would refuse the small sizes that the search tries.
    okno_.setMinimumSize(320, 240);
    for (const bool otwarty : {false, true}) {
      s.m.tekst.otworzTekst(otwarty);
      co_await s.czekaj(500);
      const std::string uklad =
          fmt::format("{} {}", s.m.nagranie.media().maObraz ? "z obrazem" : "sam dźwięk",
                      otwarty ? "z tekstem" : "bez tekstu");
      co_await szukaj(uklad + " · szerokość", true);
      co_await szukaj(uklad + " · wysokość", false);
    }
    s.m.tekst.otworzTekst(zTekstem);
    // The minimum and the size from before the search are put back here, as the snapshot around
    // each test doesn't cover the window.
    okno_.setMinimumSize(prog);
    okno_.resize(rozmiar);
    r.info("obecny próg okna w main: {} × {}", prog.width(), prog.height());
    r.koniec();
  }

 private:
  static constexpr QSize duze{1440, 900};

  QCoro::Task<int> przepelnienPrzy(QSize rozmiar) {
    okno_.resize(rozmiar);
    // A resize takes effect over later passes of the event loop, so the layouts are counted only
    // after a pause and two finished frames.
    co_await s.czekaj(200);
    co_await s.koniecKlatki();
    co_await s.koniecKlatki();
    co_return przepelnione(okno_);
  }

  QCoro::Task<> szukaj(std::string etykieta, bool szerokosc) {
    const auto rozmiar = [=](int ile) {
      return szerokosc ? QSize(ile, duze.height()) : QSize(duze.width(), ile);
    };
    // Some layouts may be too tight even at 1440×900. Their number is the baseline, and a size
    // passes when it has no more than that.
    const int zUrodzenia = co_await przepelnienPrzy(duze);
    int malo = szerokosc ? 700 : 480, dosc = szerokosc ? duze.width() : duze.height();
    // If the lower bound already passes, the loop is skipped and the result is that bound: 700
    // wide or 480 high.
    if (co_await przepelnienPrzy(rozmiar(malo)) <= zUrodzenia) dosc = malo;
    // Halves the range, with malo as a size that failed and dosc as one that passed. From 700 and
    // 1440 it tries 1070; if that passes, 885 is next. It stops within 4 px, so the result is a
    // size that was tried and passed.
    while (dosc - malo > 4) {
      const int srodek = (malo + dosc + 1) / 2;
      (co_await przepelnienPrzy(rozmiar(srodek)) <= zUrodzenia ? dosc : malo) = srodek;
    }
    // The last size tried may have failed, so the window returns to the accepted one before its
    // measures are printed.
    co_await przepelnienPrzy(rozmiar(dosc));
    const QSize wnetrze = s.edytor.size();
    r.info("{}: okno {} × {}, wnętrze {} × {} (przepełnień z urodzenia: {})", etykieta,
           okno_.width(), okno_.height(), wnetrze.width(), wnetrze.height(), zUrodzenia);
  }

  Stanowisko& s;
  QWidget& okno_;
  Raport r{"min"};
};

}  // namespace

QCoro::Task<> najmniejszeOkno(Stanowisko& s) {
  NajmniejszeOkno szukanie(s);
  co_await szukanie.wszystko();
}

}  // namespace muravel::interfejs
