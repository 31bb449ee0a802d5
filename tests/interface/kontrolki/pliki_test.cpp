/*
 * Types names into the file dialog and checks which paths come back. The helper wpisz plays the
 * user from the opening of the dialog to its answer, and keeps the folder it opened in. Each test
 * has a folder of its own, so nothing that exists elsewhere affects the result.
 */
#include "interface/kontrolki/pliki.h"

#include <QFileDialog>
#include <QLineEdit>

#include "interface/okno_probne.h"
#include "interface/poczekaj.h"
#include "katalog_probny.h"

namespace muravel::interfejs {
namespace {

struct Pliki : testing::Test {
  // What is chosen by who types this into the dialog; and the folder that it opened in.
  std::string wpisz(PytanieOPliki pytanie, const QString& tekst) {
    auto odpowiedz = wybierzPliki(zycie, &okno, std::move(pytanie));
    QFileDialog* dialog = nullptr;
    EXPECT_TRUE(doczekaj([&] { return (dialog = okno.findChild<QFileDialog*>()); }));
    otwarty = dialog->directory().path().toStdString();
    dialog->findChild<QLineEdit*>()->setText(tekst);
    // accept is protected in QFileDialog but public in QDialog; being virtual, it still runs the
    // file dialog's version.
    static_cast<QDialog*>(dialog)->accept();
    const std::vector<std::string> wybrane = poczekaj(std::move(odpowiedz));
    // Carries out the dialog's pending deletion now, or findChild could find this old dialog in
    // the next call.
    QCoreApplication::sendPostedEvents(dialog, QEvent::DeferredDelete);
    return wybrane.empty() ? "" : wybrane.front();
  }

  const KatalogProbny folder;
  Zycie zycie;
  OknoProbne okno;
  std::string otwarty;
};

// Of Interview "final".mp4 only final.mp4 was left.
TEST_F(Pliki, ANewFileIsCalledWhatWasTyped) {
  // The extension is added unless the name already ends in it, in either case: "talk.v2" gains
  // .mp4, "talk.MP4" stays.
  const std::pair<const char*, const char*> nazwy[] = {
      {"talk", "talk.mp4"},
      {"talk.v2", "talk.v2.mp4"},
      {"talk.MP4", "talk.MP4"},
      {"Interview \"final\".mp4", "Interview \"final\".mp4"},
      {"\"a\" \"b\"", "\"a\" \"b\".mp4"},
      {"a, b; c", "a, b; c.mp4"},
  };
  for (const auto& [wpisane, nazwa] : nazwy)
    EXPECT_EQ(wpisz({.co = PytanieOPliki::Co::nowy,
                     .opisRozszerzen = "MP4",
                     .rozszerzenia = {"mp4"},
                     .nazwa = "x.mp4",
                     .skad = folder.sciezka()},
                    wpisane),
              folder / nazwa);
}

TEST_F(Pliki, TheNextDialogOpensInTheFolderThatWasTyped) {
  const std::filesystem::path glebiej = folder / "a" / "b";
  std::filesystem::create_directories(glebiej);
  const PytanieOPliki pytanie{.co = PytanieOPliki::Co::nowy, .rozszerzenia = {"wav"}};
  EXPECT_EQ(wpisz(pytanie, QString::fromStdString(glebiej / "x")), glebiej / "x.wav");
  // Neither question names a folder, so this one opens where the previous file was placed.
  wpisz(pytanie, "y");
  EXPECT_EQ(otwarty, glebiej);
}

}  // namespace
}  // namespace muravel::interfejs
