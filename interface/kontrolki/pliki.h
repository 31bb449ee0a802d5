// The system's pickers of files and folders.
#pragma once
#include <QCoroTask>
#include <QStringList>
#include <filesystem>
#include <vector>

#include "interface/podstawy/zycie.h"

class QWidget;

namespace muravel::interfejs {

QString nazwaPliku(const std::string& sciezka);  // without its folder

QStringList rozszerzeniaNagran();  // of every recording that can be opened

struct PytanieOPliki {
  enum class Co { jeden, wiele, folder, nowy };
  Co co = Co::jeden;
  QString tytul;
  QString opisRozszerzen;      // "recordings"
  QStringList rozszerzenia;    // without dots; none: every file. A new file gets the first
  QString nazwa = {};          // that a new file is offered
  std::filesystem::path skad;  // where it opens
};

// Nothing when the user changes his mind.
QCoro::Task<std::vector<std::string>> wybierzPliki(Zycie& zycie, QWidget* okno,
                                                   PytanieOPliki pytanie);

}  // namespace muravel::interfejs
