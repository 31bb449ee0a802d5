#include <algorithm>
#include <cerrno>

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
  for (const fs::directory_entry& wpis : wpisy_katalogu(katalog)) {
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

bool jest_projektem(const fs::path& katalog) {
  std::error_code kod;
  return !jest_tymczasowa(katalog) && fs::is_regular_file(katalog / "opis.json", kod);
}

class Przenosiny {
 public:
  Przenosiny(fs::path stary, fs::path nowy) : stary_(std::move(stary)), nowy_(std::move(nowy)) {
    usun_katalog(nowy_ / poczekalnia);
  }
  ~Przenosiny() {
    std::error_code pominiety;
    fs::remove_all(nowy_ / poczekalnia, pominiety);
  }

  // On one drive each project makes room for the next.
  void sprawdz_miejsce(const std::vector<std::string>& projekty) const {
    std::uint64_t razem = 0, najwiekszy = 0;
    for (const std::string& id : projekty) {
      if (!jest_projektem(stary_ / id) || istnieje(nowy_ / id)) continue;
      const std::uint64_t rozmiar = policz_katalog(stary_ / id).na_dysku;
      razem += rozmiar;
      najwiekszy = std::max(najwiekszy, rozmiar);
    }
    const std::uint64_t potrzeba = na_jednym_dysku(stary_, nowy_) ? najwiekszy : razem;
    if (const std::uint64_t wolne = wolne_miejsce(nowy_); potrzeba > wolne)
      throw Blad(bledy::za_malo_miejsca, {rozmiar(potrzeba), rozmiar(wolne)});
  }

  void przenies(const std::string& id) {
    const auto zmiany = blokada_projektu(id);  // one that has begun still ends in the old place
    const auto blokada = blokada_zapisow();
    const bool przerwane = istnieje(nowy_ / id / znacznik);
    if (jest_projektem(stary_ / id)) {
      if (istnieje(nowy_ / id) && !(przerwane && jest_zbedny(nowy_, stary_, id))) {
        ++wynik_.pominiete;
        return;
      }
      umiesc_kopie(id);
    } else if (!przerwane) {
      return;
    }
    o_pliku(stary_ / id, [&] { usun_projekt(stary_ / id); });
    ++wynik_.przeniesione;
  }

  // The other way round, after a move that failed.
  void przywroc(const std::string& id) {
    {
      const auto zmiany = blokada_projektu(id);
      const auto blokada = blokada_zapisow();
      if (istnieje(nowy_ / id)) {  // it never left
        if (jest_zbedny(stary_, nowy_, id)) usun_projekt(stary_ / id);
        return;
      }
    }
    przenies(id);
  }

  const PrzeniesioneProjekty& wynik() const { return wynik_; }

 private:
  // The original holds all that the copy of an interrupted move holds, unless somebody has worked
  // on the copy since.
  static bool jest_zbedny(const fs::path& kopie, const fs::path& oryginaly, const std::string& id) {
    const auto kopia = wczytaj_opis(kopie, id), oryginal = wczytaj_opis(oryginaly, id);
    return !kopia || (oryginal && kopia->zmieniony <= oryginal->zmieniony);
  }

  void umiesc_kopie(const std::string& id) const {
    const fs::path kopia = nowy_ / poczekalnia / id;
    kopiuj_katalog(stary_ / id, kopia);
    if (policz_katalog(stary_ / id) != policz_katalog(kopia))
      throw Blad(bledy::zla_kopia, {tekst_sciezki(stary_ / id)});
    Plik::nowy(kopia / znacznik).utrwal();
    if (istnieje(nowy_ / id)) przemianuj(nowy_ / id, nowy_ / poczekalnia / (id + "-zbedna"));
    przemianuj(kopia, nowy_ / id);
  }

  const fs::path stary_, nowy_;
  PrzeniesioneProjekty wynik_;
};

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

void zdejmij_znaczniki(const fs::path& katalog) {
  std::error_code pominiety;
  for (const std::string& id : oznaczone_w(katalog)) fs::remove(katalog / id / znacznik, pominiety);
}

// One at a time: each clears away what an earlier one left half-made.
std::unique_lock<WspolnaBlokada> jedne_naraz() {
  static auto& blokada = *new WspolnaBlokada("przenoszenie", WspolnaBlokada::do_skutku);
  return std::unique_lock(blokada);
}

// `podzielone`: some projects have left the old place.
PrzeniesioneProjekty przenies_wszystkie(const fs::path& stary, const fs::path& nowy,
                                        bool& podzielone) {
  utworz_katalogi(nowy);
  std::error_code kod;
  if (fs::equivalent(stary, nowy, kod)) return {};
  if (zla_okolica(nowy.parent_path())) throw BladSystemu(EINVAL);
  for (const fs::path& katalog : {stary, nowy}) posprzataj_projekty(katalog);
  const std::vector<std::string> projekty = nazwy_w(stary);
  podzielone = !oznaczone_w(nowy).empty();

  Przenosiny przenosiny(stary, nowy);
  przenosiny.sprawdz_miejsce(projekty);
  for (const std::string& id : projekty) {
    przenosiny.przenies(id);
    podzielone |= przenosiny.wynik().przeniesione > 0;
  }
  zdejmij_znaczniki(nowy);
  return przenosiny.wynik();
}

// The old place stays in use after a move that failed: what has left it would be in no list.
void przywroc(const fs::path& stary, const fs::path& nowy) {
  Przenosiny powrot(nowy, stary);
  for (const std::string& id : oznaczone_w(nowy)) powrot.przywroc(id);
  zdejmij_znaczniki(stary);
}

}  // namespace

PrzeniesioneProjekty przenies_katalog_projektow(const fs::path& stary, const fs::path& nowy) {
  const auto straz = jedne_naraz();
  bool podzielone = false;
  return przenies_wszystkie(stary, nowy, podzielone);
}

PrzeniesioneProjekty przenies_projekty(const std::optional<std::string>& stare,
                                       const std::optional<std::string>& nowe) {
  const fs::path stary = katalog_projektow_w(stare), nowy = katalog_projektow_w(nowe);
  if (!istnieje(stary)) return {};
  if (const RodzajBledu* powod = zla_okolica(nowy.parent_path())) throw Blad(*powod);
  const auto straz = jedne_naraz();
  bool podzielone = false;
  try {
    return przenies_wszystkie(stary, nowy, podzielone);
  } catch (const Blad& blad) {
    try {
      przywroc(stary, nowy);
    } catch (const Blad&) {
      if (podzielone) throw Blad(bledy::projekty_podzielone, {tekst_sciezki(nowy)}, blad);
    }
    throw;
  }
}

}  // namespace muravel
