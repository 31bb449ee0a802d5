/*
 * Turns exceptions into reply messages. `odpowiedz_wyjatku` sorts the exception in flight: a
 * `Blad` becomes an error with its causes, anything else a logged panic. Two switches, atomic
 * because calls run on many threads, decide how much detail the replies carry.
 */
#include "muravel-ffi/src/bridge/wiadomosc.h"

#include <fmt/format.h>

#include <atomic>

#include "wspolne/dziennik.h"

namespace muravel {
namespace {

std::atomic<bool> slady_panik = false, z_opisami = false;

// The lines of a cause after its first begin below its text.
std::string wciety(std::string_view tekst, std::size_t wciecie) {
  std::string wynik;
  for (const char znak : tekst) {
    wynik += znak;
    if (znak == '\n') wynik.append(wciecie, ' ');
  }
  return wynik;
}

Wiadomosc odpowiedz_paniki(std::string_view funkcja, std::string_view powod) {
  dziennik("panika w {}: {}", funkcja, powod);
  // The reason may hold any bytes, so it is made valid UTF-8 before it is encoded.
  std::string tekst = stratnie_utf8(powod);
  if (slady_panik) tekst += "<disabled>";
  return wiadomosc(RodzajWiadomosci::panika, tekst);
}

Wiadomosc odpowiedz_bledu(const Blad& blad) {
  if (!z_opisami) return wiadomosc(RodzajWiadomosci::blad, tekst_bledu(blad));
  std::vector<OpisBledu> opis = blad.opis();
  for (OpisBledu& ogniwo : opis) {
    ogniwo.szablon = stratnie_utf8(ogniwo.szablon);
    for (std::string& argument : ogniwo.argumenty) argument = stratnie_utf8(argument);
  }
  return wiadomosc(RodzajWiadomosci::blad, tekst_bledu(blad), opis);
}

}  // namespace

std::string tekst_bledu(const Blad& blad) {
  const auto& przyczyny = blad.przyczyny();
  std::string tekst = blad.tekst();
  if (!przyczyny.empty()) tekst += "\n\nCaused by:";
  // A single cause is indented by 4 without a number. Several are numbered from 0 in a field of 5,
  // and with the colon and space their text starts at column 7, hence the 7 for their further
  // lines.
  if (przyczyny.size() == 1) {
    tekst += "\n    " + wciety(przyczyny.front(), 4);
  } else {
    for (std::size_t i = 0; i < przyczyny.size(); ++i)
      tekst += fmt::format("\n{:>5}: {}", i, wciety(przyczyny[i], 7));
  }
  return stratnie_utf8(tekst);
}

void wlacz_slady_panik() { slady_panik = true; }

void opisuj_bledy(bool tak) { z_opisami = tak; }

Wiadomosc odpowiedz_wyjatku(std::string_view funkcja) noexcept {
  try {
    try {
      // Rethrows only to find the type, so this must be called from within a catch block; with no
      // exception in flight the program would terminate. The outer try catches what fails while
      // the reply itself is built.
      throw;
    } catch (const Blad& blad) {
      return odpowiedz_bledu(blad);
    } catch (const std::exception& wyjatek) {
      return odpowiedz_paniki(funkcja, wyjatek.what());
    } catch (...) {
      return odpowiedz_paniki(funkcja, "unknown fault");
    }
  } catch (...) {
    return {};
  }
}

}  // namespace muravel
