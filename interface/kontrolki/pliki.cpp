#include "interface/kontrolki/pliki.h"

#include <QFileDialog>

#include "interface/podstawy/czas.h"

namespace muravel::interfejs {

QString nazwaPliku(const std::string& sciezka) {
  return QString::fromStdString(std::filesystem::path(sciezka).filename().string());
}

QCoro::Task<std::vector<std::string>> wybierzPliki(Zycie& zycie, QWidget* okno,
                                                   PytanieOPliki pytanie) {
  auto* const dialog =
      new QFileDialog(okno->window(), pytanie.tytul, QString::fromStdString(pytanie.skad.string()));
  dialog->setAttribute(Qt::WA_DeleteOnClose);
  dialog->setFileMode(pytanie.co == PytanieOPliki::Co::folder  ? QFileDialog::Directory
                      : pytanie.co == PytanieOPliki::Co::wiele ? QFileDialog::ExistingFiles
                                                               : QFileDialog::ExistingFile);
  if (pytanie.co == PytanieOPliki::Co::folder) dialog->setOption(QFileDialog::ShowDirsOnly);
  if (!pytanie.rozszerzenia.isEmpty())
    dialog->setNameFilter(pytanie.opisRozszerzen + " (*." + pytanie.rozszerzenia.join(" *.") + ")");

  Odbior<QStringList> odpowiedz(zycie);
  QObject::connect(dialog, &QFileDialog::filesSelected, dialog, odpowiedz.daje());
  QObject::connect(dialog, &QDialog::rejected, dialog, [odpowiedz] { odpowiedz.daj({}); });
  dialog->open();

  std::vector<std::string> wybrane;
  for (const QString& plik : co_await odpowiedz)
    if (!plik.isEmpty()) wybrane.push_back(plik.toStdString());
  co_return wybrane;
}

}  // namespace muravel::interfejs
