// The edit as the transcript shows it: which words are kept, and where something was cut, paused or
// left without speech. Also what is selected there.
#pragma once
#include "interface/model/ciecia_modelu.h"
#include "interface/model/wybor.h"
#include "interface/podstawy/czas.h"
#include "wspolne/pokrycie.h"

namespace muravel::interfejs {

enum class RodzajZnacznika { ciecie, pauza, wysepka };

// A marker between words.
struct CiecieWTekscie {
  RodzajZnacznika rodzaj = RodzajZnacznika::ciecie;
  int slowoPrzed = -1;                     // the word after which it stands
  std::int64_t od = 0, do_ = 0;            // source samples that were removed, or the island's own
  std::optional<double> pewnosc = {};      // of the analysis's cut that removed just them
  double dlugosc = 0;                      // seconds
  std::optional<int> indeksSegmentu = {};  // of a pause or an island
  bool krawedz = false;                    // the trimmed start or end of the recording

  // The same marker, also after the edit was worked out anew.
  friend bool operator==(const CiecieWTekscie& a, const CiecieWTekscie& b) {
    return a.rodzaj == b.rodzaj && a.slowoPrzed == b.slowoPrzed && a.od == b.od && a.do_ == b.do_ &&
           a.indeksSegmentu == b.indeksSegmentu;
  }
};

enum class Ognisko { os, tekst };  // who has the keyboard: the timeline or the transcript

class Transkrypcja {
 public:
  Transkrypcja(const Nagranie& nagranie, const Montaz& montaz, const Glowica& glowica,
               const CieciaModelu& ciecia, Wybor& wybor, Otoczenie& otoczenie)
      : nagranie_(nagranie),
        montaz_(montaz),
        glowica_(glowica),
        ciecia_(ciecia),
        wybor_(wybor),
        otoczenie_(otoczenie) {}

  const Pokrycie& pokrycieMontazu() const;
  // More than a quarter of its first half second is kept.
  bool slowoZostaje(int i) const { return slowoZostaje(i, pokrycieMontazu()); }
  bool slowoZostaje(int i, const Pokrycie& pokrycie) const;
  // It stays, and there is more of it than the rest that a cut beside it leaves.
  bool slychacSlowo(int i, const Pokrycie& pokrycie) const;
  std::optional<int> slowoPodGlowica() const;  // only a kept word
  std::optional<int> slowoPrzedGlowica() const;

  const std::vector<CiecieWTekscie>& cieciaWTekscie() const;
  std::uint64_t wersjaCiec() const;                        // another number when the markers differ
  std::optional<double> pewnoscWyciecia(int slowo) const;  // of the cut that removed it

  // The delete key is for what was selected last: either of the two clears the other, and what is
  // selected or offered on the timeline; giving that the keyboard clears both.
  struct Slowa {
    int pierwsze, ostatnie;
    friend bool operator==(const Slowa&, const Slowa&) = default;
  };
  // Nobody has selected them any more once an edit has cut some of them, or brought some back: the
  // delete key would undo that.
  const std::optional<Slowa>& zaznaczoneSlowa() const;
  void zaznaczSlowa(std::optional<Slowa> slowa);
  const std::optional<CiecieWTekscie>& zaznaczoneCiecie() const { return ciecie_; }
  void zaznaczCiecie(std::optional<CiecieWTekscie> ciecie);
  void odznacz() { slowa_.reset(), ciecie_.reset(); }  // an edit did it: nobody is told yet
  Ognisko ognisko() const { return ognisko_; }
  void ustawOgnisko(Ognisko ognisko);

  bool tekstOtwarty() const { return otwarty_; }
  void otworzTekst(bool otwarty);

 private:
  std::vector<CiecieWTekscie> policzCiecia() const;

  const Nagranie& nagranie_;
  const Montaz& montaz_;
  const Glowica& glowica_;
  const CieciaModelu& ciecia_;
  Wybor& wybor_;
  Otoczenie& otoczenie_;

  mutable std::optional<Slowa> slowa_;
  mutable ListaFragmentow przySlowach_;  // the edit in which they were selected
  std::optional<CiecieWTekscie> ciecie_;
  Ognisko ognisko_ = Ognisko::os;
  bool otwarty_ = false;
  Minutnik zamkniecie_{[this] { otoczenie_.zmiany.powiadom(); }};

  struct Wyliczone {
    std::uint64_t segments = 0, ciecia = 0;  // the versions that it was made for
    Pokrycie pokrycie;
    std::vector<CiecieWTekscie> znaczniki;
    std::uint64_t wersjaZnacznikow = 0;
  };
  mutable Wyliczone wyliczone_;
};

}  // namespace muravel::interfejs
