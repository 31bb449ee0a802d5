// The pieces of an edit, and the way between its two kinds of time:
//   edited time    seconds on the edit's own timeline, where the pieces follow each other;
//   source         seconds or samples of the recording.
// Indices of pieces are `int` everywhere in the model.
#pragma once
#include <optional>
#include <vector>

#include "interface/model/wspolna.h"
#include "wspolne/rekordy.h"

namespace muravel::interfejs {

enum class Strona : std::uint8_t { poczatek, koniec };  // the start or the end of a piece

// Never changes once it was made: a change makes a new list with a new version, and copies share
// theirs. A piece isn't empty; one of inserted silence begins at sample 0.
class ListaFragmentow {
 public:
  explicit ListaFragmentow(std::vector<Seg> fragmenty = {}, std::uint32_t sampleRate = 48000);

  int size() const { return static_cast<int>(dane_->fragmenty.size()); }
  bool empty() const { return dane_->fragmenty.empty(); }
  bool ma(int i) const { return i >= 0 && i < size(); }
  const Seg& operator[](int i) const { return dane_->fragmenty[static_cast<std::size_t>(i)]; }
  auto begin() const { return dane_->fragmenty.begin(); }
  auto end() const { return dane_->fragmenty.end(); }
  const std::vector<Seg>& lista() const { return dane_->fragmenty; }
  std::uint64_t wersja() const { return dane_->wersja; }

  // segments.zmien([&](std::vector<Seg>& s) { s.erase(s.begin() + i); });
  template <class F>
  void zmien(F jak) {
    std::vector<Seg> nowe = dane_->fragmenty;
    jak(nowe);
    *this = ListaFragmentow(std::move(nowe), dane_->sampleRate);
  }

  double editedDuration() const { return startKlipu(size()); }
  // The piece that plays at x. A border belongs to the piece after it; from the end on: size().
  int fragmentDo(double x) const;
  std::optional<int> klipPod(double x) const;  // the same, but the last piece past the end
  double startKlipu(int i) const;              // edited; size() gives the end
  double dlugoscKlipu(int i) const;            // seconds; infinite when there is no such piece
  Strona najblizszaStrona(int i, double x) const;

  // Source seconds. Nothing past the end and in inserted silence.
  std::optional<double> rawTime(double x) const;
  // Where a source sample is heard: of several places the one nearest to `przy`; when it was cut,
  // the nearest edge that is left. Linear: not for loops over pieces or words.
  double editedTime(std::int64_t probka, double przy) const;

  friend bool operator==(const ListaFragmentow& a, const ListaFragmentow& b) {
    return a.dane_ == b.dane_ || a.lista() == b.lista();
  }

 private:
  struct Dane {
    std::vector<Seg> fragmenty;
    std::vector<std::int64_t> narastajaco;  // samples before each piece, and of all
    std::uint32_t sampleRate;
    std::uint64_t wersja;
  };
  double sekundy(std::int64_t probek) const;

  std::shared_ptr<const Dane> dane_;
};

}  // namespace muravel::interfejs
