/*
 * Picks a folder for screenshots, renders a widget into an image and saves it, with an exception
 * if the file can't be written.
 */
#include "interface/benche/zrzuty.h"

#include <QDir>
#include <QFileInfo>
#include <QPainter>
#include <QWidget>

namespace muravel::interfejs {

QString katalogZrzutow(const Zmienna& zmienna, const char* domyslny) {
  const QString nazwa = QString::fromStdString(zmienna.tekst().value_or(""));
  if (QDir::isAbsolutePath(nazwa)) return nazwa;
  return QDir::tempPath() + "/" + (nazwa.isEmpty() || nazwa == "1" ? QString(domyslny) : nazwa);
}

QImage obrazWidzetu(QWidget& widzet) {
  // A widget of 300 by 200 gets 600 by 400 pixels, while the ratio of 2 lets it paint in its own
  // coordinates.
  QImage obraz(widzet.size() * 2, QImage::Format_RGB32);
  obraz.setDevicePixelRatio(2);
  obraz.fill(0xFF0D0F13);
  // DrawWindowBackground is left out, so the fill stays as the background.
  widzet.render(&obraz, {}, {}, QWidget::DrawChildren);
  return obraz;
}

void zapiszPng(const QImage& obraz, const QString& plik) {
  QDir().mkpath(QFileInfo(plik).path());
  if (!obraz.save(plik, "PNG"))
    throw std::runtime_error("the picture can't be written: " + plik.toStdString());
}

}  // namespace muravel::interfejs
