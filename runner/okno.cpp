#include "runner/okno.h"

#include <QApplication>
#include <QCloseEvent>

namespace muravel {

Okno::Okno(Program& program, const std::optional<std::filesystem::path>& folder)
    : program_(program), folder_(folder) {
  program.okno = this;
  program.zostanie = [this] { sluchajPozniejszych(); };
  setWindowTitle("muravel");
  setGeometry(10, 10, 1280, 720);
  QPalette barwy = palette();
  barwy.setColor(QPalette::Window, QColor(11, 13, 17));  // until the interface paints
  setPalette(barwy);
  sluchajPozniejszych();
}

void Okno::sluchajPozniejszych() {
  if (folder_) pozniejsze_ = sluchaj(*folder_, [this](Argumenty a) { przyjmij(std::move(a)); });
}

void Okno::przyjmij(Argumenty argumenty) {
  wywolaj();
  if (program_.pozniejszyStart) program_.pozniejszyStart(std::move(argumenty));
}

void Okno::wywolaj() {
  setWindowState(windowState() & ~Qt::WindowMinimized);
  raise();
  activateWindow();
  QApplication::alert(this);  // some systems let no program come to the front by itself
}

void Okno::closeEvent(QCloseEvent* zdarzenie) {
  if (pozniejsze_) pozniejsze_->close();  // who starts now waits for the end, then opens a window
  if (!program_.zamykanie) return;
  zdarzenie->ignore();
  program_.zamykaUzytkownik = zdarzenie->spontaneous();
  program_.zamykanie();
}

}  // namespace muravel
