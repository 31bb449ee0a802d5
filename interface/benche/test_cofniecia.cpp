/*
 * Checks what the editor offers to undo at a selected edge: the cut at a join with a gap, the join
 * itself when the pieces touch, material trimmed off either end of the timeline, or nothing. A
 * case selects an edge and reads the offer from m.edycja.cofalne; some then apply it with cofnij
 * and compare the edit. Resets through odNowa keep the cases from building on each other, though
 * the two for the ends of the timeline share one.
 */
#include "interface/benche/test_edycji.h"
#include "interface/benche/testy.h"

namespace muravel::interfejs {
namespace {

using enum Strona;

class TestCofniecia : TestEdycji {
 public:
  explicit TestCofniecia(Stanowisko& s) : TestEdycji(s, "cofnij") {}

  void wszystko() {
    if (wystarczy(8)) {
      if (const auto i = stykZWyrwa())
        styk(*i);
      else
        r.info("brak styku z wyrwą, pomijam przypadki 1 i 2");
      pauza();
      ujemnaWyrwa();
      odNowa();
      poczatekOsi();
      koniecOsi();
    }
    r.koniec();
  }

 private:
  using Cofalne = std::optional<Edycja::Cofalne>;
  // The offer is read for the current selection, so the edge has to be selected first, and it
  // stays selected for a cofnij that follows.
  Cofalne przy(int i, Strona strona) {
    s.zaznacz(i, strona);
    return m.edycja.cofalne();
  }
  static bool jest(const Cofalne& c, DoCofniecia co) { return c && c->co == co; }
  // Gives 0 both for no offer and for an offer without a length.
  static double ile(const Cofalne& c) { return c ? c->sekundy.value_or(0) : 0; }

  // A join between pieces as the recording has them, with something removed between them.
  std::optional<int> stykZWyrwa() const {
    // The last condition wants the end of piece i to be movable exactly as far as the next piece's
    // start, so that styk can close the gap completely.
    for (int i = s.ix(0.25); i + 1 < s.segments().size(); ++i)
      if (s.material(i) && s.material(i + 1) && !m.kolory.czyPrzestawiony(i) &&
          !m.kolory.czyPrzestawiony(i + 1) && wyrwa(i) > 0.001 &&
          s.segments()[i + 1].r0 == m.granice.limits(i, koniec).druga)
        return i;
    return std::nullopt;
  }

  void styk(int i) {
    const Cofalne zWyrwa = przy(i, koniec);
    r.info("styk {}: wyrwa {:.3f} s", i, ile(zWyrwa));
    r.sprawdz(jest(zWyrwa, DoCofniecia::styk) && ile(zWyrwa) > 0.001, "styk z wyrwą daje styk");

    odNowa();
    // Dragging the left piece's end onto the right one's start closes the gap, which turns the
    // offer from restoring a cut into joining.
    przesun(i, koniec, granica(i + 1, poczatek));
    const Cofalne bezWyrwy = przy(i, koniec);
    r.info("po dociągnięciu: wyrwa {:.6f} s", wyrwa(i));
    r.sprawdz(std::abs(wyrwa(i)) < 1e-9, "wyrwa faktycznie zeszła do zera");
    r.sprawdz(jest(bezWyrwy, DoCofniecia::zlaczenie), "styk bez wyrwy daje złączenie");

    const int fragmentow = s.segments().size();
    const double trwanie = s.trwanie();
    // Noted before the join, because afterwards index i + 1 means another piece or none.
    const std::int64_t koniecPrawego = s.segments()[i + 1].r1;
    m.edycja.cofnij();
    r.info("po złączeniu: fragmentów {} → {}", fragmentow, s.segments().size());
    r.sprawdz(s.segments().size() == fragmentow - 1, "złączenie zabrało jeden fragment");
    r.sprawdz(blisko(s.trwanie(), trwanie, 1e-9), "złączenie nie ruszyło materiału");
    r.sprawdz(s.segments()[i].r1 == koniecPrawego,
              "sklejony fragment sięga tam, gdzie sięgał prawy");
  }

  void pauza() {
    odNowa();
    const int j = s.zMaterialem(s.ix(0.125));
    s.zaznacz(j, koniec);
    // The order matters: piece j + 1 is looked at only after the insertion succeeded and the piece
    // is known to exist.
    const bool wstawiona =
        m.edycja.wstawCisze() && s.segments().ma(j + 1) && s.segments()[j + 1].cisza;
    r.info("pauza wstawiona jako fragment {}: {}", j + 1, wstawiona);
    if (!wstawiona) {
      r.sprawdz(false, "pauza wstawiła się tam, gdzie kazano");
      return;
    }
    r.sprawdz(!przy(j, koniec), "styk przed pauzą nic nie oferuje");
    r.sprawdz(!przy(j + 2, poczatek), "styk po pauzie nic nie oferuje");
    const ListaFragmentow przed = s.segments();
    // The start of piece j + 2 is still selected, so this asks for an undo where none was offered,
    // and nothing may change.
    m.edycja.cofnij();
    r.sprawdz(s.segments() == przed, "montaż przy pauzie został nietknięty");
  }

  void ujemnaWyrwa() {
    odNowa();
    // With 48 pieces, piece 24 is moved to position 3. Where a piece is now followed by one from
    // earlier in the source, wyrwa is negative.
    m.edycja.przenies({s.ix(0.5)}, std::max(s.ix(0.075), 1));
    int ujemnych = 0, zOferta = 0;
    for (int i = 0; i + 1 < s.segments().size(); ++i) {
      if (!s.material(i) || !s.material(i + 1) || wyrwa(i) >= 0) continue;
      ++ujemnych;
      zOferta += przy(i, koniec).has_value();
    }
    r.info("styków z ujemną wyrwą po przeniesieniu: {}, z ofertą cofnięcia: {}", ujemnych, zOferta);
    r.sprawdz(ujemnych > 0, "przeniesienie w ogóle zrobiło ujemne wyrwy");
    r.sprawdz(zOferta == 0, "na ujemnej wyrwie nic się nie oferuje");
  }

  // More than 1.2 s, so that the one second dragged off below leaves over 0.2 s of the piece.
  bool dlugi(int i) const { return s.material(i) && s.segments().dlugoscKlipu(i) > 1.2; }

  void poczatekOsi() {
    if (!dlugi(0)) return;
    const Cofalne nietkniety = przy(0, poczatek);
    // Only a first piece that starts within 1 ms of the recording's beginning has nothing to give
    // back.
    if (granica(0, poczatek) <= 0.001)
      r.sprawdz(!nietkniety, "na nietkniętym początku osi nie ma czego oddać");
    przesun(0, poczatek, granica(0, poczatek) + 1);
    const Cofalne urwany = przy(0, poczatek);
    r.info("urwany początek: {:.2f} s do oddania", ile(urwany));
    // The offer covers everything before the piece, not just the second dragged off here: a start
    // moved from 3 to 4 s offers 4 s.
    r.sprawdz(jest(urwany, DoCofniecia::poczatek) && ile(urwany) > 0.9 &&
                  blisko(ile(urwany), granica(0, poczatek), 0.001),
              "początek osi dalej działa");
  }

  void koniecOsi() {
    const int i = s.segments().size() - 1;
    if (!dlugi(i)) return;
    przesun(i, koniec, granica(i, koniec) - 1);
    const Cofalne urwany = przy(i, koniec);
    r.sprawdz(jest(urwany, DoCofniecia::koniec) && ile(urwany) > 0.9, "koniec osi dalej działa");
  }
};

}  // namespace

QCoro::Task<> testCofniecia(Stanowisko& s) {
  // Nothing in this test waits, so a temporary is enough.
  TestCofniecia(s).wszystko();
  co_return;
}

}  // namespace muravel::interfejs
