#pragma once
#include <QCoroTask>
#include <QWidget>
#include <functional>
#include <optional>

#include "bridge/rekordy.h"
#include "interface/podstawy/zycie.h"

namespace muravel::interfejs {

class StanAplikacji;

// Where projects and work files are kept: shown, changed, moved and cleared.
class PanelMiejsc : public QWidget {
 public:
  explicit PanelMiejsc(StanAplikacji& stan, QWidget* rodzic = nullptr);

 private:
  enum Ktore { projekty, robocze };
  using Folder = std::optional<std::string>;  // absent: the default place
  struct Odpowiedz {
    QString etykieta;
    std::function<void()> akcja;  // none: only ends the question
    bool glowna = false;
  };
  struct Pytanie {
    QString tekst;
    std::vector<Odpowiedz> odpowiedzi;
  };

  QString zajete() const;  // why nothing can be changed now; empty: it can
  void zbuduj();
  QWidget* blok(Ktore ktore);
  QCoro::Task<> odswiez();
  QCoro::Task<> wykonaj(std::function<QCoro::Task<>()> akcja);
  void zapytaj(Pytanie pytanie);

  QCoro::Task<> wybierz(Ktore ktore);
  QCoro::Task<> zmien(Ktore ktore, Folder nowy);
  void pytajOProjekty(Folder stary, Folder nowy, std::uint32_t juzTam);
  void pytajORobocze(Folder stary, Folder nowy);
  void wyczysc();
  void zastosuj(Ktore ktore, const Folder& nowy);

  StanAplikacji& stan_;
  std::optional<Miejsce> miejsca_[2];
  std::optional<Pytanie> pytanie_;
  QString komunikat_;
  bool pracuje_ = false;
  QWidget* tresc_ = nullptr;
  Zycie zycie_;
};

}  // namespace muravel::interfejs
