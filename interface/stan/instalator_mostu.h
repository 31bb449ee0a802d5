// Puts our side of the exchange (most.h) into the editing programs that this computer has: a script
// into DaVinci Resolve, an extension into Premiere Pro.
#pragma once
#include <filesystem>
#include <optional>

namespace muravel::interfejs {

enum class ProgramMostu { resolve, premiere };
inline constexpr ProgramMostu programyMostu[] = {ProgramMostu::resolve, ProgramMostu::premiere};

class InstalatorMostu {
 public:
  struct Miejsca {
    std::filesystem::path zrodla;  // the folder `most` beside this program
    std::filesystem::path dane;    // the user's data folder
    // Where Windows keeps programs; none: this is Linux, for which there is only Resolve.
    std::optional<std::filesystem::path> programy;
  };
  explicit InstalatorMostu(Miejsca miejsca) : miejsca_(std::move(miejsca)) {}
  static InstalatorMostu tegoKomputera();

  bool istniejeTu(ProgramMostu program) const {  // whether it is made for this system
    return program == ProgramMostu::resolve || miejsca_.programy;
  }
  bool zainstalowany(ProgramMostu program);  // the editing program itself; looked at every 10 s

  // True when an older script was replaced in Resolve, where it may still run. What fails is
  // printed.
  bool zainstaluj();

  std::filesystem::path katalogSkryptowResolve() const;
  std::filesystem::path katalogRozszerzeniaPremiere() const;

 private:
  bool jestResolve() const;
  bool jestPremiere() const;
  bool zainstalujResolve() const;
  void zainstalujPremiere() const;

  Miejsca miejsca_;
  double sprawdzone_ = -1e9;
  bool resolve_ = false, premiere_ = false;
};

}  // namespace muravel::interfejs
