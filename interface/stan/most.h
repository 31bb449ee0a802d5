// The link to editing programs that run beside this one: a folder that both sides read and write.
// Over there a small part of ours takes part in it, as a script or an extension (most/ in the
// sources, InstalatorMostu puts them in place). In Muravel/Most in the user's data folder:
//
//   muravel.json               this program: where it lies, its language and version
//   do_muravela/*.json         recordings to open: {"host": "resolve", "pliki": ["/a.mov"]}
//   resolve/, premiere/        one for each of the programs:
//     obecny.json                it is there: {"czas": 1767225600, "projekt": "Film"}
//     do_hosta/ID.json           what it is to do: {"rodzaj": "os", "xml": "/a.xml", "nazwa": "A"}
//     odpowiedzi/ID.json         what became of it: {"ok": true, "nazwa": "A 2"}, {"blad": "…"}
//     osie/                      the timelines
//
// The other side may be killed, late, or in the middle of writing: what can't be read now is read
// later. Everything here belongs to the interface's thread.
#pragma once
#include <QCoroTask>
#include <QString>
#include <filesystem>
#include <functional>
#include <map>
#include <optional>
#include <vector>

#include "interface/podstawy/bledy.h"
#include "interface/podstawy/czas.h"
#include "interface/podstawy/zmiany.h"
#include "interface/stan/instalator_mostu.h"

namespace muravel::interfejs {

const char* folderProgramu(ProgramMostu program);  // "resolve"
QString nazwaProgramu(ProgramMostu program);       // "Resolve"

struct ObecnoscProgramu {
  double czas = 0;  // seconds since 1970-01-01 UTC
  std::optional<std::string> projekt;
};

// Recordings that another program sent.
struct ZadanieMostu {
  std::string host;
  std::vector<std::string> pliki;

  QString nadawca() const;  // as people know it
};

struct OdpowiedzMostu {
  std::optional<std::string> nazwa;  // that the timeline got
};

class Most {
 public:
  static Most& wspolny();

  Most(std::filesystem::path folder, InstalatorMostu instalator,
       std::chrono::milliseconds najdluzej);  // that it waits for an answer

  Zmiany zmiany;  // a program came or went, or has another project; a task came

  void start();    // once; from now on it looks by itself
  void odswiez();  // looks now

  bool istniejeTu(ProgramMostu program) const { return instalator_.istniejeTu(program); }
  bool polaczony(ProgramMostu program) const { return polaczone_.contains(program); }
  std::optional<QString> nazwaProjektu(ProgramMostu program) const;
  QString powodNiedostepnosci(ProgramMostu program);

  // Sends a timeline: exported into a new folder, then given to the program. Fails with a text to
  // show; when `przerwane` says so it stops waiting, and fails with bledy::przerwano.
  std::filesystem::path katalogWysylki(ProgramMostu program) const;
  QCoro::Task<OdpowiedzMostu> wyslij(Zycie& wolajacy, std::filesystem::path os,
                                     ProgramMostu program, std::string nazwa,
                                     std::function<bool()> przerwane);

  // One at a time waits here until somebody takes it.
  const std::optional<ZadanieMostu>& zadanie() const { return zadanie_; }
  std::optional<ZadanieMostu> wez() { return std::exchange(zadanie_, std::nullopt); }

 private:
  using Obecne = std::map<ProgramMostu, ObecnoscProgramu>;

  std::filesystem::path folder(ProgramMostu program) const;
  void przygotuj();
  void posprzataj() const;
  Obecne obecne() const;
  std::optional<ZadanieMostu> najstarszeZadanie() const;

  std::filesystem::path folder_;
  InstalatorMostu instalator_;
  std::chrono::milliseconds najdluzej_;
  Obecne polaczone_;
  std::optional<ZadanieMostu> zadanie_;
  Minutnik zegar_{[this] { odswiez(); }};
};

}  // namespace muravel::interfejs
