/*
 * Builds failures that carry a finished text and, beside it, a list of descriptions with the
 * failure first and its causes after it. Errno values and foreign exceptions are first turned into
 * a Blad, so that one chain can hold them all. Questions about the kind search that list, not the
 * text.
 */
#include "wspolne/blad.h"

#include <algorithm>
#include <cerrno>
#include <system_error>

#include "wspolne/bledy.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

constexpr std::pair<int, const RodzajBledu*> systemowe[] = {
    {ENOSPC, &bledy::pelny_dysk},
    {EDQUOT, &bledy::limit_miejsca},
    {EROFS, &bledy::tylko_do_odczytu},
    {EACCES, &bledy::brak_uprawnien},
    {EPERM, &bledy::niedozwolone},
    {ENOENT, &bledy::nie_ma_pliku},
    {ENOTDIR, &bledy::nie_katalog},
    {EISDIR, &bledy::to_katalog},
    {ENAMETOOLONG, &bledy::za_dluga_nazwa},
    {EFBIG, &bledy::za_duzy_plik},
    {EIO, &bledy::blad_odczytu},
    {EMFILE, &bledy::za_duzo_plikow},
    {ENFILE, &bledy::za_duzo_plikow_razem},
    {ENODEV, &bledy::brak_urzadzenia},
    {ENOMEDIUM, &bledy::brak_nosnika},
    {ENOTCONN, &bledy::zerwane_polaczenie},
    {EBUSY, &bledy::zajety},
    {ENOMEM, &bledy::brak_pamieci},
    {EEXIST, &bledy::juz_jest},
    {ESTALE, &bledy::dysk_zniknal},
    {EHOSTDOWN, &bledy::serwer_milczy},
};

// std::strerror isn't safe beside other threads; the category's message is.
Blad blad_systemu(int kod) {
  // ENOSPC becomes the kind pelny_dysk, which jest() can find; a code outside the table gets only
  // a message and an empty kind.
  const auto znany = std::ranges::find(systemowe, kod, [](const auto& para) { return para.first; });
  return znany == std::end(systemowe) ? Blad(std::generic_category().message(kod))
                                      : Blad(*znany->second);
}

const char* dla_ludzi(const RodzajBledu& rodzaj) {
  return rodzaj.dla_ludzi ? rodzaj.dla_ludzi : rodzaj.tekst;
}

Blad jako_blad(const std::exception& wyjatek) {
  // A caught Blad keeps its kind and its own causes; of another exception only what() remains.
  const auto* const blad = dynamic_cast<const Blad*>(&wyjatek);
  return blad ? *blad : Blad(wyjatek.what());
}

}  // namespace

// tekst_ is declared before opis_, so the text is filled in before the arguments are moved away.
Blad::Blad(const RodzajBledu& rodzaj, Argumenty argumenty)
    : tekst_(wypelniony(rodzaj.tekst, argumenty)),
      opis_{{rodzaj.nazwa, dla_ludzi(rodzaj), std::move(argumenty)}} {}

Blad::Blad(const RodzajBledu& rodzaj, Argumenty argumenty, const std::exception& przyczyna)
    : Blad(rodzaj, argumenty) {
  const Blad blad = jako_blad(przyczyna);
  // Added only after the delegated constructor has stored its copy: with one argument the cause
  // fills {1} in the text, while the description keeps just that one.
  argumenty.push_back(blad.tekst_);
  tekst_ = wypelniony(rodzaj.tekst, argumenty);
  opis_.insert(opis_.end(), blad.opis_.begin(), blad.opis_.end());
}

// The description copies the member, since the parameter has been moved from by then.
Blad::Blad(std::string tekst) : tekst_(std::move(tekst)), opis_{{"", tekst_, {}}} {}

Blad::Blad(std::string tekst, const std::exception& przyczyna) : Blad(std::move(tekst)) {
  const Blad blad = jako_blad(przyczyna);
  przyczyny_.push_back(blad.tekst_);
  przyczyny_.insert(przyczyny_.end(), blad.przyczyny_.begin(), blad.przyczyny_.end());
  opis_.insert(opis_.end(), blad.opis_.begin(), blad.opis_.end());
}

Blad Blad::z(std::string_view zrodlo) const { return {std::string(zrodlo) + ": " + tekst_, opis_}; }

bool Blad::jest(const RodzajBledu& rodzaj) const {
  // Compares names by content, over the causes too.
  return std::ranges::find(opis_, rodzaj.nazwa, &OpisBledu::rodzaj) != opis_.end();
}

BladSystemu::BladSystemu(int kod) : Blad(blad_systemu(kod)), kod_(kod) {}

}  // namespace muravel
