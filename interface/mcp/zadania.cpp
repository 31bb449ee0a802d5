/*
 * Runs long work as jobs that the client can wait for in several calls. zlec lists the job and
 * returns at once, while wykonaj waits for its turn, runs the work and leaves state and result in
 * the shared Zadanie. czekaj only watches that object, so a wait that times out or is cancelled
 * leaves the job running.
 */
#include "interface/mcp/zadania.h"

#include <QRandomGenerator>

#include "interface/mcp/opisy.h"
#include "interface/stan/l10n.h"

namespace muravel::interfejs {

using namespace std::chrono_literals;

const char* Zadanie::nazwaStanu() const {
  // Indexed by stan, so the order here must be that of the enum.
  constexpr const char* nazwy[] = {"queued", "running", "done", "failed", "needs_input"};
  return nazwy[stan];
}

std::string Zadanie::minelo() const { return czas(teraz() - poczatek); }

std::shared_ptr<Zadanie> Zadania::zlec(Zadanie::Rodzaj rodzaj, std::string zawiodlo, Praca praca) {
  const auto zadanie = std::make_shared<Zadanie>(
      Zadanie{.id = fmt::format("{}-{:08x}", rodzaj == Zadanie::ciecie ? "cut" : "export",
                                QRandomGenerator::system()->generate()),
              .rodzaj = rodzaj,
              .poczatek = teraz()});
  zadania_.push_back(zadanie);
  uruchom(wykonaj(zadanie, std::move(zawiodlo), std::move(praca)));
  return zadanie;
}

QCoro::Task<> Zadania::wykonaj(std::shared_ptr<Zadanie> zadanie, std::string zawiodlo,
                               Praca praca) {
  // There is one queue for each kind, so a cut doesn't wait behind exports. The entry is held
  // until the coroutine ends.
  const auto wejscie = co_await kolejki_[zadanie->rodzaj].wejdz(zycie_);
  zadanie->stan = Zadanie::running;
  // Set anew, so that minelo counts the work and not the time in the queue.
  zadanie->poczatek = teraz();
  Koniec koniec;
  try {
    koniec = co_await praca(*zadanie);
  } catch (const std::exception& blad) {
    koniec = {Zadanie::failed, zawiodlo + tekstBleduRdzenia(blad).toStdString()};
  }
  // Nothing is awaited between the two, so a waiting czekaj doesn't wake to a finished job without
  // its result.
  zadanie->stan = koniec.stan;
  zadanie->wynik = std::move(koniec.wynik);
}

std::string Zadania::tekst(const Zadanie& zadanie) const {
  if (zadanie.stan != Zadanie::queued) return zadanie.tekst;
  // Counts the jobs listed before this one that are of its kind and not finished. With a finished
  // cut, an unfinished cut and an export before it, a cut reads "queued (1 ahead)".
  const auto przed = std::ranges::count_if(
      zadania_.begin(),
      std::ranges::find(zadania_, &zadanie, [](const auto& z) { return z.get(); }),
      [&](const auto& z) { return z->rodzaj == zadanie.rodzaj && !z->skonczone(); });
  return fmt::format("queued ({} ahead)", przed);
}

std::string Zadania::opis(const Zadanie& zadanie) const {
  // The cast cuts off: 0.999 shows as 99%, and 100% needs a full 1.
  return fmt::format("{}% · {}", static_cast<int>(zadanie.postep * 100), tekst(zadanie));
}

QCoro::Task<WynikNarzedzia> Zadania::czekaj(std::shared_ptr<Zadanie> zadanie,
                                            std::shared_ptr<Wywolanie> klient,
                                            std::optional<double> sekundy) {
  // Without a number it waits 50 seconds; zero gives the state almost at once.
  const double koniec = teraz() + std::clamp(sekundy.value_or(50), 0.0, 600.0);
  // Far enough in the past for the first round to report right away; after that it reports about
  // every two seconds.
  double zgloszono = -1e9;
  while (!zadanie->skonczone() && teraz() < koniec && !klient->anulowane()) {
    if (teraz() - zgloszono > 2) {
      klient->zglos(tekst(*zadanie), zadanie->postep);
      zgloszono = teraz();
    }
    co_await uplyw(zycie_, 50ms);
  }
  // Asked again, since the loop may also have ended by time or cancellation. Only failed counts as
  // an error; other finished states return their result normally.
  if (zadanie->skonczone()) co_return {zadanie->wynik, zadanie->stan == Zadanie::failed};
  co_return {fmt::format("Job {} is {}: {} · {} so far. Call muravel_wait with job_id \"{}\".",
                         zadanie->id, zadanie->nazwaStanu(), opis(*zadanie), zadanie->minelo(),
                         zadanie->id)};
}

}  // namespace muravel::interfejs
