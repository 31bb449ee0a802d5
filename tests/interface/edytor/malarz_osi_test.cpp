// The timeline and the minimap of a known edit, by a few telling pixels.
#include "interface/edytor/malarze/malarz_osi.h"

#include <sys/resource.h>

#include "interface/edytor/malarze/minimapa.h"
#include "interface/malarze/typo.h"
#include "interface/model/projekt_probny.h"
#include "interface/poczekaj.h"
#include "interface/rdzen_probny.h"

namespace muravel::interfejs {
namespace {

// 50 s of 100; loud only from 30 s to 40 s of the recording, which the edit plays from 20 s on, and
// only above the middle. The first cut is a sure one, the second isn't.
ProjektOtwarty glosnyWSrodku() {
  // The pieces last 20, 20 and 10 s, so the cuts are at 20 s and 40 s of the edit.
  uruchomRdzenProbny();
  ProjektOtwarty projekt =
      projektProbny({.fragmenty = {{0, 20000}, {30000, 50000}, {60000, 70000}}});
  // There are 200 values for each second, so 20000 of them cover 100 s, and i / 200 is the second
  // of the recording.
  std::vector<std::int8_t> gora(20000), dol(20000);
  for (std::size_t i = 0; i < gora.size(); ++i) {
    gora[i] = i / 200 >= 30 && i / 200 < 40 ? 110 : 4;
    dol[i] = -4;
  }
  projekt.analiza.cuts = std::vector<Ciecie>{{.conf = 0.9}, {.conf = 0.1}};
  projekt.analiza.hi = std::move(gora);
  projekt.analiza.lo = std::move(dol);
  return projekt;
}

// Paints once into a transparent image, so the alpha of a pixel tells how much was drawn there.
// The painter ends with the constructor, before anyone reads the image.
struct Obraz {
  template <class Malarz>
  explicit Obraz(QSize rozmiar, Malarz maluj)
      : obraz(rozmiar, QImage::Format_ARGB32_Premultiplied) {
    obraz.fill(Qt::transparent);
    QPainter p(&obraz);
    maluj(p);
  }
  // Grey and white give 0, since their blue equals their red, and so does an empty pixel. Blue 200
  // with red 50 at alpha 128 gives 150 * 128 / 255 = 75.
  int niebieski(double x, double y) const {
    const QColor k = obraz.pixelColor(static_cast<int>(x), static_cast<int>(y));
    return (k.blue() - k.red()) * k.alpha() / 255;
  }
  QImage obraz;
};

TEST(MalarzOsi, ShowsTheEditWhereItIs) {
  const QSize rozmiar(1000, 300);
  ModelEdytora model(glosnyWSrodku());
  // The scale is read further down, after the width is known; at 1000 pixels the 50 s fill nearly
  // all of it.
  model.widok.ustawSzerokosc(rozmiar.width());
  model.glowica.ustaw(46);
  MalarzOsi malarz(model, Tryb::scripted);
  const Obraz os(rozmiar, [&](QPainter& p) { malarz.maluj(p, rozmiar, {}); });
  const WidokOsi widok = WidokOsi::z(model.widok.pps(), model.widok.lewa());
  EXPECT_NEAR(widok.x(50), rozmiar.width(), 30);

  // The ruler names the time that its mark stands at.
  const QRect napis(static_cast<int>(std::round(widok.x(10))) + 6, 2, 36, 18);
  const Obraz dziesiata(rozmiar, [&](QPainter& p) {
    p.setRenderHint(QPainter::Antialiasing);
    Tekst("0:10", Typo::numDokladnie()).maluj(p, QRectF(napis.x(), 2, 100, 20));
  });
  // The same text painted alone at the same place has to match pixel for pixel, so a shift of one
  // pixel fails.
  EXPECT_EQ(os.obraz.copy(napis), dziesiata.obraz.copy(napis));

  const UkladPasow uklad = ukladPasow(model, rozmiar.height());
  const WierszKlipow wiersz{goraOsi(model, rozmiar.height()), uklad.wysokoscKlipow};
  // At 0.6 of the amplitude above the middle the loud value of 110 has to show, and the quiet one
  // of 4 must not.
  const double wysoko = wiersz.srodek() - 0.6 * wiersz.amplituda();
  for (const double glosno : {20.3, 25.0, 29.7})
    EXPECT_GT(os.niebieski(widok.x(glosno), wysoko), 40) << glosno;
  // 19.7 and 30.3 lie just outside the loud part, about 6 pixels from its ends at some 20 pixels a
  // second. 35 s of the edit is 45 s of the recording, which is quiet again.
  for (const double cicho : {10.0, 19.7, 30.3, 35.0, 45.0})
    EXPECT_LT(os.niebieski(widok.x(cicho), wysoko), 20) << cicho;
  EXPECT_LT(os.niebieski(widok.x(25), wiersz.srodek() + 0.6 * wiersz.amplituda()), 20);

  const auto kreska = [&](double czas) {
    return os.obraz.pixelColor(static_cast<int>(std::round(widok.x(czas))),
                               static_cast<int>(wiersz.gora) + 14);
  };
  // The first cut has a confidence of 0.9 and the second 0.1, and the colour of the line tells
  // them apart.
  EXPECT_EQ(kreska(20), Barwy::zielony);
  EXPECT_EQ(kreska(40), Barwy::alarm);
  EXPECT_EQ(kreska(46), QColor(Qt::white));  // the playhead
}

TEST(MalarzOsi, EachLaneShowsItsOwnRecording) {
  const QSize rozmiar(1000, 500);
  ProjektOtwarty projekt = glosnyWSrodku();
  // One piece of 50 s, with the change of camera at 25 s, puts the change at about the middle of
  // the image.
  projekt.montaz = MontazDto{.segments = {{0, 50000}},
                             .plan = PlanKamerDto{.kamery = {{0, 0}, {25, 1}}, .zaMowca = true}};
  ModelEdytora model(projekt);
  const Podstawa<funkcje::ma_synchro> synchro([](IdProjektu) { return true; });
  const Podstawa<funkcje::kamery_projektu> kamery([](IdProjektu) {
    return std::vector<KameraInfo>{{.numer = 0, .sciezka = "a.mp4"},
                                   {.numer = 1, .sciezka = "b.mp4"}};
  });
  // The plan comes back as it was given, so the cameras shown are those of the plan above.
  const Podstawa<funkcje::policz_za_mowca> zaMowca([](IdProjektu, PlanKamerDto plan) {
    return ZaMowcaDto{plan, {}, 0.05};
  });
  const Podstawa<funkcje::sciezki_projektu> sciezki([](IdProjektu) {
    // The recording used for the analysis comes first and gets no lane of its own, which is why
    // three entries make two lanes below. With a step of 5 at a rate of 1000, 20000 values again
    // cover 100 s.
    std::vector<SciezkaInfo> wynik{{.trackID = 1, .doAnalizy = true}};
    for (const std::int8_t glosnosc : {127, 0})
      wynik.push_back({.trackID = static_cast<std::int32_t>(wynik.size()) + 1,
                       .lo = std::vector<std::int8_t>(20000, 0),
                       .hi = std::vector<std::int8_t>(20000, glosnosc),
                       .peakStep = 5,
                       .sampleRate = 1000});
    return wynik;
  });
  poczekaj(model.sciezki.wczytajSciezki());
  poczekaj(model.kamery.wczytajKamery());
  // The program is worked out in the background. WaitForMoreEvents sleeps between events instead
  // of spinning.
  while (model.kamery.liczyProgram())
    QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
  model.widok.ustawSzerokosc(rozmiar.width());
  MalarzOsi malarz(model, Tryb::scripted);
  const Obraz os(rozmiar, [&](QPainter& p) { malarz.maluj(p, rozmiar, {}); });

  const auto krycie = [&](double x, double y) {
    return os.obraz.pixelColor(static_cast<int>(x), static_cast<int>(y)).alpha();
  };
  const std::vector<Pas> pasy = ukladPasow(model, rozmiar.height()).pasy;
  // An assertion that ends the test, because both lanes are indexed further down.
  ASSERT_EQ(pasy.size(), 2);
  const auto dzwiek = [&](const Pas& pas) {
    return krycie(500, pas.gora + pas.wysokosc / 2 - 0.17 * pas.wysokosc);
  };
  EXPECT_GT(dzwiek(pasy[0]), dzwiek(pasy[1]) + 40);

  const double pas = pasKamery(model, rozmiar.height());
  // At x = 250 the first camera is on and at 750 the second. The row of the one shown has to be
  // clearly more opaque than the other row at the same x.
  for (const auto& [x, pokazana] : {std::pair{250, 0}, {750, 1}})
    EXPECT_GT(krycie(x, pasmo_linijki + pokazana * pas + 6),
              krycie(x, pasmo_linijki + (1 - pokazana) * pas + 6) + 40);
}

TEST(MalarzOsi, TheSoundOfALaneStaysInsideItsPlate) {
  const QSize rozmiar(1000, 130);
  ModelEdytora model(glosnyWSrodku());
  const Podstawa<funkcje::sciezki_projektu> sciezki([](IdProjektu) {
    return std::vector<SciezkaInfo>{{.trackID = 1, .doAnalizy = true},
                                    {.trackID = 2,
                                     .lo = std::vector<std::int8_t>(20000, -127),
                                     .hi = std::vector<std::int8_t>(20000, 127),
                                     .peakStep = 5,
                                     .sampleRate = 1000}};
  });
  poczekaj(model.sciezki.wczytajSciezki());
  model.widok.ustawSzerokosc(rozmiar.width());
  MalarzOsi malarz(model, Tryb::scripted);
  const Obraz os(rozmiar, [&](QPainter& p) { malarz.maluj(p, rozmiar, {}); });
  const auto [gora, wysokosc] = ukladPasow(model, rozmiar.height()).pasy.at(0);
  // One pixel inside the highest reach of the sound, which is 0.34 of the lane's height above its
  // middle. Sound at full level fills this row from end to end, so at x = 4 only the round corner
  // can keep it out.
  const int szczyt = static_cast<int>(gora + wysokosc / 2 - 0.34 * wysokosc) + 1;
  EXPECT_GT(os.obraz.pixelColor(100, szczyt).alpha(), 100);
  EXPECT_LT(os.obraz.pixelColor(4, szczyt).alpha(), 40);  // its corners are round
}

// Counts how often the calling thread alone has given up the processor of its own accord, as it
// does when it waits for another thread. Only the difference between two calls is of use.
long czekanNaInneWatki() {
  rusage zuzycie;
  getrusage(RUSAGE_THREAD, &zuzycie);
  return zuzycie.ru_nvcsw;
}

// Qt shares each tall shape out among threads, and hundreds of waits take longer than a frame.
TEST(MalarzOsi, PaintsHundredsOfPiecesWithoutWaitingForEach) {
  const QSize rozmiar(1000, 700);
  std::vector<Seg> fragmenty;
  // Each piece plays 100 ms and skips 60, so the edit lasts 60 s and a piece is less than 2 pixels
  // wide when all are in view. The last one ends at 95940 ms, within the 100 s that have sound.
  for (int i = 0; i < 600; ++i) fragmenty.push_back({i * 160, i * 160 + 100});
  uruchomRdzenProbny();
  ProjektOtwarty projekt = projektProbny({.fragmenty = fragmenty});
  projekt.analiza.hi = std::vector<std::int8_t>(20000, 120);
  projekt.analiza.lo = std::vector<std::int8_t>(20000, -120);
  ModelEdytora model(projekt);
  model.widok.ustawSzerokosc(rozmiar.width());
  for (const double pps :
       {model.widok.pps(), 2.2 * model.widok.pps()}) {  // one image, single clips
    model.widok.ustaw({false, pps, pps, 0, 0});
    MalarzOsi malarz(model, Tryb::scripted);
    const long dotad = czekanNaInneWatki();
    const Obraz os(rozmiar, [&](QPainter& p) { malarz.maluj(p, rozmiar, {}); });
    EXPECT_LT(czekanNaInneWatki() - dotad, 100) << malarz.widoczne().size() << " pieces";
    // At the larger scale only some of the pieces are in view, so the joins are counted just where
    // all 600 are.
    if (malarz.widoczne().size() < 600) continue;
    const int podKlipami = static_cast<int>(goraOsi(model, rozmiar.height()) +
                                            ukladPasow(model, rozmiar.height()).wysokoscKlipow) +
                           1;
    int stykow = 0;
    // Counts columns of pixels in the row just below the clips, not the 599 joins themselves.
    for (int x = 0; x < rozmiar.width(); ++x)
      stykow += os.obraz.pixelColor(x, podKlipami).alpha() > 200;
    EXPECT_GT(stykow, 500);
  }
}

TEST(MalarzMinimapy, ShowsTheWholeEditAndThePlayhead) {
  const QSize rozmiar(1000, 36);
  ModelEdytora model(glosnyWSrodku());
  model.wybor.ustawPlayhead(40);
  MalarzMinimapy malarz(model, Tryb::scripted);
  const Obraz mapa(rozmiar, [&](QPainter& p) { malarz.maluj(p, rozmiar); });
  EXPECT_GT(mapa.niebieski(500, 11), 100);  // 25 s of 50
  // At 20 pixels a second these are 10, 35 and 45 s, all outside the loud part from 20 to 30 s.
  for (const int cicho : {200, 700, 900}) EXPECT_LT(mapa.niebieski(cicho, 11), 20);
  EXPECT_EQ(mapa.obraz.pixelColor(800, 5), QColor(Qt::white));
  // What needs a look has a mark.
  EXPECT_LT(mapa.obraz.pixelColor(200, 33).alpha(), 20);
  // These are the middles of the two pieces on either side of the doubtful cut at 40 s; the first
  // piece, at x = 200, has no mark.
  for (const int watpliwy : {600, 900}) EXPECT_GT(mapa.obraz.pixelColor(watpliwy, 33).red(), 240);

  model.widok.ustawSzerokosc(rozmiar.width());
  const double pps = 2 * model.widok.pps();
  // At twice the scale the timeline shows 0 to 25 s, which is the left half of the map: 100 lies
  // inside it and 700 outside.
  model.widok.ustaw({false, pps, pps, 0, 0});  // the first half
  const Obraz blisko(rozmiar, [&](QPainter& p) { malarz.maluj(p, rozmiar); });
  EXPECT_EQ(blisko.obraz.pixelColor(100, 5).red(), 255);
  EXPECT_EQ(blisko.obraz.pixelColor(700, 5).red(), 0);
}

TEST(Linijka, NeighbouringMarksNeverReadAlikeOrUneven) {
  const auto opis = [](double czas, double krok) {
    // The third argument is the scale at which one step is 62 pixels wide.
    return opisKreski(czas, krok, 62 / krok).toStdString();
  };
  EXPECT_EQ(opis(19.25, 0.25), "0:19.25");
  EXPECT_EQ(opis(19.5, 0.25), "0:19.50");
  EXPECT_EQ(opis(5150.25, 0.25), "1:25:50.25");
  EXPECT_EQ(opis(5150.5, 0.5), "1:25:50.5");
  EXPECT_EQ(opis(5150.1, 0.1), "1:25:50.1");
  EXPECT_EQ(opis(3600, 60), "1:00:00");
  EXPECT_EQ(opis(4, 2), "0:04");
}

}  // namespace
}  // namespace muravel::interfejs
