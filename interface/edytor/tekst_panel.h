// Editing by the transcript: words and cuts are selected here, and the delete key turns them over.
#pragma once
#include "interface/edytor/malarze/uklad_tekstu.h"
#include "interface/kontrolki/napisy.h"
#include "interface/kontrolki/pola.h"
#include "interface/podstawy/czas.h"

namespace muravel::interfejs {

class TekstPanel : public QWidget {
 public:
  // `guzik` stands at the left of the header.
  TekstPanel(ModelEdytora& model, Tryb tryb, QWidget* guzik, QWidget* rodzic = nullptr);

  // How far it has unfolded, 0 to 1: the words appear on the way.
  void ustawRozwiniecie(double ile);
  // The arrows go through the words from now on; false when they do already.
  bool wezKlawiature();
  bool wGescie() const;  // the mouse is selecting words

 private:
  class Tresc;

  void odswiez();
  bool uloz();
  void pokazOpis();
  QString opisZaznaczenia() const;
  std::vector<int> pauzy() const;     // the words after which they stand
  double odSrodka(int wiersz) const;  // how far below the middle of the view it stands
  void doWiersza(int wiersz, bool plynnie);
  void otworzPrzyGlowicy();
  void podazaj();
  void dociagnijDoNowejPauzy();
  void rozgrzej();

  ModelEdytora& model_;
  const bool kropki_;  // the transcript knows no words
  Skladacz skladacz_;
  Napis* opis_;
  Tresc* tresc_;
  Przewijane* przewijane_;
  QString podpowiedz_;  // about the marker under the pointer
  struct Pokazane {
    std::uint64_t montaz, ciecia;
    std::optional<int> podGlowica;
    std::optional<Transkrypcja::Slowa> slowa;
    std::optional<CiecieWTekscie> ciecie;
    bool operator==(const Pokazane&) const = default;
  };
  std::optional<Pokazane> pokazane_;
  struct {
    int slowo = 0, pasek = 0;
  } czytane_;  // at the top, since somebody has scrolled there
  int ostatniWiersz_ = -1;
  std::vector<int> znanePauzy_;
  bool otwarty_ = false;
  int zmierzone_ = 0;  // words
  Minutnik rozgrzewanie_{[this] { rozgrzej(); }};
  Ruch przewijanie_;
  Zycie zycie_;
};

}  // namespace muravel::interfejs
