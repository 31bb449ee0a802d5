// Two things that move the edges of the whole edit: the video's frames, and slack, which lets every
// cut of the analysis keep a little of what it removed.
#pragma once
#include <QCoroTask>
#include <QString>

#include "interface/model/historia.h"
#include "interface/podstawy/zycie.h"

namespace muravel::interfejs {

class Luz {
 public:
  static constexpr double najwiecej = 0.25;  // seconds on each side of a cut

  Luz(Nagranie& nagranie, Montaz& montaz, const Glowica& glowica, Historia& historia,
      Otoczenie& otoczenie)
      : nagranie_(nagranie),
        montaz_(montaz),
        glowica_(glowica),
        historia_(historia),
        otoczenie_(otoczenie) {}

  // The frame rate of the recording's video, once it is known. The first one stays. Puts every edge
  // on a frame; that is no edit of the user's.
  void ustawSiatke(double klatkiNaSekunde);

  // The slider moves; the edit follows when it is let go.
  double luz() const;
  void ustawLuz(double sekundy);
  void puscLuz();
  bool wybierany() const { return trzymany_ || postep_; }  // until the edit has followed

  struct Postep {
    QString etap;
    double ulamek;
  };
  const std::optional<Postep>& postepLuzu() const { return postep_; }  // only while it is applied

 private:
  QCoro::Task<> przebuduj();
  QCoro::Task<> pokazEtap(std::string_view etap, double ulamek);
  bool zastosuj(double luz);  // false: the core failed
  StanMontazu zastosowany(StanMontazu stan, double luz) const;

  Nagranie& nagranie_;
  Montaz& montaz_;
  const Glowica& glowica_;
  Historia& historia_;
  Otoczenie& otoczenie_;

  struct Suwak {  // chosen, but not in the edit
    double luz;
    std::uint64_t mapa;  // of the edit's slack then: undo takes the slider along
  };
  std::optional<Suwak> suwak_;
  bool trzymany_ = false;
  std::optional<Postep> postep_;
  Zycie zycie_;
};

// The edit with all edges on frames, the inserted pauses in whole ones.
StanMontazu doKlatek(const Nagranie& nagranie, StanMontazu stan);

}  // namespace muravel::interfejs
