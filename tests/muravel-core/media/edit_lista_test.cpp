/*
 * Builds tiny QuickTime files out of nested boxes and checks how many seconds the edit list cuts
 * off the front of the picture. Film holds the tables as raw big-endian words and bajty() wraps
 * them in their boxes; each case replaces only the fields it is about. Files that are missing, cut
 * short or of an unexpected shape must give 0 instead of an error.
 */
#include "media/edit_lista.h"

#include <gmock/gmock.h>

#include <vector>

#include "katalog_probny.h"
#include "pudelko_probne.h"

namespace muravel {
namespace {

struct Film {
  const char* co = "";
  double wynik = 0;
  // One edit of 3003 units from media time 2002 at normal speed. With the tables below the first
  // frame is shown at 1001, so 2002 - 1001 = 1001 units are cut off, 1001 / 30000 s.
  std::string elst = be32({0, 1, 3003, 2002, 0x10000});
  std::string stts = be32({0, 1, 100, 1001});
  std::string ctts = be32({0, 1, 100, 1001});
  const char* rodzaj = "vide";
  std::int64_t jednostka = 30000;

  std::string bajty() const {
    const std::string hdlr = pudelko("hdlr", be32({0, 0}) + rodzaj);
    const std::string mdhd = pudelko("mdhd", be32({0, 0, 0, jednostka, 0}));
    const std::string stbl = pudelko("stbl", pudelko("stts", stts) + pudelko("ctts", ctts));
    const std::string mdia = pudelko("mdia", hdlr + mdhd + pudelko("minf", stbl));
    // A sound track comes first, so the picture's track has to be found by its handler and not by
    // its place.
    const std::string dzwiek =
        pudelko("trak", pudelko("mdia", pudelko("hdlr", be32({0, 0}) + "soun")));
    return pudelko("free", "") +
           pudelko("moov", dzwiek + pudelko("trak", pudelko("edts", pudelko("elst", elst)) + mdia));
  }
};

TEST(EditLista, TellsWhatItCutsOffTheFront) {
  // With offsets 1001, -1001 and 0 the first three frames are shown at 1001, 0 and 2002; the
  // earliest is at 0, so all 2002 units count. A count of -1 is written as over four billion
  // entries, more than can be walked through one by one.
  const Film filmy[] = {
      {.co = "one frame is cut off", .wynik = 1001 / 30000.},
      {.co = "long entry",
       .wynik = 1001 / 30000.,
       .elst = be32({0x1000000, 1, 0, 3003, 0, 2002, 0x10000})},
      {.co = "the list begins after the first frame", .ctts = be32({0, 0})},
      {.co = "a later frame is shown first",
       .wynik = 2002 / 30000.,
       .ctts = be32({0, 3, 1, 1001, 1, -1001, 98, 0})},
      {.co = "no offset", .elst = be32({0, 1, 3003, 1001, 0x10000})},
      {.co = "empty edit", .elst = be32({0x1000000, 1, 0, 3003, -1, -1, 0x10000})},
      {.co = "two edits", .elst = be32({0, 2, 3003, 2002, 0x10000})},
      {.co = "half speed", .elst = be32({0, 1, 3003, 2002, 0x8000})},
      {.co = "lone frame", .stts = be32({0, 1, 1, 1001})},
      {.co = "table cut short", .stts = be32({0, 2, 100, 1001})},
      {.co = "table without end",
       .wynik = 1001 / 30000.,
       .stts = be32({0, 1, -1, 1001}),
       .ctts = be32({0, 1, -1, 1001})},
      {.co = "sound only", .rodzaj = "soun"},
      {.co = "no time scale", .jednostka = 0},
  };
  const KatalogProbny katalog;
  for (const Film& film : filmy) {
    zapisz(katalog / "film.mov", film.bajty());
    EXPECT_DOUBLE_EQ(przesuniecie_edit_listy(katalog / "film.mov"), film.wynik) << film.co;
  }
  EXPECT_EQ(przesuniecie_edit_listy(katalog / "brak.mov"), 0);
}

// Wherever the file ends, there is an answer.
TEST(EditLista, ACutOffFileHasNoOffset) {
  const KatalogProbny katalog;
  const std::string caly = Film{}.bajty();
  // Stops one byte short of the full length, since the whole file does have an offset.
  for (std::size_t n = 0; n < caly.size(); ++n) {
    zapisz(katalog / "film.mov", caly.substr(0, n));
    EXPECT_EQ(przesuniecie_edit_listy(katalog / "film.mov"), 0) << n;
  }
}

}  // namespace
}  // namespace muravel
