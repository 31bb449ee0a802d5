/*
 * Checks the exports to FCP7 XML and FCPXML, by general rules and by exact output. montaze()
 * builds awkward edits; the general tests write each as XML, parse it again with pugixml and ask
 * by XPath whether pieces overlap, leave their files or point to nothing. Other tests work out
 * single places by hand, and two compare a whole document letter by letter. Clips are placed in
 * samples, the XML mostly in frames, so much here is about the rounding between them.
 */
#include "export/xml_montazu.h"

#include <fmt/format.h>
#include <gmock/gmock.h>

#include <algorithm>
#include <cstdlib>
#include <pugixml.hpp>
#include <set>

#include "katalog_probny.h"
#include "wspolne/liczby.h"

namespace muravel {
namespace {

using pugi::xml_node;

// Clip places are counted at this rate even where a file's own sound has 44100.
constexpr std::uint64_t czestotliwosc = 48000;

// --- Edits as users have them: cuts fall where people speak, not where frames begin

StrumienWideo obraz(double klatek, std::uint32_t szerokosc = 1920, std::uint32_t wysokosc = 1080) {
  return {.klatek_na_sekunde = klatek,
          .szerokosc = szerokosc,
          .wysokosc = wysokosc,
          .szerokosc_zapisu = szerokosc,
          .wysokosc_zapisu = wysokosc};
}

StrumienAudio dzwiek(std::uint16_t kanalow, std::uint32_t czestotliwosc = 48000) {
  return {.czestotliwosc = czestotliwosc, .kanalow = kanalow};
}

// The uneven numbers keep edges off the frame borders. The silence in front alone has 7777
// samples, about 4.05 frames at 25 a second, and shifts what comes after it.
OsEksportu gesty_montaz(double trwanie) {
  const auto dlugosc = static_cast<std::int64_t>(trwanie * czestotliwosc);
  std::vector<Seg> segmenty{{0, 7777, true}};
  // Pieces begin 61111 samples apart and are at most 37123 + 9972 = 47095 long, so at least 14016
  // are cut out between two. The first runs from 1237 to 1237 + 38360 = 39597. min keeps the last
  // one inside the recording, and od < dlugosc keeps it from being empty.
  for (std::int64_t od = 1237; od < dlugosc; od += 61111) {
    segmenty.push_back({od, std::min(od + 37123 + od % 9973, dlugosc)});
    // The silence in front counts towards the size, and so does each one added here, so a silence
    // follows after every four pieces.
    if (segmenty.size() % 5 == 0) segmenty.push_back({0, 11113, true});
  }
  return segmenty_z_zakresow(segmenty, czestotliwosc);
}

// Needs a description with at least one sound stream, and a length that leaves something to keep:
// front() is called on the streams and on the timelines.
MontazEksportu jeden_plik(const std::string& nazwa, OpisMediow opis) {
  // Clips count from where the sound begins, not the file. With sound from 0.4567 s in a file of
  // 40 s only 39.5433 s can be used; without the subtraction pieces could run past the file's end.
  const double trwanie = opis.trwanie - opis.dzwiek.front().poczatek;
  auto klipy = os_montazu(gesty_montaz(trwanie), {}, Pliki::jeden).front();
  return {.nazwa = nazwa,
          .zrodla = {{"/nagrania/" + nazwa + ".mov", std::move(opis)}},
          .klipy = std::move(klipy),
          .czestotliwosc = czestotliwosc};
}

// Kept whole, one after another: most start between two frames.
MontazEksportu cale_klipy() {
  MontazEksportu montaz{.nazwa = "całe", .czestotliwosc = czestotliwosc};
  std::int64_t pozycja = 0;
  const auto dodaj = [&](const char* plik, OpisMediow opis, double trwanie) {
    const auto probek = static_cast<std::int64_t>(trwanie * czestotliwosc);
    // The index of the new source is the size before it is added, so this has to come before the
    // next line.
    montaz.klipy.push_back({{}, montaz.zrodla.size(), 0, probek, pozycja});
    montaz.zrodla.push_back({plik, std::move(opis)});
    // Positions add up in samples: the second clip starts at 3.021 s, about frame 75.5 at 25 a
    // second.
    pozycja += probek;
  };
  dodaj("/a.mp4", {.dzwiek = {dzwiek(2)}, .obraz = obraz(25), .trwanie = 3.021}, 3.021);
  // The timecode begins one frame after the full hour, as 24 * 3600 is 86400.
  dodaj("/film.mov",
        {.dzwiek = {dzwiek(2)},
         .obraz = obraz(23.976),
         .timecode = Timecode{.klatka = 86401, .klatek_na_sekunde = 24, .ntsc = true},
         .trwanie = 2.007},
        2.007);
  dodaj("/b.mp4", {.dzwiek = {dzwiek(1)}, .obraz = obraz(50), .trwanie = 3.013}, 3.013);
  dodaj("/c.wav", {.dzwiek = {dzwiek(1)}, .trwanie = 1.009}, 1.009);
  dodaj("/d.mkv", {.dzwiek = {dzwiek(2)}, .obraz = obraz(25)}, 2.5);  // doesn't know its length
  return montaz;
}

// The second camera started late, the third stopped early and is hidden, the last one ran only for
// a moment.
MontazEksportu plan_zdjeciowy(std::size_t kamer) {
  const OpisMediow kamera{.dzwiek = {dzwiek(2)}, .obraz = obraz(29.97), .trwanie = 60};
  // Behind path and description stand the offset to the main recording in seconds and the rate. B
  // runs from 12.3456 s on. C started 31.7 s before A and lasts 60 s, so it ends near 28.3 s.
  std::vector<ZrodloEksportu> kamery{{"/k/A.mov", kamera},
                                     {"/k/B.mov", kamera, 12.3456, 1.00002},
                                     {"/k/C.mov", kamera, -31.7, 0.99998, true},
                                     {"/k/D.mov", kamera, 4.02}};
  // back() is D only while all four are there, so this must come before the resize.
  kamery.back().opis.trwanie = 0.21;
  // Asks for B from 5.01 s, before it started, and for C until 33 s, after it stopped; pieces
  // there have to fall back to A. It also changes from B to B, and to no camera at all at 40 s.
  const std::vector<Ujecie> plan{{0, 0}, {5.01, 1}, {14, 1}, {21.3, 2}, {33, 1}, {40, -1}, {41, 0}};
  // With one camera the plan still names 1 and 2, which then don't exist.
  kamery.resize(kamer);
  MontazEksportu montaz{
      .nazwa = "plan",
      .zrodla = kamery,
      .zewnetrzne = {{"/k/rejestrator.wav",
                      {.dzwiek = {dzwiek(2, 44100), dzwiek(1, 44100)}, .trwanie = 55},
                      1.5,
                      1.00001}},
      .klipy = tnij_na_ujeciach(gesty_montaz(60), plan, kamery, 29.97),
      .czestotliwosc = czestotliwosc};
  // The first camera is the main recording and not an external one, so the copy starts behind it.
  // That needs kamer to be at least 1; with 1 the range is empty and the recorder stays alone.
  montaz.zewnetrzne.insert(montaz.zewnetrzne.end(), kamery.begin() + 1, kamery.end());
  return montaz;
}

// Each edit brings its own trouble, such as streams with 1, 1, 2 and 6 channels, an upright
// picture with drop-frame timecode, no picture, late sound, or several files or cameras. Keep the
// first one in front: NamesSurvive takes it for its name, which has characters that XML and URLs
// must escape.
std::vector<MontazEksportu> montaze() {
  return {
      jeden_plik(R"(Ola & "Łukasz" <50%> 'a')",
                 {.dzwiek = {dzwiek(2)},
                  .obraz = obraz(25),
                  .timecode = Timecode{.klatka = 90000, .klatek_na_sekunde = 25},
                  .trwanie = 40}),
      jeden_plik("film", {.dzwiek = {dzwiek(1), dzwiek(1), dzwiek(2), dzwiek(6)},
                          .obraz = obraz(23.976),
                          .trwanie = 40.1,
                          .przesuniecie = 0.0834}),
      jeden_plik(
          "telefon",
          {.dzwiek = {dzwiek(1, 44100)},
           .obraz = obraz(29.97, 1080, 1920),
           .timecode =
               Timecode{.klatka = 108000, .klatek_na_sekunde = 30, .drop = true, .ntsc = true},
           .trwanie = 39.987}),
      jeden_plik("sam dźwięk", {.dzwiek = {dzwiek(2)}, .trwanie = 40}),
      jeden_plik("dźwięk później",
                 {.dzwiek = {{.poczatek = 0.4567, .czestotliwosc = 48000, .kanalow = 2}},
                  .obraz = obraz(25),
                  .trwanie = 40}),
      cale_klipy(),
      plan_zdjeciowy(1),
      plan_zdjeciowy(4),
  };
}

// A text that doesn't parse fails the test but doesn't end it, so later checks may then fail as
// well.
pugi::xml_document dokument(const std::string& tekst) {
  pugi::xml_document dokument;
  EXPECT_TRUE(dokument.load_string(tekst.c_str()));
  return dokument;
}

// The nodes only point into the document, so it has to outlive the list.
std::vector<xml_node> znajdz(const xml_node& w, const char* xpath) {
  std::vector<xml_node> wezly;
  for (const pugi::xpath_node& wynik : w.select_nodes(xpath)) wezly.push_back(wynik.node());
  return wezly;
}

std::string sciezka_z_url(std::string_view url) {
  EXPECT_TRUE(url.starts_with("file:///"));
  std::string sciezka;
  for (std::size_t i = 7; i < url.size(); ++i) {
    if (url[i] == '%') {
      // Decodes byte by byte: %20 becomes 0x20, a space, and a letter such as Ł comes back as the
      // two bytes it has in UTF-8. With the loop's own step i moves on by three.
      sciezka += static_cast<char>(std::stoi(std::string(url.substr(i + 1, 2)), nullptr, 16));
      i += 2;
    } else {
      sciezka += url[i];
    }
  }
  return sciezka;
}

// The clips that the next one follows without a gap.
std::vector<std::size_t> przed_sasiadem(const MontazEksportu& montaz) {
  std::vector<std::size_t> klipy;
  // Written as i + 1 < size because size - 1 would wrap around for an edit without clips. Samples
  // are compared exactly, so even a silence of one sample counts as a gap.
  for (std::size_t i = 0; i + 1 < montaz.klipy.size(); ++i)
    if (montaz.klipy[i].pozycja + montaz.klipy[i].dlugosc() == montaz.klipy[i + 1].pozycja)
      klipy.push_back(i);
  return klipy;
}

// value() throws where no number was read, so that no default slips into the checks.
std::int64_t liczba(const xml_node& w, const char* element) {
  return liczba_z_tekstu<std::int64_t>(w.child_value(element)).value();
}

TEST(XmlFcp7, PiecesMeetAndStayInsideTheirFiles) {
  for (const MontazEksportu& montaz : montaze()) {
    SCOPED_TRACE(montaz.nazwa);
    const auto xml = dokument(xml_fcp7(montaz));
    for (const xml_node& sciezka : znajdz(xml, "//track")) {
      // The end of the piece before, in frames. A start below it would be an overlap; a start
      // above it is a gap, which is allowed.
      std::int64_t zajete = 0;
      for (const xml_node& pozycja : sciezka.children("clipitem")) {
        const std::int64_t start = liczba(pozycja, "start"), koniec = liczba(pozycja, "end");
        const std::int64_t wejscie = liczba(pozycja, "in"), wyjscie = liczba(pozycja, "out");
        EXPECT_GE(start, zajete);
        EXPECT_GT(koniec, start);
        // A piece takes as many frames from its file as it fills on the timeline. If all four
        // numbers were rounded on their own, the two lengths could differ by one.
        EXPECT_EQ(wyjscie - wejscie, koniec - start);
        EXPECT_GE(wejscie, 0);
        // The item's duration is that of its whole file, not of the piece.
        EXPECT_LE(wyjscie, liczba(pozycja, "duration"));
        zajete = koniec;
      }
    }
    const Sekwencja sekwencja(montaz);
    // Ids count from 1 and i from 0, so klip("audio", 0) finds audio-1.
    const auto klip = [&](const char* rodzaj, std::size_t i) {
      return xml.select_node(fmt::format("//clipitem[@id='{}-{}']", rodzaj, i + 1).c_str()).node();
    };
    // Neighbours in samples must stay neighbours in frames, or rounding would open a gap or an
    // overlap of a frame between them.
    for (const std::size_t i : przed_sasiadem(montaz)) {
      EXPECT_EQ(liczba(klip("audio", i), "end"), liczba(klip("audio", i + 1), "start"));
      // An edit of sound alone has no video items to look for.
      if (!sekwencja.ma_obraz) continue;
      EXPECT_EQ(liczba(klip("video", i), "end"), liczba(klip("video", i + 1), "start"));
    }
    for (std::size_t i = 0; i < montaz.klipy.size(); ++i) {
      const ElementOsi& element = montaz.klipy[i];
      // Works out the place of the sound once more: from the main recording to seconds, to the
      // place in the file, then to frames. The picture may come from another camera while the
      // sound stays with the main recording, so it asks zrodlo_dzwieku() for the file. One frame
      // of play is left for rounding.
      const double wejscie =
          montaz.zrodla[element.zrodlo_dzwieku()].w_pliku(sekwencja.sekundy(element.w_nagraniu()));
      EXPECT_NEAR(liczba(klip("audio", i), "in"), sekwencja.klatki(wejscie), 1);
    }
  }
}

TEST(XmlFcp7, LinksAndFilesResolve) {
  for (const MontazEksportu& montaz : montaze()) {
    SCOPED_TRACE(montaz.nazwa);
    const auto xml = dokument(xml_fcp7(montaz));
    std::set<std::string> pozycje, pliki;
    for (const xml_node& pozycja : znajdz(xml, "//clipitem")) {
      // insert says false for an id that is already in the set, so this finds doubles.
      EXPECT_TRUE(pozycje.insert(pozycja.attribute("id").value()).second);
      // The first mention of a file describes it, the others only name it.
      const xml_node plik = pozycja.child("file");
      // Relies on the items coming in the order of the document: an id new to the set must have a
      // pathurl, a known one must have none.
      EXPECT_EQ(pliki.insert(plik.attribute("id").value()).second, bool(plik.child("pathurl")));
    }
    for (const xml_node& laczenie : znajdz(xml, "//link")) {
      // Puts the link's numbers into a path such as
      // /xmeml/sequence/media/video/track[1]/clipitem[1]; both count from 1, as in XPath. The item
      // found there must have the id that the link names. Where nothing lies, the id reads as
      // empty and doesn't match.
      const std::string cel = std::string("/xmeml/sequence/media/") +
                              laczenie.child_value("mediatype") + "/track[" +
                              laczenie.child_value("trackindex") + "]/clipitem[" +
                              laczenie.child_value("clipindex") + "]";
      EXPECT_STREQ(xml.select_node(cel.c_str()).node().attribute("id").value(),
                   laczenie.child_value("linkclipref"));
    }
  }
}

// Reads a time that is a fraction or a plain number, with an s behind it. stod stops at the first
// sign that belongs to no number: 275/25s gives 275, then 25s gives 25, so 11 seconds. 3600s has
// no stroke and is divided by 1.
double sekundy(const xml_node& w, const char* atrybut) {
  const std::string czas = w.attribute(atrybut).value();
  const std::size_t kreska = czas.find('/');
  EXPECT_EQ(czas.back(), 's');
  return std::stod(czas) / (kreska == czas.npos ? 1 : std::stod(czas.substr(kreska + 1)));
}

TEST(XmlFcpxml, PiecesMeetAndStayInsideTheirFiles) {
  // The times are quotients held as double, so equal places can differ in their last digits. A
  // frame is millions of times longer than this, so no real gap hides in it.
  constexpr double tyle_samo = 1e-9;
  for (const MontazEksportu& montaz : montaze()) {
    SCOPED_TRACE(montaz.nazwa);
    const auto xml = dokument(xml_fcpxml(montaz));
    // Finds the spines nested in clips too; the offsets in them count from the start of their own
    // spine.
    for (const xml_node& pasmo : znajdz(xml, "//spine")) {
      double zajete = 0;
      for (const xml_node& klip : pasmo.children()) {
        const double start = sekundy(klip, "offset"), trwanie = sekundy(klip, "duration");
        EXPECT_GE(start, zajete - tyle_samo);
        EXPECT_GT(trwanie, 0);
        zajete = start + trwanie;
        // A gap takes up time but uses no file, so it has to be counted in zajete before it is
        // left here.
        if (klip.name() == std::string("gap")) continue;

        // An asset-clip names its asset itself; a clip leaves that to its first child, a video or
        // audio element.
        const xml_node uzycie = klip.attribute("ref") ? klip : klip.first_child();
        const xml_node plik =
            xml.select_node(
                   fmt::format("//asset[@id='{}']", uzycie.attribute("ref").value()).c_str())
                .node();
        // An asset with timecode starts there and not at 0, say at 250/25s, and the clip's start
        // counts on the same scale. So both ends are compared with the asset's own start.
        EXPECT_GE(sekundy(klip, "start"), sekundy(plik, "start") - tyle_samo);
        EXPECT_LE(sekundy(klip, "start") + trwanie,
                  sekundy(plik, "start") + sekundy(plik, "duration") + tyle_samo);
      }
    }
    const auto klip = [&](std::size_t i) {
      // The name is compared here and not in the query, as that of the first edit has both kinds
      // of quotes, which an XPath 1.0 literal can't hold together.
      const std::string nazwa = fmt::format("{} {}", montaz.nazwa, i + 1);
      for (const xml_node& k : znajdz(xml, "//clip | //asset-clip"))
        if (k.attribute("name").value() == nazwa) return k;
      return xml_node();
    };
    for (const std::size_t i : przed_sasiadem(montaz))
      EXPECT_NEAR(sekundy(klip(i), "offset") + sekundy(klip(i), "duration"),
                  sekundy(klip(i + 1), "offset"), tyle_samo);
  }
}

TEST(XmlFcpxml, IsValid) {
  const char* typ_dokumentu = std::getenv("MURAVEL_FCPXML_DTD");
  // The document type comes from outside, so without it the test is skipped and not failed.
  if (!typ_dokumentu) GTEST_SKIP() << "MURAVEL_FCPXML_DTD doesn't say where the document type lies";
  const KatalogProbny folder;
  for (const MontazEksportu& montaz : montaze()) {
    const std::filesystem::path plik = folder / "montaz.fcpxml";
    zapisz(plik, xml_fcpxml(montaz));
    // The export's DOCTYPE names no DTD file, so xmllint gets it on the command line. It ends with
    // something other than 0 when a document doesn't fit, and system passes that on.
    const std::string xmllint =
        fmt::format("xmllint --noout --dtdvalid '{}' '{}'", typ_dokumentu, plik.native());
    EXPECT_EQ(std::system(xmllint.c_str()), 0) << montaz.nazwa;
  }
}

// Every clip was as much too early as the sound began later than the picture: words were chopped.
TEST(XmlMontazu, CountsFromWhereTheFileBegins) {
  // The sound begins half a second into the file, so a place in the sound lies 25 frames later in
  // the file, at 50 a second.
  OpisMediow pozny{.dzwiek = {dzwiek(1)}, .obraz = obraz(50), .trwanie = 10};
  pozny.dzwiek.front().poczatek = 0.5;
  const MontazEksportu montaz{
      .nazwa = "x",
      .zrodla = {{"/k/A.mov", pozny}, {"/k/B.mov", pozny, 2}},
      .zewnetrzne = {{"/k/B.mov", pozny, 2}},
      // The third second of the main recording, then the fourth from B.
      .klipy = {{{}, 0, 2 * 48000, 3 * 48000, 0}, {3 * 48000, 1, 48000, 2 * 48000, 48000}},
      .czestotliwosc = czestotliwosc};
  const auto fcp7 = dokument(xml_fcp7(montaz)), fcpxml = dokument(xml_fcpxml(montaz));
  const auto w_fcp7 = [&](const char* id) {
    return liczba(fcp7.select_node(fmt::format("//clipitem[@id='{}']", id).c_str()).node(), "in");
  };
  // 2 s into A's sound is 2.5 s into its file: 2.5 * 50 = 125.
  EXPECT_EQ(w_fcp7("video-1"), 125);
  // The second clip still has its sound from A: 3 + 0.5 s is frame 175.
  EXPECT_EQ(w_fcp7("audio-2"), 175);
  // B's offset is 2 s, so 3 s of the main recording is 1 s of B's sound and 1.5 s of its file.
  EXPECT_EQ(w_fcp7("video-2"), 75);
  EXPECT_EQ(w_fcp7("kamera2-1"), 25);  // its picture is there before its sound
  EXPECT_EQ(w_fcp7("ext1-2"), 75);
  const auto w_fcpxml = [&](const char* nazwa) {
    return sekundy(fcpxml.select_node(fmt::format("//clip[@name='{}']", nazwa).c_str()).node(),
                   "start");
  };
  // Halves of a second are exact as double, so no tolerance is needed.
  EXPECT_EQ(w_fcpxml("x 1"), 2.5);
  EXPECT_EQ(w_fcpxml("x 2 audio"), 3.5);
  EXPECT_EQ(w_fcpxml("x 2"), 1.5);
  EXPECT_EQ(w_fcpxml("B 2"), 1.5);
}

// A clip was silent from start to end when a recorder was started in its middle. It is heard from
// the next frame on, at the place that lies beside the main recording's to the sample.
TEST(XmlMontazu, OfARecorderAllIsThereThatItRecorded) {
  // The recorder has 1.5 to 3.5 s of the main recording. The first clip takes 1 to 2 s, so it
  // joins halfway; the second takes 3 to 4 s, where it stops halfway; the third takes 5 to 6 s,
  // where it has nothing.
  const MontazEksportu montaz{
      .nazwa = "x",
      .zrodla = {{"/k/A.mov", {.dzwiek = {dzwiek(1)}, .obraz = obraz(25), .trwanie = 10}}},
      .zewnetrzne = {{"/k/B.wav", {.dzwiek = {dzwiek(1)}, .trwanie = 2}, 1.5}},
      .klipy = {{{}, 0, 48000, 96000, 0},
                {{}, 0, 3 * 48000, 4 * 48000, 48000},
                {{}, 0, 5 * 48000, 6 * 48000, 96000}},
      .czestotliwosc = czestotliwosc};
  const auto sekwencja = dokument(xml_fcp7(montaz)), os = dokument(xml_fcpxml(montaz));
  std::string fcp7, fcpxml;
  for (const xml_node& p : znajdz(sekwencja, "//clipitem[starts-with(@id, 'ext')]"))
    fcp7 += fmt::format("{} {}-{} ", p.attribute("id").value(), p.child_value("start"),
                        p.child_value("end"));
  for (const xml_node& k : znajdz(os, "//clip[starts-with(@name, 'B ')]"))
    fcpxml +=
        fmt::format("{} {} {} {} ", k.attribute("name").value(), k.attribute("offset").value(),
                    k.attribute("start").value(), k.attribute("duration").value());
  // The recorder sets in at 0.5 s of the timeline, frame 12.5, and so appears from 13. It ends at
  // 1.5 s, frame 37.5, and is carried on to 38. The third clip gets no item.
  EXPECT_EQ(fcp7, "ext1-1 13-25 ext1-2 25-38 ");
  // Frame 13 is 0.52 s, where A is at 1.52 s and the recorder at 0.02 s: 960 samples, which is
  // only half a frame. So the start is written in samples. For the second clip it is 3 - 1.5 = 1.5
  // s, or 72000 samples.
  EXPECT_EQ(fcpxml, "B 1 13/25s 960/48000s 12/25s B 2 25/25s 72000/48000s 13/25s ");
}

TEST(XmlMontazu, NamesSurvive) {
  const MontazEksportu montaz = montaze().front();
  const std::string plik = montaz.zrodla.front().sciezka;
  const auto fcp7 = dokument(xml_fcp7(montaz)), fcpxml = dokument(xml_fcpxml(montaz));
  // The parser has undone the XML escapes by now; those of the URL are left to sciezka_z_url.
  EXPECT_EQ(fcp7.select_node("//sequence/name").node().child_value(), montaz.nazwa);
  EXPECT_EQ(fcp7.select_node("//file/name").node().child_value(), montaz.nazwa + ".mov");
  EXPECT_EQ(sciezka_z_url(fcp7.select_node("//pathurl").node().child_value()), plik);
  EXPECT_EQ(fcpxml.select_node("//project/@name").attribute().value(), montaz.nazwa);
  // The asset goes by the file's name without .mov, and jeden_plik made that from the edit's name.
  EXPECT_EQ(fcpxml.select_node("//asset/@name").attribute().value(), montaz.nazwa);
  EXPECT_EQ(sciezka_z_url(fcpxml.select_node("//media-rep/@src").attribute().value()), plik);
}

// A phone held upright, one clip.
TEST(XmlFcp7, LooksLikeThis) {
  // The picture is stored lying, 1920 by 1080, and shown upright by a turn of 270 degrees. The
  // clip is 1 to 2 s, counted at 48000 although the sound has 44100.
  const MontazEksportu montaz{
      .nazwa = "Ola",
      .zrodla = {{"/t/a b.mov",
                  {.dzwiek = {dzwiek(1, 44100)},
                   .obraz = StrumienWideo{.klatek_na_sekunde = 29.97,
                                          .szerokosc = 1080,
                                          .wysokosc = 1920,
                                          .szerokosc_zapisu = 1920,
                                          .wysokosc_zapisu = 1080,
                                          .obrot = 270},
                   .timecode =
                       Timecode{
                           .klatka = 1800, .klatek_na_sekunde = 30, .drop = true, .ntsc = true},
                   .trwanie = 10,
                   .przesuniecie = 0.1}}},
      .klipy = {{{}, 0, 48000, 96000, 0}},
      .czestotliwosc = czestotliwosc};
  // The 0.1 s of przesuniecie is 3 frames: the picture's in has them, 33, the sound's doesn't, 30,
  // and the file's length is 10.1 s or 303 frames. Frame 1800 reads 00:01:00;02, as drop-frame
  // timecode skips the numbers 00 and 01 in that minute. The sequence has the shown size, the file
  // the stored one, and the turn of 270 is written as -90. Blanks and line ends count in the
  // comparison too.
  EXPECT_EQ(xml_fcp7(montaz), R"(<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE xmeml>
<xmeml version="5">
    <sequence>
        <name>Ola</name>
        <duration>30</duration>
        <rate><timebase>30</timebase><ntsc>TRUE</ntsc></rate>
        <media>
            <video>
                <format>
                    <samplecharacteristics>
                        <rate><timebase>30</timebase><ntsc>TRUE</ntsc></rate>
                        <width>1080</width><height>1920</height>
                        <anamorphic>FALSE</anamorphic><pixelaspectratio>square</pixelaspectratio><fielddominance>none</fielddominance>
                    </samplecharacteristics>
                </format>
                <track>
                    <clipitem id="video-1">
                        <name>a b.mov 1</name>
                        <enabled>TRUE</enabled>
                        <duration>303</duration>
                        <rate><timebase>30</timebase><ntsc>TRUE</ntsc></rate>
                        <start>0</start>
                        <end>30</end>
                        <in>33</in>
                        <out>63</out>
                        <pixelaspectratio>square</pixelaspectratio><anamorphic>FALSE</anamorphic>
                        <file id="muravel-source-1">
                            <name>a b.mov</name>
                            <pathurl>file:///t/a%20b.mov</pathurl>
                            <rate><timebase>30</timebase><ntsc>TRUE</ntsc></rate>
                            <duration>303</duration>
                            <timecode>
                                <rate><timebase>30</timebase><ntsc>TRUE</ntsc></rate>
                                <string>00:01:00;02</string>
                                <frame>1800</frame>
                                <displayformat>DF</displayformat>
                            </timecode>
                            <media>
                                <video><samplecharacteristics><width>1920</width><height>1080</height><anamorphic>FALSE</anamorphic><pixelaspectratio>square</pixelaspectratio><fielddominance>none</fielddominance></samplecharacteristics></video>
                                <audio><samplecharacteristics><depth>16</depth><samplerate>44100</samplerate></samplecharacteristics><channelcount>1</channelcount></audio>
                            </media>
                        </file>
                        <filter>
                            <effect>
                                <name>Basic Motion</name>
                                <effectid>basic</effectid>
                                <effectcategory>motion</effectcategory>
                                <effecttype>motion</effecttype>
                                <mediatype>video</mediatype>
                                <parameter><parameterid>scale</parameterid><name>Scale</name><valuemin>0</valuemin><valuemax>1000</valuemax><value>100</value></parameter>
                                <parameter><parameterid>rotation</parameterid><name>Rotation</name><valuemin>-8640</valuemin><valuemax>8640</valuemax><value>-90</value></parameter>
                                <parameter><parameterid>center</parameterid><name>Center</name><value><horiz>0</horiz><vert>0</vert></value></parameter>
                            </effect>
                        </filter>
                        <link><linkclipref>video-1</linkclipref><mediatype>video</mediatype><trackindex>1</trackindex><clipindex>1</clipindex></link>
                        <link><linkclipref>audio-1</linkclipref><mediatype>audio</mediatype><trackindex>1</trackindex><clipindex>1</clipindex><groupindex>1</groupindex></link>
                    </clipitem>
                </track>
            </video>
            <audio>
                <numOutputChannels>2</numOutputChannels>
                <format>
                    <samplecharacteristics>
                        <depth>16</depth>
                        <samplerate>44100</samplerate>
                    </samplecharacteristics>
                </format>
                <track currentExplodedTrackIndex="0" totalExplodedTrackCount="1" premiereTrackType="Stereo">
                <clipitem id="audio-1" premiereChannelType="mono">
                    <name>a b.mov 1</name>
                    <enabled>TRUE</enabled>
                    <duration>303</duration>
                    <rate><timebase>30</timebase><ntsc>TRUE</ntsc></rate>
                    <start>0</start>
                    <end>30</end>
                    <in>30</in>
                    <out>60</out>
                    <file id="muravel-source-1"/>
                    <sourcetrack><mediatype>audio</mediatype><trackindex>1</trackindex></sourcetrack>
                    <link><linkclipref>video-1</linkclipref><mediatype>video</mediatype><trackindex>1</trackindex><clipindex>1</clipindex></link>
                    <link><linkclipref>audio-1</linkclipref><mediatype>audio</mediatype><trackindex>1</trackindex><clipindex>1</clipindex><groupindex>1</groupindex></link>
                </clipitem>
                </track>
            </audio>
        </media>
    </sequence>
</xmeml>
)");
}

// A camera with a recorder that was started late, two clips and a silence between them.
TEST(XmlFcpxml, LooksLikeThis) {
  // The clips take 1 to 2 s and 3 to 4 s of A. B began at 2.5 s, so it has nothing for the first
  // clip and is 0.5 s in at the second: 22050 samples at its own 44100.
  const MontazEksportu montaz{
      .nazwa = "Ola",
      .zrodla = {{"/k/A.mov",
                  {.dzwiek = {dzwiek(2)},
                   .obraz = obraz(25),
                   .timecode = Timecode{.klatka = 250, .klatek_na_sekunde = 25},
                   .trwanie = 10}}},
      .zewnetrzne = {{"/k/B.wav", {.dzwiek = {dzwiek(1, 44100)}, .trwanie = 6}, 2.5}},
      .klipy = {{{}, 0, 48000, 96000, 0}, {{}, 0, 144000, 192000, 96000}},
      .czestotliwosc = czestotliwosc,
      .dzwiekWylaczony = true};
  // Frame 250 at 25 a second is 10 s, so A starts at 250/25s and the clips at 10 + 1 and 10 + 3 s,
  // written 275/25s and 325/25s. The spines of sound hang on the first clip, so their offset is
  // that clip's start, 275/25s. dzwiekWylaczony turns off A's sound alone, by enabled set to 0;
  // the recorder's clip stays on.
  EXPECT_EQ(xml_fcpxml(montaz), R"xml(<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE fcpxml>
<fcpxml version="1.13">
    <resources>
        <format id="r1" name="MuravelFormat1" frameDuration="1/25s" width="1920" height="1080" colorSpace="1-1-1 (Rec. 709)"/>
        <asset id="r2" name="A" start="250/25s" duration="250/25s" hasAudio="1" hasVideo="1" audioSources="1" audioChannels="2" audioRate="48000" format="r1">
            <media-rep kind="original-media" src="file:///k/A.mov"/>
        </asset>
        <asset id="r3" name="B" start="0s" duration="150/25s" hasAudio="1" hasVideo="0" audioSources="1" audioChannels="1" audioRate="44100">
            <media-rep kind="original-media" src="file:///k/B.wav"/>
        </asset>
        <asset id="r4" name="A audio" start="250/25s" duration="250/25s" hasAudio="1" hasVideo="0" audioSources="1" audioChannels="2" audioRate="48000">
            <media-rep kind="original-media" src="file:///k/A.mov"/>
        </asset>
    </resources>
    <library>
        <event name="Muravel">
            <project name="Ola">
                <sequence format="r1" duration="50/25s" tcStart="0s" tcFormat="NDF" audioLayout="stereo" audioRate="48k">
                    <spine>
                <clip name="Ola 1" offset="0/25s" start="275/25s" duration="25/25s" format="r1" tcFormat="NDF">
                    <video ref="r2" offset="250/25s" start="250/25s" duration="250/25s"/>
                    <spine lane="1" offset="275/25s">
                        <clip name="Ola 1 audio" offset="0/25s" start="275/25s" duration="25/25s" enabled="0">
                            <audio ref="r4" offset="250/25s" start="250/25s" duration="250/25s" srcCh="1, 2"/>
                        </clip>
                    <gap name="Gap" offset="25/25s" start="3600s" duration="25/25s"/>
                        <clip name="Ola 2 audio" offset="50/25s" start="325/25s" duration="25/25s" enabled="0">
                            <audio ref="r4" offset="250/25s" start="250/25s" duration="250/25s" srcCh="1, 2"/>
                        </clip>
                    </spine>
                    <spine lane="2" offset="275/25s">
                    <gap name="Gap" offset="0/25s" start="3600s" duration="50/25s"/>
                        <clip name="B 2" offset="50/25s" start="22050/44100s" duration="25/25s">
                            <audio ref="r3" offset="0s" start="0s" duration="150/25s" srcCh="1"/>
                        </clip>
                    </spine>
                </clip>
                <clip name="Ola 2" offset="50/25s" start="325/25s" duration="25/25s" format="r1" tcFormat="NDF">
                    <video ref="r2" offset="250/25s" start="250/25s" duration="250/25s"/>
                </clip>
                    </spine>
                </sequence>
            </project>
        </event>
    </library>
</fcpxml>
)xml");
}

}  // namespace
}  // namespace muravel
