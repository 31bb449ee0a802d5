#include "muravel-ffi/src/api/obraz.h"

#include "obraz/tablica_kolorow.h"

namespace muravel::api {

WynikTablicy wchlon_lut(IdProjektu id, std::filesystem::path tablica) {
  return wchlon_tablice(id.tekst, tablica);
}

}  // namespace muravel::api
