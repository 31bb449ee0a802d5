// Plays the edit: the core's engine makes the sound, or libmpv where the engine can't be opened.
// The playhead follows what is heard.
#pragma once
#include <optional>

#include "interface/odtwarzanie/odsluch_mpv.h"

namespace muravel::interfejs {

class Odtwarzanie : public GraczMontazu {
 public:
  Odtwarzanie() = default;
  ~Odtwarzanie() override { odlacz(); }

  // Begins to serve a model that was made with this object, once its recording was looked at. Who
  // wants to play before it is ready hears it then. Done when it is known what plays.
  QCoro::Task<> podlacz(ModelEdytora& model);
  void odlacz();          // before the model ends
  void otworzPonownie();  // the recording was away; what plays goes on

  // One frame: the playhead goes to what is heard. Tells whether anything has changed.
  bool klatka();

  // Where pictures should be: the engine needs a moment after a jump, and then runs at its pace.
  struct Bieg {
    bool gra = false;
    double tempo = 1;
  };
  Bieg bieg() const { return bieg_; }

  bool silnik() const { return silnik_ == Silnik::otwarty; }  // the core's engine plays, not libmpv
  // Which list of pieces libmpv has; 0: none, or the engine plays.
  std::uint64_t lista() const { return mpv_ ? mpv_->wczytanaLista() : 0; }
  double dlugoscListy() const { return mpv_ ? mpv_->dlugosc() : 0; }
  bool gotowe() const { return silnik() || lista() != 0; }  // sound comes at once

  bool gra() const override { return gra_; }
  void graj() override;
  void stop() override;
  void skok(double skad, double dokad) override;
  void przesunieto(double skad, double dokad) override;
  void przeplanuj() override;
  void zmienMiks() override;
  bool fastCut() const override { return fastCut_; }
  void ustawFastCut(bool wlaczony) override;
  double tempo() const override { return fastCut_ ? bieg_.tempo : 1; }

 private:
  QCoro::Task<> otworzSilnik();
  void grajOd(double czas);

  ModelEdytora* model_ = nullptr;
  enum class Silnik { nieotwarty, otwarty, nieudany } silnik_ = Silnik::nieotwarty;
  std::optional<OdsluchMpv> mpv_;  // in the engine's place
  bool gra_ = false;
  bool zechce_ = false;  // plays as soon as there is a model
  bool fastCut_ = false;
  Bieg bieg_;
  std::optional<Zycie> zycie_;
};

}  // namespace muravel::interfejs
