#include "interface/rdzen_probny.h"

#include <array>
#include <atomic>

#include "interface/poczekaj.h"

namespace muravel {
namespace {

// Atomic because a test sets a slot while other threads may be dispatching; a null slot means the
// core's own function.
std::array<std::atomic<const Wejscie*>, 128> podstawione;

const Wejscie* podstawione_pod(std::int32_t numer) {
  return numer >= 0 && numer < std::ssize(podstawione) ? podstawione[numer].load() : nullptr;
}

}  // namespace

// at() throws for a number outside 0 to 127, while the lookup above answers such a number with
// null, which leads to the bridge.
void podstawWejscie(std::int32_t numer, const Wejscie* wejscie) { podstawione.at(numer) = wejscie; }

interfejs::BibliotekaRdzenia rdzenProbny() {
  return {
      .opis = "test",
      .dispatch_async =
          [](std::int32_t numer, std::int64_t port, std::uint8_t* bufor, std::int32_t rozmiar,
             std::int32_t zapisane) {
            if (const Wejscie* probne = podstawione_pod(numer))
              wywolaj_asynchronicznie(*probne, port, bufor, rozmiar, zapisane);
            else
              bridge_dispatch_async(numer, port, bufor, rozmiar, zapisane);
          },
      .dispatch_sync =
          [](std::int32_t numer, std::uint8_t* bufor, std::int32_t rozmiar, std::int32_t zapisane) {
            if (const Wejscie* probne = podstawione_pod(numer))
              return wywolaj_synchronicznie(*probne, bufor, rozmiar, zapisane);
            return bridge_dispatch_sync(numer, bufor, rozmiar, zapisane);
          },
      .content_hash = bridge_content_hash,
      .buffer_new = bridge_buffer_new,
      .free_sync_result = bridge_free_sync_result,
      .store_post_message = bridge_store_post_message,
      .init_host_api = bridge_init_host_api,
      .shutdown_callback = bridge_shutdown_callback};
}

void uruchomRdzenProbny() {
  [[maybe_unused]] static const bool gotowy =
      (poczekaj(interfejs::Rdzen::init(rdzenProbny())), true);
}

}  // namespace muravel
