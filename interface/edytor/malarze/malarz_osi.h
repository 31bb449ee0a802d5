// The timeline: ruler, words, picture or cameras, clips with their sound, joins, tracks, playhead.
//
// What stands still is one image, made anew when anything in it changes; what moves lies on top.
#pragma once
#include <QImage>

#include "interface/edytor/malarze/fala.h"
#include "interface/edytor/malarze/gesta.h"
#include "interface/edytor/malarze/kreski.h"
#include "interface/edytor/malarze/slowa.h"
#include "interface/edytor/malarze/stempel.h"
#include "interface/stan/stan_aplikacji.h"

namespace muravel::interfejs {

// A piece on its way out of the row or into it.
struct LecacyKlip {
  Seg seg;
  double od, dokad;  // edited seconds of its place
  double gora;       // how far from the row, px
  double krycie;
  bool przeniesiony;
};

// Pieces under the pointer, being moved.
struct NiesioneKlipy {
  std::vector<Seg> segmenty;
  double poczatek;            // edited seconds
  double uniesienie;          // 0 to 1
  std::optional<double> cel;  // where they would land; edited seconds
};

// What the view knows of the moment and the model doesn't.
struct ChwilaOsi {
  std::optional<QPointF> kursor;
  std::optional<Krawedz> uchwyt;  // the edge under the pointer
  double zajete = 0;              // px at the right end of ruler and words, by a button
  double puls = 0;                // 0 to 1 and back, of what is suggested
  UstawienieKlipow ustawienie;
  std::vector<LecacyKlip> lecace;
  std::optional<NiesioneKlipy> niesione;
};

class MalarzOsi {
 public:
  MalarzOsi(const ModelEdytora& model, Tryb tryb);

  void maluj(QPainter& p, QSizeF rozmiar, const ChwilaOsi& chwila);

  // The same places for the pointer.
  const std::vector<Widoczny>& widoczne() const { return widoczne_; }

 private:
  struct Klucz;  // all that the still image depends on

  void odswiezStojace(QSizeF rozmiar, double skala, const ChwilaOsi& chwila);
  void malujStojace(QPainter& p, QSizeF rozmiar, const ChwilaOsi& chwila);
  void cienie(QPainter& p, double szerokosc, const WierszKlipow& wiersz);
  void plyty(QPainter& p, const WierszKlipow& wiersz);
  void wyroznione(QPainter& p, const WierszKlipow& wiersz);
  void pasySciezek(QPainter& p, QSizeF rozmiar, const UkladPasow& uklad);
  void pasyKamer(QPainter& p, QSizeF rozmiar);
  void granice(QPainter& p, double szerokosc, const WierszKlipow& wiersz);
  void pasmoFilmowe(QPainter& p, std::span<const Widoczny> kawalki, double szerokosc, double skala);
  void styki(QPainter& p, double szerokosc, const WierszKlipow& wiersz);
  void lecace(QPainter& p, double szerokosc, const WierszKlipow& wiersz, const ChwilaOsi& chwila);
  void uchwyt(QPainter& p, const WierszKlipow& wiersz, Krawedz krawedz);
  void sugestia(QPainter& p, double szerokosc, const WierszKlipow& wiersz, double puls);
  void obrysSugestii(QPainter& p, double szerokosc, const Kafel& kafel);
  void ostrze(QPainter& p, const WierszKlipow& wiersz, QPointF kursor);
  void niesione(QPainter& p, double szerokosc, const WierszKlipow& wiersz,
                const NiesioneKlipy& klipy);
  void glowica(QPainter& p, QSizeF rozmiar);

  struct Dzwiek {  // what a waveform is drawn from
    const PiramidaSzczytow& piramida;
    double szczytowNaSekunde;
  };
  struct KawalekDzwieku {
    Seg seg;
    double x0, x1;
  };
  void fala(QPainter& p, std::span<const KawalekDzwieku> kawalki, double szerokosc,
            const Dzwiek& dzwiek, const WygladFali& wyglad);
  std::vector<KawalekDzwieku> kawalki() const;
  Dzwiek dzwiekNagrania() const;
  std::optional<QColor> barwaStyku(int numer) const;

  const ModelEdytora& model_;
  const QColor akcent_;
  std::vector<Widoczny> widoczne_;
  std::vector<Przebieg> biegi_;
  WidokOsi widok_;

  QImage pamiec_;   // as large as the timeline has ever been
  QImage stojace_;  // the part of it that is used
  std::shared_ptr<const Klucz> klucz_;
  SlowaILinijka slowa_{model_};
  Fala fala_;
  std::vector<SlupekFali> slupki_;
  Kreski kreski_;
  Stempel plyta_, film_, otwor_, sugerowana_;
  struct {
    QRectF plyta;
    double skala = 0, szerokosc = 0;
    QImage obraz;  // null until it is drawn at the same place again
  } obrys_;
};

// The places of the timeline's rows, from the model's lanes and cameras.
double goraOsi(const ModelEdytora& model, double wysokosc);
UkladPasow ukladPasow(const ModelEdytora& model, double wysokosc);
int najnizszaOs(const ModelEdytora& model);  // with room for clips that can be edited
double pasKamery(const ModelEdytora& model, double wysokosc);

}  // namespace muravel::interfejs
