// The sheet of all shortcuts and gestures. A click on a key waits for another one.
#pragma once
#include <QWidget>
#include <functional>

namespace muravel::interfejs {

QWidget* sciagawka(QWidget& gdzie, std::function<void()> zamknij);

}  // namespace muravel::interfejs
