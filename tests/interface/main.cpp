/*
 * Runs the tests under a Qt application that needs no display; the environment must be set first,
 * because the application object chooses its platform while being constructed.
 */
#include <gtest/gtest.h>

#include <QApplication>

#include "interface/modul.h"
#include "interface/podstawy/bledy.h"

int main(int argc, char** argv) {
  testing::InitGoogleTest(&argc, argv);
  qputenv("QT_QPA_PLATFORM", "offscreen");
  qputenv("DBUS_SESSION_BUS_ADDRESS", "disabled:");  // the user's own desktop
  const std::function<void()> wyjatek = [] { muravel::interfejs::zglosWyjatek(); };
  const muravel::Strzezona<QApplication> aplikacja(argc, argv, wyjatek);
  std::setlocale(LC_NUMERIC, "C");  // the application object took the user's
  return RUN_ALL_TESTS();
}
