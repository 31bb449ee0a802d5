// Stands in for the interface: tells what the program gives it.
#include <QCoreApplication>
#include <QTimer>
#include <QWidget>
#include <algorithm>
#include <cstdio>
#include <cstring>
#include <iostream>

#include "interface/modul.h"

namespace {

// The brackets show where each argument begins and ends, even an empty one. endl flushes, so that
// a reader of the output gets each line at once.
void wypisz(std::ostream& dokad, const char* co, const std::vector<std::string>& argumenty) {
  dokad << co;
  for (const std::string& argument : argumenty) dokad << " [" << argument << "]";
  dokad << std::endl;
}

}  // namespace

// C linkage keeps the name unmangled and the visibility exports it, so it can be looked up by
// name.
extern "C" __attribute__((visibility("default"))) void muravel_start(muravel::Program& program) {
  wypisz(std::cout, program.okno ? "window" : "server", program.argumenty);
  if (!program.okno) {
    // Expects the channel as the last argument: "--mcp-kanal=3" leaves "3". One shorter than the
    // prefix would make substr throw.
    const std::string kanal = program.argumenty.back().substr(std::strlen("--mcp-kanal="));
    if (!kanal.empty()) dprintf(std::stoi(kanal), "the protocol\n");
    // Put off to the event loop, as quit does nothing before it runs.
    return QTimer::singleShot(0, qApp, &QCoreApplication::quit);
  }

  program.pozniejszyStart = [&program](const std::vector<std::string>& argumenty) {
    wypisz(std::cout, "later", argumenty);
    if (std::ranges::count(argumenty, "close")) program.okno->close();
  };
  program.zamykanie = [&program] {  // as long as a slow disk takes
    std::cout << "closing" << std::endl;
    program.okno->hide();
    // The window is the timer's context: if it is destroyed first, this is never called.
    QTimer::singleShot(500, program.okno, [] {
      std::cout << "closed" << std::endl;
      QCoreApplication::exit();
    });
  };
  program.okno->show();
}
