/*
 * Sends waiting packages over HTTP, file by file and in pieces, resuming where the service says it
 * stopped. A run holds one mutex from start to end and lists the queue once; one Wysylka then
 * serves each package in turn. Files are opened together under the queue's lock, but sent without
 * it, so packing can go on meanwhile. Exceptions steer the run: Usunieta passes to the next
 * package, while Niepowodzenie and Przerwana end it and leave the rest waiting. Emptying the queue
 * takes the same mutex.
 */
#include "upload/wysylka.h"

#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <mutex>

#include "platforma/komputer.h"
#include "platforma/pliki.h"
#include "support/json.h"
#include "support/skrot.h"
#include "support/srodowisko.h"
#include "upload/dokument.h"
#include "upload/http.h"
#include "upload/paczka.h"
#include "upload/sekret.h"
#include "upload/zgoda.h"
#include "wspolne/liczby.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

struct Przerwana {};  // nobody wants the run any more
struct Usunieta {};   // this package went with its project

// Held while packages leave.
std::mutex& trwa_wysylanie() {
  // Never destroyed, so a thread that still sends while the program exits doesn't lose its mutex.
  static auto& trwa = *new std::mutex;
  return trwa;
}

// Ends a package; in words for the user.
struct Niepowodzenie {
  std::string komunikat;
  std::vector<std::string> argumenty;
};

std::string adres_uslugi() {
  // Until the service has its address.
  return srodowisko().adres_wysylki.tekst().value_or("https://muravel.invalid/v1/up");
}

// Where in a file the service wants to go on.
std::optional<std::uint64_t> miejsce(const OdpowiedzHttp& odpowiedz) {
  const auto obiekt = wczytaj_obiekt(odpowiedz.tresc);
  if (!obiekt) return std::nullopt;
  const auto bajty = obiekt->find("bytes");
  // Text, a fraction or a negative number counts as no answer; each caller picks its own fallback.
  if (bajty == obiekt->end() || !bajty->is_number_unsigned()) return std::nullopt;
  return bajty->get<std::uint64_t>();
}

// Secret, computer number and client are made once for the run. The constructor fails when the
// secret can't be had. `postep` is kept by reference and must outlive the object.
class Wysylka {
 public:
  explicit Wysylka(const std::function<bool(double)>& postep)
      : postep_(postep), sekret_("X-Muravel-Sekret: " + zapewnij_sekret_urzadzenia()) {}

  void wyslij(const fs::path& paczka);

 private:
  struct PlikPaczki {
    std::string nazwa;
    Plik plik;
    std::uint64_t rozmiar = 0;
    std::uint64_t przed = 0;  // bytes of the package's earlier files
    // Set for the package's first file and left empty for the others.
    std::optional<std::string> sekund;
  };

  static std::vector<PlikPaczki> otworz(const fs::path& paczka);
  void wyslij_plik(const fs::path& paczka, const PlikPaczki& opis, double wszystkie);
  std::uint64_t wyslij_kawalek(ZapytanieHttp zapytanie, const Plik& plik, std::uint64_t od,
                               std::uint64_t dlugosc);
  OdpowiedzHttp zapytaj(const ZapytanieHttp& zapytanie);
  void postep(double ulamek) const {
    if (!postep_(ulamek)) throw Przerwana{};
  }

  const std::function<bool(double)>& postep_;
  std::string sekret_;
  std::string komputer_ = hex_male(sha256("muravel:" + numer_instalacji_systemu())).substr(0, 32);
  std::string adres_ = adres_uslugi();
  KlientHttp klient_{[] { return ZgodaNaWysylke::wspolna().jest(); }};
  std::vector<std::byte> kawalek_;
};

// The length of the recording, in whole seconds.
std::optional<std::string> sekund_nagrania(const fs::path& paczka) {
  try {
    const double trwanie = z_pliku_json<Manifest>(paczka / "manifest.json").duration;
    // A duration of 0, the manifest's default, gives no field at all.
    if (trwanie > 0) return fmt::format("{:.0f}", polowa_od_zera(trwanie));
  } catch (const Blad&) {  // the service does without
  }
  return std::nullopt;
}

// All at once: the package may be built anew while it is sent.
std::vector<Wysylka::PlikPaczki> Wysylka::otworz(const fs::path& paczka) {
  const auto blokada = blokada_kolejki();
  std::vector<PlikPaczki> pliki;
  std::uint64_t przed = 0;
  // The order matters: wyslij takes the manifest from the back of the list, and the front one
  // carries the seconds.
  for (const char* nazwa : {"corr.json", "audio.flac", "manifest.json"}) try {
      Plik plik = Plik::do_odczytu(paczka / nazwa);
      const std::uint64_t rozmiar = plik.rozmiar();
      // exchange hands over the old sum and stores the new one: sizes 10, 500 and 3 give 0, 10 and
      // 510.
      pliki.push_back({nazwa, std::move(plik), rozmiar, std::exchange(przed, przed + rozmiar), {}});
    } catch (const BladSystemu&) {
      throw Niepowodzenie{"missing file {0} in package", {nazwa}};
    }
  pliki.front().sekund = sekund_nagrania(paczka);
  return pliki;
}

// Deletes the package, unless another one has taken its place meanwhile.
void usun_wyslana(const fs::path& paczka, const Plik& manifest) try {
  const auto blokada = blokada_kolejki();
  // The open handle is the manifest that was sent, the path is whatever lies there now. When they
  // differ, the new package stays for a later run.
  if (sha256_pliku(paczka / "manifest.json") == sha256_pliku(manifest)) usun_z_kolejki(paczka);
} catch (const BladSystemu&) {  // next time the service says that it has everything
}

void Wysylka::wyslij(const fs::path& paczka) {
  const std::vector<PlikPaczki> pliki = otworz(paczka);
  const std::uint64_t wszystkie = pliki.back().przed + pliki.back().rozmiar;
  for (const PlikPaczki& plik : pliki)
    wyslij_plik(paczka, plik, double(std::max<std::uint64_t>(wszystkie, 1)));
  // Comes before the deletion: if the caller stops here, the package stays though the service has
  // it all.
  postep(1);
  usun_wyslana(paczka, pliki.back().plik);
}

void Wysylka::wyslij_plik(const fs::path& paczka, const PlikPaczki& opis, double wszystkie) try {
  const std::string skrot = sha256_pliku(opis.plik);
  // A request without content asks how much of the file with this checksum the service already
  // has.
  ZapytanieHttp stan{.adres = adres_,
                     .pola = {{"install", komputer_},
                              {"pkg", nazwa_pliku(paczka)},
                              {"file", opis.nazwa},
                              {"sha", skrot}},
                     .naglowki = {sekret_}};
  const OdpowiedzHttp odpowiedz = zapytaj(stan);
  if (odpowiedz.kod != 200)
    throw Niepowodzenie{"server rejected ({0}): {1}",
                        {std::to_string(odpowiedz.kod), odpowiedz.tresc}};

  ZapytanieHttp kawalek = std::move(stan);
  // Drops "sha", which must therefore stay last in the list above; the pieces carry it as a
  // header.
  kawalek.pola.pop_back();
  if (opis.sekund) kawalek.pola.emplace_back("sek", *opis.sekund);
  kawalek.naglowki.push_back("X-Muravel-Sha256: " + skrot);
  // A place beyond the end can't belong to this file, so it means starting over: of 100 bytes, 100
  // is finished and 120 becomes 0.
  const auto w_pliku = [&](std::uint64_t bajt) { return bajt <= opis.rozmiar ? bajt : 0; };
  std::uint64_t od = w_pliku(miejsce(odpowiedz).value_or(0));
  std::uint64_t najdalej = od;
  // Counts answers that don't move forward; the third ends the package unless the file has passed
  // its furthest place in between. Answers of 8, 0, 8, 0, 8, 0 MiB from the start count 0, 1, 1,
  // 2, 2, 3: coming back to 8 clears nothing.
  for (int cofniec = 0; od < opis.rozmiar;) {
    // Looked at before each piece, so a project deleted during a long upload stops it soon.
    if (!istnieje(paczka)) throw Usunieta{};
    const std::uint64_t dalej = w_pliku(wyslij_kawalek(kawalek, opis.plik, od, opis.rozmiar));
    if (dalej <= od) ++cofniec;
    // Not already when it grows: a service may take the same part again and again, and forget it.
    if (dalej > najdalej) cofniec = 0;
    najdalej = std::max(najdalej, dalej);
    if (cofniec == 3)
      throw Niepowodzenie{
          "upload of {0} stopped at {1} B. The server accepts requests, but the file is not "
          "growing "
          "(usually out of disk space)",
          {opis.nazwa, std::to_string(dalej)}};
    od = dalej;
    postep(double(opis.przed + od) / wszystkie);
  }
} catch (const BladSystemu&) {
  throw Niepowodzenie{"missing file {0} in package", {opis.nazwa}};
}

// Gives the place where the service wants to go on.
std::uint64_t Wysylka::wyslij_kawalek(ZapytanieHttp zapytanie, const Plik& plik, std::uint64_t od,
                                      std::uint64_t dlugosc) {
  // 8 MiB. A file of 20 MiB leaves as 8, 8 and 4, and the third piece, which reaches the end, is
  // marked as the last.
  constexpr std::uint64_t najwiekszy = 8 << 20;
  kawalek_.resize(std::min(najwiekszy, dlugosc - od));
  // Cut to what was really read, so that the end of the piece and its content agree.
  kawalek_.resize(plik.czytaj(kawalek_, od));
  const std::uint64_t koniec = od + kawalek_.size();
  zapytanie.naglowki.push_back(fmt::format("X-Muravel-Offset: {}", od));
  if (koniec == dlugosc) zapytanie.naglowki.push_back("X-Muravel-Last: 1");
  zapytanie.tresc = kawalek_;
  const OdpowiedzHttp odpowiedz = zapytaj(zapytanie);
  switch (odpowiedz.kod) {
    case 200:
      // Without a usable number the whole piece counts as received.
      return miejsce(odpowiedz).value_or(koniec);
    case 409:  // it has another part of the file than we thought
      return miejsce(odpowiedz).value_or(0);
    case 422:
      throw Niepowodzenie{"checksum mismatch", {}};
    default:
      throw Niepowodzenie{"server rejected ({0}): {1}",
                          {std::to_string(odpowiedz.kod), odpowiedz.tresc}};
  }
}

// Asks again only when no answer came at all.
OdpowiedzHttp Wysylka::zapytaj(const ZapytanieHttp& zapytanie) {
  const ZgodaNaWysylke& zgoda = ZgodaNaWysylke::wspolna();
  // Four attempts with 1, 2 and 4 seconds between them; the 0 follows the last one, so giving up
  // costs no more waiting. An error code is an answer too and goes back to the caller.
  for (int przerwa : {1, 2, 4, 0}) {
    if (!zgoda.jest()) throw Przerwana{};
    auto odpowiedz = klient_.wyslij(zapytanie);
    // The consent may have gone during the request; its answer is then dropped.
    if (!zgoda.jest()) throw Przerwana{};
    if (odpowiedz) return *std::move(odpowiedz);
    if (!zgoda.poczekaj(std::chrono::seconds(przerwa))) throw Przerwana{};
  }
  throw Niepowodzenie{"No internet connection.", {}};
}

}  // namespace

WynikKolejki wyslij_kolejke(const std::function<bool(double)>& postep) {
  const std::lock_guard trwa(trwa_wysylanie());
  const fs::path kolejka = folder_kolejki();
  const std::vector<fs::path> paczki = lista_kolejki(kolejka);
  WynikKolejki wynik;
  // Returns before Wysylka is made, so an empty queue doesn't create a secret.
  if (paczki.empty()) return wynik;
  Wysylka wysylka(postep);
  try {
    if (!postep(0)) throw Przerwana{};
    for (const fs::path& paczka : paczki) try {
        // It may have been deleted since the list was taken.
        if (!istnieje(paczka)) continue;
        wysylka.wyslij(paczka);
        ++wynik.wyslane;
      } catch (Usunieta) {
      }
  } catch (const Niepowodzenie& niepowodzenie) {
    wynik.komunikat = niepowodzenie.komunikat;
    wynik.argumenty = niepowodzenie.argumenty;
  } catch (Przerwana) {
  }
  // Counted afresh, so packages that were added during the run are included.
  wynik.czekajace = static_cast<std::uint32_t>(lista_kolejki(kolejka).size());
  return wynik;
}

void oproznij_kolejke() {
  const std::lock_guard trwa(trwa_wysylanie());
  // Taken after the sending mutex, in the same order as a run does; the other way round the two
  // could wait for each other.
  const auto blokada = blokada_kolejki();
  const fs::path kolejka = folder_kolejki();
  for (const fs::path& paczka : lista_kolejki(kolejka)) usun_z_kolejki(paczka);
  usun_niedokonczone(kolejka);
}

}  // namespace muravel
