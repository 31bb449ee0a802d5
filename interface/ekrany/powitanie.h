// What a new user sees first: a greeting, and the two questions about what may leave the computer.
#pragma once
#include <QWidget>
#include <functional>

namespace muravel::interfejs {

class Przenikanie;

enum class KrokPowitania { witaj, program, aktualizacje };

class Powitanie : public QWidget {
 public:
  // Leads from `krok` to the last step, which calls `koniec`.
  Powitanie(KrokPowitania krok, std::function<void()> koniec);

 private:
  void pokaz(KrokPowitania krok);

  std::function<void()> koniec_;
  Przenikanie* krok_;
};

// Whether this start begins with it, and where.
std::optional<KrokPowitania> powitanieNaStart();

}  // namespace muravel::interfejs
