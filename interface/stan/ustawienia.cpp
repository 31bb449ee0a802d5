#include "interface/stan/ustawienia.h"

#include "platforma/blokada.h"
#include "platforma/foldery.h"
#include "platforma/pliki.h"
#include "wspolne/cudzy_json.h"
#include "wspolne/dziennik.h"

namespace muravel::interfejs {
namespace {

namespace fs = std::filesystem;
using namespace std::chrono_literals;

// The object in a file; an empty one when the file is missing or holds something else.
Json przeczytany(const fs::path& plik) {
  if (!istnieje(plik)) return Json::object();
  Json tresc = cudzy_json<Json>(caly_plik(plik));
  if (tresc.is_discarded()) throw Blad("no JSON");
  return tresc.is_object() ? tresc : Json::object();
}

constexpr std::chrono::milliseconds naKoniec = 5s;

fs::path z_koncowka(fs::path plik, const char* koncowka) { return plik += koncowka; }

}  // namespace

Ustawienia& Ustawienia::wspolne() {
  static Ustawienia wspolne(folder_danych() / "Muravel" / "ustawienia.json");
  return wspolne;
}

Ustawienia::~Ustawienia() {
  if (niezapisane_.empty()) return;
  try {
    zapisz(naKoniec);
  } catch (const std::exception& blad) {
    dziennik("settings not saved: {}", blad.what());
  }
}

std::optional<std::string> Ustawienia::tekst(std::string_view klucz) {
  const Json& w = wartosc(klucz);
  return w.is_string() ? std::optional(w.get<std::string>()) : std::nullopt;
}

std::int64_t Ustawienia::liczba(std::string_view klucz) {
  const Json& w = wartosc(klucz);
  return w.is_number_integer() ? w.get<std::int64_t>() : 0;
}

std::optional<double> Ustawienia::ulamek(std::string_view klucz) {
  const Json& w = wartosc(klucz);
  return w.is_number() ? std::optional(w.get<double>()) : std::nullopt;
}

bool Ustawienia::czyBool(std::string_view klucz, bool domyslnie) {
  const Json& w = wartosc(klucz);
  return w.is_boolean() ? w.get<bool>() : domyslnie;
}

Json Ustawienia::mapa(std::string_view klucz) {
  const Json& w = wartosc(klucz);
  return w.is_object() ? w : Json::object();
}

Json Ustawienia::lista(std::string_view klucz) {
  const Json& w = wartosc(klucz);
  return w.is_array() ? w : Json::array();
}

void Ustawienia::ustaw(std::string_view klucz, Json wartosc) {
  wczytaj();
  wartosci_[klucz] = wartosc;
  niezapisane_[klucz] = std::move(wartosc);
  try {
    zapisz(zawieszona_ ? 0ms : 200ms);  // the window waits
  } catch (const std::exception& blad) {
    dziennik("settings not saved: {}", blad.what());
  }
  if (!niezapisane_.empty()) ponownie_.co(2s);
}

// A consent that was taken back mustn't come back because the program didn't get to its end.
void Ustawienia::sprobujZnow() {
  try {
    zapisz(0ms);
  } catch (const std::exception&) {  // the log has it from the first time
  }
  if (niezapisane_.empty()) ponownie_.stop();
}

const Json& Ustawienia::wartosc(std::string_view klucz) {
  static const Json brak;
  wczytaj();
  const auto znaleziona = wartosci_.find(klucz);
  return znaleziona == wartosci_.end() ? brak : *znaleziona;
}

void Ustawienia::wczytaj() {
  if (std::exchange(wczytane_, true)) return;
  try {
    wartosci_ = przeczytany(plik_);
    wartosci_.update(niezapisane_);
  } catch (const std::exception&) {
    // The next write replaces the damaged file: its content stays for whoever wants to mend it.
    std::error_code bez_znaczenia;
    fs::copy_file(plik_, z_koncowka(plik_, ".zepsute"), fs::copy_options::overwrite_existing,
                  bez_znaczenia);
  }
}

void Ustawienia::zapisz(std::chrono::milliseconds cierpliwosc) {
  utworz_katalogi(plik_.parent_path());
  // Another process holds it for one write. If that hangs, the window goes on: what it couldn't
  // write goes there later, or at the end, when it no longer has to wait for anybody.
  const auto blokada = Blokada::zajmij(z_koncowka(plik_, ".blokada"), cierpliwosc);
  zawieszona_ = !blokada;
  if (zawieszona_ && cierpliwosc < naKoniec) return;
  if (istnieje(plik_)) {  // values that others have written meanwhile
    try {
      if (Json tresc = cudzy_json<Json>(caly_plik(plik_)); tresc.is_object()) {
        tresc.update(niezapisane_);
        wartosci_ = std::move(tresc);
      }
    } catch (const std::exception&) {
    }
  }
  zapisz_calosc(plik_, wartosci_.dump(2, ' ', false, Json::error_handler_t::replace));
  niezapisane_ = Json::object();
}

}  // namespace muravel::interfejs
