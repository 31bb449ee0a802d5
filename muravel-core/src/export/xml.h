// XML documents, written as templates that look like them.
#pragma once
#include <concepts>
#include <filesystem>
#include <initializer_list>
#include <string>
#include <string_view>

namespace muravel {

// Lines of a document, without the last line's end.
struct Xml {
  std::string linie;

  Xml& operator+=(const Xml& dalsze);  // the lines that follow; nothing adds no line
};

std::string xml_encje(std::string_view tekst);

// What goes into a template: text is escaped, an Xml stays as it is.
class WartoscXml {
 public:
  WartoscXml(const Xml& xml) : xml_(xml.linie) {}
  WartoscXml(std::string_view tekst) : xml_(xml_encje(tekst)) {}
  WartoscXml(const std::string& tekst) : xml_(xml_encje(tekst)) {}
  WartoscXml(const char* tekst) : xml_(xml_encje(tekst)) {}
  WartoscXml(std::integral auto liczba) : xml_(std::to_string(liczba)) {}

  const std::string& xml() const { return xml_; }

 private:
  std::string xml_;
};

// Each {} takes the next value. One that has a line to itself takes any number of lines, all as
// far in as it stands itself; without any its line goes. A line end before the first line is left
// out, so that templates can begin on a line of their own.
Xml xml(std::string_view szablon, std::initializer_list<WartoscXml> wartosci);

// "file:///C:/a%20b.wav"
std::string url_pliku(const std::filesystem::path& plik);

}  // namespace muravel
