#include <algorithm>
#include <cerrno>
#include <set>

#include <fmt/format.h>

#include "platforma/dyski.h"
#include "platforma/pliki.h"
#include "project/biblioteka.h"
#include "project/miejsca.h"
#include "project/wewnetrzne.h"
#include "project/zmiany.h"
#include "wspolne/bledy.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

// In the new projects folder: copies that aren't complete yet. A crash may leave it.
constexpr const char* poczekalnia = ".muravel-przenoszenie";
// In every project that has come with this move, until the move ends.
constexpr const char* znacznik = ".muravel-kopia";

struct Zawartosc {
  std::uint64_t plikow = 0, bajtow = 0;
  std::uint64_t na_dysku = 0;  // what they take at most, with their folders
  friend bool operator==(const Zawartosc& a, const Zawartosc& b) {
    return a.plikow == b.plikow && a.bajtow == b.bajtow;
  }
};

Zawartosc policz_katalog(const fs::path& katalog) {
  constexpr std::uint64_t blok = 4096;
  Zawartosc razem{.na_dysku = blok};
  for (const fs::directory_entry& wpis :
       o_pliku(katalog, [&] { return wpisy_katalogu(katalog); })) {
    std::error_code kod;
    Zawartosc czesc;
    if (fs::is_directory(wpis.symlink_status(kod))) {
      czesc = policz_katalog(wpis);
    } else {
      const std::uint64_t rozmiar = stan_pliku(wpis).rozmiar;
      czesc = {1, rozmiar, (rozmiar + 2 * blok - 1) / blok * blok};
    }
    razem.plikow += czesc.plikow;
    razem.bajtow += czesc.bajtow;
    razem.na_dysku += czesc.na_dysku;
  }
  return razem;
}

std::string rozmiar(std::uint64_t bajtow) {
  const double mega = static_cast<double>(bajtow) / 1e6;
  return mega < 1000 ? fmt::format("{:.1f} MB", mega) : fmt::format("{:.1f} GB", mega / 1000);
}

// Only what was seen to have no description is none.
bool jest_projektem(const fs::path& katalog) {
  return !jest_tymczasowa(katalog) &&
         o_pliku(katalog, [&] { return istnieje(katalog / "opis.json"); });
}

std::vector<std::string> nazwy_w(const fs::path& katalog) {
  std::vector<std::string> nazwy;
  std::error_code kod;
  for (const fs::directory_entry& wpis : wpisy_katalogu(katalog))
    if (!wpis.is_symlink(kod)) nazwy.push_back(wpis.path().filename());
  return nazwy;
}

// Those that came with a move which hasn't ended.
std::vector<std::string> oznaczone_w(const fs::path& katalog) {
  std::vector<std::string> nazwy = nazwy_w(katalog);
  std::erase_if(nazwy, [&](const std::string& id) { return !istnieje(katalog / id / znacznik); });
  return nazwy;
}

bool czekaja_w(const fs::path& katalog) {
  try {
    return !oznaczone_w(katalog).empty();
  } catch (const BladSystemu&) {  // its drive isn't connected
    return false;
  }
}

void zdejmij_znaczniki(const fs::path& katalog) {
  std::error_code pominiety;
  for (const std::string& id : oznaczone_w(katalog)) fs::remove(katalog / id / znacznik, pominiety);
}

// A projects folder that takes part in a move. When its drive goes, another folder stands at its
// path: the mount point, which seems empty and could be filled.
class Strona {
 public:
  explicit Strona(fs::path katalog) : katalog_(std::move(katalog)), numer_(numer_pliku(katalog_)) {}

  void sprawdz() const {
    o_pliku(katalog_, [&] {
      if (numer_pliku(katalog_) != numer_) throw BladSystemu(ENODEV);
    });
  }
  const fs::path& katalog() const { return katalog_; }
  fs::path operator/(const fs::path& nazwa) const { return katalog_ / nazwa; }
  bool operator==(const Strona& inna) const { return numer_ == inna.numer_; }

 private:
  fs::path katalog_;
  NumerPliku numer_;
};

class Przenosiny {
 public:
  Przenosiny(const Strona& stary, const Strona& nowy) : stary_(stary), nowy_(nowy) {
    sprawdz_strony();
    usun_katalog(nowy_ / poczekalnia);
  }
  ~Przenosiny() {
    std::error_code pominiety;
    fs::remove_all(nowy_ / poczekalnia, pominiety);
  }

  PrzeniesioneProjekty wszystkie() {
    zdejmij_znaczniki(stary_.katalog());  // what lies in the place in use is no copy
    for (const Strona* strona : {&stary_, &nowy_}) posprzataj_projekty(strona->katalog());
    podzielone_ = !oznaczone_w(nowy_.katalog()).empty();
    sprawdz_miejsce();
    std::set<std::string> byly;
    bool nowe;
    do {  // an assistant may have made another one meanwhile
      nowe = false;
      for (const std::string& id : nazwy_w(stary_.katalog()))
        if (byly.insert(id).second) {
          przenies(id);
          nowe = true;
        }
    } while (nowe);
    return zakoncz();
  }

  // Only those that a move which hasn't ended brought to the old place.
  PrzeniesioneProjekty niedokonczone() {
    for (const std::string& id : oznaczone_w(stary_.katalog())) przenies(id);
    return zakoncz();
  }

  bool podzielone() const { return podzielone_; }  // some projects have left the old place

 private:
  void sprawdz_strony() const {
    stary_.sprawdz();
    nowy_.sprawdz();
  }

  PrzeniesioneProjekty zakoncz() const {
    sprawdz_strony();  // else those that seemed to be gone may only be out of reach
    zdejmij_znaczniki(nowy_.katalog());
    return wynik_;
  }

  // On one drive each project makes room for the next.
  void sprawdz_miejsce() const {
    std::uint64_t razem = 0, najwiekszy = 0;
    for (const std::string& id : nazwy_w(stary_.katalog())) {
      if (!jest_projektem(stary_ / id) || istnieje(nowy_ / id)) continue;
      const std::uint64_t rozmiar = policz_katalog(stary_ / id).na_dysku;
      razem += rozmiar;
      najwiekszy = std::max(najwiekszy, rozmiar);
    }
    const bool na_jednym = na_jednym_dysku(stary_.katalog(), nowy_.katalog());
    const std::uint64_t potrzeba = na_jednym ? najwiekszy : razem;
    if (const std::uint64_t wolne = wolne_miejsce(nowy_.katalog()); potrzeba > wolne)
      throw Blad(bledy::za_malo_miejsca, {rozmiar(potrzeba), rozmiar(wolne)});
  }

  void przenies(const std::string& id) {
    const auto zmiany = blokada_zmian();  // one that has begun still ends in the old place
    const auto blokada = blokada_zapisow();
    sprawdz_strony();
    const bool przerwane = istnieje(nowy_ / id / znacznik);
    if (jest_projektem(stary_ / id)) {
      if (istnieje(nowy_ / id) && !(przerwane && jest_zbedny(nowy_, stary_, id))) {
        if (istnieje(stary_ / id / znacznik) && jest_zbedny(stary_, nowy_, id))
          usun_projekt(stary_ / id);  // a copy whose original has never left
        else
          ++wynik_.pominiete;
        return;
      }
      umiesc_kopie(id);
      nowy_.sprawdz();
    } else if (!przerwane) {
      return;
    }
    podzielone_ = true;
    o_pliku(stary_ / id, [&] { usun_projekt(stary_ / id); });
    ++wynik_.przeniesione;
  }

  // The original holds all that the copy of an interrupted move holds, unless somebody has worked
  // on the copy since.
  static bool jest_zbedny(const Strona& kopie, const Strona& oryginaly, const std::string& id) {
    const auto kopia = wczytaj_opis(kopie.katalog(), id);
    const auto oryginal = wczytaj_opis(oryginaly.katalog(), id);
    return kopia && oryginal && kopia->zmieniony <= oryginal->zmieniony;
  }

  void umiesc_kopie(const std::string& id) const {
    const fs::path kopia = nowy_ / poczekalnia / id;
    utworz_katalog(nowy_ / poczekalnia);
    kopiuj_katalog(stary_ / id, kopia);
    if (policz_katalog(stary_ / id) != policz_katalog(kopia))
      throw Blad(bledy::zla_kopia, {tekst_sciezki(stary_ / id)});
    Plik::nowy(kopia / znacznik).utrwal();
    if (istnieje(nowy_ / id)) przemianuj(nowy_ / id, nowy_ / poczekalnia / (id + "-zbedna"));
    przemianuj(kopia, nowy_ / id);
  }

  const Strona &stary_, &nowy_;
  PrzeniesioneProjekty wynik_;
  bool podzielone_ = false;
};

// One at a time: each clears away what an earlier one left half-made.
std::unique_lock<WspolnaBlokada> jedne_naraz() {
  static auto& blokada = *new WspolnaBlokada("przenoszenie", WspolnaBlokada::do_skutku);
  return std::unique_lock(blokada);
}

}  // namespace

PrzeniesioneProjekty przenies_projekty(const std::optional<std::string>& stare,
                                       const std::optional<std::string>& nowe) {
  const fs::path stary = katalog_projektow_w(stare);
  if (!istnieje(stary)) return {};
  return przenies_katalog_projektow(stary, katalog_projektow_w(nowe));
}

PrzeniesioneProjekty przenies_katalog_projektow(const fs::path& stary, const fs::path& nowy) {
  if (const RodzajBledu* powod = zla_okolica(nowy.parent_path())) throw Blad(*powod);
  const auto straz = jedne_naraz();
  znane_katalogi(nowy);  // `odbierz_projekty` looks there
  utworz_katalogi(nowy);
  const Strona skad(stary), dokad(nowy);
  if (skad == dokad) return {};
  Przenosiny przenosiny(skad, dokad);
  try {
    return przenosiny.wszystkie();
  } catch (const std::exception& blad) {
    try {  // the old place stays in use: what has left it would be in no list
      Przenosiny(dokad, skad).niedokonczone();
    } catch (const std::exception&) {
      if (przenosiny.podzielone())
        throw Blad(bledy::projekty_podzielone, {tekst_sciezki(nowy)}, blad);
    }
    throw;
  }
}

std::uint32_t odbierz_projekty(const std::optional<std::string>& miejsce) {
  const fs::path nowy = katalog_projektow_w(miejsce);
  if (!istnieje(nowy)) return 0;
  const auto straz = jedne_naraz();
  zdejmij_znaczniki(nowy);  // what lies in the place in use is no copy
  const Strona dokad(nowy);
  std::uint32_t odebrane = 0;
  for (const fs::path& stary : znane_katalogi(nowy)) {
    if (!czekaja_w(stary)) continue;
    const Strona skad(stary);
    if (skad == dokad) continue;
    try {
      odebrane += Przenosiny(skad, dokad).niedokonczone().przeniesione;
    } catch (const std::exception& blad) {
      throw Blad(bledy::projekty_podzielone, {tekst_sciezki(stary)}, blad);
    }
  }
  return odebrane;
}

}  // namespace muravel
