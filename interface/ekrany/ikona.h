#pragma once
#include <QIcon>

namespace muravel::interfejs {

QIcon ikonaProgramu();  // for task bars and window lists

}  // namespace muravel::interfejs
