// The desktop's own file dialog, through its portal: with its drives, bookmarks and recent folders.
#pragma once
#include <QtDBus/QDBusConnection>
#include <optional>

#include "interface/kontrolki/pliki.h"

namespace muravel::interfejs {

// None chosen: the user changed his mind. Nothing: this desktop has no such dialog.
QCoro::Task<std::optional<QStringList>> zapytajPortal(
    Zycie& zycie, const QWidget* okno, PytanieOPliki pytanie,
    QDBusConnection magistrala = QDBusConnection::sessionBus());

}  // namespace muravel::interfejs
