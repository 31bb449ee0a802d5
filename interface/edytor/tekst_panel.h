// Editing by the transcript: words and cuts are selected here, and the delete key turns them over.
#pragma once
#include "interface/kontrolki/napisy.h"
#include "interface/kontrolki/pola.h"
#include "interface/malarze/tekst/uklad_tekstu.h"
#include "interface/podstawy/czas.h"

namespace muravel::interfejs {

class TekstPanel : public QWidget {
 public:
  // `guzik` stands at the left of the header.
  TekstPanel(ModelEdytora& model, Tryb tryb, QWidget* guzik, QWidget* rodzic = nullptr);

 private:
  class Tresc;

  void odswiez();
  QString opisZaznaczenia() const;
  void doWiersza(int wiersz, bool plynnie);
  void otworzPrzyGlowicy();
  void podazaj();
  void dociagnijDoNowejPauzy();
  void rozgrzej();

  ModelEdytora& model_;
  Skladacz skladacz_;
  Napis* opis_;
  Tresc* tresc_;
  Przewijane* przewijane_;
  QString podpowiedz_;  // about the marker under the pointer
  int ostatniWiersz_ = -1;
  std::vector<int> znanePauzy_;
  bool otwarty_ = false;
  int zmierzone_ = 0;  // words
  Minutnik rozgrzewanie_{[this] { rozgrzej(); }};
  Ruch przewijanie_;
  Zycie zycie_;
};

}  // namespace muravel::interfejs
