// The editor: everything around one opened project. It owns the project's model, lays out the
// regions that show it, and has the keyboard while it is shown.
#pragma once
#include <QWidget>

#include "interface/edytor/os/os.h"
#include "interface/edytor/pasek.h"
#include "interface/edytor/pasy.h"
#include "interface/edytor/rzad_montazu.h"
#include "interface/edytor/studnia.h"
#include "interface/ekrany/nakladki.h"

namespace muravel::interfejs {

class ObszarOsi;
class StrazZrodel;

class Edytor : public QWidget {
 public:
  Edytor(StanAplikacji& stan, const ProjektOtwarty& projekt, const Nakladki& nakladki);
  ~Edytor() override;

  ModelEdytora& model() { return model_; }
  Odtwarzanie& odtwarzanie() { return odtwarzanie_; }
  Os& os() { return *os_; }
  StudniaObrazu& studnia() { return *studnia_; }
  Zycie& zycie() { return zycie_; }

  void otworzEksport();
  void pokazSuwakLuzu();

  // Saves before the window closes. False: it stays open, and the editor tells or asks why. By hand
  // it isn't closed over an export that runs without an answer.
  QCoro::Task<bool> moznaZamknac(bool reka);

 protected:
  bool eventFilter(QObject* kto, QEvent* zdarzenie) override;
  void showEvent(QShowEvent* zdarzenie) override;

 private:
  QWidget* rzadMontazu();
  bool klawisz(const QKeyEvent& klawisz);
  void zmierzMalowanie(QObject* okno, QEvent* zdarzenie);
  void esc();
  void pauza();  // a window opens over the editor
  void klatka(double sekundy);

  void naWstecz();
  QCoro::Task<> wroc();
  QCoro::Task<bool> zapisz();
  QCoro::Task<bool> moznaWyjsc();
  QCoro::Task<> otworzProszony();  // that a later start has named
  QCoro::Task<> odswiez();
  void otworzZapiszJako();
  void otworzSciagawke();
  // One thing at a time lies over the editor; null takes it away. What the keyboard does meanwhile
  // depends on what it is.
  enum class Nad { okno, pytanie, luz };
  void naWierzch(QWidget* co, Nad jakie = Nad::okno);

  QCoro::Task<> zgasOstrzezenie();
  QCoro::Task<> poznajMaterial();
  QCoro::Task<> poznajPonownie();  // once recordings are back that were away
  QCoro::Task<> poznajZapisane();  // the edit and its history stay
  void ruszZegar();
  QCoro::Task<> przejdzDo(IdProjektu id);
  void zapytajOKlipy();  // that another program sent
  QCoro::Task<> otworzKlipy();
  QCoro::Task<> wskazZrodlo();

  StanAplikacji& stan_;
  const Tryb tryb_;
  Odtwarzanie odtwarzanie_;
  ModelEdytora model_;
  PasekEdytora* pasek_;
  Os* os_ = nullptr;
  RzadMontazu* rzad_ = nullptr;
  StudniaObrazu* studnia_ = nullptr;
  KolumnaPasow* pasy_ = nullptr;
  ObszarOsi* obszar_ = nullptr;
  QWidget* minimapa_ = nullptr;
  std::unique_ptr<StrazZrodel> zrodla_;
  QPointer<QWidget> wierzch_;  // what lies over the editor
  Nad nad_ = Nad::okno;
  std::uint64_t nieudanyPowrot_ = 0;  // the edit that couldn't be saved when the user left
  double ostatniRuch_ = 0;
  bool mierzone_ = false;  // a painting is being measured
  double pracaDotad_ = 0;  // of this thread, when the last painting had ended
  NaKlatke zegar_{[this](double s) { klatka(s); }};
  Minutnik oKlipy_{[this] { zapytajOKlipy(); }};
  Minutnik cudzeZmiany_{[this] { uruchom(odswiez()); }};
  Minutnik nagrania_{[this] { uruchom(poznajPonownie()); }};
  Zycie zycie_;
};

}  // namespace muravel::interfejs
