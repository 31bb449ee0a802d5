// The edit of one opened project, without a window. Whoever edits works on this: the editor's
// screen, the MCP server, the self-tests. All on the interface's thread.
//
// Each part knows one thing and stands in a header of its own; here they are wired:
//
//   ModelEdytora model(co_await rdzen::otworzProjekt(zycie_, id));
//   model.zmiany().sluchaj(zycie_, [this] { update(); });
//   model.edycja.split(12.5);
//   model.historia.undo();
#pragma once
#include "interface/model/edycja.h"

namespace muravel::interfejs {

class ModelEdytora {
  Otoczenie otoczenie_;

 public:
  // Without a player the model edits all the same.
  explicit ModelEdytora(ProjektOtwarty projekt, Odtwarzacz& odtwarzacz = brakOdtwarzacza());
  ModelEdytora(const ModelEdytora&) = delete;
  ModelEdytora& operator=(const ModelEdytora&) = delete;

  Zmiany& zmiany() { return otoczenie_.zmiany; }      // anything that can be seen
  Zmiany& doZapisu() { return otoczenie_.doZapisu; }  // anything that is saved

  Nagranie nagranie;  // the recording, its words and its sound

 private:
  OtwartyMontaz otwarty_;

 public:
  Montaz montaz;      // the pieces, and how their time maps to the recording's
  Glowica glowica;    // the playhead
  Wybor wybor;        // what is selected
  Historia historia;  // undo and redo, and the way of every edit
  Edycja edycja;      // splitting, deleting, joining

  const ListaFragmentow& segments() const { return montaz.segments(); }
  const std::vector<std::string>& klipyBezMowy() const { return otwarty_.klipyBezMowy; }

 private:
  static Odtwarzacz& brakOdtwarzacza();
};

}  // namespace muravel::interfejs
