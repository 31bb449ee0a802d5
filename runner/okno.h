// The program's one window. The interface module fills it.
#pragma once
#include <QWidget>
#include <filesystem>
#include <optional>

#include "interface/modul.h"
#include "runner/przekazanie.h"

namespace muravel {

class Okno : public QWidget {
 public:
  // Later starts reach the window through the folder. Without one every start has its own.
  Okno(Program& program, const std::optional<std::filesystem::path>& folder);

 protected:
  void closeEvent(QCloseEvent* zdarzenie) override;

 private:
  void sluchajPozniejszych();
  void przyjmij(Argumenty argumenty);
  void wywolaj();  // to the front, or at least to the user's notice

  Program& program_;
  const std::optional<std::filesystem::path> folder_;
  std::unique_ptr<QLocalServer> pozniejsze_;  // hears of later starts
};

}  // namespace muravel
