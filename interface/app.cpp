// What the program calls when it has loaded the interface.
#include <fmt/format.h>

#include <QApplication>
#include <QPointer>
#include <QScreen>
#include <QWindow>

#include "interface/benche/benche.h"
#include "interface/bridge/rdzen.h"
#include "interface/bridge/wywolania.h"
#include "interface/edytor/edytor.h"
#include "interface/edytor/sciagawka.h"
#include "interface/ekrany/ikona.h"
#include "interface/ekrany/muravel_app.h"
#include "interface/ekrany/ustawienia.h"
#include "interface/ekrany/zgloszenie.h"
#include "interface/ekrany/zmiany_wersji.h"
#include "interface/kontrolki/motyw.h"
#include "interface/mcp/serwer.h"
#include "interface/model/eksport.h"
#include "interface/modul.h"
#include "interface/podstawy/czas.h"
#include "interface/podstawy/obok.h"
#include "interface/podstawy/ruch.h"
#include "interface/podstawy/srodowisko.h"
#include "interface/stan/diagnostyka.h"
#include "interface/stan/instancja.h"
#include "interface/stan/l10n.h"
#include "interface/stan/miejsca.h"
#include "interface/stan/most.h"
#include "interface/stan/uslugi/aktualizator.h"
#include "interface/stan/uslugi/wysylka.h"
#include "interface/stan/ustawienia.h"
#include "interface/stan/wykonanie.h"
#include "interface/stan/zamykanie.h"
#include "platforma/foldery.h"
#include "platforma/srodowisko.h"

namespace muravel::interfejs {
namespace {

using namespace std::chrono_literals;

// Work files of older versions are of no use any more.
QCoro::Task<> posprzatajRobocze() {
  // Cleaning runs while the remembered number is below this one. Raising it makes each
  // installation clean once more.
  constexpr int porzadek = 11;
  if (Ustawienia::wspolne().wez(zapamietane::porzadek) < porzadek) {
    const std::uint64_t zwolnione =
        co_await naBoku(Zycie::procesu(), [] { return rdzen::wyczyscPlikiRobocze(); });
    // Stored after the cleaning has come back, so a start that is cut short before this line
    // cleans again next time.
    Ustawienia::wspolne().ustaw(zapamietane::porzadek, porzadek);
    if (srodowisko::debug.wlaczona())
      fmt::print("pliki robocze: zwolniono {:.2f} GB\n", static_cast<double>(zwolnione) / 1e9);
  }
  // This one doesn't depend on the remembered number and runs at each start.
  co_await naBoku(Zycie::procesu(), [] { return rdzen::usunNiedokonczoneRobocze(); });
}

QCoro::Task<> wczytajRdzen() {
  // The library has to be loaded first, since the steps below call into the core. An exception
  // from here or from a later awaited step ends up in zacznij, which shows its text instead of
  // starting normally.
  co_await Rdzen::init(otworzBiblioteke(folder_programu() / "libmuravel_ffi.so"));
  zastosujMiejsca();
  co_await posprzatajRobocze();
  posprzataj();
  zastosujOrt();
  Aktualizator::wspolny().start();
  // Started but not awaited, so the program is ready without waiting for the sending to finish.
  uruchom(Wysylka::wspolna().wyslijCzekajace());
}

// Also on a small screen, and where everything is enlarged.
void zmiescNaEkranie(QWidget& okno) {
  const QRect ekran = okno.screen()->availableGeometry();
  const QSize wolne = ekran.size() - QSize(20, 60);  // it has a frame
  // The usual minimum gives way on a small screen. With 900x700 available, 880x640 is left inside
  // the frame and the minimum becomes 880x600.
  okno.setMinimumSize(QSize(960, 600).boundedTo(wolne));
  // A window that fits keeps its size, and a maximized or full-screen one is left to the window
  // system.
  if (!ekran.contains(okno.geometry()) && okno.windowState() == Qt::WindowNoState)
    okno.resize(okno.size().boundedTo(wolne));
}

// The core brings two hundred libraries. Nobody waits for them before the window stands.
QCoro::Task<> pokazOkno(QWidget& okno) {
  okno.show();
  // The native window behind windowHandle() is there once the widget has been shown, so this can't
  // move above show().
  QObject::connect(okno.windowHandle(), &QWindow::screenChanged, [&] { zmiescNaEkranie(okno); });
  // Each wait hands control back to the event loop, which has to run for the window to become
  // exposed at all. After one second the start goes on regardless.
  for (const double poczatek = teraz();
       !okno.windowHandle()->isExposed() && teraz() - poczatek < 1;)
    co_await uplyw(Zycie::procesu(), 1ms);
  // Paints right now instead of queueing an update, so the window has its content before the
  // loading of the core begins.
  okno.repaint();
}

QCoro::Task<> zacznij(MuravelApp& aplikacja) {
  co_await pokazOkno(*aplikacja.window());
  QString powod;
  try {
    co_await wczytajRdzen();
  } catch (const std::exception& blad) {
    powod = T("Could not load the core (libmuravel_ffi.so next to muravel):\n{0}",
              {tekstBleduRdzenia(blad)});
  }
  // An empty text means the core has loaded. With an error neither the normal start nor Most is
  // reached.
  if (!powod.isEmpty()) co_return aplikacja.zacznijOdBledu(powod);
  aplikacja.zacznij();
  if (!przebieg_probny()) Most::wspolny().start();
}

// Whether the editor lets the window go. A drive that doesn't answer can't keep it open.
QCoro::Task<bool> wolnoZamknac(QPointer<Edytor> edytor, bool reka) {
  // The pointer is null when no editor was opened or it has been destroyed since; then there is
  // nothing to ask.
  if (!edytor) co_return true;
  const Odbior<bool> odpowiedz(Zycie::procesu());
  // The editor and the timer below both answer into the same Odbior. What the coroutine needs
  // comes in as parameters, which its frame copies; captures would live in the temporary lambda
  // and be gone after the first suspension.
  uruchom([](QPointer<Edytor> edytor, bool reka, Odbior<bool> odpowiedz) -> QCoro::Task<> {
    const bool wolno = co_await edytor->moznaZamknac(reka);
    odpowiedz.daj(wolno);
  }(edytor, reka, odpowiedz));
  QTimer::singleShot(5s, [odpowiedz] { odpowiedz.daj(true); });
  co_return co_await odpowiedz;
}

// The window was asked to close. What has to be saved can take as long as it needs, but nobody has
// to look at it.
QCoro::Task<> zakoncz(Program& program, QPointer<Edytor> edytor) {
  // Shared by all calls, so a second request during the closing does nothing. When the editor
  // refuses, it is cleared again, or the window could never be closed later.
  static bool konczy = false;
  if (std::exchange(konczy, true)) co_return;  // once is enough
  const double poczatek = teraz();
  if (!co_await wolnoZamknac(edytor, program.zamykaUzytkownik)) {
    konczy = false;
    co_return program.zostanie();
  }
  co_await PrzedZamknieciem::wspolne().wykonaj(5s);
  if (srodowisko::debug.wlaczona())
    fmt::print("[zamykanie] haki w {:.0f} ms\n", 1000 * (teraz() - poczatek));
  program.okno->hide();
  // The limit counts from the request, not from the hiding. If the question took 3 seconds and the
  // hooks 5, up to 52 remain here. Past 60 seconds the program exits even if hooks are still
  // running.
  while (PrzedZamknieciem::wspolne().trwa() && teraz() - poczatek < 60)
    co_await uplyw(Zycie::procesu(), 50ms);
  QCoreApplication::exit();
}

void otworzOkno(Program& program) {
  zalozHaki();
  if (const auto ile = srodowisko::wolno.liczba(); ile && *ile > 0) NaKlatke::ustawZwolnienie(*ile);
  // The switch wins over the remembered setting. The language has to be set before the texts below
  // are made with T.
  ustawJezyk(srodowisko::jezyk.tekst().value_or(Ustawienia::wspolne().wez(zapamietane::jezyk)));
  zalozMotyw(*qApp);

  Instancja::wspolna().przyjmij(program.argumenty);
  program.pozniejszyStart = [](const std::vector<std::string>& argumenty) {
    Instancja::wspolna().przyjmij(argumenty);
  };
  // Filled by the editor factory below and read when closing. It is static because both lambdas
  // use it long after this function has returned, and QPointer turns null by itself when the
  // editor is deleted.
  static QPointer<Edytor> otwartyEdytor;
  program.zamykanie = [&program] { uruchom(zakoncz(program, otwartyEdytor)); };

  program.okno->setWindowIcon(ikonaProgramu());
  zmiescNaEkranie(*program.okno);
  // Static for the same reason: the editor factory reads it without capturing it, each time a
  // project is opened.
  static const Nakladki nakladki{
      {.nazwa = "sciagawka",
       .zbuduj = [](StanAplikacji&, std::function<void()> zamknij,
                    QWidget& gdzie) { return sciagawka(gdzie, std::move(zamknij)); }},
      {.nazwa = "zmiany",
       .zbuduj = oknoZmian,
       .przycisk =
           Nakladka::Przycisk{Ikona::nowosci, T("what changed in this version"), jestCosNowego}},
      {.nazwa = "zgloszenie",
       .zbuduj = oknoZgloszenia,
       .przycisk =
           Nakladka::Przycisk{Ikona::dymek, T("something broke, or something is missing"), {}}},
      {.nazwa = "ustawienia",
       .zbuduj = oknoUstawien,
       .przycisk = Nakladka::Przycisk{Ikona::ustawienia, T("Settings"), {}}}};
  auto* const aplikacja =
      new MuravelApp({.edytor = [](StanAplikacji& stan, const ProjektOtwarty& projekt) -> QWidget* {
                        auto* const edytor = new Edytor(stan, projekt, nakladki);
                        otwartyEdytor = edytor;
                        uruchomBenche(*edytor);
                        return edytor;
                      },
                      .nakladki = nakladki},
                     *program.okno);
  Aktualizator::wspolny().zajety = [aplikacja] {
    return aplikacja->stan().wFazie<FazaPraca>() || Eksport::wToku();
  };
  Aktualizator::wspolny().zakonczProgram = [] { QCoreApplication::exit(); };
  ustawOdbiorceBledow(
      {[aplikacja](const BladDoPokazania& blad) { aplikacja->pokazBlad(blad); }, zapiszWyjatek});
  // Runs until its first suspension and then returns here, so the caller gets control back while
  // the core is still loading.
  uruchom(zacznij(*aplikacja));
}

}  // namespace
}  // namespace muravel::interfejs

// The C name is unmangled and the symbol is exported, so whoever loads the library can find it by
// name. The program object must outlive this call, because the closing handler keeps a reference
// to it.
extern "C" __attribute__((visibility("default"))) void muravel_start(muravel::Program& program) {
  using namespace muravel::interfejs;
  program.wyjatek = [] { zglosWyjatek("widok"); };
  // Without a window the same library serves MCP, and nothing of the interface is built.
  if (!program.okno) return uruchomMcp(program.argumenty);
  strzez([&] { otworzOkno(program); });
}
