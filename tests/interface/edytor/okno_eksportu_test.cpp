// Where an exported file goes, and that nothing there is replaced unasked.
#include "interface/edytor/okno_eksportu.h"

#include <QAbstractButton>
#include <QApplication>
#include <QFileDialog>
#include <QLineEdit>
#include <QMessageBox>
#include <QTest>

#include "interface/model/projekt_probny.h"
#include "interface/poczekaj.h"
#include "interface/rdzen_probny.h"
#include "interface/stan/l10n.h"
#include "katalog_probny.h"

namespace muravel::interfejs {
namespace {

using namespace std::chrono_literals;

struct EksportTest : testing::Test {
  EksportTest() {
    uruchomRdzenProbny();
    ustawJezyk("en");
    okno.show();
  }
  void zaloz(const std::string& nazwa) { zapisz(katalog / nazwa, "mine"); }

  // Exports to what the user types, who says no when the dialog asks, and then gives up.
  std::string eksportuj(ModelEdytora& model, const std::string& rodzaj, const QString& wpisane) {
    gdzie.clear();
    pytano = false;
    Minutnik uzytkownik([&] {
      if (auto* const pytanie = qobject_cast<QMessageBox*>(QApplication::activeModalWidget())) {
        pytano = true;
        pytanie->button(QMessageBox::No)->click();
      } else if (auto* const dialog = okno.findChild<QFileDialog*>()) {
        if (pytano) return dialog->reject();
        dialog->findChild<QLineEdit*>()->setText(wpisane);
        QMetaObject::invokeMethod(dialog, "accept", Qt::QueuedConnection);
      }
    });
    uzytkownik.co(20ms);
    poczekaj(zapiszEksport(zycie, &okno, model, rodzaj));
    return gdzie;
  }

  const KatalogProbny katalog;
  std::string gdzie;  // the core was told to write
  bool pytano = false;
  const Podstawa<funkcje::eksport> eksport{
      [this](IdProjektu, std::vector<Seg>, OpcjeEksportu opcje) -> WynikEksportu {
        gdzie = std::filesystem::path(opcje.plik_docelowy).filename();
        return {.plik = opcje.plik_docelowy, .pliki = {opcje.plik_docelowy}, .podsumowanie = ""};
      }};
  QWidget okno;
  Zycie zycie;
};

TEST_F(EksportTest, TheNameIsCompletedBeforeTheDialogAsks) {
  ModelProbny model{std::vector<Seg>{{0, 10000}}};
  zaloz("talk.mp4");
  zaloz("take.2.mp4");
  zaloz("notes");
  struct Przypadek {
    const char *wpisane, *plik;  // none: it asked, and nothing was written
  };
  for (const auto& [wpisane, plik] : {Przypadek{"new", "new.mp4"},
                                      {"new.MP4", "new.MP4"},
                                      {"new.v2", "new.v2.mp4"},
                                      {"notes", "notes.mp4"},
                                      {"talk", ""},
                                      {"talk.mp4", ""},
                                      {"take.2", ""}}) {
    const std::string cel = (katalog / wpisane).string();
    EXPECT_EQ(eksportuj(model, "h264", QString::fromStdString(cel)), plik) << wpisane;
    EXPECT_EQ(pytano, std::string_view(plik).empty()) << wpisane;
  }
}

TEST_F(EksportTest, FilesOfSingleClipsLeaveEarlierOnesAlone) {
  ModelProbny model{OpisProjektu{.fragmenty = {{0, 10000}}, .klipy = {{}, {}}}};
  model.eksport.osobnePliki = true;
  const QString cel = QString::fromStdString(katalog.sciezka().string());
  EXPECT_EQ(eksportuj(model, "wav", cel), "rozmowa_muravel.wav");
  zaloz("rozmowa_muravel_a.wav");
  zaloz("rozmowa_muravel 2_b.wav");
  EXPECT_EQ(eksportuj(model, "wav", cel), "rozmowa_muravel 3.wav");
}

}  // namespace
}  // namespace muravel::interfejs
