// The edit on the disk. Changes are saved by themselves 0.8 s after the last one, and at the latest
// 3 s after the first; whoever can't wait that long saves at once. One save runs at a time, and
// takes the newest state.
#pragma once
#include <QCoroTask>
#include <QString>

#include "interface/model/dziennik_odsluchu.h"
#include "interface/model/kamery.h"
#include "interface/model/sciezki.h"
#include "interface/model/tablice_kolorow.h"
#include "interface/podstawy/kolej.h"
#include "platforma/pliki.h"

namespace muravel::interfejs {

class Zapis {
 public:
  Zapis(Nagranie& nagranie, const Montaz& montaz, const Glowica& glowica, const Kamery& kamery,
        const Sciezki& sciezki, const TabliceKolorow& tablice, const DziennikOdsluchu& dziennik,
        Otoczenie& otoczenie);
  Zapis(const Zapis&) = delete;
  Zapis& operator=(const Zapis&) = delete;
  ~Zapis();  // what isn't saved yet is given to the core

  // False: it failed, and `stan` says why. Who isn't interested may drop the task.
  QCoro::Task<bool> zapiszTeraz();

  // A copy under this name, or "… copy" for a blank one. The model goes on with the copy.
  QCoro::Task<bool> zapiszJako(std::string nazwa);

  // Another program has written the edit since it was opened or saved here.
  bool zmienionyObok() const { return !trwa_ && plik_ != stanPliku(); }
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
  MontazDto montazDto() const;
  std::optional<StanPliku> stanPliku() const;  // nothing: the edit was never saved
  QCoro::Task<bool> zapisz();
  void ustawStan(Stan stan);
  void pokazBlad(const std::exception& blad);

  Nagranie& nagranie_;
  const Montaz& montaz_;
  const Glowica& glowica_;
  const Kamery& kamery_;
  const Sciezki& sciezki_;
  const TabliceKolorow& tablice_;
  const DziennikOdsluchu& dziennik_;
  Otoczenie& otoczenie_;

  Stan stan_;
  std::uint64_t zmian_ = 0, zapisanychZmian_ = 0;
  // Saves that were asked for, and how many of them the last one that began covers.
  std::uint64_t prosb_ = 0, objetychProsb_ = 0;
  bool udany_ = true;  // the last one
  bool trwa_ = false;
  std::optional<StanPliku> plik_ = stanPliku();  // as it was opened or saved here
  double najpozniej_ = 0;                        // when a burst of changes is saved though it lasts
  Kolej kolej_;
  Minutnik odlozony_{[this] { uruchom(poOdczekaniu()); }};
  QCoro::Task<> poOdczekaniu() { co_await zapiszTeraz(); }
  Zycie zycie_;
};

}  // namespace muravel::interfejs
