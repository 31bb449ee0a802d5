// The edit as a file. The core makes one at a time.
#pragma once
#include <QCoroTask>
#include <QString>
#include <filesystem>
#include <map>

#include "interface/model/zapis.h"
#include "interface/stan/most.h"

namespace muravel::interfejs {

class Wysylka;

class Eksport {
 public:
  Eksport(const Nagranie& nagranie, const Montaz& montaz, const Sciezki& sciezki,
          const DziennikOdsluchu& dziennik, Zapis& zapis, Otoczenie& otoczenie)
      : nagranie_(nagranie),
        montaz_(montaz),
        sciezki_(sciezki),
        dziennik_(dziennik),
        zapis_(zapis),
        otoczenie_(otoczenie) {}
  Eksport(const Eksport&) = delete;
  Eksport& operator=(const Eksport&) = delete;
  ~Eksport() { anuluj(); }

  // What there is to say about the last one: for 8 s, then it fades.
  struct Komunikat {
    enum { zapisany, wyslany, przerwany, blad } jaki = blad;
    QString tekst;
    std::string plik{};  // that was saved
    bool gasnie = false;
  };

  // Saves the edit first. The files that it wrote; none when it failed, which `komunikat` explains,
  // or when another one still runs. `rodzaj` is a format of the core: "h264", "wav", "fcp7"…
  // With a program the timeline is handed to it.
  QCoro::Task<std::vector<std::string>> eksportuj(std::string rodzaj, std::filesystem::path plik,
                                                  std::optional<ProgramMostu> dokad = {});
  void anuluj();

  // The timeline to an editing program that runs beside this one.
  QCoro::Task<> wyslijDo(ProgramMostu program);
  std::optional<QString> mostZablokowany(ProgramMostu program) const;  // why that can't be

  bool trwa() const { return trwa_; }
  double postep() const { return postep_; }
  const std::optional<Komunikat>& komunikat() const { return komunikat_; }
  static bool wToku() { return wToku_ > 0; }  // any in this process: it mustn't end now

  bool osobnePliki = false;    // one for every clip of a joined recording
  Wysylka* wysylka = nullptr;  // who gets the corrections of each; null: nobody

  // Formats that this project can't have, with the reason.
  void wczytajNiedostepne();  // looks at the recordings: never from painting or a timer
  const std::map<std::string, QString>& niedostepne() const { return niedostepne_; }

  std::string domyslnaNazwa() const;  // without an extension
  std::string nazwaDlaMostu() const;  // of a timeline in another program
  // The mix leaves out tracks that people may expect in the file.
  bool odsluchOdcinaSciezki() const;

  // Opens the folder of the exported file, while `komunikat` tells of it.
  void pokazWFolderze() const;

 private:
  QCoro::Task<WynikEksportu> wykonaj(std::string rodzaj, std::filesystem::path plik, bool osobno);
  QCoro::Task<std::vector<ZrodloMiksu>> slychac();
  QCoro::Task<Komunikat> oddaj(std::filesystem::path os, ProgramMostu program);
  void przekazKorekty(const WynikEksportu& wynik, const IdProjektu& projekt,
                      const std::vector<Seg>& segmenty, const OpcjeEksportu& opcje);
  void powiedz(Komunikat komunikat);
  void zgas();
  void odczytajPostep();

  const Nagranie& nagranie_;
  const Montaz& montaz_;
  const Sciezki& sciezki_;
  const DziennikOdsluchu& dziennik_;
  Zapis& zapis_;
  Otoczenie& otoczenie_;

  static inline int wToku_ = 0;
  bool trwa_ = false, przerwany_ = false;
  double postep_ = 0;
  std::optional<Komunikat> komunikat_;
  std::map<std::string, QString> niedostepne_;
  Minutnik odczyt_{[this] { odczytajPostep(); }}, gasniecie_{[this] { zgas(); }};
  Zycie zycie_;
};

}  // namespace muravel::interfejs
