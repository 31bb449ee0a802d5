#include "interface/stan/ustawienia.h"

#include <fmt/format.h>

#include <fstream>

#include "platforma/blokada.h"
#include "platforma/foldery.h"
#include "platforma/pliki.h"
#include "wspolne/bledy.h"
#include "wspolne/cudzy_json.h"
#include "wspolne/dziennik.h"

namespace muravel::interfejs {
namespace {

namespace fs = std::filesystem;
using namespace std::chrono_literals;

// The object in a file; an empty one when the file is missing or holds something else. Nothing: it
// is damaged.
std::optional<Json> przeczytany(const fs::path& plik) {
  if (!istnieje(plik)) return Json::object();
  Json tresc = cudzy_json<Json>(caly_plik(plik));
  if (tresc.is_discarded()) return std::nullopt;
  return tresc.is_object() ? tresc : Json::object();
}

// The place where projects were last, of those that the core has noted. One whose drive isn't
// connected rather than one without any project.
std::optional<std::string> ostatnieMiejsce(const fs::path& dane) {
  std::ifstream linie(dane / "foldery-projektow.txt");
  std::pair<int, fs::file_time_type> najlepsza;
  std::optional<std::string> miejsce;
  for (std::string linia; std::getline(linie, linia);) {
    const fs::path katalog = linia;
    const bool wybrany = katalog.filename() == "Muravel-projekty";
    if (!wybrany && katalog != dane / "Projekty") continue;
    std::error_code kod;
    const bool pusty = fs::is_empty(katalog, kod);
    const std::pair ocena(kod ? 1 : pusty ? 0 : 2, fs::last_write_time(katalog, kod));
    if (ocena <= najlepsza) continue;
    najlepsza = ocena;
    miejsce = wybrany ? std::optional(katalog.parent_path().native()) : std::nullopt;
  }
  return miejsce;
}

// In place of settings that can't be read. Who had some was asked everything before; his answers
// count as "no".
Json ocalone(const fs::path& dane) {
  Json wynik;
  wynik[zapamietane::zapytanoOZgode.nazwa] = wynik[zapamietane::sciagawkaPokazana.nazwa] = true;
  if (const auto miejsce = ostatnieMiejsce(dane)) wynik[zapamietane::projekty.nazwa] = *miejsce;
  return wynik;
}

constexpr std::chrono::milliseconds naKoniec = 5s;

fs::path z_koncowka(fs::path plik, const char* koncowka) { return plik += koncowka; }

}  // namespace

std::optional<std::string> tekstPola(const Json& obiekt, std::string_view klucz) {
  const auto pole = obiekt.find(klucz);
  return pole != obiekt.end() && pole->is_string() ? std::optional(pole->get<std::string>())
                                                   : std::nullopt;
}

std::optional<double> liczbaPola(const Json& obiekt, std::string_view klucz) {
  const auto pole = obiekt.find(klucz);
  return pole != obiekt.end() && pole->is_number() ? std::optional(pole->get<double>())
                                                   : std::nullopt;
}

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
  wczytaj();
  return tekstPola(wartosci_, klucz);
}

std::int64_t Ustawienia::liczba(std::string_view klucz) {
  const Json& w = wartosc(klucz);
  return w.is_number_integer() ? w.get<std::int64_t>() : 0;
}

std::optional<double> Ustawienia::ulamek(std::string_view klucz) {
  wczytaj();
  return liczbaPola(wartosci_, klucz);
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
    if (niezapisane_[klucz] == false) cofnijTak(klucz);
    if (!std::exchange(powiedziane_, true))
      uruchom([](BladDoPokazania blad) -> QCoro::Task<> {
        co_await uplyw(Zycie::procesu(), 0ms);  // whoever sets them goes on
        throw blad;
      }(BladDoPokazania(bledy::ustawienia, {}, blad)));
  }
  if (!niezapisane_.empty()) ponownie_.co(2s);
}

void Ustawienia::utrwal() {
  if (niezapisane_.empty()) return;
  try {
    zapisz(200ms);
    if (!niezapisane_.empty()) throw BladSystemu(EBUSY);
  } catch (const std::exception& blad) {
    throw BladDoPokazania(bledy::ustawienia, {}, blad);
  }
}

// A full disk takes no new file, but lets one write over what is there.
void Ustawienia::cofnijTak(std::string_view klucz) const {
  std::fstream plik(plik_, std::ios::in | std::ios::out | std::ios::binary);
  const std::string tresc(std::istreambuf_iterator<char>(plik), {});
  const std::string tak = fmt::format("\"{}\": true", klucz);
  if (const auto gdzie = tresc.find(tak); gdzie != tresc.npos)
    plik.seekp(static_cast<std::streamoff>(gdzie + tak.size() - 4)) << "null";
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
  std::optional<Json> tresc;
  try {
    tresc = przeczytany(plik_);
    // The next write replaces a damaged file: its content stays for whoever wants to mend it.
    std::error_code bez_znaczenia;
    if (!tresc)
      fs::copy_file(plik_, z_koncowka(plik_, ".zepsute"), fs::copy_options::overwrite_existing,
                    bez_znaczenia);
  } catch (const std::exception& blad) {
    dziennik("settings not read: {}", blad.what());
  }
  if (tresc)
    wartosci_ = *std::move(tresc);
  else if (wartosci_.empty())
    wartosci_ = ocalone(plik_.parent_path());
  wartosci_.update(niezapisane_);
}

void Ustawienia::zapisz(std::chrono::milliseconds cierpliwosc) {
  utworz_katalogi(plik_.parent_path());
  // Another process holds it for one write. If that hangs, the window goes on: what it couldn't
  // write goes there later, or at the end, when it no longer has to wait for anybody.
  const auto blokada = Blokada::zajmij(z_koncowka(plik_, ".blokada"), cierpliwosc);
  zawieszona_ = !blokada;
  if (zawieszona_ && cierpliwosc < naKoniec) return;
  if (istnieje(plik_))  // values that others have written meanwhile
    if (auto tresc = przeczytany(plik_)) {
      tresc->update(niezapisane_);
      wartosci_ = *std::move(tresc);
    }
  zapisz_calosc(plik_, wartosci_.dump(2, ' ', false, Json::error_handler_t::replace));
  niezapisane_ = Json::object();
}

}  // namespace muravel::interfejs
