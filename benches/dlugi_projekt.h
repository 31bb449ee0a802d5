// Three hours with 1,500 cuts and 25,500 words, opened by the real core; and work measured so that
// it doesn't matter what else the machine does.
#pragma once
#include <QGuiApplication>
#include <ctime>

#include "foldery.h"
#include "interface/bridge/rdzen.h"
#include "interface/bridge/wywolania.h"
#include "interface/model/dluga_rozmowa.h"
#include "interface/model/model_edytora.h"
#include "katalog_probny.h"

namespace muravel {

inline const ProjektOtwarty& dlugiProjekt() {
  using namespace interfejs;
  static const KatalogProbny katalog;
  static const ProjektOtwarty projekt = [] {
    static int argc = 1;
    static char nazwa[] = "benche", *argv[] = {nazwa, nullptr};
    setenv("QT_QPA_PLATFORM", "offscreen", 1);
    if (!QCoreApplication::instance()) new QGuiApplication(argc, argv);
    setenv("MURAVEL_PROJEKTY", katalog.sciezka().c_str(), 1);
    const IdProjektu id = dluga_rozmowa(1500);
    static const auto start = Rdzen::init(otworzBiblioteke(folder_programu / "libmuravel_ffi.so"));
    auto odpowiedz = rdzen::otworzProjekt(Zycie::procesu(), id);
    while (!odpowiedz.await_ready()) QCoreApplication::processEvents();
    return odpowiedz.await_resume();
  }();
  return projekt;
}

// Seconds that this thread has worked.
inline double praca() {
  timespec czas;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &czas);
  return static_cast<double>(czas.tv_sec) + static_cast<double>(czas.tv_nsec) * 1e-9;
}

}  // namespace muravel
