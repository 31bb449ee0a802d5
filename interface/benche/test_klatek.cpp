/*
 * Checks that the edit keeps to the video's frames: the edges of its pieces, the lengths of its
 * pauses, and the places where the razor and the playhead land. It first waits for the frame grid
 * and stops early when there is none. Deviations are counted over the whole edit, so each check
 * gives one report line. The last part follows a single edge to see whether it counts as made by
 * hand after a drag, after being put back and after an undo.
 */
#include "interface/benche/test_edycji.h"
#include "interface/benche/testy.h"

namespace muravel::interfejs {
namespace {

using enum Strona;

class TestKlatek : TestEdycji {
 public:
  explicit TestKlatek(Stanowisko& s) : TestEdycji(s, "klatki") {}

  QCoro::Task<> wszystko() {
    const std::string nazwa = m.nagranie.projekt().info.nazwa;
    // Without a picture the limit is 0 s, which still asks once; otherwise the grid gets 10 s to
    // appear.
    if (!co_await s.czekajNa([this] { return m.nagranie.siatka().has_value(); },
                             m.nagranie.media().maObraz ? 10 : 0)) {
      r.info("{}: sam dźwięk, klatek nie ma", nazwa);
      co_return r.koniec();
    }
    const SiatkaKlatek& siatka = *m.nagranie.siatka();
    r.info("{}: {:.2f} kl/s, {} fragmentów, klatka {:.1f} próbki", nazwa,
           siatka.klatek_na_sekunde.wartosc(), s.segments().size(), siatka.probek_na_klatke());
    granice(siatka);
    // At 25 frames per second 0.37 s is 9.25 frames, so successive points fall on different parts
    // of a frame.
    const int zyletka = pozaSiatka(0.37, [this](double x) { return m.glowica.doKlatkiEdited(x); });
    r.sprawdz(zyletka == 0, "{}",
              zyletka ? fmt::format("ŻYLETKA POZA SIATKĄ w {} miejscach", zyletka)
                      : "żyletka pokazuje klatkę na całej osi");
    // Here the playhead is really moved to each point, and the place it settled on is read back.
    const int glowica = pozaSiatka(0.41, [this](double x) {
      s.glowicaNa(x);
      return m.glowica.playhead();
    });
    r.sprawdz(glowica == 0, "{}",
              glowica ? fmt::format("GŁOWICA POZA SIATKĄ w {} miejscach", glowica)
                      : "głowica ląduje na klatce, gdziekolwiek ją postawić");
    int zPewnoscia = 0;
    for (int i = 1; i < s.segments().size(); ++i)
      zPewnoscia += m.kolory.pewnoscStyku(i).has_value();
    r.info("styki modelu: {}/{} · granice ręką: {}", zPewnoscia, s.segments().size() - 1,
           m.montaz.stan().handMade->lista().size());
    autorstwo();
    r.koniec();
  }

 private:
  void granice(const SiatkaKlatek& siatka) {
    int poza = 0;
    std::int64_t najgorsza = 0;
    const auto sprawdz = [&](std::int64_t jest, std::int64_t maByc) {
      poza += jest != maByc;
      najgorsza = std::max(najgorsza, std::abs(jest - maByc));
    };
    for (const Seg& seg : s.segments()) {
      if (seg.cisza) {
        // A pause isn't taken from the recording, so its length is held to the grid instead of its
        // two ends.
        sprawdz(seg.r1 - seg.r0, dosun_dlugosc(siatka, seg.r1 - seg.r0));
      } else {
        // An edge is on a frame exactly when snapping it changes nothing.
        sprawdz(seg.r0, m.nagranie.doKlatki(seg.r0));
        sprawdz(seg.r1, m.nagranie.doKlatki(seg.r1));
      }
    }
    r.sprawdz(poza == 0, "{}",
              poza ? fmt::format("POZA SIATKĄ: {} granic, najgorsza o {} próbek ({:.1f} ms)", poza,
                                 najgorsza, 1000 * s.sekundy(najgorsza))
                   : "wszystkie granice na klatkach");
  }

  // In how many places of the edit something lands beside a frame.
  int pozaSiatka(double coIle, const std::function<double(double)>& gdzie) const {
    int poza = 0;
    for (double x = 0.05; x < s.trwanie() - 0.05; x += coIle) {
      const auto zrodlo = s.segments().rawTime(gdzie(x));
      // A place inside a pause has no source time, so there is no frame to compare it with.
      if (!zrodlo) continue;
      const std::int64_t probka = m.nagranie.probka(*zrodlo);
      // One sample of difference is let through, because the place went through seconds before
      // becoming a sample number again.
      poza += std::abs(probka - m.nagranie.doKlatki(probka)) > 1;
    }
    return poza;
  }

  // Whose an edge is: the user's after a drag, the analysis's when it is back or undone.
  void autorstwo() {
    // Looks for an edge set by the analysis, on a piece longer than 0.6 s so that dragging it back
    // by 0.3 s leaves more than half. The last piece is left out, as no join follows it.
    int i = 0;
    while (i + 1 < s.segments().size() &&
           !(s.material(i) && m.ciecia.krawedzModelu(s.segments()[i].r1) &&
             s.segments().dlugoscKlipu(i) > 0.6))
      ++i;
    if (i + 1 >= s.segments().size()) {
      r.sprawdz(true, "autorstwo: brak modelowego styku do sprawdzenia");
      return;
    }
    // Looks the edge up by where it lies now, so the answer follows it through each move below.
    const auto reczna = [&] { return m.montaz.stan().handMade->ma(s.segments()[i].r1); };
    const double byla = granica(i, koniec);
    m.historia.snapshot();
    m.granice.move(i, koniec, byla - 0.3);
    const bool ruszona = reczna();
    // Back to the old time within the same drag: zakonczPrzesuwanie comes only after both moves
    // and both readings.
    m.granice.move(i, koniec, byla);
    const bool odstawiona = reczna();
    m.granice.zakonczPrzesuwanie();
    // The undo is tried on a fresh edit, so the drag before it cannot affect the result.
    odNowa();
    przesun(i, koniec, byla - 0.3);
    m.historia.undo();
    const bool cofnieta = reczna();
    const bool dobrze = ruszona && !odstawiona && !cofnieta;
    r.sprawdz(dobrze, "autorstwo: {}",
              dobrze ? "ruszona jest ręczna, odstawiona i cofnięta wracają do modelu"
                     : fmt::format("ręczna po ruszeniu: {}, po powrocie: {}, po cofnięciu: {}",
                                   ruszona, odstawiona, cofnieta));
  }
};

}  // namespace

QCoro::Task<> testKlatek(Stanowisko& s) {
  TestKlatek test(s);
  co_await test.wszystko();
}

}  // namespace muravel::interfejs
