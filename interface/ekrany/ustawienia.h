// The settings window.
#pragma once
#include <QWidget>
#include <functional>

namespace muravel::interfejs {

class StanAplikacji;

QWidget* oknoUstawien(StanAplikacji& stan, std::function<void()> zamknij, QWidget& gdzie);

}  // namespace muravel::interfejs
