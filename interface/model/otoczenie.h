// What every part of the model has around it.
#pragma once
#include <fmt/format.h>

#include <functional>

#include "interface/podstawy/srodowisko.h"
#include "interface/podstawy/zmiany.h"

namespace muravel::interfejs {

// Whoever plays the edit, as the model sees it. This one plays nothing: what the MCP server and
// most tests need. It outlives the model.
class GraczMontazu {
 public:
  virtual ~GraczMontazu() = default;

  virtual bool gra() const { return false; }
  virtual void graj() {}  // from the playhead on
  virtual void stop() {}  // the playhead stands when this returns

  // The playhead was put somewhere else: what plays goes on from there.
  virtual void skok([[maybe_unused]] double skad, [[maybe_unused]] double dokad) {}
  // An edit has given what plays another place: it goes on there.
  virtual void przesunieto([[maybe_unused]] double skad, [[maybe_unused]] double dokad) {}
  // The volumes of the tracks have changed, or which of them are heard.
  virtual void zmienMiks() {}
  // The edit or its pictures have changed. Called for every edit, and never during a drag.
  virtual void przeplanuj() {}

  // FastCut hurries through long pieces and takes its time at cuts.
  virtual bool fastCut() const { return false; }
  virtual void ustawFastCut([[maybe_unused]] bool wlaczony) {}
  virtual double tempo() const { return 1; }  // now
};

struct Otoczenie {
  GraczMontazu& odtwarzacz;
  Zmiany zmiany;    // something that can be seen has changed
  Zmiany doZapisu;  // something that is saved with the project has changed

  // A diagnostic line, with MURAVEL_DEBUG=1 only.
  template <class... A>
  void log(fmt::format_string<A...> tekst, A&&... argumenty) const {
    if (srodowisko::debug.wlaczona()) wypisz(fmt::format(tekst, std::forward<A>(argumenty)...));
  }
  std::function<std::string()> stan;  // what each line ends with

  // What went wrong while the user's work goes on stands in the journal, once in a row.
  void awaria(std::string_view gdzie, const std::exception& blad) const;
  mutable std::string ostatniaAwaria;

 private:
  void wypisz(const std::string& tekst) const;
};

}  // namespace muravel::interfejs
