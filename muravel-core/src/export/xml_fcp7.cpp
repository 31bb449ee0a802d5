/*
 * Writes the edit as an FCP7 XML document. The constructor works out the sequence, the layout of
 * the tracks and the links between pieces; tekst() then builds the document through obraz() and
 * dzwiek(), which call pozycja() for each piece and, inside it, plik() for its file. plik()
 * describes a file in full the first time and afterwards gives its id alone, so pieces must be
 * built in the order in which they are written, and an object can give its document just once.
 */
#include <cctype>

#include "export/uklad_fcp7.h"
#include "export/xml.h"
#include "export/xml_montazu.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

const char* prawda(bool x) { return x ? "TRUE" : "FALSE"; }

Xml rate(std::int64_t klatek, bool ntsc) {
  return xml("<rate><timebase>{}</timebase><ntsc>{}</ntsc></rate>", {klatek, prawda(ntsc)});
}

Xml proporcje() {
  return {
      "<anamorphic>FALSE</anamorphic><pixelaspectratio>square</pixelaspectratio>"
      "<fielddominance>none</fielddominance>"};
}

// Programs on Windows want the drive's colon written out.
std::string pathurl(const std::filesystem::path& plik) {
  std::string url = url_pliku(plik);
  constexpr std::string_view przed_dyskiem = "file:///";
  const std::size_t dysk = przed_dyskiem.size();
  if (url.size() > dysk + 1 && std::isalpha(static_cast<unsigned char>(url[dysk])) &&
      url[dysk + 1] == ':')
    url = "file://localhost/" + url.substr(dysk, 1) + "%3a" + url.substr(dysk + 2);
  return url;
}

// The picture turned upright.
Xml filtr_obrotu(const std::optional<StrumienWideo>& obraz) {
  // Rounded to the nearest quarter turn: 89 gives 134 / 90 * 90 = 90, and 350 gives 360, which the
  // remainder turns into 0, so no filter is written. 270 goes out as -90.
  const int obrot = obraz ? (obraz->obrot + 45) / 90 * 90 % 360 : 0;
  if (obrot == 0) return {};
  return xml(R"(
<filter>
    <effect>
        <name>Basic Motion</name>
        <effectid>basic</effectid>
        <effectcategory>motion</effectcategory>
        <effecttype>motion</effecttype>
        <mediatype>video</mediatype>
        <parameter><parameterid>scale</parameterid><name>Scale</name><valuemin>0</valuemin><valuemax>1000</valuemax><value>100</value></parameter>
        <parameter><parameterid>rotation</parameterid><name>Rotation</name><valuemin>-8640</valuemin><valuemax>8640</valuemax><value>{}</value></parameter>
        <parameter><parameterid>center</parameterid><name>Center</name><value><horiz>0</horiz><vert>0</vert></value></parameter>
    </effect>
</filter>)",
             {obrot == 270 ? -90 : obrot});
}

// The links of every clip's pieces. A piece alone has none.
std::vector<Xml> laczenia_klipow(const UkladFcp7& uklad, std::size_t klipow) {
  std::vector<Xml> laczenia(klipow);
  std::vector<int> ile(klipow);
  const auto zbierz = [&](const std::vector<SciezkaFcp7>& sciezki, const char* rodzaj,
                          const Xml& grupa) {
    // Every linked piece of a clip carries this same list, its own link included. Both indexes
    // count from 1 within their kind of track: the third piece on the second sound track has 2 and
    // 3. They hold only while obraz() and dzwiek() write the layout's tracks and pieces in this
    // order, leaving none out.
    for (std::size_t i = 0; i < sciezki.size(); ++i) {
      const auto& pozycje = sciezki[i].pozycje;
      for (std::size_t j = 0; j < pozycje.size(); ++j) {
        if (!pozycje[j].klip) continue;
        ++ile[*pozycje[j].klip];
        laczenia[*pozycje[j].klip] +=
            xml("<link><linkclipref>{}</linkclipref><mediatype>{}</mediatype>"
                "<trackindex>{}</trackindex><clipindex>{}</clipindex>{}</link>",
                {pozycje[j].id, rodzaj, i + 1, j + 1, grupa});
      }
    }
  };
  zbierz(uklad.obraz, "video", {});
  zbierz(uklad.dzwiek, "audio", {"<groupindex>1</groupindex>"});
  for (std::size_t i = 0; i < klipow; ++i)
    if (ile[i] < 2) laczenia[i] = {};
  return laczenia;
}

class DokumentFcp7 {
 public:
  explicit DokumentFcp7(const MontazEksportu& montaz)
      : montaz_(montaz),
        sekwencja_(montaz),
        ntsc_(sekwencja_.klatek_na_sekunde.mianownik != 1),
        baza_(sekwencja_.klatki(1)),
        uklad_(uklad_fcp7(montaz, sekwencja_)),
        laczenia_(laczenia_klipow(uklad_, montaz.klipy.size())),
        opisane_(uklad_.pliki.size()) {}

  Xml tekst();

 private:
  Xml obraz();
  Xml dzwiek();
  Xml pozycja(const PozycjaFcp7& pozycja, const SciezkaFcp7* dzwiek);
  Xml plik(std::size_t nr, std::int64_t trwanie);
  Xml timecode(const OpisMediow& opis) const;

  // Members are initialised in the order of declaration, and it matters here: uklad_ needs
  // sekwencja_, laczenia_ needs uklad_, and opisane_ its number of files. montaz_ is a reference,
  // so the edit must outlive the object.
  const MontazEksportu& montaz_;
  const Sekwencja sekwencja_;
  const bool ntsc_;
  const std::int64_t baza_;  // whole frames per second
  const UkladFcp7 uklad_;
  const std::vector<Xml> laczenia_;  // by clip
  std::vector<bool> opisane_;        // each file is described where it's first used
};

// Values in braces are evaluated from left to right, so obraz() runs before dzwiek(). Otherwise
// files used by both would be described in the sound section, after the pictures that refer to
// them.
Xml DokumentFcp7::tekst() {
  return xml(R"(
<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE xmeml>
<xmeml version="5">
    <sequence>
        <name>{}</name>
        <duration>{}</duration>
        {}
        <media>
            {}
            {}
        </media>
    </sequence>
</xmeml>)",
             {montaz_.nazwa, sekwencja_.klatek, rate(baza_, ntsc_), obraz(), dzwiek()});
}

Xml DokumentFcp7::obraz() {
  Xml sciezki;
  for (const SciezkaFcp7& sciezka : uklad_.obraz) {
    Xml pozycje;
    for (const PozycjaFcp7& p : sciezka.pozycje) pozycje += pozycja(p, nullptr);
    sciezki += xml("<track>\n    {}\n</track>", {pozycje});
  }
  if (uklad_.obraz.empty()) sciezki = {"<track/>"};
  return xml(R"(
<video>
    <format>
        <samplecharacteristics>
            {}
            <width>{}</width><height>{}</height>
            {}
        </samplecharacteristics>
    </format>
    {}
</video>)",
             {rate(baza_, ntsc_), sekwencja_.szerokosc, sekwencja_.wysokosc, proporcje(), sciezki});
}

// A stereo stream gives two tracks, with index 0 and 1 and a count of 2. The reference source must
// have a sound stream, as the first one sets the sample rate.
Xml DokumentFcp7::dzwiek() {
  Xml sciezki;
  for (const SciezkaFcp7& sciezka : uklad_.dzwiek) {
    Xml pozycje;
    for (const PozycjaFcp7& p : sciezka.pozycje) pozycje += pozycja(p, &sciezka);
    sciezki += xml(R"(
<track currentExplodedTrackIndex="{}" totalExplodedTrackCount="{}" premiereTrackType="Stereo">
{}
</track>)",
                   {sciezka.kanal, sciezka.kanalow, pozycje});
  }
  return xml(
      R"(
<audio>
    <numOutputChannels>2</numOutputChannels>
    <format>
        <samplecharacteristics>
            <depth>16</depth>
            <samplerate>{}</samplerate>
        </samplecharacteristics>
    </format>
    {}
</audio>)",
      {montaz_.zrodla[sekwencja_.odniesienie].opis.dzwiek.front().czestotliwosc, sciezki});
}

// A null dzwiek means a picture. What applies to one kind alone stays empty for the other and
// leaves nothing in the item.
Xml DokumentFcp7::pozycja(const PozycjaFcp7& pozycja, const SciezkaFcp7* dzwiek) {
  const PlikFcp7& plik_pozycji = uklad_.pliki[pozycja.plik];
  const OpisMediow& opis = plik_pozycji.zrodlo.opis;
  const std::int64_t trwanie = plik_pozycji.klatek + plik_pozycji.przesuniecie;
  std::int64_t wejscie = pozycja.klatki.wejscie;
  Xml typ, ksztalt, kanal, filtr;
  if (dzwiek) {
    // Source tracks are numbered through the whole file: with two stereo streams, the first
    // channel of the second is 0 + 1 + 2 = 3.
    std::size_t numer = dzwiek->kanal + 1;  // among the channels of all streams
    for (std::size_t i = 0; i < dzwiek->strumien; ++i) numer += plik_pozycji.kanalow(i);
    typ = xml(" premiereChannelType=\"{}\"",
              {plik_pozycji.kanalow(dzwiek->strumien) > 1 ? "stereo" : "mono"});
    kanal =
        xml("<sourcetrack><mediatype>audio</mediatype><trackindex>{}</trackindex></sourcetrack>",
            {numer});
  } else {
    // Sound isn't shifted, pictures are: with a przesuniecie of 2, an in point of 100 becomes 102.
    // The out point is reckoned from it and moves along.
    wejscie += plik_pozycji.przesuniecie;
    ksztalt = {"<pixelaspectratio>square</pixelaspectratio><anamorphic>FALSE</anamorphic>"};
    filtr = filtr_obrotu(opis.obraz);
  }
  return xml(R"(
<clipitem id="{}"{}>
    <name>{}</name>
    <enabled>{}</enabled>
    <duration>{}</duration>
    {}
    <start>{}</start>
    <end>{}</end>
    <in>{}</in>
    <out>{}</out>
    {}
    {}
    {}
    {}
    {}
</clipitem>)",
             {pozycja.id, typ, pozycja.nazwa, prawda(pozycja.wlaczona), trwanie, rate(baza_, ntsc_),
              pozycja.klatki.start, pozycja.klatki.koniec, wejscie,
              wejscie + pozycja.klatki.dlugosc(), ksztalt, plik(pozycja.plik, trwanie), kanal,
              filtr, pozycja.klip ? laczenia_[*pozycja.klip] : Xml{}});
}

Xml DokumentFcp7::plik(std::size_t nr, std::int64_t trwanie) {
  const PlikFcp7& plik = uklad_.pliki[nr];
  if (opisane_[nr]) return xml("<file id=\"{}\"/>", {plik.id});
  opisane_[nr] = true;

  const OpisMediow& opis = plik.zrodlo.opis;
  Xml obraz, dzwieki;
  // External files get no video section. A source without a picture is described at the size of
  // the sequence.
  if (sekwencja_.ma_obraz && !plik.zewnetrzny)
    obraz =
        xml("<video><samplecharacteristics><width>{}</width><height>{}</height>{}"
            "</samplecharacteristics></video>",
            {opis.obraz ? opis.obraz->szerokosc_zapisu : sekwencja_.szerokosc,
             opis.obraz ? opis.obraz->wysokosc_zapisu : sekwencja_.wysokosc, proporcje()});
  for (const StrumienAudio& strumien : opis.dzwiek)
    dzwieki +=
        xml("<audio><samplecharacteristics><depth>{}</depth><samplerate>{}</samplerate>"
            "</samplecharacteristics><channelcount>{}</channelcount></audio>",
            {strumien.bity.value_or(16), strumien.czestotliwosc, strumien.kanalow});
  return xml(R"(
<file id="{}">
    <name>{}</name>
    <pathurl>{}</pathurl>
    {}
    <duration>{}</duration>
    {}
    <media>
        {}
        {}
    </media>
</file>)",
             {plik.id, nazwa_pliku(plik.zrodlo.sciezka), pathurl(plik.zrodlo.sciezka),
              rate(baza_, ntsc_), trwanie, timecode(opis), obraz, dzwieki});
}

Xml DokumentFcp7::timecode(const OpisMediow& opis) const {
  // The file's own timecode comes first, then the one from XMP, then a clock that starts at 0. The
  // rate written is the clock's and may differ from the sequence's.
  const Timecode bez_zegara{.klatka = 0, .klatek_na_sekunde = baza_, .drop = false, .ntsc = ntsc_};
  const Timecode t = opis.timecode.value_or(opis.timecode_xmp.value_or(bez_zegara));
  return xml(
      R"(
<timecode>
    {}
    <string>{}</string>
    <frame>{}</frame>
    <displayformat>{}</displayformat>
</timecode>)",
      {rate(t.klatek_na_sekunde, t.ntsc), tekst_timecode(t), t.klatka, t.drop ? "DF" : "NDF"});
}

}  // namespace

// An Xml has no line end after its last line, so it's added here.
std::string xml_fcp7(const MontazEksportu& montaz) {
  return DokumentFcp7(montaz).tekst().linie + '\n';
}

}  // namespace muravel
