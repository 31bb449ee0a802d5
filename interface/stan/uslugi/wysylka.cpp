/*
 * Decides when training material is packed and sent, and keeps the message and progress that the
 * window shows. An export enters through zakolejkuj, which has przygotuj build a package in the
 * core and then has wyslijCzekajace send whatever waits there. Consent and the list of corrections
 * already packed are kept in the settings and read from there at each use. The coroutines share
 * the message, the progress, the sending flag and the count of preparations; mozeZgasnac combines
 * them to tell when the message may fade.
 */
#include "interface/stan/uslugi/wysylka.h"

#include "interface/bridge/wywolania.h"
#include "interface/podstawy/obok.h"
#include "interface/stan/l10n.h"
#include "interface/stan/uslugi/identyfikatory.h"
#include "interface/stan/ustawienia.h"
#include "wspolne/dziennik.h"

namespace muravel::interfejs {
namespace {

using namespace std::chrono_literals;

// The number is stored when it is first needed, so later calls find the same one. An empty setting
// counts as none.
std::string installId() {
  const std::string znany = Ustawienia::wspolne().wez(zapamietane::instalacja);
  if (!znany.empty()) return znany;
  const std::string nowy = losowyNumer(8);
  Ustawienia::wspolne().ustaw(zapamietane::instalacja, nowy);
  return nowy;
}

// Which corrections of a project were packed last.
struct Wyslany {
  std::string klucz, podpis;
};

std::vector<Wyslany> wyslaneDotad() {
  std::vector<Wyslany> wynik;
  for (const Json& wpis : Ustawienia::wspolne().wez(zapamietane::wyslane)) {
    const auto klucz = tekstPola(wpis, "p"), podpis = tekstPola(wpis, "s");
    if (klucz && podpis) wynik.push_back({*klucz, *podpis});
  }
  return wynik;
}

// The last entry for the project decides. Corrections changed from A to B and back to A are
// therefore packed again, since the list then holds B.
bool juzWKolejce(const Wyslany& material) {
  const std::vector<Wyslany> dotad = wyslaneDotad();
  const auto ostatni =
      std::ranges::find(dotad.rbegin(), dotad.rend(), material.klucz, &Wyslany::klucz);
  return ostatni != dotad.rend() && ostatni->podpis == material.podpis;
}

void zapamietaj(const Wyslany& material) {
  constexpr std::size_t najwiecej = 200;
  std::vector<Wyslany> dotad = wyslaneDotad();
  // A project packed again moves to the end of the list, so the cut below drops those that were
  // packed longest ago.
  std::erase_if(dotad, [&](const Wyslany& w) { return w.klucz == material.klucz; });
  dotad.push_back(material);
  Json lista = Json::array();
  // With 201 entries max gives 201 and one is dropped; with 50 it gives 200, so the unsigned
  // difference is 0 instead of wrapping round.
  for (const Wyslany& w : dotad | std::views::drop(std::max(dotad.size(), najwiecej) - najwiecej))
    lista.push_back({{"p", w.klucz}, {"s", w.podpis}});
  Ustawienia::wspolne().ustaw(zapamietane::wyslane, std::move(lista));
}

void usun(const Wysylka::Material& material) {
  std::error_code bezZnaczenia;
  if (material.usunKorekty) std::filesystem::remove(material.korekty, bezZnaczenia);
}

}  // namespace

Wysylka& Wysylka::wspolna() {
  // The object is never destroyed, so coroutines that still hold it when the process ends don't
  // meet a dead one.
  static Wysylka& wspolna = *new Wysylka;
  return wspolna;
}

bool Wysylka::wlaczona() { return Ustawienia::wspolne().wez(zapamietane::zgoda); }

bool Wysylka::zapytano() { return Ustawienia::wspolne().wez(zapamietane::zapytanoOZgode); }

void Wysylka::ustawZgode(bool tak) {
  // Read before the new answer overwrites it: a yes after a yes must leave the waiting packages
  // alone.
  const bool dotad = wlaczona();
  Ustawienia::wspolne().ustaw(zapamietane::zgoda, tak);
  Ustawienia::wspolne().ustaw(zapamietane::zapytanoOZgode, true);
  // The packages that wait are about to be deleted. If their corrections stayed listed, a later
  // consent would take them for packed already.
  if (!tak) Ustawienia::wspolne().ustaw(zapamietane::wyslane, Json::array());
  // Nor may a new consent send what waits from before it.
  if (!tak || !dotad) uruchom(porzucCzekajace());
}

QCoro::Task<> Wysylka::porzucCzekajace() {
  rdzen::zgodaWysylki(false);
  try {
    co_await rdzen::usunCzekajace(Zycie::procesu());
  } catch (const std::exception& blad) {
    dziennik("wysyłka: {}", blad.what());
  }
  // The setting is read again because the user may have answered anew during the deletion. This
  // runs after a failed deletion too.
  rdzen::zgodaWysylki(wlaczona());
}

// --- Packing

QCoro::Task<> Wysylka::zakolejkuj(Material material, WerdyktWysylki werdykt) {
  if (!wlaczona()) co_return;
  if (!werdykt.kwalifikuje) co_return usun(material);
  // Several exports can be in preparation at once, hence a count. While it is above zero no
  // message fades.
  ++przygotowania_;
  ustaw(T("preparing training material"));
  try {
    co_await przygotuj(material);
    co_await wyslijCzekajace();
  } catch (const std::exception& blad) {
    dziennik("wysyłka: {}", blad.what());
    ustaw({});
  }
  // The messages above were set while the count was above zero, so none of them could start the
  // fading timer.
  --przygotowania_;
  if (mozeZgasnac()) ustaw(komunikat_);  // from now on it may fade
}

QCoro::Task<> Wysylka::przygotuj(const Material& material) {
  // Hours of speech are megabytes of corrections: the window doesn't wait for their digest.
  const Wyslany opis =
      co_await naBoku(Zycie::procesu(), [projekt = material.projekt, korekty = material.korekty] {
        // The lambda owns copies of the project and the path, because it runs apart from this
        // coroutine.
        return Wyslany{rdzen::kluczProjektu(projekt), rdzen::podpisKorekt(korekty)};
      });
  if (juzWKolejce(opis)) {
    ustaw({});
  } else {
    co_await rdzen::zbudujPaczke(Zycie::procesu(), material.projekt, material.korekty,
                                 material.zrodla, Instalacja{.id = installId()});
    // Noted only once the package is built: a failed build throws past this line, and the next
    // export packs the same corrections again.
    zapamietaj(opis);
    ustaw(T("uploading training material"));
  }
  usun(material);
}

// --- Sending

QCoro::Task<> Wysylka::wyslijCzekajace() {
  // One sending at a time: a second call returns at once and leaves the progress to the first.
  if (!wlaczona() || wysyla_) co_return;
  const std::uint32_t paczek = rdzen::czekajacePaczki();
  if (paczek == 0) {
    postep_.reset();
    co_return ustaw({});
  }
  wysyla_ = true;
  co_await wyslij(paczek);
  wysyla_ = false;
}

QCoro::Task<> Wysylka::wyslij(std::uint32_t paczek) {
  postep_ = 0;
  ustaw(paczek == 1 ? T("uploading training material")
                    : T("uploading training material · {0} projects", {QString::number(paczek)}));
  // Until the core reports a result all packages count as waiting, so a failure at the very start
  // with 3 of them logs 3.
  WynikWysylki wynik{.czekajace = paczek};
  QString powod;
  try {
    auto postepy = rdzen::wyslijCzekajace(Zycie::procesu());
    while (const auto krok = co_await postepy.nastepny()) {
      if (!wlaczona()) break;  // the core stops when nobody listens any more
      if (krok->wynik) wynik = *krok->wynik;
      postep_ = krok->ulamek;
      zmiany.powiadom();
    }
    if (wynik.komunikat) powod = T(*wynik.komunikat, tekstyQt(wynik.argumenty));
  } catch (const std::exception& blad) {
    powod = tekstBleduRdzenia(blad);
  }
  if (wynik.czekajace > 0) dziennik("wysyłka: czeka {}: {}", wynik.czekajace, powod.toStdString());
  // Progress has to go before the last message is set, or mozeZgasnac would refuse and the text
  // would stay.
  postep_.reset();
  ustaw(wynik.wyslane > 0 ? T("training material uploaded") : QString());
}

// --- What the window says

void Wysylka::ustaw(const QString& komunikat) {
  komunikat_ = komunikat;
  gasnie_ = false;
  gasniecie_.stop();
  if (mozeZgasnac()) gasniecie_.za(10s);
  zmiany.powiadom();
}

void Wysylka::zgas() {
  if (!mozeZgasnac()) return;
  // Runs twice for each message: after 10 s it marks the text as fading and sets the timer to 300
  // ms, then it takes the mark back and clears the text.
  gasnie_ = !gasnie_;
  if (gasnie_)
    gasniecie_.za(300ms);
  else
    komunikat_.clear();
  zmiany.powiadom();
}

}  // namespace muravel::interfejs
