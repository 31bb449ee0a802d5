/*
 * Fills line-by-line templates with values to build XML, and turns text and paths into what may
 * stand there. Text is escaped by xml_encje() as it becomes a WartoscXml, while an Xml goes in
 * untouched, so finished pieces can be nested in larger templates. xml() takes the values strictly
 * in the order of the placeholders.
 */
#include "export/xml.h"

#include <fmt/format.h>

#include <algorithm>
#include <stdexcept>

#include "wspolne/tekst.h"

namespace muravel {
namespace {

// XML has no place for most control characters, not even as entities.
std::string sterujacy(char znak) {
  // A line end must become a numeric entity also because xml() splits values at real ones.
  const bool dozwolony = znak == '\t' || znak == '\n' || znak == '\r';
  return dozwolony ? fmt::format("&#{};", static_cast<int>(znak)) : "\uFFFD";
}

}  // namespace

Xml& Xml::operator+=(const Xml& dalsze) {
  if (!linie.empty() && !dalsze.linie.empty()) linie += '\n';
  linie += dalsze.linie;
  return *this;
}

std::string xml_encje(std::string_view tekst) {
  std::string wynik;
  for (const char znak : tekst) {
    switch (znak) {
      case '&':
        wynik += "&amp;";
        break;
      case '<':
        wynik += "&lt;";
        break;
      case '>':
        wynik += "&gt;";
        break;
      case '"':
        wynik += "&quot;";
        break;
      case '\'':
        wynik += "&apos;";
        break;
      default:
        // Without the cast, UTF-8 bytes above 0x7F would be negative where char is signed, and
        // pass for control characters.
        if (static_cast<unsigned char>(znak) < ' ')
          wynik += sterujacy(znak);
        else
          wynik += znak;
    }
  }
  return wynik;
}

Xml xml(std::string_view szablon, std::initializer_list<WartoscXml> wartosci) {
  constexpr std::string_view miejsce = "{}";
  auto wartosc = wartosci.begin();
  const auto nastepna = [&]() -> std::string_view {
    if (wartosc == wartosci.end()) throw std::logic_error("a template without its value");
    return (wartosc++)->xml();
  };
  Xml wynik;
  if (szablon.starts_with('\n')) szablon.remove_prefix(1);
  while (!szablon.empty()) {
    std::string_view linia = oderwij(szablon, "\n");
    const std::string_view wciecie = linia.substr(0, linia.find_first_not_of(' '));
    if (linia.substr(wciecie.size()) == miejsce) {
      for (std::string_view wlasne = nastepna(); !wlasne.empty();)
        wynik += {fmt::format("{}{}", wciecie, oderwij(wlasne, "\n"))};
      continue;
    }
    Xml nowa;
    // Only the rest of the template is searched, so a {} inside a value already put in stays plain
    // text.
    while (linia.find(miejsce) != linia.npos)
      nowa.linie.append(oderwij(linia, miejsce)).append(nastepna());
    nowa.linie += linia;
    wynik += nowa;
  }
  return wynik;
}

std::string url_pliku(const std::filesystem::path& plik) {
  std::string sciezka = tekst_sciezki(plik);
  std::ranges::replace(sciezka, '\\', '/');
  return (sciezka.starts_with('/') ? "file://" : "file:///") + w_adresie(sciezka, "-./:_~");
}

}  // namespace muravel
