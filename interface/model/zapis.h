// The edit on the disk. Changes are saved by themselves 0.8 s after the last one, and at the latest
// 3 s after the first; whoever can't wait that long saves at once. One save runs at a time, and
// takes the newest state. Who has changed nothing writes nothing.
//
// Others may work on the same project. Each save names the stored edit that it follows; when
// somebody else has written since, the core refuses, and both changes become one edit
// (uzgodnienie.h).
#pragma once
#include <QCoroTask>
#include <QString>

#include "interface/model/dziennik_odsluchu.h"
#include "interface/model/kamery.h"
#include "interface/model/sciezki.h"
#include "interface/model/tablice_kolorow.h"
#include "interface/podstawy/kolej.h"

namespace muravel::interfejs {

class Zapis {
 public:
  Zapis(Nagranie& nagranie, const Montaz& montaz, Glowica& glowica, Historia& historia,
        Kamery& kamery, Sciezki& sciezki, TabliceKolorow& tablice, const DziennikOdsluchu& dziennik,
        Otoczenie& otoczenie);
  Zapis(const Zapis&) = delete;
  Zapis& operator=(const Zapis&) = delete;
  ~Zapis();  // what isn't saved yet is given to the core

  // False: it failed, and `stan` says why. Who isn't interested may drop the task.
  QCoro::Task<bool> zapiszTeraz();

  // The same for who would rather begin anew than have two edits become one: `wyprzedzony` when
  // somebody else has written since.
  enum class Proba { zapisany, nieudany, wyprzedzony };
  QCoro::Task<Proba> sprobuj();

  // A copy under this name, or "… copy" for a blank one. The model goes on with the copy.
  QCoro::Task<bool> zapiszJako(std::string nazwa);

  // What somebody else has saved becomes the present state, with one step back. Tells whether the
  // edit is another one now. While the user's hand holds anything, it waits for the next call.
  QCoro::Task<bool> odswiez();
  std::function<bool()> wRece = [] { return false; };  // besides what the history knows
  // How often somebody else's change has taken the place of one that was made here.
  int sporow() const { return sporow_; }

  // False for who edits without listening: where the user was and what he has heard stays as it is
  // stored, on its material.
  bool slucha = true;
  // What isn't saved here won't be.
  void porzuc() { odlozony_.stop(), zapisanychZmian_ = zmian_; }

  bool niezapisane() const { return zmian_ != zapisanychZmian_; }

  struct Stan {
    enum { zapisany, zapisuje, nieudany } jaki = zapisany;
    QString tekst;  // "saved", "saving", "NOT SAVED: no space left"
    friend bool operator==(const Stan&, const Stan&) = default;
  };
  const Stan& stan() const { return stan_; }

 private:
  // Outlives the model: a save that is on its way tells the last one what it follows.
  struct Dysk {
    std::optional<MontazDto> znany;  // as it was read or written here last
    Kolej kolej;
  };
  static QCoro::Task<PodmienionyMontaz> podmien(std::shared_ptr<Dysk> dysk, IdProjektu id,
                                                MontazDto montaz);
  static QCoro::Task<> dokoncz(std::shared_ptr<Dysk> dysk, IdProjektu id, MontazDto baza,
                               MontazDto montaz);

  MontazDto montazDto() const;
  bool sluchanoDalej() const;
  MontazDto otworzony(MontazDto zapisany) const;
  bool reka() const { return historia_.wGescie() || wRece(); }
  QCoro::Task<bool> zapisz();
  QCoro::Task<Proba> zapiszRaz();
  bool przyjmij(const MontazDto& cudzy);
  void ustawStan(Stan stan);
  void pokazBlad(const std::exception& blad);

  Nagranie& nagranie_;
  const Montaz& montaz_;
  Glowica& glowica_;
  Historia& historia_;
  Kamery& kamery_;
  Sciezki& sciezki_;
  TabliceKolorow& tablice_;
  const DziennikOdsluchu& dziennik_;
  Otoczenie& otoczenie_;

  Stan stan_;
  std::uint64_t zmian_ = 0, zapisanychZmian_ = 0;
  // Saves that were asked for, and how many of them the last one that began covers.
  std::uint64_t prosb_ = 0, objetychProsb_ = 0;
  bool udany_ = true;  // the last one
  std::shared_ptr<Dysk> dysk_ = std::make_shared<Dysk>(nagranie_.projekt().montaz);
  std::optional<MontazDto> cudzy_;  // what was there instead, when somebody was quicker
  std::string stanPlikow_;          // when they were read last
  int sporow_ = 0;
  double najpozniej_ = 0;  // when a burst of changes is saved though it lasts
  Kolej kolej_;
  Minutnik odlozony_{[this] { uruchom(poOdczekaniu()); }};
  QCoro::Task<> poOdczekaniu() { co_await zapiszTeraz(); }
  Zycie zycie_;
};

}  // namespace muravel::interfejs
