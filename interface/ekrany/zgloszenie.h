// The window that takes a problem or an idea to the maker.
#pragma once
#include <QWidget>
#include <functional>

namespace muravel::interfejs {

class StanAplikacji;

QWidget* oknoZgloszenia(StanAplikacji& stan, std::function<void()> zamknij, QWidget& gdzie);

}  // namespace muravel::interfejs
