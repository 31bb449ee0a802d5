#include "interface/stan/uslugi/adresy.h"

#include "interface/podstawy/srodowisko.h"

namespace muravel::interfejs {
namespace {

// Names that no computer will ever have, and a key that signs nothing: whoever runs the services
// puts theirs here.
const QString pliki = "https://pliki.muravel.example";
const QString konto = "https://konto.muravel.example";
const QString strona = "https://muravel.example";
constexpr const char* klucz = "9IOtr15+1QzjzEbWf4GTF2ATS3Keb0IG2hcng7gDBOQ=";

}  // namespace

Adresy& adresy() {
  static Adresy wspolne{.aktualizacje = pliki + "/appcast-windows.xml",
                        .kluczAktualizacji = klucz,
                        .stan = QString::fromStdString(
                            srodowisko::stan.tekst().value_or(pliki.toStdString() + "/stan.json")),
                        .konto = konto,
                        .prywatnosc = strona + "/prywatnosc"};
  return wspolne;
}

}  // namespace muravel::interfejs
