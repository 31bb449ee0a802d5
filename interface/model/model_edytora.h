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
#include "interface/model/eksport.h"
#include "interface/model/kamery.h"
#include "interface/model/luz.h"
#include "interface/model/sciezki.h"
#include "interface/model/tablice_kolorow.h"

namespace muravel::interfejs {

// What the project's source is like. Of joined clips it is the first one, with the first picture
// that there is among them: a jingle may come before the film.
QCoro::Task<Sonda> obejrzyjZrodlo(Zycie& czyj, std::string zrodlo, std::vector<KlipInfo> klipy);

class ModelEdytora {
  Otoczenie otoczenie_;

 public:
  // Without a player the model edits all the same.
  explicit ModelEdytora(ProjektOtwarty projekt, GraczMontazu& odtwarzacz = brakOdtwarzacza());
  ModelEdytora(const ModelEdytora&) = delete;
  ModelEdytora& operator=(const ModelEdytora&) = delete;

  GraczMontazu& odtwarzacz() { return otoczenie_.odtwarzacz; }
  Zmiany& zmiany() { return otoczenie_.zmiany; }      // anything that can be seen
  Zmiany& doZapisu() { return otoczenie_.doZapisu; }  // anything that is saved

  // The recording, its words and its sound.
  Nagranie nagranie;

 private:
  OtwartyMontaz otwarty_{otworzMontaz(nagranie)};

 public:
  // The pieces, and how their time maps to the recording's.
  Montaz montaz{otwarty_.stan};
  // The analysis's cuts, wherever they are now; how sure it was of them, and what was moved.
  CieciaModelu ciecia{nagranie, montaz};
  Kolory kolory{nagranie, montaz, ciecia};
  // Where the user is, sees and works.
  Glowica glowica{nagranie, montaz, otoczenie_, otwarty_.playhead};
  Widok widok{montaz, glowica, otoczenie_};
  Wybor wybor{nagranie, montaz, kolory, glowica, widok, otoczenie_};
  // The way of every edit, and back.
  Historia historia{montaz, glowica, widok, wybor, otoczenie_};

  // Splitting, deleting, joining; edges and anchors; slack and frames.
  Edycja edycja{nagranie, montaz, glowica, wybor, historia};
  Granice granice{nagranie, montaz, glowica, widok, ciecia, wybor, historia, otoczenie_};
  Luz luz{nagranie, montaz, glowica, historia, otoczenie_};
  // The edit as the transcript has it, and edits through it.
  Transkrypcja tekst{nagranie, montaz, glowica, ciecia, wybor, otoczenie_};
  EdycjaTekstem edycjaTekstem{nagranie, montaz, granice, ciecia, tekst, historia, otoczenie_};

  // Of a project with several recordings or tracks.
  Kamery kamery{nagranie, montaz, glowica, wybor, historia, otoczenie_};
  Sciezki sciezki{nagranie, otoczenie_};
  TabliceKolorow tablice{nagranie, glowica, kamery, otoczenie_};

  DziennikOdsluchu dziennik{nagranie, montaz, glowica, historia};  // what was listened to
  Zapis zapis{nagranie, montaz,  glowica,  historia,  kamery,
              sciezki,  tablice, dziennik, otoczenie_};                     // on the disk
  Eksport eksport{nagranie, montaz, sciezki, dziennik, zapis, otoczenie_};  // as a file

  const ListaFragmentow& segments() const { return montaz.segments(); }
  const std::vector<std::string>& klipyBezMowy() const { return otwarty_.klipyBezMowy; }

  // A diagnostic line, with MURAVEL_DEBUG=1 only.
  template <class... A>
  void log(fmt::format_string<A...> tekst, A&&... argumenty) const {
    otoczenie_.log(tekst, std::forward<A>(argumenty)...);
  }

  // What the recording's file holds: the edit goes onto the frames of its video.
  void poznajMedia(const Sonda& sonda);

  // The delete key takes what is selected where the user works: stretches of picture, then words or
  // a marker in the transcript, or pieces on the timeline.
  void usunKlawiszem();

 private:
  static GraczMontazu& brakOdtwarzacza();
};

}  // namespace muravel::interfejs
