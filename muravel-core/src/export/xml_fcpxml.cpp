/*
 * Writes the edit as an FCPXML document. The constructor first lists the resources, formats and
 * assets with their ids, and notes which frames of the timeline each asset can fill; the const
 * methods look these up afterwards. tekst() then takes one of two ways: without external files,
 * clips that carry picture and sound together; with them, pictures alone, and storylines for the
 * sounds, the other cameras and the cut. Places in a file are told by its own clock, and times are
 * written as fractions of seconds.
 */
#include <fmt/format.h>

#include <utility>

#include "export/xml.h"
#include "export/xml_montazu.h"
#include "wspolne/liczby.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

// Frames as the seconds that they last: "30030/30000s".
std::string czas(std::int64_t klatek, const Ulamek& klatek_na_sekunde) {
  // The fraction isn't reduced and nothing is rounded: one frame at 30000/1001 is "1001/30000s".
  return fmt::format("{}/{}s", klatek * klatek_na_sekunde.mianownik, klatek_na_sekunde.licznik);
}

// Frames of one rate as those of another, rounded down. Programs refuse clips that reach out of
// their file by the least part of a frame.
std::int64_t pelne_klatki(std::int64_t klatek, const Ulamek& z, const Ulamek& na) {
  // Division cuts towards zero, so a negative remainder takes one more off: -5 frames at 25 are
  // -4.8 at 24, cut to -4 and lowered to -5. Negating both argument and result rounds up instead.
  // The divisor must be positive.
  const std::int64_t dzielnik = z.licznik * na.mianownik;
  const std::int64_t iloczyn = klatek * z.mianownik * na.licznik;
  return iloczyn / dzielnik - (iloczyn % dzielnik < 0);
}

// What the clock of a recording shows at its start, in seconds.
double zegar(const OpisMediow& opis) {
  // Frames of an NTSC clock last 1001/1000 as long: frame 108000 at 30 stands for 3603.6 seconds,
  // not 3600. Without a timecode the file begins at 0.
  if (!opis.timecode) return 0;
  const auto klatka = static_cast<double>(opis.timecode->klatka);
  const auto na_sekunde = static_cast<double>(opis.timecode->klatek_na_sekunde);
  return opis.timecode->ntsc ? klatka * 1001 / (na_sekunde * 1000) : klatka / na_sekunde;
}

const char* format_zegara(const OpisMediow& opis) {
  return opis.timecode && opis.timecode->drop ? "DF" : "NDF";
}

std::string nazwa_bez_rozszerzenia(const ZrodloEksportu& plik) {
  return tekst_sciezki(plik.sciezka.stem());
}

// Begins with a space, since it's set right behind the attribute before it. It has to be an Xml:
// as plain text its quotes would be escaped.
Xml enabled(bool wlaczony) { return {wlaczony ? "" : " enabled=\"0\""}; }

// A file as clips refer to it.
struct Zasob {
  std::string id, format, start, trwanie;
  std::int64_t od = 0, koniec = 0;  // the frames of the timeline that it can fill, by its own clock
};

struct OpisZasobu {
  const ZrodloEksportu& plik;
  std::string nazwa;
  const Uzycie& uzycie;
  Ulamek klatek_na_sekunde;  // of the frames in which start and length are told
  std::size_t kanalow;
  std::uint64_t czestotliwosc;
  std::string format;  // empty for sound alone
};

struct KlipFcpxml {
  KlatkiElementu klatki;
  Xml poczatek;  // all but the last line: storylines may hang inside
};

// Closes the clip that dodaj_obraz() or dodaj_dzwiek() left open. Storylines go in before the end
// tag; without them their line falls away.
Xml caly(const KlipFcpxml& klip, const Xml& pasma = {}) {
  return xml("{}\n    {}\n</clip>", {klip.poczatek, pasma});
}

using Klipy = std::vector<KlipFcpxml>;

// zrodla_ has its full size from the start and is indexed by source; zewnetrzne_ grows in the
// order of montaz_.zewnetrzne, so indexes agree. The edit must outlive the object.
class DokumentFcpxml {
 public:
  explicit DokumentFcpxml(const MontazEksportu& montaz)
      : montaz_(montaz), sekwencja_(montaz), zrodla_(montaz.zrodla.size()) {
    opisz_zasoby();
  }

  Xml tekst() const;

 private:
  void opisz_zasoby();
  std::string opisz_format(std::size_t zrodlo, const Ulamek& klatek_na_sekunde);
  Zasob opisz_zasob(const OpisZasobu& opis);
  std::string nowe_id() { return fmt::format("r{}", ++zasobow_); }

  Xml same_klipy() const;
  Xml klipy_z_pasmami() const;
  Xml pasmo(std::size_t numer, std::int64_t poczatek, const Klipy& klipy) const;

  Klipy ciecie() const;
  Klipy kamera(std::size_t nr) const;
  Klipy dzwiek_nagrania(std::size_t strumien) const;
  Klipy dzwiek_zewnetrzny(std::size_t nr, std::size_t strumien) const;

  void dodaj_obraz(Klipy& klipy, const std::string& nazwa, const ElementOsi& element,
                   bool wlaczony) const;
  void dodaj_dzwiek(Klipy& klipy, const std::string& nazwa, const KlatkiElementu& klatki,
                    const std::string& start, bool wlaczony, const Xml& audio) const;
  Xml audio(const Zasob& zasob, const OpisMediow& opis, std::size_t strumien) const;

  KlatkiElementu klatki(const ElementOsi& element, std::size_t zrodlo, std::int64_t wejscie) const;
  std::string czas(std::int64_t klatek) const {
    return muravel::czas(klatek, sekwencja_.klatek_na_sekunde);
  }

  const MontazEksportu& montaz_;
  const Sekwencja sekwencja_;
  int zasobow_ = 0;
  Xml zasoby_;
  std::vector<Zasob> zrodla_;  // empty where the timeline doesn't need the source
  std::vector<Zasob> zewnetrzne_;
  Zasob dzwiek_nagrania_;  // the main recording once more, for its sound alone
};

// --- Resources

void DokumentFcpxml::opisz_zasoby() {
  const auto klatek_zrodla = [&](const ZrodloEksportu& plik) {
    const auto& obraz = plik.opis.obraz;
    return obraz ? dokladne_klatki(obraz->klatek_na_sekunde) : sekwencja_.klatek_na_sekunde;
  };
  // Every source described here must have a sound stream, as front() relies on it. opisz_format()
  // is evaluated as an argument, so a format gets its id and its line before its asset.
  for (const std::size_t nr : kolejnosc_zrodel(montaz_)) {
    const ZrodloEksportu& zrodlo = montaz_.zrodla[nr];
    const Ulamek klatek_na_sekunde = klatek_zrodla(zrodlo);
    zrodla_[nr] = opisz_zasob({.plik = zrodlo,
                               .nazwa = nazwa_bez_rozszerzenia(zrodlo),
                               .uzycie = sekwencja_.zrodla[nr],
                               .klatek_na_sekunde = klatek_na_sekunde,
                               .kanalow = zrodlo.opis.dzwiek.front().kanalow,
                               .czestotliwosc = montaz_.czestotliwosc,
                               .format = opisz_format(nr, klatek_na_sekunde)});
  }
  // The channels of all streams are added up, for one asset stands for the whole file. The format
  // is left empty, which marks the asset as sound alone.
  for (std::size_t nr = 0; nr < montaz_.zewnetrzne.size(); ++nr) {
    const ZrodloEksportu& plik = montaz_.zewnetrzne[nr];
    std::size_t kanalow = 0;
    for (const StrumienAudio& strumien : plik.opis.dzwiek) kanalow += strumien.kanalow;
    zewnetrzne_.push_back(opisz_zasob({.plik = plik,
                                       .nazwa = nazwa_bez_rozszerzenia(plik),
                                       .uzycie = sekwencja_.zewnetrzne[nr],
                                       .klatek_na_sekunde = sekwencja_.klatek_na_sekunde,
                                       .kanalow = kanalow,
                                       .czestotliwosc = plik.opis.dzwiek.front().czestotliwosc}));
  }
  // dzwiek_nagrania_ is used just by klipy_z_pasmami(), which runs only with external files.
  // Without them it stays empty.
  if (montaz_.zewnetrzne.empty()) return;
  const ZrodloEksportu& nagranie = montaz_.zrodla.front();
  dzwiek_nagrania_ = opisz_zasob({.plik = nagranie,
                                  .nazwa = nazwa_bez_rozszerzenia(nagranie) + " audio",
                                  .uzycie = sekwencja_.zrodla.front(),
                                  .klatek_na_sekunde = klatek_zrodla(nagranie),
                                  .kanalow = nagranie.opis.dzwiek.front().kanalow,
                                  .czestotliwosc = montaz_.czestotliwosc});
}

std::string DokumentFcpxml::opisz_format(std::size_t zrodlo, const Ulamek& klatek_na_sekunde) {
  const auto& obraz = montaz_.zrodla[zrodlo].opis.obraz;
  std::string id = nowe_id();
  // The raw string has a delimiter of its own because the text contains a bracket followed by a
  // quote, which would end a plain one.
  zasoby_ += xml(R"xml(
<format id="{}" name="MuravelFormat{}" frameDuration="{}" width="{}" height="{}" colorSpace="1-1-1 (Rec. 709)"/>)xml",
                 {id, zrodlo + 1, muravel::czas(1, klatek_na_sekunde),
                  obraz ? obraz->szerokosc : sekwencja_.szerokosc,
                  obraz ? obraz->wysokosc : sekwencja_.wysokosc});
  return id;
}

Zasob DokumentFcpxml::opisz_zasob(const OpisZasobu& opis) {
  const OpisMediow& media = opis.plik.opis;
  const std::int64_t start = najblizsza_klatka(zegar(media), opis.klatek_na_sekunde);
  // Rounded up by negating twice: the first timeline frame that doesn't begin before the file.
  // With a file at 25 frames per second and a timeline at 30, a start of 11 is 13.2 frames, so od
  // is 14.
  const std::int64_t od =
      -pelne_klatki(-start, opis.klatek_na_sekunde, sekwencja_.klatek_na_sekunde);
  const std::int64_t potrzebny = od + opis.uzycie.klatek;
  // The file is told to be at least as long as the timeline needs. In the same example, 30 frames
  // used end at 14 + 30 = 44, or 36.7 frames of the file, rounded up to 37. One second of
  // recording ends at 11 + 25 = 36, so 37 wins. The duration is 26/25s, and koniec, 44.4 rounded
  // down, is 44.
  const std::int64_t koniec =
      std::max(start + najblizsza_klatka(opis.uzycie.trwanie, opis.klatek_na_sekunde),
               -pelne_klatki(-potrzebny, sekwencja_.klatek_na_sekunde, opis.klatek_na_sekunde));
  Zasob zasob{.id = nowe_id(),
              .format = opis.format,
              .start = media.timecode ? muravel::czas(start, opis.klatek_na_sekunde) : "0s",
              .trwanie = muravel::czas(koniec - start, opis.klatek_na_sekunde),
              .od = od,
              .koniec = pelne_klatki(koniec, opis.klatek_na_sekunde, sekwencja_.klatek_na_sekunde)};
  const Xml format = opis.format.empty() ? Xml{} : xml(" format=\"{}\"", {opis.format});
  zasoby_ += xml(R"(
<asset id="{}" name="{}" start="{}" duration="{}" hasAudio="1" hasVideo="{}" audioSources="{}" audioChannels="{}" audioRate="{}"{}>
    <media-rep kind="original-media" src="{}"/>
</asset>)",
                 {zasob.id, opis.nazwa, zasob.start, zasob.trwanie,
                  !opis.format.empty() && media.obraz ? 1 : 0, media.dzwiek.size(), opis.kanalow,
                  opis.czestotliwosc, format, url_pliku(opis.plik.sciezka)});
  return zasob;
}

// --- Storylines

Xml DokumentFcpxml::tekst() const {
  // The sequence takes its format from the reference source, which must be among those described.
  // Two audio rates are told apart: 96000 is written as 48k, anything below 48000 as 44.1k.
  const std::size_t wzor = sekwencja_.odniesienie;
  return xml(R"(
<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE fcpxml>
<fcpxml version="1.13">
    <resources>
        {}
    </resources>
    <library>
        <event name="Muravel">
            <project name="{}">
                <sequence format="{}" duration="{}" tcStart="0s" tcFormat="NDF" audioLayout="{}" audioRate="{}">
                    <spine>
                {}
                    </spine>
                </sequence>
            </project>
        </event>
    </library>
</fcpxml>)",
             {zasoby_, montaz_.nazwa, zrodla_[wzor].format, czas(sekwencja_.klatek),
              montaz_.zrodla[wzor].opis.dzwiek.front().kanalow > 1 ? "stereo" : "mono",
              montaz_.czestotliwosc >= 48000 ? "48k" : "44.1k",
              montaz_.zewnetrzne.empty() ? same_klipy() : klipy_z_pasmami()});
}

// Pictures with their own sound.
Xml DokumentFcpxml::same_klipy() const {
  Xml klipy;
  for (std::size_t i = 0; i < montaz_.klipy.size(); ++i) {
    const ElementOsi& klip = montaz_.klipy[i];
    const KlatkiElementu k = klatki(klip, klip.indeks, klip.wejscie);
    // Clips too short for a frame are skipped but still counted, so the numbers in the names
    // follow montaz_.klipy.
    if (k.dlugosc() == 0) continue;
    const Zasob& zasob = zrodla_[klip.indeks];
    klipy += xml(R"(        <asset-clip name="{} {}" ref="{}" offset="{}" start="{}" )"
                 R"(duration="{}" format="{}" tcFormat="{}"/>)",
                 {montaz_.nazwa, i + 1, zasob.id, czas(k.start), czas(k.wejscie), czas(k.dlugosc()),
                  zasob.format, format_zegara(montaz_.zrodla[klip.indeks].opis)});
  }
  return klipy;
}

// Pictures alone. Every sound lies on a storyline of its own, and so do the other cameras and the
// cut; all of them hang from the first picture.
Xml DokumentFcpxml::klipy_z_pasmami() const {
  // The place in pasma decides the lane, counted from 1, and higher lanes cover lower ones. With
  // three cameras, the second and third take lanes 1 and 2 and the cut lane 3, while the first
  // camera replaces the cut as the main storyline. Sounds follow from lane 4. With one camera the
  // cut stays the main storyline.
  Klipy glowne = ciecie();
  std::vector<Klipy> pasma;
  if (montaz_.wiele_kamer()) {
    for (std::size_t nr = 1; nr < montaz_.zrodla.size(); ++nr) pasma.push_back(kamera(nr));
    pasma.push_back(std::exchange(glowne, kamera(0)));
  }
  for (std::size_t i = 0; i < montaz_.zrodla.front().opis.dzwiek.size(); ++i)
    pasma.push_back(dzwiek_nagrania(i));
  for (std::size_t nr = 0; nr < montaz_.zewnetrzne.size(); ++nr)
    for (std::size_t i = 0; i < montaz_.zewnetrzne[nr].opis.dzwiek.size(); ++i)
      pasma.push_back(dzwiek_zewnetrzny(nr, i));
  // Without a main picture there's nothing to hang from, so the sounds are left out as well.
  if (glowne.empty()) return {};

  // Where the timeline begins, by the clock of the clip that they hang from.
  const std::int64_t poczatek = glowne.front().klatki.wejscie - glowne.front().klatki.start;
  // If the first clip starts at frame 10 with an in point of 500, poczatek is 490, and frame 0 of
  // each storyline falls on frame 0 of the timeline. Empty storylines write nothing but use up
  // their lane number.
  Xml podwieszone;
  for (std::size_t i = 0; i < pasma.size(); ++i) podwieszone += pasmo(i + 1, poczatek, pasma[i]);
  Xml klipy = caly(glowne.front(), podwieszone);
  for (std::size_t i = 1; i < glowne.size(); ++i) klipy += caly(glowne[i]);
  return klipy;
}

Xml DokumentFcpxml::pasmo(std::size_t numer, std::int64_t poczatek, const Klipy& klipy) const {
  if (klipy.empty()) return {};
  Xml tresc;
  std::int64_t koniec = 0;
  // Holes are filled with gaps: after a piece that ends at 50, one that starts at 80 gets a gap of
  // 30 before it. As koniec begins at 0, a late first piece gets one too. Pieces must come in
  // timeline order, without overlap.
  for (const KlipFcpxml& klip : klipy) {
    if (klip.klatki.start > koniec)
      tresc += xml(R"(<gap name="Gap" offset="{}" start="3600s" duration="{}"/>)",
                   {czas(koniec), czas(klip.klatki.start - koniec)});
    tresc += xml("    {}", {caly(klip)});
    koniec = klip.klatki.koniec;
  }
  return xml("<spine lane=\"{}\" offset=\"{}\">\n{}\n</spine>", {numer, czas(poczatek), tresc});
}

Klipy DokumentFcpxml::ciecie() const {
  Klipy klipy;
  for (std::size_t i = 0; i < montaz_.klipy.size(); ++i)
    dodaj_obraz(klipy, fmt::format("{} {}", montaz_.nazwa, i + 1), montaz_.klipy[i], true);
  return klipy;
}

// All that a camera recorded of the edit, whatever the cut shows.
Klipy DokumentFcpxml::kamera(std::size_t nr) const {
  const ZrodloEksportu& kamera = montaz_.zrodla[nr];
  const std::vector<OdcinekCiagly> odcinki = odcinki_ciagle(montaz_);
  Klipy klipy;
  // i also counts stretches that this camera doesn't cover, so equal numbers mean the same stretch
  // for all cameras. A camera that's switched off keeps its clips, written as disabled.
  for (std::size_t i = 0; i < odcinki.size(); ++i)
    if (const auto element = pokrycie_kamery(montaz_, nr, odcinki[i]))
      dodaj_obraz(klipy, fmt::format("{} {}", nazwa_bez_rozszerzenia(kamera), i + 1), *element,
                  !kamera.wylaczone);
  return klipy;
}

Klipy DokumentFcpxml::dzwiek_nagrania(std::size_t strumien) const {
  const Xml tresc = audio(dzwiek_nagrania_, montaz_.zrodla.front().opis, strumien);
  Klipy klipy;
  for (std::size_t i = 0; i < montaz_.klipy.size(); ++i) {
    const ElementOsi& klip = montaz_.klipy[i];
    // Source 0 lends its clock and limits; they fit because dzwiek_nagrania_ is made from the same
    // file, use and frame rate. wejscie wouldn't do here, as it goes with the source in
    // klip.indeks.
    const KlatkiElementu k = klatki(klip, 0, klip.w_nagraniu());
    dodaj_dzwiek(klipy, fmt::format("{} {} audio", montaz_.nazwa, i + 1), k, czas(k.wejscie),
                 !montaz_.dzwiekWylaczony, tresc);
  }
  return klipy;
}

Klipy DokumentFcpxml::dzwiek_zewnetrzny(std::size_t nr, std::size_t strumien) const {
  const ZrodloEksportu& plik = montaz_.zewnetrzne[nr];
  const std::uint32_t czestotliwosc = plik.opis.dzwiek.front().czestotliwosc;
  const Xml tresc = audio(zewnetrzne_[nr], plik.opis, strumien);
  Klipy klipy;
  for (std::size_t i = 0; i < montaz_.klipy.size(); ++i) {
    const auto nagrane = sekwencja_.nagrane(plik, montaz_.klipy[i]);
    if (!nagrane) continue;
    // Exact to the sample: the recorder has no frames.
    const auto probka =
        najblizsza_calkowita(czestotliwosc * (plik.w_pliku(nagrane->czas) + zegar(plik.opis)));
    // klatki() gives the place and length on the timeline; its in point isn't read, since the
    // start is passed as text in samples: 1.5 seconds at 48000 are "72000/48000s".
    dodaj_dzwiek(klipy, fmt::format("{} {}", nazwa_bez_rozszerzenia(plik), i + 1),
                 klatki(nagrane->element, 0, *nagrane->element.naOsi),
                 fmt::format("{}/{}s", probka, czestotliwosc), !plik.wylaczone, tresc);
  }
  return klipy;
}

// Pieces without a frame are left out: other programs refuse them.
void DokumentFcpxml::dodaj_obraz(Klipy& klipy, const std::string& nazwa, const ElementOsi& element,
                                 bool wlaczony) const {
  const KlatkiElementu k = klatki(element, element.indeks, element.wejscie);
  const Zasob& zasob = zrodla_[element.indeks];
  if (k.dlugosc() == 0) return;
  // The clip stays open until caly() adds its end. The picture inside spans the whole asset, and
  // the clip's own start and duration choose the part that's seen.
  klipy.push_back({k, xml(R"(
<clip name="{}" offset="{}" start="{}" duration="{}" format="{}" tcFormat="{}"{}>
    <video ref="{}" offset="{}" start="{}" duration="{}"/>)",
                          {nazwa, czas(k.start), czas(k.wejscie), czas(k.dlugosc()), zasob.format,
                           format_zegara(montaz_.zrodla[element.indeks].opis), enabled(wlaczony),
                           zasob.id, zasob.start, zasob.start, zasob.trwanie})});
}

void DokumentFcpxml::dodaj_dzwiek(Klipy& klipy, const std::string& nazwa,
                                  const KlatkiElementu& klatki, const std::string& start,
                                  bool wlaczony, const Xml& audio) const {
  if (klatki.dlugosc() == 0) return;
  klipy.push_back({klatki, xml(R"(
<clip name="{}" offset="{}" start="{}" duration="{}"{}>
    {})",
                               {nazwa, czas(klatki.start), start, czas(klatki.dlugosc()),
                                enabled(wlaczony), audio})});
}

Xml DokumentFcpxml::audio(const Zasob& zasob, const OpisMediow& opis, std::size_t strumien) const {
  // A stream of two channels gives "1, 2". The stream itself is named, counted from 1, only when
  // the file has more than one.
  std::string kanaly = "1";
  for (int i = 2; i <= opis.dzwiek[strumien].kanalow; ++i) kanaly += fmt::format(", {}", i);
  return xml(R"(<audio ref="{}"{} offset="{}" start="{}" duration="{}" srcCh="{}"/>)",
             {zasob.id, opis.dzwiek.size() > 1 ? xml(" srcID=\"{}\"", {strumien + 1}) : Xml{},
              zasob.start, zasob.start, zasob.trwanie, kanaly});
}

KlatkiElementu DokumentFcpxml::klatki(const ElementOsi& element, std::size_t zrodlo,
                                      std::int64_t wejscie) const {
  // wejscie becomes seconds, then a place in the file, then a time on the file's clock. od and
  // koniec go by that same clock, so it has to be added before they can serve as limits. The
  // source must have been described, or both limits are 0.
  const ZrodloEksportu& plik = montaz_.zrodla[zrodlo];
  const double czas = plik.w_pliku(sekwencja_.sekundy(wejscie)) + zegar(plik.opis);
  return sekwencja_.klatki(element, czas, zrodla_[zrodlo].od, zrodla_[zrodlo].koniec);
}

}  // namespace

std::string xml_fcpxml(const MontazEksportu& montaz) {
  return DokumentFcpxml(montaz).tekst().linie + '\n';
}

}  // namespace muravel
