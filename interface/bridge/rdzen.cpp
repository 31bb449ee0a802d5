/*
 * Looks up the core's functions in a library file and ties them to the process. The filled table
 * goes into one shared object, which compares its hash with the interface's own, then hands the
 * core a callback for posting messages. Calls made through the shared object before that throw.
 */
#include "interface/bridge/rdzen.h"

#include <QCoreApplication>
#include <QLibrary>

#include "bridge/funkcje.h"
#include "interface/bridge/wywolania.h"

namespace muravel::interfejs {

BibliotekaRdzenia otworzBiblioteke(const std::filesystem::path& plik) {
  // The object goes at the end of this function, but QLibrary doesn't unload on destruction, so
  // the pointers found below stay valid.
  QLibrary biblioteka(QString::fromStdU16String(plik.u16string()));
  BibliotekaRdzenia wynik{.opis = "by open(" + plik.string() + ")"};
  if (!biblioteka.load()) throw std::runtime_error(biblioteka.errorString().toStdString());
  const auto znajdz = [&]<class F>(const char* nazwa, F& funkcja) {
    funkcja = reinterpret_cast<F>(biblioteka.resolve(nazwa));
    if (!funkcja)
      throw std::runtime_error(biblioteka.errorString().toStdString() +
                               "\nThe library may not be the core: " + wynik.opis);
  };
  znajdz("bridge_dispatch_async", wynik.dispatch_async);
  znajdz("bridge_dispatch_sync", wynik.dispatch_sync);
  znajdz("bridge_content_hash", wynik.content_hash);
  znajdz("bridge_buffer_new", wynik.buffer_new);
  znajdz("bridge_free_sync_result", wynik.free_sync_result);
  znajdz("bridge_store_post_message", wynik.store_post_message);
  znajdz("bridge_init_host_api", wynik.init_host_api);
  znajdz("bridge_shutdown_callback", wynik.shutdown_callback);
  return wynik;
}

Rdzen::Rdzen(BibliotekaRdzenia biblioteka) : biblioteka_(std::move(biblioteka)) {}

Rdzen& Rdzen::wspolny() {
  if (!wspolny_) throw std::logic_error("Wait for Rdzen::init before calling the core.");
  return *wspolny_;
}

QCoro::Task<> Rdzen::init(BibliotekaRdzenia biblioteka) {
  if (wspolny_) throw std::logic_error("Rdzen::init must not run twice.");
  // Compared before anything is stored: after a mismatch there is still no shared object.
  const std::int32_t nasz = skrot_tresci(), jego = biblioteka.content_hash();
  if (nasz != jego)
    throw std::runtime_error("The interface (" + std::to_string(nasz) + ") and the core (" +
                             std::to_string(jego) +
                             ") are out of sync: both must be built from the same functions.");

  // Set before the callback is handed over, because that lambda captures nothing and finds the
  // ports through this pointer.
  wspolny_ = new Rdzen(std::move(biblioteka));  // stays: the core may post until the process ends
  const BibliotekaRdzenia& b = wspolny_->biblioteka_;
  b.store_post_message([](std::int64_t port, const WiadomoscMostu* wiadomosc) {
    return wspolny_->porty_.przyjmij(port, *wiadomosc);
  });
  b.init_host_api(nullptr);
  // Static, because a post routine is a plain function pointer and its lambda can't capture.
  static const ZamkniecieMostu zamkniecie = b.shutdown_callback();
  qAddPostRoutine([] { zamkniecie(); });

  co_await rdzen::initApp(Zycie::procesu());
  rdzen::opisujBledy(true);
}

}  // namespace muravel::interfejs
