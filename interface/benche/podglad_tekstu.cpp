// Pictures of the transcript beside the timeline: as it is, selected, cut, with a pause.
#include "interface/benche/przelaczniki.h"
#include "interface/benche/testy.h"
#include "interface/benche/zrzuty.h"
#include "interface/edytor/tekst_panel.h"

namespace muravel::interfejs {
namespace {

class PodgladTekstu {
 public:
  explicit PodgladTekstu(Stanowisko& s)
      : s(s), m(s.m), katalog_(katalogZrzutow(przelaczniki::podgladKatalog, "podglad")) {}

  QCoro::Task<> wszystko() {
    const bool otwarty = m.tekst.tekstOtwarty();
    m.tekst.otworzTekst(true);
    co_await s.czekaj(900);
    co_await zrzut("tekst.png");
    co_await zaznaczenie();
    co_await pauza();
    r.info("zrzuty: {}", katalog_.toStdString());
    pomiar();
    m.tekst.otworzTekst(otwarty);
    r.koniec();
  }

 private:
  QCoro::Task<> zrzut(const char* nazwa) {
    co_await s.czekaj(250);
    co_await s.koniecKlatki();
    auto* const panel = znajdz<TekstPanel>(s.edytor);
    const bool widac = panel && panel->isVisible() && !panel->size().isEmpty();
    if (widac) zapiszPng(panel->window()->grab(wOknie(*panel)).toImage(), katalog_ + "/" + nazwa);
    r.sprawdz(widac, "zrzut {}", nazwa);
  }
  static QRect wOknie(const QWidget& widzet) {
    return {widzet.mapTo(widzet.window(), QPoint()), widzet.size()};
  }

  void glowicaNaSlowo(double czas) {
    s.glowicaNa(s.segments().editedTime(m.nagranie.probka(czas), m.glowica.playhead()));
  }

  QCoro::Task<> zaznaczenie() {
    int i = 21;
    while (i + 4 < m.nagranie.ileSlow() && !m.tekst.slowoZostaje(i)) ++i;
    if (i + 4 >= m.nagranie.ileSlow()) {
      r.info("brak zostającego słowa po 20., bez zrzutów zaznaczenia");
      co_return;
    }
    const auto [start, end] = m.nagranie.zasiegSlowa(i + 2);
    glowicaNaSlowo((start + end) / 2);
    m.tekst.zaznaczSlowa(Transkrypcja::Slowa{i, i + 4});
    co_await zrzut("tekst-zaznaczenie.png");
    m.edycjaTekstem.odwrocSlowa(i, i + 4);
    co_await zrzut("tekst-po-wycieciu.png");
  }

  QCoro::Task<> pauza() {
    const int fragmentow = s.segments().size();
    s.zaznacz(s.zMaterialem(fragmentow < 6 ? fragmentow - 2 : 3), Strona::koniec);
    m.edycja.wstawCisze();
    const auto& znaczniki = m.tekst.cieciaWTekscie();
    const auto znacznik = std::ranges::find_if(znaczniki, [](const CiecieWTekscie& c) {
      return c.rodzaj == RodzajZnacznika::pauza && c.slowoPrzed >= 0;
    });
    if (znacznik != znaczniki.end()) {
      const int slowo = znacznik->slowoPrzed;
      m.tekst.zaznaczSlowa(std::nullopt);
      glowicaNaSlowo(m.nagranie.zasiegSlowa(slowo).start);
    }
    co_await zrzut("tekst-pauza.png");
  }

  void pomiar() {
    std::vector<double> czasy;
    for (int i = 0; i < 40; ++i) {
      const Stoper stoper;
      m.montaz.odswiez();
      const Pokrycie pokrycie(s.segments().lista());
      for (int slowo = 0; slowo < std::min(m.nagranie.ileSlow(), 1400); slowo += 7)
        m.tekst.slowoZostaje(slowo);
      m.tekst.slowoPodGlowica();
      czasy.push_back(stoper.ms());
    }
    r.info("pomiar panelu · {} słów · {} fragmentów · klatka panelu {} ms (budżet 20 Hz to 50 ms)",
           m.nagranie.ileSlow(), s.segments().size(), ms(mediana(std::move(czasy))));
  }

  Stanowisko& s;
  ModelEdytora& m;
  Raport r{"podglad"};
  const QString katalog_;
};

}  // namespace

QCoro::Task<> podgladTekstu(Stanowisko& s) {
  PodgladTekstu podglad(s);
  co_await podglad.wszystko();
}

}  // namespace muravel::interfejs
