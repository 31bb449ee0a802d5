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

// 50 s of 100; loud only from 30 s to 40 s of the recording, which the edit plays from 20 s on.
ProjektOtwarty glosnyWSrodku() {
  uruchomRdzenProbny();
  ProjektOtwarty projekt =
      projektProbny({.fragmenty = {{0, 20000}, {30000, 50000}, {60000, 70000}}});
  std::vector<std::int8_t> gora(20000), dol(20000);
  for (std::size_t i = 0; i < gora.size(); ++i) {
    gora[i] = i / 200 >= 30 && i / 200 < 40 ? 110 : 4;
    dol[i] = static_cast<std::int8_t>(-gora[i]);
  }
  projekt.analiza.hi = std::move(gora);
  projekt.analiza.lo = std::move(dol);
  return projekt;
}

struct Obraz {
  template <class Malarz>
  explicit Obraz(QSize rozmiar, Malarz maluj)
      : obraz(rozmiar, QImage::Format_ARGB32_Premultiplied) {
    obraz.fill(Qt::transparent);
    QPainter p(&obraz);
    maluj(p);
  }
  int niebieski(double x, double y) const {
    const QColor k = obraz.pixelColor(static_cast<int>(x), static_cast<int>(y));
    return (k.blue() - k.red()) * k.alpha() / 255;
  }
  QImage obraz;
};

TEST(MalarzOsi, ShowsTheEditWhereItIs) {
  const QSize rozmiar(1000, 300);
  ModelEdytora model(glosnyWSrodku());
  model.widok.ustawSzerokosc(rozmiar.width());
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
  EXPECT_EQ(os.obraz.copy(napis), dziesiata.obraz.copy(napis));

  const UkladPasow uklad = ukladPasow(model, rozmiar.height());
  const WierszKlipow wiersz{goraOsi(model, rozmiar.height()), uklad.wysokoscKlipow};
  const double wysoko = wiersz.srodek() - 0.6 * wiersz.amplituda();
  EXPECT_GT(os.niebieski(widok.x(25), wysoko), 40);
  for (const double cicho : {10, 35, 45}) EXPECT_LT(os.niebieski(widok.x(cicho), wysoko), 20);

  for (const int styk : {1, 2})
    EXPECT_EQ(os.obraz.pixelColor(static_cast<int>(std::round(widok.x(styk * 20))),
                                  static_cast<int>(wiersz.gora) + 14),
              argb(model.kolory.barwaStyku(styk).value_or(Barwy::tekstCichy.rgba())));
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
  const int szczyt = static_cast<int>(gora + wysokosc / 2 - 0.34 * wysokosc) + 1;
  EXPECT_GT(os.obraz.pixelColor(100, szczyt).alpha(), 100);
  EXPECT_LT(os.obraz.pixelColor(4, szczyt).alpha(), 40);  // its corners are round
}

long czekanNaInneWatki() {
  rusage zuzycie;
  getrusage(RUSAGE_THREAD, &zuzycie);
  return zuzycie.ru_nvcsw;
}

// Qt shares each tall shape out among threads, and hundreds of waits take longer than a frame.
TEST(MalarzOsi, PaintsHundredsOfPiecesWithoutWaitingForEach) {
  const QSize rozmiar(1000, 700);
  std::vector<Seg> fragmenty;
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
  }
}

TEST(MalarzMinimapy, ShowsTheWholeEditAndThePlayhead) {
  const QSize rozmiar(1000, 36);
  ModelEdytora model(glosnyWSrodku());
  model.wybor.ustawPlayhead(40);
  MalarzMinimapy malarz(model, Tryb::scripted);
  const Obraz mapa(rozmiar, [&](QPainter& p) { malarz.maluj(p, rozmiar); });
  EXPECT_GT(mapa.niebieski(500, 11), 100);  // 25 s of 50
  for (const int cicho : {200, 700, 900}) EXPECT_LT(mapa.niebieski(cicho, 11), 20);
  EXPECT_EQ(mapa.obraz.pixelColor(800, 5), QColor(Qt::white));
}

TEST(Linijka, NeighbouringMarksNeverReadAlikeOrUneven) {
  const auto opis = [](double czas, double krok) {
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
