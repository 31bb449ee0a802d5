#include "interface/mcp/argumenty.h"

#include <QDir>
#include <cmath>

#include "wspolne/liczby.h"
#include "wspolne/tekst.h"

namespace muravel::interfejs {

const Json* Argumenty::pole(const char* klucz) const {
  const auto znalezione = obiekt_.find(klucz);
  return znalezione == obiekt_.end() ? nullptr : &*znalezione;
}

std::optional<std::string> Argumenty::tekst(const char* klucz) const {
  const Json* wartosc = pole(klucz);
  if (!wartosc || !wartosc->is_string()) return std::nullopt;
  return std::string(przyciety(wartosc->get_ref<const std::string&>()));
}

std::string Argumenty::wybor(const char* klucz, const char* domyslny) const {
  const Json* wartosc = pole(klucz);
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

std::optional<double> liczba(const Json& wartosc) {
  if (wartosc.is_number()) return wartosc.get<double>();
  if (!wartosc.is_string()) return std::nullopt;
  const auto x = liczba_z_tekstu<double>(przyciety(wartosc.get_ref<const std::string&>()));
  return x && std::isfinite(*x) ? x : std::nullopt;  // "inf" is one for the library
}

std::filesystem::path sciezkaKlienta(std::string_view tekst) {
  std::string sciezka(przyciety(tekst));
  if (sciezka.starts_with('~')) sciezka = QDir::homePath().toStdString() + sciezka.substr(1);
  return std::filesystem::absolute(sciezka).lexically_normal();
}

}  // namespace muravel::interfejs
