#include "interface/model/model_edytora.h"

#include "interface/poczekaj.h"
#include "interface/rdzen_probny.h"

namespace muravel::interfejs {
namespace {

// A jingle before the film left the editor without any picture, though the export had one.
TEST(ObejrzyjZrodlo, FindsThePictureAmongJoinedClips) {
  uruchomRdzenProbny();
  const Podstawa<funkcje::sonda> sondy{[](std::filesystem::path plik) -> Sonda {
    if (plik == "/away.mp4") throw Blad("No such file");
    const bool film = plik.extension() == ".mp4";
    return {.trwanie = film ? 60.0 : 5.0,
            .wideo = film,
            .klatki = film ? 25.0 : 0,
            .sciezkiAudio = {{.indeks = film ? 1 : 0}}};
  }};
  const auto klipy = [](std::initializer_list<std::string> sciezki) {
    std::vector<KlipInfo> klipy;
    for (const std::string& sciezka : sciezki) klipy.push_back({.sciezka = sciezka});
    return klipy;
  };
  Zycie zycie;
  const Sonda sonda = poczekaj(
      obejrzyjZrodlo(zycie, "/jingle.mp3", klipy({"/jingle.mp3", "/away.mp4", "/talk.mp4"})));
  EXPECT_TRUE(sonda.wideo);
  EXPECT_EQ(sonda.klatki, 25);
  EXPECT_EQ(sonda.trwanie, 5);  // the rest is the source's own
  EXPECT_EQ(sonda.sciezkiAudio.at(0).indeks, 0);
  EXPECT_FALSE(poczekaj(obejrzyjZrodlo(zycie, "/a.mp3", klipy({"/a.mp3", "/b.mp3"}))).wideo);
}

}  // namespace
}  // namespace muravel::interfejs
