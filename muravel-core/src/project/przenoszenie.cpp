#include <fmt/format.h>

#include "platforma/pliki.h"
#include "project/biblioteka.h"
#include "project/miejsca.h"
#include "project/wewnetrzne.h"
#include "project/zmiany.h"
#include "wspolne/blad.h"
#include "wspolne/bledy.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

// In the new projects folder: copies that aren't complete yet. A crash may leave it.
constexpr const char* poczekalnia = ".muravel-przenoszenie";
// In a copy that has taken its place, until the original is gone.
constexpr const char* znacznik = ".muravel-kopia";

struct Zawartosc {
  std::uint64_t plikow = 0, bajtow = 0;
  friend bool operator==(const Zawartosc&, const Zawartosc&) = default;
};

Zawartosc policz_katalog(const fs::path& katalog) {
  Zawartosc razem;
  for (const fs::directory_entry& wpis : wpisy_katalogu(katalog)) {
    std::error_code kod;
    const Zawartosc czesc = fs::is_directory(wpis.symlink_status(kod))
                                ? policz_katalog(wpis)
                                : Zawartosc{1, stan_pliku(wpis).rozmiar};
    razem.plikow += czesc.plikow;
    razem.bajtow += czesc.bajtow;
  }
  return razem;
}

bool jest_projektem(const fs::path& katalog) {
  std::error_code kod;
  return fs::is_regular_file(katalog / "opis.json", kod);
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

  void przenies(const std::string& id) {
    const auto zmiany = blokada_projektu(id);  // one that has begun still ends in the old place
    const auto blokada = blokada_zapisow();
    const bool przerwane = istnieje(nowy_ / id / znacznik);
    if (jest_projektem(stary_ / id)) {
      if (istnieje(nowy_ / id) && !(przerwane && kopia_jest_zbedna(id))) {
        ++wynik_.pominiete;
        return;
      }
      umiesc_kopie(id);
    } else if (!przerwane) {
      return;
    }
    usun_oryginal(id);
    ++wynik_.przeniesione;
  }

  const PrzeniesioneProjekty& wynik() const { return wynik_; }

 private:
  // The original holds all that the copy of an interrupted move holds, unless somebody has worked
  // on the copy since.
  bool kopia_jest_zbedna(const std::string& id) const {
    const auto kopia = wczytaj_opis(nowy_, id), oryginal = wczytaj_opis(stary_, id);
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

  void usun_oryginal(const std::string& id) const {
    usun_projekt(stary_ / id);
    std::error_code pominiety;
    fs::remove(nowy_ / id / znacznik, pominiety);
  }

  const fs::path stary_, nowy_;
  PrzeniesioneProjekty wynik_;
};

}  // namespace

PrzeniesioneProjekty przenies_katalog_projektow(const fs::path& stary, const fs::path& nowy) {
  // One at a time: each clears away what an earlier one left half-made.
  static auto& blokada = *new WspolnaBlokada("przenoszenie");
  const std::lock_guard straz(blokada);
  utworz_katalogi(nowy);
  const auto wpisy = wpisy_katalogu(stary);
  std::error_code kod;
  if (fs::equivalent(stary, nowy, kod)) return {};

  Przenosiny przenosiny(stary, nowy);
  for (const fs::directory_entry& wpis : wpisy)
    if (!wpis.is_symlink(kod)) przenosiny.przenies(wpis.path().filename());
  return przenosiny.wynik();
}

PrzeniesioneProjekty przenies_projekty(const std::optional<std::string>& stare,
                                       const std::optional<std::string>& nowe) {
  const fs::path stary = katalog_projektow_w(stare);
  if (!istnieje(stary)) return {};
  return przenies_katalog_projektow(stary, katalog_projektow_w(nowe));
}

}  // namespace muravel
