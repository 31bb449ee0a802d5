/*
 * Fills the settings section for the editing programs: for each one a name, a line telling whether
 * it is connected or why it isn't available, and instructions. The shared Most supplies the
 * connection, and its changes rewrite that line.
 */
#include "interface/ekrany/panele_ustawien.h"
#include "interface/kontrolki/uklad.h"
#include "interface/stan/l10n.h"
#include "interface/stan/most.h"

namespace muravel::interfejs {
namespace {

struct SekcjaMostu : QWidget {
  SekcjaMostu() {
    auto* const pion = uklad(this, 10);
    pion->addWidget(naglowekSekcji(T("Editing programs")));
    program(*pion, ProgramMostu::resolve, "DaVinci Resolve",
            T("To connect, choose Workspace > Scripts > Muravel in Resolve 19.1.1 or newer. Choose "
              "it again to send the selected clips here. It can't work in the free edition from "
              "21.1 on."));
    // Anything added below this return is also skipped where the second program doesn't exist.
    if (!Most::wspolny().istniejeTu(ProgramMostu::premiere)) return;
    program(*pion, ProgramMostu::premiere, "Premiere Pro",
            T("To connect, start Premiere Pro 15.4 or newer after Muravel and open a project. "
              "Window > Extensions > Muravel sends the selected clips here. It can't work in "
              "versions that no longer load CEP extensions."));
  }

  void program(QVBoxLayout& sekcja, ProgramMostu ktory, const char* nazwa, const QString& jak) {
    QVBoxLayout& pion = *new QVBoxLayout;
    pion.setSpacing(4);
    sekcja.addLayout(&pion);
    pion.addWidget(new Napis(nazwa, Typo::strong()));
    auto* const stan = notka();
    // Captured by value, since the listener runs after program() has returned. It is called once
    // by hand because listening alone only reacts to later changes.
    const auto odswiez = [=] {
      Most& most = Most::wspolny();
      const bool jest = most.polaczony(ktory);
      stan->ustawTekst(jest ? T("connected") : most.powodNiedostepnosci(ktory));
      stan->ustawKolor(jest ? Barwy::zielony : Barwy::tekst);
    };
    odswiez();
    Most::wspolny().zmiany.sluchaj(zycie, odswiez);
    pion.addWidget(stan);
    pion.addWidget(notka(jak));
  }

  Zycie zycie;
};

}  // namespace

QWidget* sekcjaMostu() { return new SekcjaMostu; }

}  // namespace muravel::interfejs
