// What self-tests and benches work on: the live editor, and ways to wait for it and to find things
// in it. It ends with the editor, and so does everything that waits.
#pragma once
#include "interface/benche/raport.h"
#include "interface/edytor/edytor.h"

namespace muravel::interfejs {

// Wall-clock milliseconds since it was made.
class Stoper {
 public:
  double ms() const { return 1000 * (teraz() - od_); }

 private:
  double od_ = teraz();
};

class Stanowisko : public QObject {
 public:
  explicit Stanowisko(Edytor& edytor)
      : edytor(edytor),
        m(edytor.model()),
        odtwarzanie(edytor.odtwarzanie()),
        serwer(edytor.studnia().serwer()),
        zycie(edytor.zycie()) {}

  Edytor& edytor;
  ModelEdytora& m;
  Odtwarzanie& odtwarzanie;
  SerwerObrazu& serwer;
  Zycie& zycie;

  // --- Waiting
  Odbior<Nic> czekaj(int ms) const { return uplyw(zycie, std::chrono::milliseconds(ms)); }
  // Whether it came true in time. It is asked every `co` ms.
  QCoro::Task<bool> czekajNa(std::function<bool()> warunek, double sekundy, int co = 50) const;
  // Until the edit lies on the video's frames, the cameras have their plan and sound comes at once.
  QCoro::Task<> gotowyEdytor() const;
  QCoro::Task<> koniecKlatki();  // until the window was painted

  // What the window's thread has worked for each frame, in ms, while it is collected.
  struct Klatki {
    std::vector<double> budowa, raster;
  };
  void zbierajKlatki();
  Klatki zebrane();

  // --- Places in the edit
  const ListaFragmentow& segments() const { return m.segments(); }
  double trwanie() const { return m.segments().editedDuration(); }
  int ix(double ulamek) const;                   // a piece, by its share of all
  int zMaterialem(int i) const;                  // the nearest piece that isn't an inserted pause
  double wKlipie(int i, double od = 0.5) const;  // edited time inside a piece
  double pod() const;                            // source time under the playhead; NaN in a pause
  double sekundy(std::int64_t probek) const { return m.nagranie.czas(probek); }
  bool material(int i) const { return segments().ma(i) && !segments()[i].cisza; }

  // --- Deeds
  void glowicaNa(double x) { m.wybor.ustawPlayhead(x); }
  void glowicaNaMaterial(double ulamek) { glowicaNa(wKlipie(zMaterialem(ix(ulamek)))); }
  void zaznacz(int i, Strona strona) { m.wybor.selectClip(i, strona); }
  void pokaz(double od, double pps);  // this scale, from that edited time on
  void pokazCalosc() { m.widok.ustaw({}); }
  // The mouse on the timeline, at an edited time.
  void mysz(QEvent::Type co, double czas, double y);

 protected:
  bool eventFilter(QObject* kto, QEvent* zdarzenie) override;

 private:
  void podepnij();

  QPointer<QWidget> okno_;  // whose paintings are watched
  bool maluje_ = false, zbiera_ = false;
  double pracaDotad_ = 0;
  Klatki klatki_;
  std::vector<Odbior<Nic>> czekajaNaKlatke_;
};

// The first widget of that kind below another one; null: there is none.
template <class T>
T* znajdz(const QWidget& gdzie) {
  for (QWidget* const widzet : gdzie.findChildren<QWidget*>())
    if (auto* const ten = dynamic_cast<T*>(widzet)) return ten;
  return nullptr;
}

}  // namespace muravel::interfejs
