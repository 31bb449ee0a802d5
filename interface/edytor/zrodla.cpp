#include "interface/edytor/zrodla.h"

#include <QFileInfo>

#include "interface/bridge/wywolania.h"
#include "interface/kontrolki/pliki.h"
#include "interface/stan/l10n.h"
#include "wspolne/bledy.h"

namespace muravel::interfejs {
namespace {

QString nieMa(const std::string& plik) {
  return T("“{0}” is not there any more: it was moved or deleted, or its drive is not connected.",
           {nazwaPliku(plik)});
}

}  // namespace

QCoro::Task<Sonda> StrazZrodel::poznaj() {
  const std::optional<std::string> zrodlo = model_.nagranie.projekt().zrodlo;
  if (!zrodlo) {
    obszar_.ustawBrakZrodla(model_.nagranie.projekt().powod.value_or(""));
    co_return {};
  }
  brak_ = false;  // of an earlier look
  brakujace_.clear();
  obszar_.ustawBrakZrodla({});
  obraz_.otworzPonownie();
  try {
    co_return co_await obejrzyjZrodlo(zycie_, *zrodlo, model_.nagranie.projekt().info.klipy);
  } catch (const BladRdzenia& blad) {  // its sound may be there all the same
    obszar_.ustawBrakZrodla(powodBledu(blad).toStdString());
    brak_ = true;
  }
  co_return {};
}

QCoro::Task<> StrazZrodel::poznajInne(std::optional<std::string> bezSciezek) {
  const ProjektOtwarty& projekt = model_.nagranie.projekt();
  if (!projekt.zrodlo) co_return;  // that was said
  for (const KameraInfo& kamera : model_.kamery.listaKamer())
    if (kamera.sciezka.empty()) co_return brakInnego(kamera.nazwa, nieMa(kamera.nazwa));
  if (bezSciezek && !model_.sciezki.maSynchro()) throw BladDoPokazania(*bezSciezek);
  if (bezSciezek) co_return obszar_.ustawBrak(QString::fromStdString(*bezSciezek));
  if (projekt.info.zrodloDostepne) {
    co_await saCale();
    co_return;
  }
  const std::vector<KlipInfo> klipy = projekt.info.klipy;
  for (const KlipInfo& klip : klipy) {
    try {
      co_await rdzen::sonda(zycie_, klip.sciezka.value_or(""));
    } catch (const BladRdzenia&) {
      const std::string plik = klip.sciezka.value_or(klip.nazwa);
      co_return brakInnego(plik, T("source file is missing, playback is off: “{0}”",
                                   {QString::fromStdString(plik)}));
    }
  }
}

// Half a copy may have taken a recording's place, or another one from the next memory card.
QCoro::Task<bool> StrazZrodel::saCale() {
  const Nagranie& nagranie = model_.nagranie;
  std::vector<KlipInfo> klipy = nagranie.projekt().info.klipy;
  if (klipy.size() < 2) klipy = {{"", nagranie.projekt().zrodlo, 0, nagranie.dlugosc()}};
  for (const KlipInfo& klip : klipy) {
    try {
      const std::string plik = klip.sciezka.value_or("");
      const double trwanie = (co_await rdzen::sonda(zycie_, plik)).trwanie;
      const bool krotszy = trwanie > 0 && trwanie < nagranie.czas(klip.r1 - klip.r0) - 1;
      // Some files only seem to be: it is compared as one that the user shows.
      if (!krotszy || co_await rdzen::wskazZrodlo(zycie_, nagranie.id(), plik)) continue;
      brakInnego(plik, T("“{0}” ends too early: it was changed or its drive was disconnected.",
                         {nazwaPliku(plik)}));
      co_return false;
    } catch (const BladRdzenia&) {  // whoever plays it will say so
    }
  }
  co_return true;
}

void StrazZrodel::brakInnego(const std::string& plik, const QString& tekst) {
  obszar_.ustawBrak(tekst);
  brakujace_.insert(plik);
  szukane_ = plik;
}

// A drive can be unplugged while its recording plays: the sound ahead would go on for a while, and
// the last picture for ever.
void StrazZrodel::pilnuj() {
  constexpr double coIle = 3;  // seconds
  if (teraz() - ogladane_ > coIle) uruchom(sprawdz());
}

QCoro::Task<> StrazZrodel::sprawdz() {
  ogladane_ = teraz();
  const std::optional<std::string> zrodlo = model_.nagranie.projekt().zrodlo;
  if (!zrodlo) co_return;
  std::optional<std::string> powod;
  try {
    co_await rdzen::sonda(zycie_, *zrodlo);
  } catch (const BladRdzenia& blad) {
    powod =
        QFileInfo::exists(QString::fromStdString(*zrodlo)) ? powodBledu(blad).toStdString() : "";
  }
  const bool brakowalo = std::exchange(brak_, powod.has_value());
  if (powod || brakowalo) {
    obszar_.ustawBrakZrodla(powod);
    brakujace_.clear();  // what else is away will be said again
  }
  if (powod) {
    ogladane_ = 0;  // whoever plays again wants to know at once
    co_return pauza_();
  }
  if (brakowalo || co_await sprawdzInne()) {
    odtwarzanie_.otworzPonownie();  // what was open before can't be read any more
    obraz_.otworzPonownie();
  }
}

// Playing can go on without one of several recordings, once that was said. Tells whether one is
// back.
QCoro::Task<bool> StrazZrodel::sprawdzInne() {
  std::vector<std::string> pliki;
  for (const KameraInfo& kamera : model_.kamery.listaKamer()) pliki.push_back(kamera.sciezka);
  for (const KlipInfo& klip : model_.nagranie.projekt().info.klipy)
    pliki.push_back(klip.sciezka.value_or(""));
  bool wrocilo = false;
  for (const std::string& plik : pliki) {
    if (plik.empty() || plik == model_.nagranie.projekt().zrodlo) continue;
    try {
      co_await rdzen::sonda(zycie_, plik);
      wrocilo |= brakujace_.erase(plik) > 0;
    } catch (const BladRdzenia&) {
      if (brakujace_.contains(plik)) continue;
      pauza_();
      brakInnego(plik, nieMa(plik));
    }
  }
  if (wrocilo && brakujace_.empty()) obszar_.ustawBrakZrodla({});
  co_return wrocilo;
}

QCoro::Task<bool> StrazZrodel::wrocily() {
  if (!obszar_.widacBrak() || std::exchange(szuka_, true)) co_return false;
  const ProjektInfo& info = model_.nagranie.projekt().info;
  std::vector<std::string> pliki{info.sciezka.value_or("")};
  for (const KlipInfo& klip : info.klipy) pliki.push_back(klip.sciezka.value_or(""));
  try {
    for (const std::string& plik : pliki) co_await rdzen::sonda(zycie_, plik);
    szuka_ = co_await saCale();
    if (!szuka_) co_return false;
  } catch (const BladRdzenia&) {
    szuka_ = false;
    co_return false;
  }
  if (model_.sciezki.maSynchro()) {
    try {
      const auto kamery = co_await rdzen::kameryProjektu(zycie_, model_.nagranie.id());
      szuka_ = std::ranges::none_of(kamery, &std::string::empty, &KameraInfo::sciezka);
      if (szuka_) co_await rdzen::sciezkiProjektu(zycie_, model_.nagranie.id());
    } catch (const BladRdzenia& blad) {  // any other failure would only come again
      szuka_ = !blad.jest(bledy::zrodlo_niedostepne);
      co_return false;
    }
    if (!szuka_) co_return false;
  }
  szuka_ = false;
  co_return true;
}

QCoro::Task<bool> StrazZrodel::wskaz(QWidget* okno) {
  const ProjektOtwarty& projekt = model_.nagranie.projekt();
  const QString plik = QString::fromStdString(
      projekt.zrodlo && !brak_ ? szukane_ : projekt.info.sciezka.value_or(""));
  const std::vector<std::string> wybrane = co_await wybierzPliki(
      zycie_, okno,
      {.tytul = plik.isEmpty() ? T("locate file") : T("Where is “{0}”?", {plik}),
       .opisRozszerzen = T("recordings"),
       .rozszerzenia = rozszerzeniaNagran()});
  if (wybrane.empty()) co_return false;
  obszar_.ustawBrak(T("looking for the recordings…"));
  bool tenSam = false;
  try {
    tenSam = co_await rdzen::wskazZrodlo(zycie_, model_.nagranie.id(), wybrane.front());
  } catch (const BladRdzenia&) {
    obszar_.ustawBrak(T("could not read this file"));
    co_return false;
  }
  if (!tenSam)
    obszar_.ustawBrak(
        T("this file has a different length than the analyzed material, pick the original"));
  co_return tenSam;
}

}  // namespace muravel::interfejs
