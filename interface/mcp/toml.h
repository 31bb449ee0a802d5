// Where things stand in a TOML file: for changing one of them and leaving the rest as somebody
// wrote it.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace muravel::interfejs {

struct WpisToml {
  enum Rodzaj { tabela, listaTabel, wartosc } rodzaj;  // "[a]", "[[a]]", "a = 1"
  std::vector<std::string> klucz;                      // from the root, whatever form it has
  std::size_t od = 0, do_ = 0;                         // in the file
  std::string_view tresc = {};                         // what stands behind the "="
  bool wewnatrz = false;                               // in an inline table: that has its own entry

  bool pod(const std::vector<std::string>& czym) const;  // its key begins so
};

// Everything but what lies in arrays, in the file's order. Fails when it can't be read as TOML; the
// texts point into the file.
std::vector<WpisToml> wpisyToml(std::string_view plik);

std::optional<std::string> napisZToml(std::string_view tresc);  // nothing: it is no text

}  // namespace muravel::interfejs
