// The core library as the interface holds it: loaded once, for as long as the process lives.
#pragma once
#include <QCoroTask>
#include <filesystem>

#include "bridge/most.h"
#include "interface/bridge/porty.h"

namespace muravel::interfejs {

// The functions of a loaded core library.
struct BibliotekaRdzenia {
  std::string opis;  // for messages about it
  decltype(&bridge_dispatch_async) dispatch_async = nullptr;
  decltype(&bridge_dispatch_sync) dispatch_sync = nullptr;
  decltype(&bridge_content_hash) content_hash = nullptr;
  decltype(&bridge_buffer_new) buffer_new = nullptr;
  decltype(&bridge_free_sync_result) free_sync_result = nullptr;
  decltype(&bridge_store_post_message) store_post_message = nullptr;
  decltype(&bridge_init_host_api) init_host_api = nullptr;
  decltype(&bridge_shutdown_callback) shutdown_callback = nullptr;
};

// Throws when the file can't be loaded or isn't a core library.
BibliotekaRdzenia otworzBiblioteke(const std::filesystem::path& plik);

class Rdzen {
 public:
  // Makes every call of wywolania.h possible and runs the core's own start. Fails when the library
  // was built from another table of functions, and the second time. Needs the application object,
  // whose end closes the core's way back.
  static QCoro::Task<> init(BibliotekaRdzenia biblioteka);

  static Rdzen& wspolny();  // throws before `init`

  const BibliotekaRdzenia& biblioteka() const { return biblioteka_; }
  Porty& porty() { return porty_; }

 private:
  explicit Rdzen(BibliotekaRdzenia biblioteka);

  static inline Rdzen* wspolny_ = nullptr;
  BibliotekaRdzenia biblioteka_;
  Porty porty_;
};

}  // namespace muravel::interfejs
