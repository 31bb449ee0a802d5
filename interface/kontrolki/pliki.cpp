/*
 * Asks the user for files, a folder or the name of a new file, and returns their paths.
 * wybierzPliki tries the desktop's portal first and, when that yields no result at all, builds a
 * Qt dialog and waits for its signals. Both ways end in one list, empty when nothing was chosen.
 * The folder last used is kept in a variable shared by all questions, so the next one opens there
 * unless it names its own.
 */
#include "interface/kontrolki/pliki.h"

#include <QCoreApplication>
#include <QDir>
#include <QFileDialog>
#include <QHeaderView>
#include <QLibraryInfo>
#include <QLineEdit>
#include <QMessageBox>
#include <QStandardPaths>
#include <QStorageInfo>
#include <QTranslator>
#include <QTreeView>

#include "interface/kontrolki/portal.h"
#include "interface/podstawy/czas.h"
#include "interface/stan/l10n.h"
#include "wspolne/formaty.h"

namespace muravel::interfejs {
namespace {

// The dialog's own texts in the user's language, as long as it is open.
void mowJakUzytkownik(QFileDialog& dialog) {
  if (jezyk() != Jezyk::polski) return;
  // As a child of the dialog the translator is deleted with it, and its destructor takes it out of
  // the application again.
  auto* const tlumacz = new QTranslator(&dialog);
  if (tlumacz->load("qtbase_pl", QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
    QCoreApplication::installTranslator(tlumacz);
}

QList<QUrl> znaneFoldery() {
  QList<QUrl> wynik;
  for (const auto miejsce : {QStandardPaths::HomeLocation, QStandardPaths::DesktopLocation,
                             QStandardPaths::DocumentsLocation, QStandardPaths::MoviesLocation,
                             QStandardPaths::MusicLocation, QStandardPaths::DownloadLocation}) {
    const QUrl folder = QUrl::fromLocalFile(QStandardPaths::writableLocation(miejsce));
    // Two standard locations can name the same folder, and some may not exist; neither should give
    // an extra entry.
    if (QFileInfo::exists(folder.toLocalFile()) && !wynik.contains(folder)) wynik << folder;
  }
  for (const QStorageInfo& dysk : QStorageInfo::mountedVolumes())  // cards and drives
    for (const char* gdzie : {"/media/", "/run/media/", "/mnt/"})
      if (dysk.rootPath().startsWith(gdzie)) wynik << QUrl::fromLocalFile(dysk.rootPath());
  // What the user has marked in the desktop's own dialogs: an address a line, then its name.
  QFile zakladki(QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) +
                 "/gtk-3.0/bookmarks");
  if (zakladki.open(QIODevice::ReadOnly))
    for (const QByteArray& linia : zakladki.readAll().split('\n')) {
      const QUrl folder = QUrl::fromEncoded(linia.split(' ').front());
      if (folder.isLocalFile() && QFileInfo(folder.toLocalFile()).isDir() &&
          !wynik.contains(folder))
        wynik << folder;
    }
  return wynik;
}

// Only what somebody needs who looks for a recording. The desktop's own dialog has none of these.
void uprosc(QFileDialog& dialog) {
  dialog.setViewMode(QFileDialog::Detail);
  // These are the object names Qt gives to the parts of its own dialog. Every lookup here copes
  // with a part that is not found.
  for (const char* nazwa : {"listModeButton", "detailModeButton"})
    if (auto* const przycisk = dialog.findChild<QWidget*>(nazwa)) przycisk->hide();
  if (auto* const foldery = dialog.findChild<QWidget*>("sidebar")) foldery->setMinimumWidth(150);
  auto* const lista = dialog.findChild<QTreeView*>("treeView");
  if (!lista) return;
  // The order must match the columns of Qt's file model, since the values serve as column numbers.
  enum Kolumna { nazwa, rozmiar, rodzaj, zmieniony };
  lista->hideColumn(rodzaj);
  // Otherwise the date column would stretch as well and not keep its 160 pixels.
  lista->header()->setStretchLastSection(false);
  lista->header()->setSectionResizeMode(nazwa, QHeaderView::Stretch);
  lista->header()->resizeSection(rozmiar, 90);
  lista->header()->resizeSection(zmieniony, 160);
}

QString ostatniFolder;  // of this run

// Asks for a new file. The name is complete before the dialog looks whether there is such a file,
// so that it asks about the one that will really be written: by itself it adds nothing to
// "talk.v2".
class NowyPlik : public QFileDialog {
 public:
  using QFileDialog::QFileDialog;

  // A name with quotes is finished here without QFileDialog. Any other gets its ending in the text
  // field first, and QFileDialog then does its usual checks on the full name.
  void accept() override {
    const QString koncowka = "." + defaultSuffix();
    // Qt takes quotes for a list of names, and of Interview "final" only the last would be left.
    if (QString nazwa = findChild<QLineEdit*>()->text(); nazwa.contains('"')) {
      // With the suffix "txt", Interview "final" becomes Interview "final".txt, and the question
      // about replacing concerns that file. Answering No leaves the dialog open.
      if (!nazwa.endsWith(koncowka, Qt::CaseInsensitive)) nazwa += koncowka;
      const QString plik = directory().absoluteFilePath(nazwa);
      if (QFileInfo::exists(plik) &&
          QMessageBox::warning(
              this, windowTitle(),
              QFileDialog::tr("%1 already exists.\nDo you want to replace it?").arg(nazwa),
              QMessageBox::Yes | QMessageBox::No, QMessageBox::No) != QMessageBox::Yes)
        return;
      // QDialog::accept only closes the dialog. The signal that QFileDialog would send has to be
      // sent by hand, or wybierzPliki would not get the path.
      emit filesSelected({plik});
      return QDialog::accept();
    }
    const QFileInfo wybrany(selectedFiles().value(0));
    // With the suffix "txt", "talk.v2" becomes "talk.v2.txt", while "talk.TXT" stays as it is. A
    // folder's name is left alone, so that accepting it can still open the folder.
    if (!defaultSuffix().isEmpty() && !wybrany.fileName().isEmpty() && !wybrany.isDir() &&
        !wybrany.fileName().endsWith(koncowka, Qt::CaseInsensitive))
      findChild<QLineEdit*>()->setText(directory().relativeFilePath(wybrany.filePath()) + koncowka);
    QFileDialog::accept();
  }
};

}  // namespace

QString nazwaPliku(const std::string& sciezka) {
  return QString::fromStdString(std::filesystem::path(sciezka).filename().string());
}

QStringList rozszerzeniaNagran() {
  QStringList wynik;
  for (const std::string_view rozszerzenie : rozszerzenia_dzwieku)
    wynik += QString::fromUtf8(rozszerzenie);
  for (const std::string_view rozszerzenie : rozszerzenia_filmow)
    wynik += QString::fromUtf8(rozszerzenie);
  return wynik;
}

namespace {

// Where the desktop has none of its own.
QFileDialog* dialogPlikow(QWidget* okno, const PytanieOPliki& pytanie) {
  using Co = PytanieOPliki::Co;
  const QString skad = QString::fromStdString(pytanie.skad.string());
  QFileDialog* const dialog = pytanie.co == Co::nowy
                                  ? new NowyPlik(okno->window(), pytanie.tytul, skad)
                                  : new QFileDialog(okno->window(), pytanie.tytul, skad);
  // Needed by the rest: uprosc and NowyPlik look for child widgets, which only Qt's own dialog
  // has.
  dialog->setOption(QFileDialog::DontUseNativeDialog);
  dialog->setAttribute(Qt::WA_DeleteOnClose);
  mowJakUzytkownik(*dialog);
  dialog->setSidebarUrls(znaneFoldery());
  dialog->resize(860, 540);
  dialog->setFileMode(pytanie.co == Co::folder  ? QFileDialog::Directory
                      : pytanie.co == Co::wiele ? QFileDialog::ExistingFiles
                      : pytanie.co == Co::nowy  ? QFileDialog::AnyFile
                                                : QFileDialog::ExistingFile);
  dialog->setOption(QFileDialog::ShowDirsOnly, pytanie.co == Co::folder);
  dialog->setOption(QFileDialog::HideNameFilterDetails);
  if (pytanie.co == Co::nowy) {
    dialog->setAcceptMode(QFileDialog::AcceptSave);
    // NowyPlik::accept reads this suffix back. With no extensions given it is empty.
    dialog->setDefaultSuffix(pytanie.rozszerzenia.value(0));
    dialog->selectFile(pytanie.nazwa);
  }
  // "recordings" with wav and mp3 gives "recordings (*.wav *.mp3)"; the option set above keeps the
  // part in brackets out of sight.
  if (!pytanie.rozszerzenia.isEmpty())
    dialog->setNameFilter(pytanie.opisRozszerzen + " (*." + pytanie.rozszerzenia.join(" *.") + ")");
  uprosc(*dialog);
  return dialog;
}

}  // namespace

// The question is taken by value, so it lives in the coroutine across both waits. The caller must
// keep zycie and the window alive, as they come by reference and pointer.
QCoro::Task<std::vector<std::string>> wybierzPliki(Zycie& zycie, QWidget* okno,
                                                   PytanieOPliki pytanie) {
  if (ostatniFolder.isEmpty()) ostatniFolder = QDir::homePath();
  if (pytanie.skad.empty()) pytanie.skad = ostatniFolder.toStdString();
  std::optional<QStringList> pliki = co_await zapytajPortal(zycie, okno, pytanie);
  // Only a missing result leads to the dialog. An empty list is an answer too, and must not make a
  // second window appear.
  if (!pliki) {
    QFileDialog* const dialog = dialogPlikow(okno, pytanie);
    Odbior<QStringList> odpowiedz(zycie);
    QObject::connect(dialog, &QFileDialog::filesSelected, dialog, odpowiedz.daje());
    // Closing without a choice also has to answer, with an empty list, or the wait below would not
    // end.
    QObject::connect(dialog, &QDialog::rejected, dialog, [odpowiedz] { odpowiedz.daj({}); });
    QObject::connect(dialog, &QFileDialog::directoryEntered, dialog,
                     [](const QString& folder) { ostatniFolder = folder; });
    // Returns at once, so the signals are connected before it.
    dialog->open();
    pliki = co_await odpowiedz;
  }

  std::vector<std::string> wybrane;
  for (const QString& plik : *pliki)
    if (!plik.isEmpty()) wybrane.push_back(plik.toStdString());
  if (!wybrane.empty()) {
    const QFileInfo pierwszy(QString::fromStdString(wybrane.front()));
    // A chosen folder is remembered itself, a file by the folder it lies in: "/a/b.wav" leaves
    // "/a". With several files the first decides.
    ostatniFolder = pytanie.co == PytanieOPliki::Co::folder ? pierwszy.filePath() : pierwszy.path();
  }
  co_return wybrane;
}

}  // namespace muravel::interfejs
