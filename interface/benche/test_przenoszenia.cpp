/*
 * Moves clips about in the edit and checks what has to follow: order, length, selection, marks of
 * moved clips, the model's confidence, undo and the minimap. Most cases call odNowa(), make a
 * change through m.edycja and read the result from s.segments(). Two cases use the mouse instead:
 * chwyc() presses on a clip and waits until the axis carries it, and pusc() ends the gesture. They
 * switch the lock on moving, so wszystko() notes its state first and puts it back. If the switch
 * for pictures is set, a last pass saves screenshots.
 */
#include "interface/benche/przelaczniki.h"
#include "interface/benche/test_edycji.h"
#include "interface/benche/testy.h"
#include "interface/benche/zrzuty.h"
#include "interface/edytor/malarze/minimapa.h"

namespace muravel::interfejs {
namespace {

using enum Strona;

class TestPrzenoszenia : TestEdycji {
 public:
  explicit TestPrzenoszenia(Stanowisko& s) : TestEdycji(s, "przenoszenie") {}

  QCoro::Task<> wszystko() {
    if (wystarczy(12)) {
      if (!m.montaz.stan().przeniesione->empty())
        r.info("UWAGA: montaż ma już przeniesienia, uruchamiać z MURAVEL_SWIEZY=1");
      jeden();
      blok();
      glowica();
      przestawienie();
      pewnosc();
      granicaNaSasiedzie();
      kolejnosc();
      naSwojeMiejsce();
      const bool zablokowane = m.widok.przenoszenieZablokowane();
      co_await chwyt();
      // Has to follow chwyt(), which leaves moving unlocked, the whole edit in view and the hold
      // time at 10 s; szczelina() sets none of these itself.
      co_await szczelina();
      m.widok.zablokujPrzenoszenie(zablokowane);
      fiolet();
      podReka();
      if (!przelaczniki::przenoszeniePng.tekst().value_or("").empty()) {
        // podReka() leaves one clip shortened and another removed, so the pictures need a new
        // beginning.
        odNowa();
        co_await zrzuty(katalogZrzutow(przelaczniki::przenoszeniePng, "przenoszenie"));
        // zrzuty() unlocks moving too, so the lock is put back a second time.
        m.widok.zablokujPrzenoszenie(zablokowane);
      }
    }
    r.koniec();
  }

 private:
  // The target is counted in the list as it is before the move. A clip going right ends one place
  // lower, because its own removal shifts the rest: clip 3 moved before 20 stands at 19. Going
  // left, it lands on the target itself. False means that nothing was changed.
  bool przenies(std::vector<int> indeksy, int przed) {
    return m.edycja.przenies(std::move(indeksy), przed).has_value();
  }
  bool przestawiony(int i) const { return m.kolory.czyPrzestawiony(i); }
  int przestawionych() const {
    int ile = 0;
    for (int i = 0; i < s.segments().size(); ++i) ile += przestawiony(i);
    return ile;
  }
  int zPewnoscia() const {  // without the first and the last one
    int ile = 0;
    for (int i = 1; i + 1 < s.segments().size(); ++i) ile += m.kolory.pewnoscKlipu(i).has_value();
    return ile;
  }

  void jeden() {
    odNowa();
    const ListaFragmentow przed = s.segments();
    const int skad = s.ix(0.075), dokad = s.ix(0.5);
    r.sprawdz(przenies({skad}, dokad), "przeniesienie doszło do skutku");
    r.sprawdz(s.segments()[dokad - 1] == przed[skad], "klip stoi w nowym miejscu");
    r.sprawdz(blisko(s.trwanie(), przed.editedDuration(), 1e-9),
              "materiału nie ubyło ani nie przybyło");
    r.sprawdz(s.segments().size() == przed.size(), "liczba fragmentów bez zmian");
    r.info("oś: {:.3f} s przed, {:.3f} s po", przed.editedDuration(), s.trwanie());
  }

  void blok() {
    odNowa();
    const ListaFragmentow przed = s.segments();
    // At least 1, because the last check also looks at the clip before the block.
    const int n = s.ix(0.25), d = std::max(s.ix(0.05), 1);
    przenies({n, n + 1, n + 2}, d);
    bool wKomplecie = true, oznaczony = true;
    for (int k = 0; k < 3; ++k) {
      wKomplecie &= s.segments()[d + k] == przed[n + k];
      oznaczony &= przestawiony(d + k);
    }
    r.sprawdz(wKomplecie, "blok wylądował w komplecie i w kolejności");
    // The selection must follow the clips to their new indices, not stay on the old ones.
    r.sprawdz(m.wybor.zaznaczone() == std::vector{d, d + 1, d + 2},
              "blok zostaje zaznaczony po upuszczeniu");
    r.sprawdz(oznaczony, "cały blok jest oznaczony jako przeniesiony");
    r.sprawdz(!przestawiony(d + 3) && !przestawiony(d - 1),
              "sąsiad, który tylko się rozsunął, NIE jest oznaczony");
  }

  void glowica() {
    odNowa();
    s.glowicaNaMaterial(0.75);
    const double material = s.pod();
    // The clip goes from before the playhead to behind it, so the playhead's place in the edit has
    // to change for the material under it to stay the same.
    przenies({s.ix(0.05)}, s.ix(0.875));
    r.info("materiał pod głowicą: {:.3f} → {:.3f} s", material, s.pod());
    r.sprawdz(blisko(s.pod(), material), "głowica została przy tym samym materiale");
  }

  void przestawienie() {
    odNowa();
    r.sprawdz(przestawionych() == 0, "w montażu liniowym nic nie jest przestawione");
    przenies({s.ix(0.75)}, s.ix(0.125));
    r.sprawdz(przestawiony(s.ix(0.125)), "po przeniesieniu klip jest przestawiony");
  }

  void pewnosc() {
    odNowa();
    // Two fewer than all, to match zPewnoscia(), which skips the first and the last clip.
    const int swiezych = zPewnoscia(), wewnetrznych = s.segments().size() - 2;
    r.info("w świeżym montażu pewność ma {} z {} fragmentów (bez skrajnych)", swiezych,
           wewnetrznych);
    r.sprawdz(swiezych == wewnetrznych, "w świeżym montażu każdy klip ma pewność");
    przenies({s.ix(0.75)}, s.ix(0.15));
    r.sprawdz(!m.kolory.pewnoscKlipu(s.ix(0.15)), "przyniesiony klip nie udaje pewności modelu");

    odNowa();
    const int usuwany = s.ix(0.125);
    m.edycja.killClip(usuwany);
    r.info("po usunięciu klipu {}: {} z {} fragmentów ma pewność modelu", usuwany, zPewnoscia(),
           s.segments().size() - 2);
    // The allowance of three covers the removed clip and one on each side of it: from 40, a drop
    // to 37 still passes.
    r.sprawdz(zPewnoscia() >= swiezych - 3, "usunięcie jednego klipu nie gasi pewności całej osi");
  }

  void granicaNaSasiedzie() {
    odNowa();
    const int a = s.ix(0.125);
    przenies({s.ix(0.75)}, a);
    const double trwanie = m.nagranie.analiza().duration;
    // Starts at the end of the recording, which stays the limit if no clip follows in the
    // material.
    double sasiad = trwanie;  // what follows it in the recording
    // Searches the whole edit, since the clip that comes next in the recording may stand anywhere
    // on the axis. The nearest start at or after this clip's end wins.
    for (int i = 0; i < s.segments().size(); ++i)
      if (i != a && s.material(i) && s.segments()[i].r0 >= s.segments()[a].r1)
        sasiad = std::min(sasiad, granica(i, poczatek));
    // Asks for far more than a neighbour would allow, so that the limit is what stops the edge.
    przesun(a, koniec, trwanie);
    r.info("koniec klipu po wyciągnięciu: {:.3f} s, sąsiad w materiale: {:.3f} s",
           granica(a, koniec), sasiad);
    r.sprawdz(granica(a, koniec) <= sasiad + 1e-6,
              "granica zatrzymała się na sąsiedzie w materiale");
  }

  void kolejnosc() {
    odNowa();
    const ListaFragmentow przed = s.segments();
    // Two clips go in one move, so a single undo has to bring both back.
    przenies({s.ix(0.075), s.ix(0.075) + 1}, s.ix(0.625));
    r.sprawdz(!(s.segments() == przed), "kolejność faktycznie się zmieniła");
    m.historia.undo();
    r.sprawdz(s.segments() == przed, "Ctrl+Z przywrócił poprzednią kolejność");
  }

  void naSwojeMiejsce() {
    odNowa();
    const ListaFragmentow przed = s.segments();
    // The depth of the undo stack is noted, because a move that changes nothing must not leave a
    // step that undoes nothing.
    const std::size_t krokow = m.historia.stosy().cofania.size();
    const bool zmiana = przenies({s.ix(0.175)}, s.ix(0.175));
    r.sprawdz(!zmiana && m.historia.stosy().cofania.size() == krokow,
              "powrót na własne miejsce nie liczy się jako zmiana");
    r.sprawdz(s.segments() == przed, "montaż nietknięty");
  }

  // --- With the mouse: a clip is taken by holding it still

  double wierszKlipow() const {
    // The middle of the row of clips: with the axis starting at 30 and a row 80 high, y is 70.
    const double wysokosc = s.edytor.os().height();
    return goraOsi(m, wysokosc) + ukladPasow(m, wysokosc).wysokoscKlipow / 2;
  }
  bool niesie() const { return !s.edytor.os().ustawienie().wyjete.empty(); }
  // Leaves the button pressed whether or not the grab began, so the caller has to finish with
  // pusc(). How long it waits is set by cierpliwosc_.
  QCoro::Task<bool> chwyc(int i) {
    s.glowicaNa(s.trwanie());  // a press near the playhead would take that
    s.mysz(QEvent::MouseButtonPress, s.wKlipie(i, s.segments().dlugoscKlipu(i) / 2),
           wierszKlipow());
    co_return co_await s.czekajNa([this] { return niesie(); }, cierpliwosc_);
  }
  // Breaks the gesture off instead of sending a release of the button.
  void pusc() { s.edytor.os().przerwijGest(); }

  QCoro::Task<> chwyt() {
    odNowa();
    s.pokazCalosc();
    const int i = s.ix(0.125);
    m.widok.zablokujPrzenoszenie(true);
    cierpliwosc_ = 0.5;  // it would have started long ago
    r.sprawdz(!co_await chwyc(i), "przy blokadzie chwyt nie startuje");
    pusc();
    m.widok.zablokujPrzenoszenie(false);
    // Raised again before the grab that should succeed, since a slow machine may need more than
    // half a second.
    cierpliwosc_ = 10;
    r.sprawdz(co_await chwyc(i), "bez blokady chwyt startuje");
    pusc();
  }

  QCoro::Task<> szczelina() {
    const ListaFragmentow& segments = s.segments();
    // Takes the longest clip of the first part as the block: the longer it is, the further its
    // middle lies from its left edge, and the case has to tell these two apart.
    int blok = s.ix(0.25);
    for (int i = 0; i < s.ix(0.5); ++i)
      if (s.material(i) && segments.dlugoscKlipu(i) > segments.dlugoscKlipu(blok)) blok = i;
    const double dlugosc = segments.dlugoscKlipu(blok);
    // Looks for a clip shorter than 0.8 of the block that is neither the block nor the one after
    // it. With the left edges aligned, the middle of a 10 s block lies 5 s in, past the middle of
    // a clip under 8 s. The gap should then open behind that clip, not before it.
    int szew = s.ix(0.625);
    while (segments.ma(szew) && !(szew != blok && szew != blok + 1 && s.material(szew) &&
                                  segments.dlugoscKlipu(szew) < 0.8 * dlugosc))
      ++szew;
    if (!segments.ma(szew)) {
      r.info("brak klipu krótszego od bloku za nim, pomijam przypadek 10");
      co_return;
    }
    // The press lands in the middle of the clip, so from here on the pointer is half a block to
    // the right of the block's left edge.
    co_await chwyc(blok);
    // The block's left edge goes to the join, and waits there until a gap opens.
    s.mysz(QEvent::MouseMove, segments.startKlipu(szew) + dlugosc / 2, wierszKlipow());
    const auto& rozsuniecia = s.edytor.os().ustawienie().rozsuniecia;
    co_await s.czekajNa([&] { return !rozsuniecia.empty(); }, 10);
    // Without a gap this is -1, which fails both checks below, because szew is never negative.
    const int otwarta = rozsuniecia.empty() ? -1 : rozsuniecia.front().od;
    r.info("szczelina: {}, szew pod lewą krawędzią: {}", otwarta, szew);
    r.sprawdz(szew < otwarta, "szczelina poszła za środkiem bloku, nie za jego początkiem");
    r.sprawdz(otwarta >= 0 && otwarta != blok && niesie(),
              "blok w drodze nie jest własną szczeliną");
    pusc();
  }

  void fiolet() {
    odNowa();
    const int skad = s.ix(0.1), dokad = s.ix(0.5);
    przenies({skad}, dokad);
    r.sprawdz(przestawiony(dokad - 1), "po przeniesieniu jest fiolet");
    // After the first move the clip stands at dokad - 1. Moved left to skad, it gets its old index
    // back and the order is as before.
    przenies({dokad - 1}, skad);
    r.sprawdz(przestawionych() == 0, "po powrocie na swoje miejsce fiolet znika");
    przenies({skad}, dokad);
    // Makes sure there is something for the undo to clear; otherwise the next check would pass
    // without proving anything.
    r.sprawdz(przestawionych() > 0, "fiolet jest przed cofnięciem");
    m.historia.undo();
    r.sprawdz(przestawionych() == 0, "po Ctrl+Z nie zostaje ani jeden fioletowy klip");
  }

  // The minimap shows an edit when its edge is let go. Its right half: selection and playhead stand
  // in the left one.
  void podReka() {
    odNowa();
    s.pokazCalosc();
    s.glowicaNa(0);
    // One painter makes all the pictures, since the check concerns what it goes on showing from an
    // earlier one.
    MalarzMinimapy minimapa(m, Tryb::scripted);
    const auto widac = [&] {
      QImage obraz(1200, 36, QImage::Format_ARGB32_Premultiplied);
      obraz.fill(Qt::transparent);
      QPainter p(&obraz);
      minimapa.maluj(p, obraz.size());
      p.end();
      return obraz.copy(600, 0, 600, 36);
    };
    const QImage przed = widac();
    const ListaFragmentow przedRuchem = s.segments();
    r.sprawdz(!m.historia.przesuwanie(), "bez ręki montaż nie jest pod ręką");
    const int z = s.zMaterialem(s.ix(0.125));
    // Plays the part of a drag: the state for undo is saved, the edge moves, and the drag stays
    // open until zakonczPrzesuwanie().
    m.historia.snapshot();
    // Cuts off half the clip but at most 0.7 s, so something is left of it: a 1 s clip loses 0.5
    // s, a 4 s one 0.7 s.
    m.granice.move(z, koniec, granica(z, koniec) - std::min(s.segments().dlugoscKlipu(z) / 2, 0.7));
    r.sprawdz(!(s.segments() == przedRuchem), "pod ręką montaż się zmienił");
    // The edit has already changed here, so an equal picture shows that the minimap is holding
    // back.
    r.sprawdz(m.historia.przesuwanie() && widac() == przed, "…a minimapa czeka (montaż pod ręką)");
    m.granice.zakonczPrzesuwanie();
    const QImage poPuszczeniu = widac();
    r.sprawdz(!m.historia.przesuwanie() && poPuszczeniu != przed, "po puszczeniu minimapa dogania");
    m.edycja.killClip(s.ix(0.5));
    r.sprawdz(!m.historia.przesuwanie() && widac() != poPuszczeniu,
              "zmiana bez ręki wchodzi od razu");
  }

  QCoro::Task<> zrzuty(QString katalog) {
    Os& os = s.edytor.os();
    const auto zapisz = [&](const char* nazwa) {
      zapiszPng(obrazWidzetu(os), katalog + "/" + nazwa);
    };
    s.pokazCalosc();
    s.glowicaNa(0.1 * s.trwanie());
    zapisz("1-przed.png");
    // At least 1, so the clip isn't put before the first one.
    przenies({s.ix(0.75)}, std::max(s.ix(0.15), 1));
    m.wybor.wyczyscWielo();
    co_await s.czekaj(600);
    zapisz("2-przestawiony.png");
    m.wybor.selectClip(s.ix(0.4));
    m.wybor.zaznaczDo(s.ix(0.65));
    zapisz("4-wielozaznaczenie.png");
    m.wybor.wyczyscWielo();
    // A locked axis wouldn't let chwyc() pick up the clip; wszystko() restores the lock
    // afterwards.
    m.widok.zablokujPrzenoszenie(false);
    co_await chwyc(s.ix(0.4));
    s.mysz(QEvent::MouseMove, s.segments().startKlipu(s.ix(0.65)), wierszKlipow());
    co_await s.czekaj(700);
    zapisz("3-w-locie.png");
    pusc();
    r.info("zrzuty: {}", katalog.toStdString());
  }

  double cierpliwosc_ = 10;  // seconds that a hold is given
};

}  // namespace

QCoro::Task<> testPrzenoszenia(Stanowisko& s) {
  TestPrzenoszenia test(s);
  co_await test.wszystko();
}

}  // namespace muravel::interfejs
