// The functions of libmpv, looked up when the first of them is called. The library brings two
// hundred others: loaded with the program they would double the time until the window stands.
#include <mpv/client.h>

#include <QLibrary>
#include <stdexcept>

#include "interface/podstawy/srodowisko.h"

namespace {

QFunctionPointer znajdz(const char* nazwa) {
  using muravel::interfejs::srodowisko::libmpv;
  static QLibrary& biblioteka =
      *new QLibrary(QString::fromStdString(libmpv.tekst().value_or("libmpv.so.2")));
  if (const auto funkcja = biblioteka.resolve(nazwa)) return funkcja;
  throw std::runtime_error(biblioteka.errorString().toStdString());
}

}  // namespace

#define PRZEKAZ(wynik, nazwa, parametry, ...)                                       \
  wynik nazwa parametry {                                                           \
    static const auto funkcja = reinterpret_cast<decltype(&nazwa)>(znajdz(#nazwa)); \
    return funkcja(__VA_ARGS__);                                                    \
  }

using Kto = mpv_handle*;

PRZEKAZ(mpv_handle*, mpv_create, ())
PRZEKAZ(int, mpv_initialize, (Kto kto), kto)
PRZEKAZ(void, mpv_terminate_destroy, (Kto kto), kto)
PRZEKAZ(const char*, mpv_error_string, (int kod), kod)
PRZEKAZ(int, mpv_set_option_string, (Kto kto, const char* nazwa, const char* wartosc), kto, nazwa,
        wartosc)
PRZEKAZ(int, mpv_command_async, (Kto kto, std::uint64_t numer, const char** slowa), kto, numer,
        slowa)
PRZEKAZ(mpv_event*, mpv_wait_event, (Kto kto, double sekundy), kto, sekundy)
PRZEKAZ(int, mpv_observe_property,
        (Kto kto, std::uint64_t numer, const char* nazwa, mpv_format format), kto, numer, nazwa,
        format)
PRZEKAZ(void, mpv_set_wakeup_callback, (Kto kto, void (*co)(void*), void* czyje), kto, co, czyje)
