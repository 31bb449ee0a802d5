// Before the editor: which files were dropped, how they are to be cut, and the road from there to
// an open project. A window has one, whose phase decides the screen; every cut that an AI assistant
// orders has one of its own, without any screen.
//
// Operations return at once; what they start shows as phases. Whatever fails on the way ends in
// FazaBlad. Who starts one while FazaPraca lasts gets both at once: screens then show no controls.
#pragma once
#include <QCoroTask>
#include <variant>

#include "bridge/rekordy.h"
#include "interface/podstawy/zmiany.h"
#include "interface/stan/eta.h"
#include "interface/stan/ustawienia.h"

namespace muravel::interfejs {

struct FazaPusta {};  // the start screen
struct FazaPraca {
  std::string tekst;  // the stage, for T
  double ulamek = 0;  // negative: nobody knows
};
struct FazaSciezki {  // which of the recording's tracks?
  Sonda wynikSondy;
};
struct FazaSynchro {
  WynikSynchro wynik;
  std::vector<std::optional<Zasieg>> przerwane;  // of each file: what is in sync, if it was paused
};
struct FazaGotowe {
  ProjektOtwarty otwartyProjekt;
};
struct FazaBlad {
  QString tekst;
};
using Faza = std::variant<FazaPusta, FazaPraca, FazaSciezki, FazaSynchro, FazaGotowe, FazaBlad>;

enum class Tryb { scripted, freeroam };  // shown as "Cleanup" and "Digest"
const char* nazwaTrybu(Tryb tryb);       // as the core knows it
std::optional<Tryb> trybZ(std::string_view nazwa);

class StanAplikacji {
 public:
  Zmiany zmiany;  // after every operation, but for `ustawNazwe`

  const Faza& faza() const { return faza_; }
  template <class F>
  const F* wFazie() const {  // null: it is another one
    return std::get_if<F>(&faza_);
  }
  bool wDrodze() const {  // a recording, from its first probe to its project
    return wFazie<FazaPraca>() || wFazie<FazaSciezki>() || wFazie<FazaSynchro>();
  }
  const Eta& eta() const { return eta_; }  // of the work in FazaPraca

  // --- What is to be cut, and how
  const std::vector<std::string>& pliki() const { return pliki_; }
  const std::string& nazwa() const { return nazwa_; }  // of the new project
  std::optional<Tryb> tryb() const { return tryb_; }
  bool krokNazwy() const { return krokNazwy_; }              // the start screen asks for the name
  bool wspolneNagranie() const { return wspolneNagranie_; }  // the files are one shoot

  void wrzuc(std::vector<std::string> sciezki);     // adds, sorts, and guesses name and shoot
  void ustawPliki(std::vector<std::string> pliki);  // just these, in this order
  void dalej();
  void wrocDoTrybu();
  void odrzuc();
  void ustawTryb(Tryb tryb);
  void ustawNazwe(std::string nazwa) { nazwa_ = std::move(nazwa); }
  void ustawSynchro(bool wspolneNagranie);

  // --- The road to a project
  void zacznij();
  void tnijPoSciezkach(std::vector<std::int32_t> sciezki);               // ends FazaSciezki
  void tnijPoSynchro(std::vector<PlikSynchroDto> pliki, bool wypelnij);  // ends FazaSynchro
  void otworz(IdProjektu id);
  void wrocNaPoczatek();
  void pokazBlad(QString tekst);

  // --- All projects on their way to another place. The progress screen stands meanwhile, so that
  // nobody opens or makes one; then the screen of before is back.
  void zacznijPrzenosic();
  void skonczPrzenosic();
  bool przenosi() const { return przedPrzenosinami_.has_value(); }

  // --- Projects. They are read beside everything else: their drive may be asleep.
  const std::vector<ProjektInfo>& listaProjektow() const { return listaProjektow_; }
  const QString& brakProjektow() const { return brakProjektow_; }  // why there is no list; else ""
  bool znaProjekty() const { return pokazanyOdczyt_ > 0; }         // they were read

  void odswiezProjekty();
  QCoro::Task<> wczytajProjekty();  // the same, for whoever needs them
  // When the user comes back to the window: projects may have come from the trash, with their drive
  // or from an assistant.
  void dogonProjekty();

  // Into the trash. Of a project that stays, `nieusuniety` tells why; where there is no trash, who
  // asks again deletes it for ever.
  void usunProjekt(IdProjektu id);
  struct Nieusuniety {
    IdProjektu id;
    bool bezKosza = false;
    QString powod;
    friend bool operator==(const Nieusuniety&, const Nieusuniety&) = default;
  };
  const std::optional<Nieusuniety>& nieusuniety() const { return nieusuniety_; }

  // --- Models
  const std::optional<ZasobyInfo>& zasoby() const { return zasoby_; }
  const std::vector<ModelInfo>& listaModeli() const { return listaModeli_; }
  const ModelInfo* model() const;  // null: none is offered
  // Not when the program's own small model answers to its name: that one only hears that one
  // speaks.
  bool znaSlowa(const ModelInfo& model) const;

  void sprawdzZasoby();
  void ustawModel(std::string id);  // not while a recording is on its way

  // --- What lies over the start screens: "ustawienia", "zmiany", "zgloszenie", "sciagawka"
  const std::optional<std::string>& nakladka() const { return nakladka_; }
  void pokaz(std::optional<std::string> nakladka);

  std::string kontekstZgloszenia() const;  // for a problem report

 private:
  void ustawFaze(Faza faza);
  void pracuj(std::string etap, double ulamek) { ustawFaze(FazaPraca{std::move(etap), ulamek}); }
  void zmienPliki(std::vector<std::string> pliki);

  void postep(const std::string& etap, double ulamek);

  void ruszaj(QCoro::Task<> droga);  // all of these run through it
  QCoro::Task<> tnijPlik(std::string plik);
  QCoro::Task<> tnijKlipy(std::vector<std::string> klipy);
  QCoro::Task<> synchronizuj(std::vector<std::string> pliki);
  // `synchro`: recordings that were lined up, of which `plik` gives the time.
  QCoro::Task<> analizuj(std::string plik, OpcjeAnalizy opcje,
                         std::vector<PlikSynchroDto> synchro = {}, bool wypelnij = true);
  QCoro::Task<> otworzProjekt(IdProjektu id);
  QCoro::Task<> wyrzucProjekt(IdProjektu id);

  QCoro::Task<> zmierzKarty();
  QCoro::Task<double> sekundyAudio(std::vector<std::string> pliki);
  QCoro::Task<> sprawdzNagraneRazem(std::vector<std::string> pliki);

  Faza faza_;
  std::optional<Faza> przedPrzenosinami_;
  std::optional<Tryb> tryb_;
  std::vector<std::string> pliki_;
  std::uint64_t wersjaPlikow_ = 0;  // of `pliki_`
  std::string nazwa_;
  bool krokNazwy_ = false, wspolneNagranie_ = false;
  bool synchroWybrane_ = false;  // by the user
  std::vector<ProjektInfo> listaProjektow_;
  QString brakProjektow_;
  std::uint64_t odczyt_ = 0, pokazanyOdczyt_ = 0;  // of the projects: the last begun, the shown
  std::optional<Nieusuniety> nieusuniety_;
  std::optional<ZasobyInfo> zasoby_;
  std::vector<ModelInfo> listaModeli_;
  std::string wybranyModel_;
  std::optional<std::string> nakladka_;
  Eta eta_{Ustawienia::wspolne()};
  Zycie zycie_;
};

// "3 days ago", for seconds since 2001-01-01 UTC.
QString dataWzgledna(double sekundy);

}  // namespace muravel::interfejs
