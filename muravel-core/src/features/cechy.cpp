/*
 * Builds the feature rows of a recording piece by piece: spectrum, voice, context and, if given,
 * further columns. The voice is measured whole in the constructor, while spectrum and context are
 * made when a reader asks for rows. Rows lie in a sliding window that grows only at its end, drops
 * what lies before the rows asked for, and starts again from frame 0 when a reader goes back.
 * Context rows can also be read alone and in any order, since each call works them out from all
 * words and utterances.
 */
#include "features/cechy.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "features/glos.h"
#include "features/log_mel.h"
#include "wspolne/liczby.h"

namespace muravel {
namespace {

// Of the context alone.
enum Kolumna {
  // The jump to 4 leaves columns 2 and 3 unwritten and makes kolumn_kontekstu 12, the distance
  // from kolumny_cech::kontekst (89) to dodatkowe (101).
  w_slowie,
  pewnosc_slowa,
  powtorzone = 4,  // a later take of this utterance follows
  miejsce_w_grupie,
  dlugosc,
  ostatnie_ujecie,
  wielkosc_grupy,
  bliskosc_nastepnego,
  od_slowa,
  do_slowa,
  kolumn_kontekstu,
};

// The order of the arguments matters: std::max returns its first one when x is NaN, so NaN becomes
// 0.
double ulamek(double x) { return std::min(std::max(0.0, x), 1.0); }

// Writes the columns that place a frame among words, utterances and takes: the rows of `wycinek`
// are the frames of a recording from `od` on.
class Kontekst {
 public:
  Kontekst(Macierz<float>& wycinek, std::size_t od, const Ramki& ramki)
      : wycinek_(wycinek), od_(od), ramek_(ramki.ile()), krok_(ramki.hop / 16000.0) {}

  void oznacz_slowa(std::span<const Word> slowa) {
    for (std::size_t i = 0; i < slowa.size(); ++i) {
      // A word marks at most 0.4 s and never reaches into the next. With starts at 1.0 and 1.25
      // the first marks 1.0 to 1.25, and the second, if it is the last, 1.25 to 1.65.
      double koniec = slowa[i].start + 0.4;
      if (i + 1 < slowa.size()) koniec = std::min(slowa[i + 1].start, koniec);
      w_czasie(slowa[i].start, koniec, [&](std::span<float> ramka) {
        ramka[w_slowie] = 1;
        ramka[pewnosc_slowa] = slowa[i].conf;
      });
    }
  }

  // How long ago the last word began, and how soon the next one does.
  void odmierz_slowa(std::span<const Word> slowa) {
    if (slowa.empty()) return;
    // Both iterators only move forward, which needs the words in time order. On a frame exactly at
    // a word's start, zaczete has passed that word and nastepne still points to it, so both
    // distances are 0.
    auto zaczete = slowa.begin(), nastepne = slowa.begin();
    for (std::size_t k = 0; k < wycinek_.wierszy; ++k) {
      const double czas = (od_ + k) * krok_;
      while (zaczete != slowa.end() && zaczete->start <= czas) ++zaczete;
      while (nastepne != slowa.end() && nastepne->start < czas) ++nastepne;
      // Before the first word 9 s are assumed, which fills the column: log(10) / 2.3 is just over
      // 1 and is cut to 1.
      const double od = zaczete == slowa.begin() ? 9 : czas - std::prev(zaczete)->start;
      const double do_ = nastepne == slowa.end() ? 0 : nastepne->start - czas;
      wycinek_.wiersz(k)[od_slowa] = ulamek(std::log(1 + od) / 2.3);
      wycinek_.wiersz(k)[do_slowa] = ulamek(std::log(1 + do_) / 2.3);
    }
  }

  void oznacz_wypowiedzi(std::span<const Utterance> wypowiedzi,
                         std::span<const std::vector<std::uint64_t>> grupy) {
    struct Ujecie {
      std::size_t miejsce = 0, w_grupie = 1;
      double przerwa = 60;  // seconds to the next take: from a minute on as good as none
    };
    // An utterance in no group keeps the defaults, a single take with none to follow.
    std::vector<Ujecie> ujecia(wypowiedzi.size());
    for (const auto& grupa : grupy)
      for (std::size_t i = 0; i < grupa.size(); ++i) {
        // An index beyond the utterances throws here, before any column of the utterances is
        // written.
        Ujecie& ujecie = ujecia.at(grupa[i]);
        ujecie = {i, grupa.size()};
        if (i + 1 < grupa.size())
          ujecie.przerwa = wypowiedzi[grupa[i + 1]].start - wypowiedzi[grupa[i]].end;
      }

    for (std::size_t i = 0; i < wypowiedzi.size(); ++i) {
      const double od = wypowiedzi[i].start, do_ = wypowiedzi[i].end;
      const auto [miejsce, w_grupie, przerwa] = ujecia[i];
      const bool ostatnie = miejsce + 1 == w_grupie;
      // The second of three takes, 30 s before the third, gets powtorzone 1, miejsce_w_grupie 2/3,
      // ostatnie_ujecie 0, wielkosc_grupy 0.5 and bliskosc_nastepnego 0.5. A lone take is neither
      // repeated nor marked as the last one.
      w_czasie(od, do_, [&](std::span<float> ramka) {
        ramka[powtorzone] = !ostatnie;
        ramka[miejsce_w_grupie] = (miejsce + 1.0) / w_grupie;
        ramka[dlugosc] = ulamek(std::log(1 + (do_ - od)) / 3);
        ramka[ostatnie_ujecie] = ostatnie && w_grupie > 1;
        ramka[wielkosc_grupy] = ulamek(w_grupie / 6.0);
        ramka[bliskosc_nastepnego] = 1 - ulamek(przerwa / 60);
      });
    }
  }

 private:
  // The frames from one time (seconds) to another.
  template <class F>
  void w_czasie(double od, double do_, F&& oznacz) {
    const auto granica = [&](double czas) {
      return granica_wycinka(nasycona<std::int64_t>(czas / krok_), ramek_);
    };
    // Frames are counted from the start of the recording and cut to this slice. With od_ 1000 and
    // 500 rows, frames 900 to 1100 mark rows 0 to 99.
    const std::size_t koniec = std::min(granica(do_), od_ + wycinek_.wierszy);
    for (std::size_t k = std::max(granica(od), od_); k < koniec; ++k)
      oznacz(wycinek_.wiersz(k - od_));
  }

  Macierz<float>& wycinek_;
  std::size_t od_, ramek_;
  double krok_;  // seconds per frame
};

}  // namespace

// The reader copies only the spans of the material, so the words, utterances and groups must
// outlive it. What it returns points into its own matrix and lasts until the next call.
Wiersze kontekst_ramek(const MaterialCech& material) {
  const Ramki ramki{material.hop, material.probki};
  return {ramki.ile(), kolumn_kontekstu,
          [=, wycinek = Macierz<float>()](std::size_t od, std::size_t ku) mutable {
            // A new matrix each time, so that columns which nothing marks don't keep values of the
            // previous piece.
            wycinek = {ku - od, kolumn_kontekstu};
            Kontekst kontekst(wycinek, od, ramki);
            kontekst.oznacz_slowa(material.slowa);
            kontekst.odmierz_slowa(material.slowa);
            kontekst.oznacz_wypowiedzi(material.wypowiedzi, material.grupy_ujec);
            return std::span<const float>(wycinek.dane);
          }};
}

CechyAkustyczne::CechyAkustyczne(const MaterialCech& material, WysokoscGlosu druga_wysokosc,
                                 const Macierz<float>* dodatkowe, const PostepPracy& postep)
    : ramki_{material.hop, material.probki},
      kontekst_(kontekst_ramek(material)),
      dodatkowe_(dodatkowe),
      glos_(cechy_dodatkowe(ramki_, druga_wysokosc, postep)),
      okno_(0, kolumny_cech::dodatkowe + (dodatkowe ? dodatkowe->kolumn : 0)) {
  if (dodatkowe && dodatkowe->wierszy < ramki_.ile())
    throw std::invalid_argument("further columns end before the recording");
}

// The reader holds this object's address: the object must stay in place as long as rows are read.
Wiersze CechyAkustyczne::wiersze() {
  return {ramki_.ile(), okno_.kolumn,
          [this](std::size_t od, std::size_t ku) { return czytaj(od, ku); }};
}

// The returned rows lie in okno_ and hold until the next read. `ku` must not exceed the number of
// frames, or dolicz would have nothing to add and the loop would never end.
std::span<const float> CechyAkustyczne::czytaj(std::size_t od, std::size_t ku) {
  if (od < od_) {  // from the beginning again
    okno_ = {0, okno_.kolumn};
    od_ = 0;
  }
  while (od_ + okno_.wierszy < ku) {
    zapomnij_przed(od);
    dolicz();
  }
  return std::span(okno_.dane).subspan((od - od_) * okno_.kolumn, (ku - od) * okno_.kolumn);
}

// Moves the start of the window but never its end, so the next piece still begins where the last
// one stopped. `ramka` must not lie before od_, as the difference is unsigned.
void CechyAkustyczne::zapomnij_przed(std::size_t ramka) {
  const std::size_t zbednych = std::min(ramka - od_, okno_.wierszy);
  okno_.dane.erase(okno_.dane.begin(), okno_.dane.begin() + zbednych * okno_.kolumn);
  okno_.wierszy -= zbednych;
  od_ += zbednych;
}

// Appends whole multiples of kawalek_log_mel, except at the recording's end, which keeps every
// start a multiple of it as log_mel needs for identical rows. A hop of 160 gives 8 * 4096 = 32768
// rows.
void CechyAkustyczne::dolicz() {
  const std::size_t przed = okno_.wierszy, od = od_ + przed;
  // Enough pieces at once for every processor to have one.
  const std::size_t ile = std::min(8 * kawalek_log_mel(ramki_.hop), ramki_.ile() - od);
  okno_.wierszy += ile;
  okno_.dane.resize(okno_.wierszy * okno_.kolumn);
  log_mel(ramki_, od, std::span(okno_.dane).subspan(przed * okno_.kolumn), okno_.kolumn);

  auto kontekst = kontekst_.czytaj(od, od + ile).begin();
  // The window is indexed from its own start, the voice and further columns from the recording's,
  // and the context from this piece's.
  for (std::size_t i = 0; i < ile; ++i, kontekst += kolumn_kontekstu) {
    const auto wiersz = okno_.wiersz(przed + i).begin();
    std::ranges::copy(glos_.wiersz(od + i), wiersz + kolumny_cech::glos);
    std::copy_n(kontekst, std::size_t{kolumn_kontekstu}, wiersz + kolumny_cech::kontekst);
    if (dodatkowe_) std::ranges::copy(dodatkowe_->wiersz(od + i), wiersz + kolumny_cech::dodatkowe);
  }
}

}  // namespace muravel
