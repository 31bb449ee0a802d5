// The edit's sound through libmpv, where the core's engine can't be opened: without a sound card it
// plays in silence, at the right pace.
#pragma once
#include <QDir>
#include <QTemporaryFile>

#include "interface/model/model_edytora.h"
#include "interface/odtwarzanie/gracz_mpv.h"

namespace muravel::interfejs {

class OdsluchMpv {
 public:
  explicit OdsluchMpv(const ModelEdytora& model);

  void graj(double od);
  void stop();
  void przeplanuj();  // the edit has changed; what plays goes on
  void zmienMiks();
  void zmienFastCut(bool wlaczony);
  void dobierzTempo();  // once a frame, while FastCut is on
  PozycjaSilnika pozycja() const;
  bool nieudany() const { return nieudana_; }  // until somebody wants to play again
  std::uint64_t wczytanaLista() const { return wczytana_ ? lista_ : 0; }  // 0: none yet
  double dlugosc() const { return dlugosc_; }  // of the list that the player has opened last

 private:
  void zdarzenie(const mpv_event& zdarzenie);
  void otwarto();
  double naLiscie() const;
  void ustawTempo(double tempo);
  double celFastCut() const;
  void wczytaj();
  QCoro::Task<> wczytajListe(std::uint64_t ktora);
  QCoro::Task<std::string> lista();
  std::string plikCiszy(double sekundy);  // at least as long
  std::string graf() const;

  const ModelEdytora& model_;
  QTemporaryFile cisza_{QDir::tempPath() + "/muravel-XXXXXX.wav"};
  std::string sciezkiRazem_;  // all tracks side by side, which the player mixes
  std::uint64_t lista_ = 0;   // the newest list that was asked for
  bool wczytana_ = false;     // the player has it
  bool nieudana_ = false;     // it can't be made or opened
  double dlugosc_ = 0;
  bool gra_ = false;
  double od_ = 0;           // where playing began
  double otwieranaOd_ = 0;  // where the player opens the list
  struct Meldunek {
    double pozycja, kiedy;
  };
  std::optional<Meldunek> meldunek_;  // since then
  double przesuniecie_ = 0;           // from the times of the list that plays to the edit's
  bool koniec_ = false;
  bool bezKarty_ = false;  // it plays in silence
  bool fastCut_ = false;
  double tempo_ = 1, tempoGracza_ = 1;  // it isn't told of every small change
  double spokojnieDo_ = 0;              // where FastCut may begin
  double dobrane_ = 0;                  // when the tempo was chosen last
  Minutnik odlozone_{[this] { wczytaj(); }};
  GraczMpv gracz_{[this](const mpv_event& z) { zdarzenie(z); }};
  Zycie zycie_;
};

}  // namespace muravel::interfejs
