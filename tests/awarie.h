// What is left when an action is struck in the middle: the process dies, or the disk is full.
#pragma once
#include <functional>
#include <ostream>

namespace muravel {

enum class Awaria { smierc, pelny_dysk };
inline void PrintTo(Awaria awaria, std::ostream* tekst) {
  *tekst << (awaria == Awaria::smierc ? "smierc" : "pelny_dysk");
}

struct Proba {
  std::function<void()> przygotuj;
  std::function<void()> dzialanie;          // in a process of its own
  std::function<void(bool udane)> sprawdz;  // whether the action ended without an exception
};

// Runs the action once for every system call with which it changes the disk, and strikes it just
// before that call. From then on a full disk refuses all that needs space. The last run is left
// alone.
void uderzaj_przy_kazdej_zmianie(Awaria awaria, const Proba& proba);

}  // namespace muravel
