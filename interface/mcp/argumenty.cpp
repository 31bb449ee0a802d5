/*
 * Reads the loosely typed JSON of a client into values that the tools can use. Each getter starts
 * from the same lookup, and most give nothing, not an error, when a key is absent or of the wrong
 * kind, so the caller chooses between a default and a refusal. Only a NUL in a text throws from
 * here on purpose.
 */
#include "interface/mcp/argumenty.h"

#include <QDir>
#include <QUrl>
#include <cmath>

#include "interface/podstawy/bledy.h"
#include "wspolne/liczby.h"
#include "wspolne/tekst.h"

namespace muravel::interfejs {
namespace {

// The system's calls would see only what stands before it.
std::string bezNul(std::string_view tekst) {
  if (tekst.find('\0') != tekst.npos)
    throw BladDoPokazania("A text holds a NUL character (\\u0000). Leave it out.");
  return std::string(tekst);
}

}  // namespace

const Json* Argumenty::pole(const char* klucz) const {
  const auto znalezione = obiekt_.find(klucz);
  return znalezione == obiekt_.end() ? nullptr : &*znalezione;
}

std::optional<std::string> Argumenty::tekst(const char* klucz) const {
  const Json* wartosc = pole(klucz);
  if (!wartosc || !wartosc->is_string()) return std::nullopt;
  return bezNul(przyciety(wartosc->get_ref<const std::string&>()));
}

std::string Argumenty::wybor(const char* klucz, const char* domyslny) const {
  const Json* wartosc = pole(klucz);
  // Only an absent key gets the default. Any other value that isn't a text is written out as JSON,
  // so null becomes "null" and the caller can refuse it.
  if (!wartosc) return domyslny;
  return male_ascii(wartosc->is_string() ? wartosc->get<std::string>() : wartosc->dump());
}

std::optional<double> Argumenty::liczba(const char* klucz) const {
  const Json* wartosc = pole(klucz);
  return wartosc ? interfejs::liczba(*wartosc) : std::nullopt;
}

std::optional<std::int64_t> Argumenty::calkowita(const char* klucz) const {
  const auto x = liczba(klucz);
  return x ? std::optional(nasycona<std::int64_t>(*x)) : std::nullopt;
}

std::optional<double> Argumenty::chwila(const char* klucz) const {
  const auto zapisana = tekst(klucz);
  // Without a colon it is plain seconds; a JSON number has no text here and goes the same way.
  if (!zapisana || zapisana->find(':') == zapisana->npos) return liczba(klucz);
  double sekundy = 0;
  int czesci = 0;
  // Each part moves the earlier ones up by sixty: "1:02:05.5" gives 1, 62, then 3725.5. `od` may
  // equal the size, so that the empty part after a last colon is checked too.
  for (std::size_t od = 0, to; od <= zapisana->size(); od = to + 1) {
    to = std::min(zapisana->find(':', od), zapisana->size());
    const auto czesc = liczba_z_tekstu<double>(std::string_view(*zapisana).substr(od, to - od));
    // Written as a negation so that NaN, for which every comparison is false, is refused as well.
    if (!czesc || !(*czesc >= 0 && *czesc < 1e9) || ++czesci > 3) return std::nullopt;
    sekundy = sekundy * 60 + *czesc;
  }
  return sekundy;
}

Json Argumenty::lista(const char* klucz) const {
  const Json* wartosc = pole(klucz);
  if (!wartosc || wartosc->is_null() || wartosc->is_array()) return wartosc ? *wartosc : Json();
  if (!wartosc->is_string()) return Json::array({*wartosc});
  const std::string& tekst = wartosc->get_ref<const std::string&>();
  // The added brackets let "1, 2" parse as a list. "[1, 2]" then comes out doubly wrapped and is
  // unwrapped below, and "talk.mp4", which isn't JSON, becomes a list of that one text.
  Json odczytana = Json::parse("[" + tekst + "]", nullptr, /*allow_exceptions=*/false);
  if (odczytana.is_discarded()) return Json::array({tekst});
  if (odczytana.size() == 1 && odczytana[0].is_array()) return odczytana[0];
  return odczytana;
}

std::optional<double> liczba(const Json& wartosc) {
  if (wartosc.is_number()) return wartosc.get<double>();
  if (!wartosc.is_string()) return std::nullopt;
  const auto x = liczba_z_tekstu<double>(przyciety(wartosc.get_ref<const std::string&>()));
  return x && std::isfinite(*x) ? x : std::nullopt;  // "inf" is one for the library
}

std::filesystem::path sciezkaKlienta(std::string_view tekst) {
  std::string sciezka = bezNul(przyciety(tekst));
  if (QUrl url(QString::fromStdString(sciezka)); url.scheme() == "file") {
    url.setHost({});  // "file://localhost/" is this machine too
    // Checked again, for decoding can make a NUL out of "%00".
    sciezka = bezNul(url.toLocalFile().toStdString());
  }
  if (sciezka.starts_with('~')) sciezka = QDir::homePath().toStdString() + sciezka.substr(1);
  // A relative path counts from this process's working folder. Dots are resolved in the text
  // alone, so the file needn't exist.
  return std::filesystem::absolute(sciezka).lexically_normal();
}

}  // namespace muravel::interfejs
