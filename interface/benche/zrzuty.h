// Pictures of parts of the window.
#pragma once
#include <QImage>

#include "interface/podstawy/srodowisko.h"

class QWidget;

namespace muravel::interfejs {

// The folder that a variable names, by itself or within the temporary one; "1" is the default one.
QString katalogZrzutow(const Zmienna& zmienna, const char* domyslny);

QImage obrazWidzetu(QWidget& widzet);                      // twice as large, on the window's colour
void zapiszPng(const QImage& obraz, const QString& plik);  // makes its folders

}  // namespace muravel::interfejs
