// muravel: one window for each user, or with --mcp no window, but the interface's server on the
// standard streams.
#include <QApplication>
#include <QLibrary>
#include <QLocale>
#include <QMessageBox>
#include <QSocketNotifier>
#include <QTimer>
#include <algorithm>
#include <clocale>
#include <cstdio>
#include <optional>

#include "platforma/foldery.h"
#include "platforma/pliki.h"
#include "platforma/potoki.h"
#include "platforma/prosby.h"
#include "platforma/srodowisko.h"
#include "runner/okno.h"
#include "runner/przekazanie.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

Argumenty argumenty_utf8(int argc, char** argv) {
  Argumenty argumenty;
  for (int i = 1; i < argc; ++i) argumenty.push_back(jest_utf8(argv[i]) ? argv[i] : "");
  return argumenty;
}

// Runs the interface until the event loop ends.
int uruchom(Program& program) {
  std::setlocale(LC_NUMERIC, "C");  // the application object took the user's, and libraries read it
  QLibrary modul(QString::fromStdString((folder_programu() / "data/app.so").string()));
  modul.setLoadHints(QLibrary::PreventUnloadHint);
  const auto start = reinterpret_cast<StartModulu*>(modul.resolve(nazwa_startu_modulu));
  if (!start) {
    std::fprintf(stderr, "muravel: %s\n", qPrintable(modul.errorString()));
    return 1;
  }
  start(program);
  return QCoreApplication::exec();
}

int bez_okna(Program program, int argc, char** argv) {
  const std::optional<int> kanal = odloz_standardowe_wyjscie();
  program.argumenty.push_back("--mcp-kanal=" + (kanal ? std::to_string(*kanal) : ""));
  const Strzezona<QCoreApplication> aplikacja(argc, argv, program.wyjatek);
  return uruchom(program);
}

// Without a display Qt says why in several lines and aborts.
void zamiast_przerwania(QtMsgType rodzaj, const QMessageLogContext&, const QString&) {
  if (rodzaj != QtFatalMsg) return;
  std::fputs("muravel opens a window, and there is no display here that could show it\n", stderr);
  std::_Exit(1);
}

// Whoever clicked on the program's icon sees no standard error.
void powiedz_o_milczeniu(const Program& program, int argc, char** argv) {
  std::fputs("muravel runs already, but its window doesn't answer\n", stderr);
  qInstallMessageHandler([](QtMsgType rodzaj, const QMessageLogContext&, const QString&) {
    if (rodzaj == QtFatalMsg) std::_Exit(0);  // no display: that was all
  });
  const Strzezona<QApplication> aplikacja(argc, argv, program.wyjatek);
  const bool polski = QLocale::system().language() == QLocale::Polish;
  QMessageBox okno(QMessageBox::Warning, "Muravel",
                   polski ? "Muravel już działa, ale jego okno nie odpowiada."
                          : "Muravel is running already, but its window doesn't answer.");
  QTimer::singleShot(std::chrono::seconds(10), &okno, &QWidget::close);
  okno.exec();
}

int w_oknie(Program program, int argc, char** argv) {
  std::setvbuf(stdout, nullptr, _IOLBF, BUFSIZ);  // scripts read the lines as they come
  std::optional<std::filesystem::path> folder;
  if (!przebieg_probny()) {
    folder = folder_okna();
    try {
      utworz_katalogi(*folder);
      const Przekazanie los = zostan_albo_przekaz(*folder, program.argumenty);
      if (los == Przekazanie::bez_odpowiedzi) powiedz_o_milczeniu(program, argc, argv);
      if (los != Przekazanie::nikogo) return 0;
      zapamietaj_folder_okna(*folder);
    } catch (const BladSystemu&) {
      folder.reset();  // then every start has a window
    }
  }

  const QtMessageHandler zwykly = qInstallMessageHandler(zamiast_przerwania);
  const Strzezona<QApplication> aplikacja(argc, argv, program.wyjatek);
  qInstallMessageHandler(zwykly);

  Okno okno(program, folder);
  QSocketNotifier prosba(prosba_o_koniec(), QSocketNotifier::Read);
  QObject::connect(&prosba, &QSocketNotifier::activated, [&] {
    prosba.setEnabled(false);
    okno.close();
  });
  return uruchom(program);
}

}  // namespace
}  // namespace muravel

int main(int argc, char** argv) {
  using namespace muravel;
  Program program{.argumenty = argumenty_utf8(argc, argv)};
  argc = 1;  // the others are the interface's, not Qt's
  return std::ranges::count(program.argumenty, "--mcp") ? bez_okna(std::move(program), argc, argv)
                                                        : w_oknie(std::move(program), argc, argv);
}
