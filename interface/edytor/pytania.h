// What lies over the editor for a moment: questions and small windows. Each covers `gdzie` and only
// calls back; whoever made it takes it away.
#pragma once
#include "interface/model/model_edytora.h"
#include "interface/stan/stan_aplikacji.h"

class QWidget;

namespace muravel::interfejs {

struct OdpowiedzOPowrocie {
  bool wraca = false, wiecejNiePytaj = false;
};
// Whoever leaves cancels the export that still runs.
QWidget* pytanieOPowrot(QWidget& gdzie, const Zapis::Stan& zapis, bool eksportTrwa,
                        std::function<void(OdpowiedzOPowrocie)> odpowiedz);

// The window is to close while an export runs.
QWidget* pytanieOZamkniecie(QWidget& gdzie, const Zapis::Stan& zapis,
                            std::function<void(bool zamyka)> odpowiedz);

// Recordings came from another program.
QWidget* pytanieOKlipy(QWidget& gdzie, const QString& nadawca, const Zapis::Stan& zapis,
                       bool eksportTrwa, std::function<void(bool otworz)> odpowiedz);

// The name of a copy, which the editor goes on with.
QWidget* oknoZapiszJako(QWidget& gdzie, ModelEdytora& model, std::function<void()> zamknij);

// How much every cut of the analysis keeps of what it removed; below its switch.
QWidget* suwakLuzu(QWidget& gdzie, ModelEdytora& model, QColor kolor, const QWidget& przycisk,
                   std::function<void()> zamknij);

}  // namespace muravel::interfejs
