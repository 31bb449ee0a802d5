#include <gmock/gmock.h>

#include "katalog_probny.h"
#include "muravel-core/media/polecenia.h"
#include "muravel-ffi/klient.h"
#include "muravel-ffi/probny_projekt.h"

namespace muravel {
namespace {

TEST(PodgladZastepczy, ALargeFilmGetsASmallCopyWithAllItsSound) {
  const KatalogProbny katalog;
  const auto film = katalog / "film.mov", szybki = katalog / "szybki.mov";
  // Two seconds, lying on their side, with a keyframe a second and two tracks.
  ffmpeg(
      "-f lavfi -i testsrc2=s=2048x1152:r=5:d=2 -f lavfi -i sine=d=2 -f lavfi -i sine=200:d=2 "
      "-map 0 -map 1 -map 2 -c:v libx264 -preset ultrafast -g 5 -c:a pcm_s16le",
      katalog / "lezacy.mov");
  // Only the rotation mark is added; the stored picture stays 2048 wide, and whoever reads it must
  // turn it.
  ffmpeg("-i " + (katalog / "lezacy.mov").string() + " -map 0 -c copy -metadata:s:v rotate=90",
         film);
  ffmpeg("-f lavfi -i testsrc2=s=64x48:r=25:d=2 -f lavfi -i sine=d=2", szybki);
  // Pixels in a frame times the frames that a jump decodes on average: half of the five between
  // keyframes, so 2048 * 1152 * 2.5. A file that isn't there costs 0 instead of throwing.
  EXPECT_EQ(zawolaj<funkcje::koszt_skoku>(film), 2048 * 1152 * 5 * 0.5);
  EXPECT_EQ(zawolaj<funkcje::koszt_skoku>(katalog / "brak"), 0);

  const IdProjektu id{probny_projekt(film)}, inny{probny_projekt(szybki)};
  EXPECT_EQ(zawolaj<funkcje::podglad_zastepczy_gotowy>(id), std::nullopt);
  const auto zrob = [](const IdProjektu& id) {
    return zawolaj_strumien<funkcje::zrob_podglad_zastepczy>(id, std::string());
  };
  // The small film is cheap to seek in, so no copy is made and no progress reported.
  EXPECT_THAT(zrob(inny), testing::IsEmpty());

  const auto postepy = zrob(id);
  ASSERT_FALSE(postepy.empty());
  // Only the end of the work has to bring a path, and value() throws if it is missing.
  const std::string kopia = postepy.back().plik.value();
  EXPECT_TRUE(std::ranges::is_sorted(postepy, {}, &PostepZastepczego::ulamek));
  EXPECT_EQ(zawolaj<funkcje::podglad_zastepczy_gotowy>(id), kopia);
  EXPECT_THAT(zrob(id), testing::SizeIs(1));  // it is there already

  const std::string opis = wynik_polecenia(
      "ffprobe -v error -count_packets -show_entries "
      "stream=codec_name,width,height,nb_read_packets "
      "-of csv=p=0 '" +
      kopia + "'");
  // The turn is applied: 1152x2048 upright, brought down to 960 high, is 540 wide. Ten frames are
  // 2 s at 5 a second. Each sound track has 88'200 samples in packets of 1024, which makes 87.
  EXPECT_EQ(opis, "h264,540,960,10\npcm_s16le,87\npcm_s16le,87\n");
  const std::string kluczowe = wynik_polecenia(
      "ffprobe -v error -select_streams v -show_entries packet=flags -of csv=p=0 '" + kopia + "'");
  // At least eight of the ten pictures are keyframes, so a jump in the copy decodes next to
  // nothing before its picture.
  EXPECT_GE(std::ranges::count(kluczowe, 'K'), 8);
}

TEST(PodgladZastepczy, ARecordingThatDoesNotTellItsLengthIsCopiedToItsEnd) {
  const KatalogProbny katalog;
  // With -live the Matroska file is written without its duration. The end has to be found by
  // reading: 0.4 s at 25 a second are the ten packets expected below.
  ffmpeg(
      "-f lavfi -i testsrc2=s=2048x1152:r=25:d=0.4 -f lavfi -i sine=d=0.4 -c:v libx264 "
      "-preset ultrafast -c:a pcm_s16le -live 1",
      katalog / "film.mkv");
  const auto postepy = zawolaj_strumien<funkcje::zrob_podglad_zastepczy>(
      IdProjektu{probny_projekt(katalog / "film.mkv")}, std::string());
  ASSERT_FALSE(postepy.empty());
  EXPECT_EQ(wynik_polecenia("ffprobe -v error -count_packets -select_streams v -show_entries "
                            "stream=nb_read_packets -of csv=p=0 '" +
                            postepy.back().plik.value() + "'"),
            "10\n");
}

// Phones add a track that only they can decode.
TEST(PodgladZastepczy, AnUnknownTrackIsLeftOut) {
  const KatalogProbny katalog;
  const auto film = katalog / "film.mov";
  ffmpeg(
      "-f lavfi -i testsrc2=s=2048x1152:r=5:d=1 -f lavfi -i sine=d=1 -map 0 -map 1 -map 1 "
      "-c:v libx264 -preset ultrafast -c:a:0 aac -c:a:1 pcm_s16be",
      film);
  std::string bajty = caly_plik(film);
  // "twos" marks the big-endian PCM track in a MOV file. The new mark is of the same length, so
  // the file's offsets still hold and only that track becomes unknown.
  zapisz(film, bajty.replace(bajty.find("twos"), 4, "apac"));
  const auto postepy = zawolaj_strumien<funkcje::zrob_podglad_zastepczy>(
      IdProjektu{probny_projekt(film)}, std::string());
  EXPECT_EQ(wynik_polecenia("ffprobe -v error -show_entries stream=codec_name -of csv=p=0 '" +
                            postepy.back().plik.value() + "'"),
            "h264\naac\n");
}

// Broadcasts joined end to end may bring new streams on the way: the program crashed. Their times
// begin anew, too, which no copy can hold.
TEST(PodgladZastepczy, StreamsThatAppearOnTheWayDoNoHarm) {
  const KatalogProbny katalog;
  const auto pierwszy = katalog / "a.ts", drugi = katalog / "b.ts", razem = katalog / "c.ts";
  const std::string nagraj =
      "-f lavfi -i nullsrc=s=2048x1152:r=5:d=3,noise=alls=40:allf=t -f lavfi -i sine=d=3 "
      "-c:v mpeg2video -q:v 12 -c:a aac ";
  ffmpeg(nagraj, pierwszy);
  // Other stream numbers make the second part's streams new to whoever has read the first.
  ffmpeg(nagraj + "-mpegts_start_pid 0x300", drugi);
  // Transport streams are made of separate packets, so joining the bytes gives a file that can be
  // read.
  zapisz(razem, caly_plik(pierwszy) + caly_plik(drugi) + caly_plik(pierwszy));
  const IdProjektu id{probny_projekt(razem)};
  // An ordinary error is expected here, not a crash and not a damaged copy.
  EXPECT_THROW(zawolaj_strumien<funkcje::zrob_podglad_zastepczy>(id, std::string()), Blad);
}

}  // namespace
}  // namespace muravel
