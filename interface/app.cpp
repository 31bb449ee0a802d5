// What the program calls when it has loaded the interface.
#include <QWidget>
#include <cstdio>
#include <cstdlib>

#include "interface/modul.h"
#include "interface/podstawy/bledy.h"

extern "C" __attribute__((visibility("default"))) void muravel_start(muravel::Program& program) {
  using namespace muravel::interfejs;
  program.wyjatek = zglosWyjatek;
  if (!program.okno) {  // --mcp
    std::fputs("muravel: the MCP server isn't there yet\n", stderr);
    std::exit(1);
  }
  program.okno->show();
}
