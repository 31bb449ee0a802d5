// The edit of one opened project, without a window. Whoever edits works on this: the editor's
// screen, the MCP server, the self-tests. All on the interface's thread.
//
//   ModelEdytora model(co_await rdzen::otworzProjekt(zycie_, id));
//   model.zmiany().sluchaj(zycie_, [this] { update(); });
//   model.edycja.split(12.5);
//   model.historia.undo();
//
// Each part knows one thing and stands in a header of its own. Here they are wired, each after
// those that it uses. What a part keeps of another one's state it keeps for one version of that.
#pragma once
#include "interface/model/edycja.h"
#include "interface/model/edycja_tekstem.h"
#include "interface/model/kamery.h"
#include "interface/model/luz.h"
#include "interface/model/sciezki.h"

namespace muravel::interfejs {

class ModelEdytora {
  Otoczenie otoczenie_;

 public:
  // Without a player the model edits all the same.
  explicit ModelEdytora(ProjektOtwarty projekt, Odtwarzacz& odtwarzacz = brakOdtwarzacza());
  ModelEdytora(const ModelEdytora&) = delete;
  ModelEdytora& operator=(const ModelEdytora&) = delete;

  Odtwarzacz& odtwarzacz() { return otoczenie_.odtwarzacz; }
  Zmiany& zmiany() { return otoczenie_.zmiany; }      // anything that can be seen
  Zmiany& doZapisu() { return otoczenie_.doZapisu; }  // anything that is saved

  Nagranie nagranie;  // the recording, its words and its sound

 private:
  OtwartyMontaz otwarty_{otworzMontaz(nagranie)};

 public:
  Montaz montaz{otwarty_.stan};           // the pieces, and how their time maps to the recording's
  CieciaModelu ciecia{nagranie, montaz};  // the analysis's cuts, wherever they are now
  Kolory kolory{nagranie, montaz, ciecia};  // how sure the analysis was; what was moved
  Glowica glowica{nagranie, montaz, otoczenie_, otwarty_.playhead};   // the playhead
  Widok widok{montaz, glowica, otoczenie_};                           // zoom and scroll
  Wybor wybor{nagranie, montaz, kolory, glowica, widok, otoczenie_};  // selection, suggestions
  Historia historia{montaz, glowica, widok, wybor, otoczenie_};  // the way of every edit, and back

  Edycja edycja{nagranie, montaz, glowica, wybor, historia};  // splitting, deleting, joining
  Granice granice{nagranie, montaz, glowica,  widok,
                  ciecia,   wybor,  historia, otoczenie_};   // edges and anchors
  Luz luz{nagranie, montaz, glowica, historia, otoczenie_};  // slack and frames
  Transkrypcja tekst{nagranie, montaz, glowica, ciecia,
                     otoczenie_};  // the edit as the transcript has it
  EdycjaTekstem edycjaTekstem{nagranie, montaz,   granice,   ciecia,
                              tekst,    historia, otoczenie_};  // and edits through it
  Kamery kamery{nagranie, montaz, glowica, wybor, historia, otoczenie_};
  Sciezki sciezki{nagranie, otoczenie_};  // the project's audio tracks

  const ListaFragmentow& segments() const { return montaz.segments(); }
  const std::vector<std::string>& klipyBezMowy() const { return otwarty_.klipyBezMowy; }

  // What the recording's file holds: the edit goes onto the frames of its video.
  void poznajMedia(const Sonda& sonda);

  // The delete key takes what is selected where the user works: stretches of picture, then words or
  // a marker in the transcript, or pieces on the timeline.
  void usunKlawiszem();

 private:
  static Odtwarzacz& brakOdtwarzacza();
};

}  // namespace muravel::interfejs
