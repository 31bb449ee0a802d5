// "What's new": what each release changed.
#pragma once
#include <QWidget>
#include <functional>

namespace muravel::interfejs {

class StanAplikacji;

QWidget* oknoZmian(StanAplikacji& stan, std::function<void()> zamknij, QWidget& gdzie);

bool jestCosNowego();  // since that window was last open

}  // namespace muravel::interfejs
