// Which part of the edit the timeline shows, and how large. Zooming and scrolling set where the
// view is to be; `klatka` takes it there. Nothing of it is saved.
#pragma once
#include <functional>

#include "interface/model/glowica.h"

namespace muravel::interfejs {

enum class Narzedzie { wskaznik, zyletka };

class Widok {
 public:
  Widok(const Montaz& montaz, const Glowica& glowica, Otoczenie& otoczenie);

  struct Polozenie {
    bool dopasowany = true;                        // the whole edit fills the view
    double ppsTeraz = 40, ppsCel = 40;             // pixels per second, when it doesn't
    double przewiniecie = 0, przewiniecieCel = 0;  // edited time at the left edge
  };
  const Polozenie& polozenie() const { return p_; }
  void ustaw(Polozenie polozenie);  // at once

  double szerokoscWidoku() const { return szerokosc_; }
  void ustawSzerokosc(double piksele);
  double minPPS() const;  // the scale at which the whole edit fits
  double pps() const { return p_.dopasowany ? minPPS() : p_.ppsTeraz; }
  double span() const { return szerokosc_ / pps(); }  // seconds across the view
  double lewa() const { return p_.dopasowany ? 0 : p_.przewiniecie; }

  enum class Jak { plynnie, od_razu };
  void zoom(double razy, double x, Jak jak = Jak::plynnie);  // what is under pixel x stays there
  void pan(double sekundy, Jak jak = Jak::plynnie);
  void clampScroll();
  void dociagnijWidokDoGlowicy();  // in the middle, if it can't be seen
  bool widacGlowice() const;
  void pokazStyk();  // after a jump: the playhead a third into the view
  // Through a change that the user didn't make the same material stays in view.
  void zachowaj(const std::function<void()>& zmiana);

  // One frame of movement. While playing the view follows the playhead. Tells whether it must be
  // painted anew.
  bool klatka(double sekundy);
  bool plynnePodazanie = true;  // steadily, not page by page

  // The lanes of the other tracks scroll up and down.
  double przewinieciePasow() const { return przewinieciePasow_; }
  void przewinPasy(double piksele, double najwiecej);

  Narzedzie narzedzie() const { return narzedzie_; }
  void ustawNarzedzie(Narzedzie narzedzie);

  // The order of a conversation matters: pieces are moved only by who has asked for it.
  bool przenoszenieZablokowane() const { return przenoszenieZablokowane_; }
  void zablokujPrzenoszenie(bool zablokowane);  // for later projects too

 private:
  void podazaj(double przebyte);
  bool przyblizaj(double sekundy);

  const Montaz& montaz_;
  const Glowica& glowica_;
  Otoczenie& otoczenie_;

  Polozenie p_;
  double szerokosc_ = 1000;
  struct Kotwica {  // during a smooth zoom: the time that stays under pixel x
    double czas, x, przewiniecieCel;
  };
  std::optional<Kotwica> kotwicaZoomu_;
  bool skokDoStyku_ = false;  // the view doesn't follow until it has arrived there
  double poprzedniaGlowica_ = 0;
  double przewinieciePasow_ = 0;
  Narzedzie narzedzie_ = Narzedzie::wskaznik;
  bool przenoszenieZablokowane_;
};

}  // namespace muravel::interfejs
