// Where an exported file goes, and that nothing there is replaced unasked.
#include "interface/edytor/okno_eksportu.h"

#include <QAbstractButton>
#include <QApplication>
#include <QFileDialog>
#include <QLineEdit>
#include <QMessageBox>
#include <QTest>

#include "interface/kontrolki/kontrolka.h"
#include "interface/model/projekt_probny.h"
#include "interface/poczekaj.h"
#include "interface/rdzen_probny.h"
#include "interface/stan/l10n.h"
#include "katalog_probny.h"

namespace muravel::interfejs {
namespace {

using namespace std::chrono_literals;

// The tests work on a dialog that really opens, while the core's export is replaced by a lambda
// that keeps what it was told and writes nothing. So the only files in katalog are those that a
// test puts there with zaloz(), and a question about replacing can come from nothing else.
struct EksportTest : testing::Test {
  EksportTest() {
    uruchomRdzenProbny();
    ustawJezyk("en");
    okno.show();
  }
  void zaloz(const std::string& nazwa) { zapisz(katalog / nazwa, "mine"); }

  // Exports to what the user types, who says no when the dialog asks, and then gives up.
  std::string eksportuj(ModelEdytora& model, const std::string& rodzaj, const QString& wpisane) {
    // One test calls this many times. A name or a question left from the previous round would pass
    // for the result of this one.
    gdzie.clear();
    pytano = false;
    // The export waits for its dialog, so the answers have to come from a timer while poczekaj()
    // runs. The question is looked for first: it lies over the file dialog, which still exists
    // below it.
    Minutnik uzytkownik([&] {
      if (auto* const pytanie = qobject_cast<QMessageBox*>(QApplication::activeModalWidget())) {
        pytano = true;
        pytanie->button(QMessageBox::No)->click();
      } else if (auto* const dialog = okno.findChild<QFileDialog*>()) {
        // After the No the file dialog is open again. Rejecting it ends the export without a call
        // to the core, and gdzie stays empty.
        if (pytano) return dialog->reject();
        dialog->findChild<QLineEdit*>()->setText(wpisane);
        // Queued, so that this callback returns first. Called directly, accept() could stay in the
        // question that it opens, and the next tick is what has to answer that.
        QMetaObject::invokeMethod(dialog, "accept", Qt::QueuedConnection);
      }
    });
    uzytkownik.co(20ms);
    poczekaj(zapiszEksport(zycie, &okno, model, rodzaj));
    return gdzie;
  }

  const KatalogProbny katalog;
  std::string gdzie;    // the core was told to write
  OpcjeEksportu opcje;  // and everything else that it was told
  bool pytano = false;
  const Podstawa<funkcje::eksport> eksport{
      [this](IdProjektu, std::vector<Seg>, OpcjeEksportu podane) -> WynikEksportu {
        opcje = podane;
        // Only the name is kept, so that the tests can compare it without knowing the folder.
        gdzie = std::filesystem::path(opcje.plik_docelowy).filename();
        return {.plik = opcje.plik_docelowy, .pliki = {opcje.plik_docelowy}, .podsumowanie = ""};
      }};
  const Podstawa<funkcje::sciezki_projektu> jednaSciezka{
      [](auto) { return std::vector<SciezkaInfo>(); }};
  QWidget okno;
  Zycie zycie;
};

// The question is about the completed name, not the typed one. "talk" becomes talk.mp4, which
// exists, so it asks; "notes" exists as it stands, but notes.mp4 doesn't, so it doesn't ask. An
// ending counts only if it is the format's own, in either case of letters: "new.v2" still gets its
// .mp4.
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

// With separate files the user chooses a folder, and the name is made up. It is taken as soon as
// one clip's file has it: "rozmowa_muravel" is ruled out by its _a file, "rozmowa_muravel 2" by
// its _b file, so the third one is used.
TEST_F(EksportTest, FilesOfSingleClipsLeaveEarlierOnesAlone) {
  ModelProbny model{OpisProjektu{.fragmenty = {{0, 10000}}, .klipy = {{}, {}}}};
  model.eksport.osobnePliki = true;
  const QString cel = QString::fromStdString(katalog.sciezka().string());
  EXPECT_EQ(eksportuj(model, "wav", cel), "rozmowa_muravel.wav");
  EXPECT_TRUE(opcje.osobno);
  zaloz("rozmowa_muravel_a.wav");
  zaloz("rozmowa_muravel 2_b.wav");
  EXPECT_EQ(eksportuj(model, "wav", cel), "rozmowa_muravel 3.wav");
}

// A format added as a trial wrote a WAV under its own name.
TEST_F(EksportTest, EveryTileGivesItsFormat) {
  ModelProbny model{std::vector<Seg>{{0, 10000}}};
  std::string rodzaj;
  for (const auto& [tytul, oczekiwany, rozszerzenie] :
       {std::tuple{"ProRes 422 HQ", "prores-hq", ".mov"},
        {"ProRes 422", "prores-standard", ".mov"},
        {"ProRes 422 LT", "prores-lt", ".mov"},
        {"ProRes Proxy", "prores-proxy", ".mov"},
        {"ProRes 4444", "prores-4444", ".mov"},
        {"H.264 MP4", "h264", ".mp4"},
        {"WAV 24-bit stereo", "wav", ".wav"},
        {"M4A AAC", "m4a", ".m4a"},
        {"FCPXML Final Cut, Resolve", "fcpxml", ".fcpxml"},
        {"XML Premiere", "fcp7", ".xml"}}) {
    QWidget pod;
    pod.resize(1280, 720);
    // Emptied in each round: a tile that isn't found or doesn't answer then fails below, and
    // doesn't pass with the format of the one before.
    rodzaj.clear();
    QWidget* const wybor = oknoEksportu(pod, model, Tryb::scripted,
                                        {.zamknij = [] {}, .zapisz = [&](auto r) { rodzaj = r; }});
    for (QWidget* const kafel : wybor->findChildren<QWidget*>())
      if (kafel->accessibleName() == tytul) dynamic_cast<Kontrolka&>(*kafel).kliknij();
    // Without a format there is nothing to export, so the test stops here. Five of the formats end
    // in x.mov and still no question comes, because the replaced export leaves no file behind.
    ASSERT_EQ(rodzaj, oczekiwany) << tytul;
    const QString cel = QString::fromStdString((katalog / "x").string());
    EXPECT_EQ(eksportuj(model, rodzaj, cel), std::string("x") + rozszerzenie);
    EXPECT_EQ(opcje.rodzaj, oczekiwany);
    EXPECT_EQ(opcje.plik_docelowy.parent_path(), katalog.sciezka());
  }
}

// Nobody knew before the export had failed.
TEST_F(EksportTest, TheWindowSaysWhenAClipIsAway) {
  zaloz("a.wav");
  // One clip has its file and the other doesn't, so the message has to name the right one.
  ModelProbny model{
      OpisProjektu{.fragmenty = {{0, 10000}},
                   .klipy = {{"a", (katalog / "a.wav").string()}, {"b", "/not there/b.wav"}}}};
  QWidget* const wybor = oknoEksportu(okno, model, Tryb::scripted, {});
  EXPECT_TRUE(std::ranges::any_of(wybor->findChildren<QWidget*>(), [](const QWidget* napis) {
    return napis->accessibleName().startsWith("“b.wav” is not there any more");
  }));
}

}  // namespace
}  // namespace muravel::interfejs
