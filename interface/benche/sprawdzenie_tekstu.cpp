// Does the transcript show the edit as it is? Reported in the editor's diagnostic lines.
#include "interface/benche/testy.h"

namespace muravel::interfejs {
namespace {

// Ranges of source samples that the edit has removed, its trimmed ends included; worked out from
// the pieces alone.
std::vector<ParaProbek> wyrwy(const Stanowisko& s) {
  // Sweeps the kept ranges in order of their start and notes each gap. With 100–200, 150–300 and
  // 500–600 kept out of 700 samples, the gaps are 0–100, 300–500 and 600–700.
  std::vector<ParaProbek> zostalo, wynik;
  for (const Seg& seg : s.segments())
    if (!seg.cisza) zostalo.push_back({seg.r0, seg.r1});
  std::ranges::sort(zostalo, {},
                    [](const ParaProbek& p) { return std::pair(p.pierwsza, p.druga); });
  std::int64_t dotad = 0;
  for (const auto& [od, to] : zostalo) {
    if (od > dotad) wynik.push_back({dotad, od});
    // The maximum matters where ranges overlap: one lying inside an earlier one mustn't pull the
    // edge back and open a false gap.
    dotad = std::max(dotad, to);
  }
  if (dotad < s.m.nagranie.dlugosc()) wynik.push_back({dotad, s.m.nagranie.dlugosc()});
  return wynik;
}

// Compares what the text model says about words and cuts with what follows from the fragments and
// the recording. Failures are counted and the run goes on to the end. Checks that move the
// playhead or edit the film put it back before the next one starts.
class Sprawdzenie {
 public:
  explicit Sprawdzenie(Stanowisko& s) : s_(s), m_(s.m), slow_(s.m.nagranie.ileSlow()) {}

  void wszystko() {
    skreslenia();
    znacznikiCiec();
    wysepki();
    podswietlenie();
    pewnosci();
    odwracanie();
    m_.log("bench tekst: KONIEC, padło {}", padlo_);
  }

 private:
  template <class... A>
  void sprawdz(bool wynik, fmt::format_string<A...> tekst, A&&... argumenty) {
    padlo_ += !wynik;
    m_.log("bench tekst: {} {}", wynik ? "OK" : "PADŁO",
           fmt::format(tekst, std::forward<A>(argumenty)...));
  }
  std::vector<CiecieWTekscie> znaczniki(RodzajZnacznika rodzaj) const {
    std::vector<CiecieWTekscie> wynik;
    std::ranges::copy_if(m_.tekst.cieciaWTekscie(), std::back_inserter(wynik),
                         [&](const CiecieWTekscie& c) { return c.rodzaj == rodzaj; });
    return wynik;
  }
  // How much of a word the edit keeps, in samples of its length.
  bool caleSlowo(int i) const {
    const auto [start, end] = m_.nagranie.zasiegSlowa(i);
    const std::int64_t od = m_.nagranie.probka(start), to = m_.nagranie.probka(end);
    std::int64_t ile = 0;
    // Adds up the overlap with each kept range, negative ones as 0. A word at 1000–1500 under
    // ranges 900–1200 and 1200–1600 gets 200 + 300, its full 500. A word without length doesn't
    // count as whole.
    for (const ZakresProbek& z : m_.tekst.pokrycieMontazu().zakresy())
      ile += std::max<std::int64_t>(std::min(z.koniec.nr, to) - std::max(z.poczatek.nr, od), 0);
    return to > od && ile == to - od;
  }

  void skreslenia() {
    int cale = 0, skreslone = 0;
    for (int i = 0; i < slow_; ++i) {
      if (!caleSlowo(i)) continue;
      ++cale;
      skreslone += !m_.tekst.slowoZostaje(i);
    }
    m_.log("bench tekst: słów {}, pokrytych w całości a skreślonych: {}", slow_, skreslone);
    // At least one whole word is required, so that the check can't pass for want of anything to
    // look at; a recording without words is let through.
    sprawdz(skreslone == 0 && (cale > 0 || slow_ == 0),
            "słowo obecne w całości nie jest skreślone");
  }

  void znacznikiCiec() {
    // The local variable hides the function of the same name, hence the qualified call.
    const std::vector<ParaProbek> wyrwy = interfejs::wyrwy(s_);
    const std::vector<CiecieWTekscie> ciecia = znaczniki(RodzajZnacznika::ciecie);
    m_.log("bench tekst: wyrw {} (+ skraje), znaczników {}", wyrwy.size(), ciecia.size());
    // Both ends must agree to the sample. It works one way: a marker without a gap doesn't fail
    // here.
    sprawdz(std::ranges::all_of(wyrwy,
                                [&](const ParaProbek& w) {
                                  return std::ranges::any_of(ciecia, [&](const CiecieWTekscie& c) {
                                    return c.od == w.pierwsza && c.do_ == w.druga;
                                  });
                                }),
            "każda wyrwa ma znacznik w tekście");
    // A marker is misplaced if the word before it starts at or after the cut, or the next word
    // starts before it. With words starting at 1.0 and 2.0 s, a cut at 1.5 s belongs after the
    // first. A negative index means no word precedes, and then word 0 is the next.
    const auto zle = std::ranges::count_if(ciecia, [&](const CiecieWTekscie& c) {
      const double od = m_.nagranie.czas(c.od);
      const int po = c.slowoPrzed + 1;
      return (c.slowoPrzed >= 0 && m_.nagranie.zasiegSlowa(c.slowoPrzed).start >= od) ||
             (po < slow_ && m_.nagranie.zasiegSlowa(po).start < od);
    });
    sprawdz(zle == 0, "znacznik stoi między słowem przed cięciem a słowem po nim ({} źle)", zle);
  }

  void wysepki() {
    const auto bezMowy = std::ranges::count_if(s_.segments(), [&](const Seg& seg) {
      return !seg.cisza && !m_.nagranie.czyMaSlyszalneSlowo({{seg.r0}, {seg.r1}});
    });
    const auto znacznikow = std::ssize(znaczniki(RodzajZnacznika::wysepka));
    // Compares the two counts, not the places of the markers.
    sprawdz(znacznikow == bezMowy, "każdy fragment bez mowy ma znacznik ({} / {})", znacznikow,
            bezMowy);
  }

  void podswietlenie() {
    const double przedtem = m_.glowica.playhead();
    int trafien = 0, prob = 0, zostajace = 0;
    for (int i = 0; i < slow_; ++i) {
      // Takes the 1st, 8th, 15th and so on of the words that stay. The order of conditions
      // matters: the counter moves on for staying words alone, and a chosen word that is only
      // partly kept is dropped, not replaced by its neighbour.
      if (!m_.tekst.slowoZostaje(i) || zostajace++ % 7 != 0 || !caleSlowo(i)) continue;
      const auto [start, end] = m_.nagranie.zasiegSlowa(i);
      // Aims at the middle of the word, away from its neighbours, translated from source time to
      // the edited axis.
      s_.glowicaNa(s_.segments().editedTime(m_.nagranie.probka((start + end) / 2), przedtem));
      ++prob;
      trafien += m_.tekst.slowoPodGlowica() == i;
    }
    s_.glowicaNa(przedtem);
    m_.log("bench tekst: głowica wskazuje właściwe słowo {}/{}", trafien, prob);
    sprawdz(trafien == prob, "podświetlenie trafia w mówione słowo");
  }

  void pewnosci() {
    int stykow = 0, zPewnoscia = 0;
    for (int i = 1; i < s_.segments().size(); ++i) {
      // A joint needs material on both sides; those next to anything else aren't counted.
      if (!s_.material(i - 1) || !s_.material(i)) continue;
      ++stykow;
      zPewnoscia += m_.kolory.pewnoscStyku(i).has_value();
    }
    // Nine in ten, in whole numbers: 18 of 20 pass, 17 don't. With no joints at all the check
    // passes.
    sprawdz(10 * zPewnoscia >= 9 * stykow, "znakomita większość styków niesie pewność ({} z {})",
            zPewnoscia, stykow);
  }

  void odwracanie() {
    if (slow_ <= 2) return;
    // Each direction is tried on the first word that fits and undone within odwroc(), so the
    // second search sees the original montage again.
    if (const auto i = pierwsze(true))
      odwroc(*i, "odwrócenie zostającego słowa „{}\" je wycina",
             "cofnięcie oddaje montaż sprzed cięcia");
    if (const auto i = pierwsze(false))
      odwroc(*i, "odwrócenie wyciętego słowa „{}\" je przywraca",
             "cofnięcie oddaje montaż sprzed przywrócenia");
  }
  std::optional<int> pierwsze(bool zostajace) const {
    for (int i = 0; i < slow_; ++i)
      if (m_.tekst.slowoZostaje(i) == zostajace) return i;
    return std::nullopt;
  }
  void odwroc(int i, fmt::format_string<const std::string&> skutek, const char* cofniecie) {
    const ListaFragmentow przed = s_.segments();
    const bool zostawalo = m_.tekst.slowoZostaje(i);
    const bool zmienione = m_.edycjaTekstem.odwrocSlowa(i, i);
    sprawdz(m_.tekst.slowoZostaje(i) != zostawalo, skutek, m_.nagranie.slowo(i).w);
    // Only a reversal that changed something is undone; otherwise the undo would reach for some
    // earlier edit. The effect on the word has to be checked before this.
    if (zmienione) m_.historia.undo();
    sprawdz(s_.segments() == przed, "{}", cofniecie);
  }

  Stanowisko& s_;
  ModelEdytora& m_;
  const int slow_;
  int padlo_ = 0;
};

}  // namespace

void sprawdzTekst(Stanowisko& s) { Sprawdzenie(s).wszystko(); }

}  // namespace muravel::interfejs
