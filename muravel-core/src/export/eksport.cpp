#include "export/eksport.h"

#include <fmt/format.h>

#include <algorithm>
#include <deque>
#include <functional>
#include <memory>
#include <set>
#include <utility>
#include <variant>

#include "audio/sklejka.h"
#include "audio/wav.h"
#include "export/eksport_wideo.h"
#include "export/pliki_eksportu.h"
#include "export/xml_montazu.h"
#include "export/zrodla_eksportu.h"
#include "media/blad_eksportu.h"
#include "media/eksport_dzwieku.h"
#include "platforma/pliki.h"
#include "project/biblioteka.h"
#include "project/otwarte.h"
#include "synchro/kamery.h"
#include "synchro/na_osi.h"
#include "synchro/plan_kamer.h"
#include "synchro/przelicznik_osi.h"
#include "wspolne/bledy.h"
#include "wspolne/formaty.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

using XmlMontazu = std::string (*)(const MontazEksportu&);
enum class FormatDzwieku { wav, m4a };

// How a format is made.
struct Rodzaj {
  std::string_view nazwa;  // by which calls name it
  std::variant<XmlMontazu, FormatDzwieku, KodekWideo> format;
  double przygotowania = 0;       // the share of the work that is done before the first file
  std::string_view nazwa_kodeka;  // of a film, as people know it

  bool z_dzwiekiem() const { return !std::holds_alternative<XmlMontazu>(format); }
  bool z_aac() const {
    return format == decltype(format)(FormatDzwieku::m4a) ||
           format == decltype(format)(KodekWideo::h264);
  }
};

constexpr Rodzaj rodzaje[] = {{"fcp7", xml_fcp7, 0.4},
                              {"fcpxml", xml_fcpxml, 0.4},
                              {"wav", FormatDzwieku::wav, 0.455},
                              {"m4a", FormatDzwieku::m4a, 0.2975},
                              {"h264", KodekWideo::h264, 0.095, "H.264"},
                              {"prores-proxy", KodekWideo::prores_proxy, 0.095, "ProRes 422 Proxy"},
                              {"prores-lt", KodekWideo::prores_lt, 0.095, "ProRes 422 LT"},
                              {"prores-standard", KodekWideo::prores_standard, 0.095, "ProRes 422"},
                              {"prores-hq", KodekWideo::prores_hq, 0.095, "ProRes 422 HQ"},
                              {"prores-4444", KodekWideo::prores_4444, 0.095, "ProRes 4444"},
                              {"prores-xq4444", KodekWideo::prores_4444, 0.095, "ProRes 4444"}};

const Rodzaj& znajdz_rodzaj(std::string_view nazwa) {
  const auto rodzaj = std::ranges::find(rodzaje, nazwa, &Rodzaj::nazwa);
  if (rodzaj == std::end(rodzaje)) throw Blad(fmt::format("unknown export kind: {}", nazwa));
  return *rodzaj;
}

// Copies of a recording differ by less.
bool brakuje(double potrzebne, double nagrane) { return potrzebne > nagrane + 1; }

// AAC has no rate above 96 kHz, some recorders do.
std::unique_ptr<ZrodloDzwieku> dla_aac(std::unique_ptr<ZrodloDzwieku> dzwiek) {
  constexpr std::uint32_t najwyzsza = 96'000;
  if (dzwiek->czestotliwosc() <= najwyzsza) return dzwiek;
  const std::int64_t ramek = dzwiek->ramek() * najwyzsza / dzwiek->czestotliwosc();
  return std::make_unique<NaOsi>(std::move(dzwiek), MapaCzasu{}, najwyzsza, ramek);
}

// Tells how much of a sound has been read: whoever writes a file reads it once, from its beginning.
class Czytany : public ZrodloDzwieku {
 public:
  Czytany(std::unique_ptr<ZrodloDzwieku> dzwiek, std::function<void(double)> postep)
      : dzwiek_(std::move(dzwiek)), postep_(std::move(postep)) {}

  std::size_t kanalow() const override { return dzwiek_->kanalow(); }
  std::uint32_t czestotliwosc() const override { return dzwiek_->czestotliwosc(); }
  std::int64_t ramek() const override { return dzwiek_->ramek(); }

  Kanaly czytaj(std::int64_t od, std::int64_t ile) override {
    postep_(static_cast<double>(od) / static_cast<double>(ramek()));
    return dzwiek_->czytaj(od, ile);
  }

 private:
  std::unique_ptr<ZrodloDzwieku> dzwiek_;
  std::function<void(double)> postep_;
};

class Eksporter {
 public:
  Eksporter(const ZlecenieEksportu& zlecenie, PrzebiegEksportu& przebieg)
      : zlecenie_(zlecenie), przebieg_(przebieg) {}

  RaportEksportu wykonaj();

 private:
  void przygotuj();
  void sprawdz_dlugosci() const;
  void sprawdz_potrzebne() const;
  void zbierz_montaz();
  void zapisz_pliki();
  void zachowaj_gotowe();
  RaportEksportu raport() const;

  // These say what the file holds.
  std::string zapisz_z_dzwiekiem(ZrodloDzwieku& dzwiek, const fs::path& plik) const;
  std::string zapisz_film(ZrodloDzwieku& dzwiek, KodekWideo kodek, const fs::path& plik) const;
  std::string zapisz_wav(ZrodloDzwieku& dzwiek, const fs::path& plik) const;

  const ZlecenieEksportu& zlecenie_;
  PrzebiegEksportu& przebieg_;
  const Przerwanie przerwanie_ = [this] { return przebieg_.anulowany.load(); };
  ZnalezionyProjekt projekt_;
  Montaz edycja_;  // as it was saved
  std::shared_ptr<const AnalysisResult> analiza_;
  ZrodlaProjektu zrodla_;
  OsEksportu os_;
  std::vector<PlikEksportu> pliki_;
  Rodzaj rodzaj_;
  MontazEksportu montaz_;         // with the clips of the file that is being written
  std::deque<NowaTresc> gotowe_;  // they take their places when all of them are there
  std::string zapisane_;          // what the last file holds
};

RaportEksportu Eksporter::wykonaj() {
  przygotuj();
  zbierz_montaz();
  try {
    zapisz_pliki();
    przerwanie_.sprawdz();
    for (NowaTresc& plik : gotowe_) plik.podmien();
  } catch (const std::exception&) {
    if (!przebieg_.anulowany) zachowaj_gotowe();
    throw;
  }
  przebieg_.postep = 1;
  return raport();
}

void Eksporter::przygotuj() {
  projekt_ = znajdz_projekt(zlecenie_.projekt);
  edycja_ = wczytaj_montaz(projekt_).value_or(Montaz{});
  analiza_ = analiza_projektu(projekt_);
  zrodla_ = zrodla_projektu(projekt_);
  os_ = segmenty_z_zakresow(zlecenie_.segmenty, analiza_->sampleRate);
  pliki_ = pliki_eksportu(os_, zlecenie_.segmenty, projekt_, zlecenie_.plik,
                          zlecenie_.osobno ? Pliki::osobno_na_klip : Pliki::jeden);
  if (pliki_.empty()) throw Blad(bledy::nic_do_eksportu);
  rodzaj_ = znajdz_rodzaj(zlecenie_.rodzaj);

  std::vector<fs::path> nagrania = zrodla_.sciezki;
  nagrania.push_back(projekt_.sciezka.value_or(""));
  for (const PlikSynchro& plik : projekt_.synchro.value_or(std::vector<PlikSynchro>{}))
    nagrania.push_back(plik.sciezka.value_or(""));
  sprawdz_cele(pliki_, nagrania);
  sprawdz_dlugosci();
  sprawdz_potrzebne();
  usun_porzucone(pliki_);
}

// Another file may lie where the recording was: half of a copy, or one from the next memory card.
void Eksporter::sprawdz_dlugosci() const {
  for (const PlikEksportu& plik : pliki_) {
    for (const ElementOsi& klip : plik.klipy) {
      const fs::path& nagranie = zrodla_.sciezki[klip.indeks];
      const OpisMediow& opis = zrodla_.opisy[klip.indeks];
      const double koniec = double(klip.wyjscie) / double(os_.czestotliwosc);
      // A file may last longer than it says.
      if (!brakuje(koniec, opis.trwanie)) continue;
      const NaglowekWav wav = naglowek_wav(wav_do_synchro(nagranie, opis));
      if (brakuje(koniec, double(wav.ramek()) / std::max(wav.czestotliwosc, 1U)))
        throw Blad(bledy::urwany_odczyt, {nazwa_pliku(nagranie)});
    }
  }
}

// Of a synchronised project: a recording that is away ends the export when it belongs into it. A
// timeline names every recording, sound and films take some.
void Eksporter::sprawdz_potrzebne() const {
  for (std::size_t i = 0; projekt_.synchro && i < projekt_.synchro->size(); ++i) {
    const PlikSynchro& plik = (*projekt_.synchro)[i];
    if (!rodzaj_.z_dzwiekiem() || slychac_nagranie(projekt_, edycja_, i))
      otwieralne(plik.sciezka, plik.nazwa);
  }
}

// A synchronised project adds its recorders, and its cameras when the edit has a plan for them.
void Eksporter::zbierz_montaz() {
  montaz_ = {.zrodla = zrodla_eksportu(projekt_, edycja_, zrodla_),
             .czestotliwosc = os_.czestotliwosc};
  if (std::holds_alternative<FormatDzwieku>(rodzaj_.format)) return;

  MaterialSynchro material = material_synchro(projekt_, edycja_);
  montaz_.zewnetrzne = std::move(material.zewnetrzne);
  montaz_.dzwiekWylaczony = material.dzwiekWylaczony;
  if (material.kamery.size() < 2) return;
  const auto plan = plan_do_eksportu(edycja_, material.kamery.size());
  if (!plan) return;
  montaz_.zrodla = std::move(material.kamery);
  std::vector<ElementOsi>& klipy = pliki_.front().klipy;
  klipy = tnij_na_ujeciach(os_, *plan, montaz_.zrodla,
                           montaz_.zrodla.front().opis.obraz->klatek_na_sekunde);
  if (klipy.empty()) throw Blad(bledy::nic_do_eksportu);
  std::set<std::size_t> sprawdzone;  // an edit has thousands of shots, of a few cameras
  for (const ElementOsi& klip : klipy) {
    if (!sprawdzone.insert(klip.indeks).second) continue;
    const fs::path& kamera = montaz_.zrodla[klip.indeks].sciezka;
    otwieralne(tekst_sciezki(kamera), nazwa_pliku(kamera));
  }
}

void Eksporter::zapisz_pliki() {
  przebieg_.postep = rodzaj_.z_dzwiekiem() ? 0.05 : rodzaj_.przygotowania;
  std::unique_ptr<ZrodloDzwieku> nagranie;
  if (rodzaj_.z_dzwiekiem()) {
    // Whoever couldn't load the tracks of a synchronised project knows none: its main recording
    // alone isn't what the edit sounds like.
    const bool sciezki_z_montazu = zlecenie_.dzwieki.empty() && zsynchronizowany(projekt_);
    nagranie = dzwiek_projektu(
        projekt_, sciezki_z_montazu ? miks_synchro(projekt_, edycja_) : zlecenie_.dzwieki,
        przerwanie_);
  }
  // Each file has an equal part of what the preparations leave.
  const auto postep = [&](std::size_t nr, double ulamek) {
    const double pliki = (static_cast<double>(nr) + ulamek) / static_cast<double>(pliki_.size());
    przebieg_.postep = rodzaj_.przygotowania + (0.95 - rodzaj_.przygotowania) * pliki;
  };
  postep(0, 0);

  for (std::size_t i = 0; i < pliki_.size(); ++i) {
    przerwanie_.sprawdz();
    const auto& [cel, klipy, segmenty] = pliki_[i];
    const fs::path& plik = gotowe_.emplace_back(cel).sciezka();
    montaz_.nazwa = tekst_sciezki(cel.stem());
    montaz_.klipy = klipy;
    if (const auto* xml = std::get_if<XmlMontazu>(&rodzaj_.format)) {
      zapisz_calosc(plik, (*xml)(montaz_));
    } else {
      // A located file may have another rate than the one that was analysed.
      std::unique_ptr<ZrodloDzwieku> dzwiek = std::make_unique<Sklejka>(
          *nagranie, w_tempie(segmenty, os_.czestotliwosc, nagranie->czestotliwosc()));
      if (rodzaj_.z_aac()) dzwiek = dla_aac(std::move(dzwiek));
      Czytany czytany(std::move(dzwiek), [&](double ulamek) { postep(i, ulamek); });
      zapisane_ = zapisz_z_dzwiekiem(czytany, plik);
    }
    postep(i, 1);
  }
}

// After a failure: what is finished and replaces nothing.
void Eksporter::zachowaj_gotowe() {
  for (NowaTresc& plik : gotowe_)
    if (istnieje(plik.sciezka()) && !istnieje(plik.cel())) plik.podmien();
}

std::string Eksporter::zapisz_z_dzwiekiem(ZrodloDzwieku& dzwiek, const fs::path& plik) const {
  if (const auto* kodek = std::get_if<KodekWideo>(&rodzaj_.format))
    return zapisz_film(dzwiek, *kodek, plik);
  std::string zapisane = "AAC";
  if (rodzaj_.z_aac())
    eksport_m4a(dzwiek, plik, przerwanie_);
  else
    zapisane = zapisz_wav(dzwiek, plik);
  return fmt::format("{}, {}, {} kHz", zapisane, nazwa_kanalow(dzwiek.kanalow()),
                     dzwiek.czestotliwosc() / 1000);
}

std::string Eksporter::zapisz_film(ZrodloDzwieku& dzwiek, KodekWideo kodek,
                                   const fs::path& plik) const {
  const WynikWideo film = eksport_wideo({.zrodla = montaz_.zrodla,
                                         .elementy = montaz_.klipy,
                                         .czestotliwosc = montaz_.czestotliwosc,
                                         .dzwiek = &dzwiek,
                                         .kodek = kodek,
                                         .przerwanie = przerwanie_},
                                        plik);
  std::string zapisane{rodzaj_.nazwa_kodeka};
  if (kodek == KodekWideo::h264) zapisane += fmt::format(" {} Mb/s", film.przeplywnosc / 1'000'000);
  zapisane += fmt::format(", {}×{}", film.szerokosc, film.wysokosc);
  if (kodek == KodekWideo::h264 && film.koder != "h264_mf") zapisane += ", " + film.koder;
  return zapisane;
}

// As many bits as the recording has, or the best of its clips.
std::string Eksporter::zapisz_wav(ZrodloDzwieku& dzwiek, const fs::path& plik) const {
  int bity = 0;
  for (const OpisMediow& opis : zrodla_.opisy)
    bity = std::max<int>(bity, opis.dzwiek.front().bity.value_or(24));
  const auto [format, zapisane] = bity <= 16   ? std::pair{FormatProbek::calkowite16, 16}
                                  : bity <= 24 ? std::pair{FormatProbek::calkowite24, 24}
                                               : std::pair{FormatProbek::zmiennoprzecinkowe32, 32};
  try {
    muravel::zapisz_wav(dzwiek, format, plik, przerwanie_);
  } catch (const BladZapisuWav& blad) {
    throw BladEksportu::zapis(blad.powod());
  }
  return fmt::format("{}-bit", zapisane);
}

RaportEksportu Eksporter::raport() const {
  RaportEksportu raport{.zrodla = zrodla_, .analiza = analiza_};
  for (const PlikEksportu& plik : pliki_) raport.pliki.push_back(plik.cel);
  const auto podsumuj = [&](const char* szablon, std::vector<std::string> argumenty) {
    raport.podsumowanie = szablon;
    raport.argumenty = std::move(argumenty);
  };
  const std::size_t klipow = projekt_.klipy.size();
  if (klipow > 1 && zlecenie_.osobno)
    podsumuj("{0} files · one per clip", {std::to_string(pliki_.size())});
  else if (klipow > 1)
    podsumuj("{0} clips joined · {1} cuts",
             {std::to_string(klipow), std::to_string(os_.odcinki.size())});
  else if (!rodzaj_.z_dzwiekiem())
    podsumuj("{0} clips, hard cuts", {std::to_string(montaz_.klipy.size())});
  else
    podsumuj("{0}", {zapisane_});
  return raport;
}

}  // namespace

RaportEksportu wykonaj_eksport(const ZlecenieEksportu& zlecenie, PrzebiegEksportu& przebieg) try {
  return Eksporter(zlecenie, przebieg).wykonaj();
} catch (const std::exception&) {
  // Whatever the cancelled work broke off with.
  if (przebieg.anulowany) throw Przerwano();
  throw;
}

}  // namespace muravel
