#include "interface/edytor/zrodla.h"

#include <QFileInfo>

#include "interface/bridge/wywolania.h"
#include "interface/kontrolki/pliki.h"
#include "interface/stan/l10n.h"

namespace muravel::interfejs {

QCoro::Task<Sonda> StrazZrodel::poznaj() {
  const std::optional<std::string> zrodlo = model_.nagranie.projekt().zrodlo;
  if (!zrodlo) co_return {};
  try {
    co_return co_await obejrzyjZrodlo(zycie_, *zrodlo, model_.nagranie.projekt().info.klipy);
  } catch (const BladRdzenia& blad) {  // its sound may be there all the same
    obszar_.ustawBrakZrodla(blad.tekst());
    brak_ = true;
  }
  co_return {};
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
    powod = QFileInfo::exists(QString::fromStdString(*zrodlo)) ? blad.tekst() : "";
  }
  obszar_.ustawBrakZrodla(powod);
  const bool brakowalo = std::exchange(brak_, powod.has_value());
  if (powod) {
    ogladane_ = 0;  // whoever plays again wants to know at once
    co_return pauza_();
  }
  if (brakowalo || co_await sprawdzInne()) {
    odtwarzanie_.otworzPonownie();  // what was open before can't be read any more
    obraz_.otworzPonownie();
  }
}

// Playing can go on without one of several recordings: that is said once. Tells whether one is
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
      if (!brakujace_.insert(plik).second) continue;
      pauza_();
      throw BladDoPokazania(
          T("“{0}” is not there any more: it was moved or deleted, or its drive is not connected.",
            {nazwaPliku(plik)})
              .toStdString());
    }
  }
  co_return wrocilo;
}

QCoro::Task<bool> StrazZrodel::wskaz(QWidget* okno) {
  const std::string plik = model_.nagranie.projekt().info.sciezka.value_or("");
  const std::vector<std::string> wybrane = co_await wybierzPliki(
      zycie_, okno,
      {.tytul = T("Where is “{0}”?", {QString::fromStdString(plik)}),
       .opisRozszerzen = T("recordings"),
       .rozszerzenia = {"wav", "aiff", "aif", "caf", "mp3", "m4a", "mov", "mp4", "flac", "mkv"}});
  if (wybrane.empty()) co_return false;
  bool tenSam = false;
  try {
    tenSam = co_await rdzen::wskazZrodlo(zycie_, model_.nagranie.id(), wybrane.front());
  } catch (const BladRdzenia&) {
    obszar_.ustawBladWskazania(T("could not read this file"));
    co_return false;
  }
  if (!tenSam)
    obszar_.ustawBladWskazania(
        T("this file has a different length than the analyzed material, pick the original"));
  co_return tenSam;
}

}  // namespace muravel::interfejs
