// The audio tracks of the project, when it has several: lanes beside the timeline.
#pragma once
#include <QCoroTask>

#include "interface/model/nagranie.h"
#include "interface/model/otoczenie.h"
#include "interface/model/piramida.h"
#include "interface/podstawy/zycie.h"

namespace muravel::interfejs {

struct SciezkaPodgladu {
  std::int32_t trackID = 0;
  int indeks = 0;  // its number among the tracks, from 1
  std::string nazwa, plik;
  PiramidaSzczytow piramida;
  double peaksRate = 0;    // peaks per second
  bool doAnalizy = false;  // the track that the cut was made from
  float gain = 1;
  bool mute = false, solo = false, ukryta = false;
};

class Sciezki {
 public:
  Sciezki(const Nagranie& nagranie, Otoczenie& otoczenie)
      : nagranie_(nagranie), otoczenie_(otoczenie) {}

  // Once the model is there. A failure leaves what was loaded before.
  QCoro::Task<> wczytajSciezki();
  bool czekaja() const { return !wczytane_ && nagranie_.media().sciezekAudio > 1; }  // for that

  const std::vector<SciezkaPodgladu>& wszystkie() const { return sciezki_; }
  const SciezkaPodgladu* sciezkaMontazu() const;  // the one with `doAnalizy`; null: none
  std::vector<const SciezkaPodgladu*> sciezkiWidoczne() const;  // lanes, without the cutting track
  std::vector<const SciezkaPodgladu*> sciezkiUkryte() const;
  bool maKolumnePasow() const { return maSynchro() || !sciezki_.empty(); }
  bool slyszalna(const SciezkaPodgladu& sciezka) const;
  // Every track's file, as loud as it is heard. The silent ones are there too: without any track
  // the core takes the recording's own sound.
  std::vector<ZrodloMiksu> miks() const;

  // --- What the user hears; at once, also while it plays
  static constexpr float najglosniej = 2;
  void ustawGlosnosc(std::int32_t trackID, double glosnosc);
  void przelaczMute(std::int32_t trackID);
  void przelaczSolo(std::int32_t trackID);
  void przelaczUkrycie(std::int32_t trackID);                  // what isn't seen isn't heard
  void przyjmij(const std::vector<SciezkaMontazu>& zapisane);  // as somebody else has saved them
  bool maSynchro() const;  // the project was put together from several recordings

 private:
  QCoro::Task<> odczytaj();
  std::vector<const SciezkaPodgladu*> naPasach(bool ukryte) const;
  template <class F>
  void zmien(std::int32_t trackID, F jak);

  const Nagranie& nagranie_;
  Otoczenie& otoczenie_;
  std::vector<SciezkaPodgladu> sciezki_;
  bool wczytane_ = false;  // as far as they could be
  std::map<std::int32_t, bool> muteSprzedUkrycia_;
  mutable std::optional<bool> maSynchro_;
  Zycie zycie_;
};

}  // namespace muravel::interfejs
