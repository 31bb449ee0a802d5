/*
 * The gestures of the timeline, each an object that follows the pointer from press to release.
 * `ruch` and `przytrzymany` return the gesture that takes over, or null to stay with the present
 * one. A click turns into scrubbing once it moves; a wait for a hold turns into scrubbing, or into
 * carrying clips when the hold comes. They act on the model through `Os`, and `przerwij` takes
 * back what an unfinished one has shown or changed.
 */
#include "interface/edytor/os/gesty.h"

#include <cmath>

#include "interface/model/pauza.h"

namespace muravel::interfejs {
namespace {

constexpr double ruszenie = 6;         // px from a click to a movement
constexpr double ruszenieChwytu = 40;  // while a hold is awaited, hands tremble
constexpr double przyciaganie = 12;    // px
constexpr double namysl = 0.25;        // seconds over one gap until it opens
constexpr double otwieranie = 0.22, podnoszenie = 0.18;

// The playhead jumps to the pointer at once, on construction, and then follows it. `przesuniecie`
// is in seconds and keeps its distance from the pointer. `pauza_` is held for as long as the
// gesture lives.
class Przewijanie : public Gest {
 public:
  Przewijanie(Os& os, double x, double przesuniecie)
      : os_(os), przesuniecie_(przesuniecie), pauza_(os.model()) {
    przewin(x);
  }
  std::unique_ptr<Gest> ruch(const Wskaznik& w) override {
    przewin(w.gdzie.x());
    return nullptr;
  }

 private:
  void przewin(double x) { os_.model().wybor.przewin(os_.czas(x) + przesuniecie_); }

  Os& os_;
  double przesuniecie_;
  Pauza pauza_;
};

// Drags one edge of a clip. `poczatek_` also tells whether the drag has begun: until then nothing
// in the model is touched, and a release is a click.
class Krawedziowy : public Gest {
 public:
  Krawedziowy(Os& os, Krawedz krawedz, QPointF od) : os_(os), krawedz_(krawedz), x_(od.x()) {}

  std::unique_ptr<Gest> ruch(const Wskaznik& w) override {
    ModelEdytora& model = os_.model();
    const auto [klip, strona] = krawedz_;
    if (!poczatek_) {
      // `x_` stays at the press until the threshold is passed, so these first 6 px count in the
      // movement and the edge doesn't lag behind.
      if (std::abs(w.gdzie.x() - x_) < ruszenie) return nullptr;
      glowica_ = model.glowica.rawTime();
      model.wybor.selectClip(klip, strona);
      // The snapshot has to come before the first `move`, for `przerwij` to have a state to go
      // back to.
      model.historia.snapshot();
      poczatek_ = model.granice.boundary(klip, strona);
      pps_ = model.widok.pps();
    }
    // A view that shows the whole edit follows its length: there the scale of the start counts.
    if (!model.widok.polozenie().dopasowany) pps_ = model.widok.pps();
    // Summed up in seconds, so that a zoom during the drag doesn't shift what is behind: 50 px at
    // 100 pps and 50 px at 200 pps make 0.5 + 0.25 = 0.75 s.
    droga_ += (w.gdzie.x() - std::exchange(x_, w.gdzie.x())) / pps_;
    double czas = *poczatek_ + droga_;
    // Snapping starts from the unsnapped time on each move, so the edge comes free again once the
    // pointer is far enough. 12 px are 0.12 s at 100 pps. Ctrl turns it off.
    if (!(w.klawisze & Qt::ControlModifier))
      czas = model.granice.snapped(czas, {przyciaganie / pps_, glowica_, droga_, strona});
    model.granice.move(klip, strona, czas);
    return nullptr;
  }
  void pusc(const Wskaznik& w) override {
    if (poczatek_)
      os_.model().granice.zakonczPrzesuwanie();
    else
      os_.klik(w.gdzie.x());
  }
  void przerwij() override {
    if (poczatek_) os_.model().historia.odwolaj();
  }

 private:
  Os& os_;
  Krawedz krawedz_;
  std::optional<double> poczatek_;  // source seconds of the edge, once it moves
  std::optional<double> glowica_;   // and of the playhead
  double x_;                        // of the pointer
  double droga_ = 0;                // that it has come, in seconds: each stretch at its own scale
  double pps_ = 0;
};

class Klikniecie : public Gest {
 public:
  Klikniecie(Os& os, QPointF od) : os_(os), od_(od) {}
  std::unique_ptr<Gest> ruch(const Wskaznik& w) override {
    if (std::abs(w.gdzie.x() - od_.x()) <= ruszenie) return nullptr;
    return przewijanie(os_, w.gdzie.x(), 0);
  }
  void pusc(const Wskaznik& w) override { os_.klik(w.gdzie.x()); }

 private:
  Os& os_;
  QPointF od_;
};

// Clips that are carried to another place. A gap opens there for whoever hesitates.
class Niesienie : public Gest {
 public:
  // `klipy` must be ascending and not empty: its front gives the start, and `szczelina` searches
  // it by halves. `celOd_` and `cel_` are set from members declared before them, so that order
  // matters.
  Niesienie(Os& os, std::vector<int> klipy, double czas)
      : os_(os),
        klipy_(std::move(klipy)),
        skad_(czas),
        czas_(czas),
        start_(teraz()),
        celOd_(start_),
        cel_(klipy_.front()) {
    const ListaFragmentow& segments = os.model().segments();
    for (const int i : klipy_) {
      segmenty_.push_back(segments[i]);
      dlugosc_ += segments.dlugoscKlipu(i);
    }
    // Clips that lay apart are carried side by side, so the pointer may be beyond their joint
    // length: clips of 4 and 2 s, held at 31 s, give 6 at most.
    chwyt_ = std::max(0.0, std::min(czas_ - segments.startKlipu(klipy_.front()), dlugosc_));
    pokaz();
  }

  std::unique_ptr<Gest> ruch(const Wskaznik& w) override {
    czas_ = std::max(0.0, os_.czas(w.gdzie.x()));
    // Once moved, it stays moved: coming back to the start is no click any more.
    ruszono_ |= std::abs(os_.x(czas_) - os_.x(skad_)) > ruszenie;
    if (const int cel = szczelina(); cel != cel_) {
      cel_ = cel;
      celOd_ = teraz();
    }
    pokaz();
    return nullptr;
  }
  void pusc(const Wskaznik& w) override {
    // The carried clips and the gap are taken off the view before the edit changes the places they
    // were shown at.
    przerwij();
    if (!ruszono_) return os_.klik(w.gdzie.x());  // a slow one
    if (const auto gdzie = os_.model().edycja.przenies(klipy_, cel_))
      os_.wyladowaly(*gdzie, static_cast<int>(klipy_.size()));
  }
  void przerwij() override {
    klatki_.stop();
    os_.pokazNiesione({}, {});
  }

 private:
  // Before which clip the carried ones would land.
  int szczelina() const {
    const ListaFragmentow& segments = os_.model().segments();
    // The middle of what is carried decides, not the pointer. Of three clips of 10 s the first is
    // held at its start and brought to 12 s: its middle is at 17, nearest to the start of clip 2
    // at 20. The end of the edit is a candidate too, and carried clips are none.
    const double srodek = czas_ - chwyt_ + dlugosc_ / 2;
    int najblizsza = segments.size();
    double odleglosc = std::abs(segments.editedDuration() - srodek);
    for (int i = segments.size() - 1; i >= 0; --i) {
      const double ile = std::abs(segments.startKlipu(i) - srodek);
      if (ile > odleglosc || std::ranges::binary_search(klipy_, i)) continue;
      odleglosc = ile;
      najblizsza = i;
    }
    return najblizsza;
  }

  // Shows the state of this moment, computed from the clock, so it may be called by a movement as
  // well as by a frame.
  void pokaz() {
    const double kiedy = teraz();
    UstawienieKlipow ustawienie{.wyjete = {klipy_.begin(), klipy_.end()}};
    NiesioneKlipy niesione{segmenty_,
                           std::max(0.0, czas_ - chwyt_),
                           std::min((kiedy - start_) / podnoszenie, 1.0),
                           {}};
    if (const double otwarte = kiedy - celOd_ - namysl; otwarte > 0) {
      // The gap opens fast and settles slowly: after half of `otwieranie`, p is 0.5 and 87.5% of
      // the width is open.
      const double p = 1 - std::min(otwarte / otwieranie, 1.0);
      ustawienie.rozsuniecia.push_back({cel_, dlugosc_ * (1 - p * p * p)});
      niesione.cel = miejsceCelu();
    }
    os_.pokazNiesione(std::move(niesione), std::move(ustawienie));
    // Frames go on through the hesitation, so that the gap opens under a pointer at rest, and stop
    // once nothing changes.
    const bool rusza = kiedy - start_ < podnoszenie || kiedy - celOd_ < namysl + otwieranie;
    rusza ? klatki_.start() : klatki_.stop();
  }

  // Where the clips would begin once they are taken out: those before the target no longer count.
  // The first of three 10 s clips, carried before the third at 20 s, lands at 10 s.
  double miejsceCelu() const {
    const ListaFragmentow& segments = os_.model().segments();
    double czas = segments.startKlipu(cel_);
    for (const int i : klipy_)
      if (i < cel_) czas -= segments.dlugoscKlipu(i);
    return czas;
  }

  Os& os_;
  std::vector<int> klipy_;  // ascending
  std::vector<Seg> segmenty_;
  double dlugosc_ = 0;  // of all, seconds
  double chwyt_ = 0;    // from their start to the pointer
  double skad_, czas_;  // at the pointer: when they were taken, and now
  bool ruszono_ = false;
  double start_, celOd_;
  int cel_;
  NaKlatke klatki_{[this](double) { pokaz(); }};
};

// Undecided between scrubbing and carrying. Leaving the 40 px in either direction means scrubbing;
// a release before the hold is a click.
class CzekanieNaChwyt : public Gest {
 public:
  CzekanieNaChwyt(Os& os, std::vector<int> klipy, QPointF od)
      : os_(os), klipy_(std::move(klipy)), od_(od) {}

  std::unique_ptr<Gest> ruch(const Wskaznik& w) override {
    const QPointF droga = w.gdzie - od_;
    if (std::abs(droga.x()) <= ruszenieChwytu && std::abs(droga.y()) <= ruszenieChwytu)
      return nullptr;
    return przewijanie(os_, w.gdzie.x(), 0);
  }
  std::unique_ptr<Gest> przytrzymany() override {
    const int wszystkich = os_.model().segments().size();
    // Something must stay for them to be moved past.
    if (klipy_.empty() || std::ssize(klipy_) >= wszystkich) return klikniecie(os_, od_);
    os_.model().wybor.zaproponuj({});
    // Begins at the place of the press, so the tremble during the hold doesn't change where the
    // clips are gripped.
    return std::make_unique<Niesienie>(os_, klipy_, os_.czas(od_.x()));
  }
  void pusc(const Wskaznik& w) override { os_.klik(w.gdzie.x()); }

 private:
  Os& os_;
  std::vector<int> klipy_;
  QPointF od_;
};

}  // namespace

std::unique_ptr<Gest> przewijanie(Os& os, double x, double przesuniecie) {
  return std::make_unique<Przewijanie>(os, x, przesuniecie);
}
std::unique_ptr<Gest> ciagnieciaKrawedzi(Os& os, Krawedz krawedz, QPointF od) {
  return std::make_unique<Krawedziowy>(os, krawedz, od);
}
std::unique_ptr<Gest> klikniecie(Os& os, QPointF od) {
  return std::make_unique<Klikniecie>(os, od);
}
// Passes `klipy` on to the carrying, so they have to be in ascending order here already. None is
// allowed: the hold then acts as a click.
std::unique_ptr<Gest> czekanieNaChwyt(Os& os, std::vector<int> klipy, QPointF od) {
  return std::make_unique<CzekanieNaChwyt>(os, std::move(klipy), od);
}

}  // namespace muravel::interfejs
