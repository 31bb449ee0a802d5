// What the whole application looks like. Once, right after the QApplication is made.
#pragma once

class QApplication;

namespace muravel::interfejs {

void zalozMotyw(QApplication& aplikacja);

}  // namespace muravel::interfejs
