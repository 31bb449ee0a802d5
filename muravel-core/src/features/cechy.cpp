#include "features/cechy.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "features/glos.h"
#include "features/log_mel.h"
#include "wspolne/liczby.h"

namespace muravel {
namespace {

using kolumny_cech::kontekst;

enum Kolumna {
  w_slowie = kontekst,
  pewnosc_slowa,
  powtorzone = kontekst + 4,  // a later take of this utterance follows
  miejsce_w_grupie,
  dlugosc,
  ostatnie_ujecie,
  wielkosc_grupy,
  bliskosc_nastepnego,
  od_slowa,
  do_slowa,
};

constexpr double widmo_trwa = 0.4;  // share of the time that the spectrum takes

double ulamek(double x) { return std::min(std::max(0.0, x), 1.0); }

void wpisz(const Macierz<float>& kolumny, Macierz<float>& cechy, std::size_t od_kolumny) {
  for (std::size_t i = 0; i < cechy.wierszy; ++i)
    std::ranges::copy(kolumny.wiersz(i), cechy.wiersz(i).begin() + od_kolumny);
}

// Writes the columns that place a frame among words, utterances and takes.
class Kontekst {
 public:
  Kontekst(Macierz<float>& cechy, std::size_t hop) : cechy_(cechy), krok_(hop / 16000.0) {}

  void oznacz_slowa(std::span<const Word> slowa) {
    for (std::size_t i = 0; i < slowa.size(); ++i) {
      double koniec = slowa[i].start + 0.4;
      if (i + 1 < slowa.size()) koniec = std::min(slowa[i + 1].start, koniec);
      w_czasie(slowa[i].start, koniec, [&](std::span<float> ramka) {
        ramka[w_slowie] = 1;
        ramka[pewnosc_slowa] = slowa[i].conf;
      });
    }
  }

  // How long ago the last word began, and how soon the next one does.
  void odmierz_slowa(std::span<const Word> slowa) {
    if (slowa.empty()) return;
    auto zaczete = slowa.begin(), nastepne = slowa.begin();
    for (std::size_t k = 0; k < cechy_.wierszy; ++k) {
      const double czas = k * krok_;
      while (zaczete != slowa.end() && zaczete->start <= czas) ++zaczete;
      while (nastepne != slowa.end() && nastepne->start < czas) ++nastepne;
      const double od = zaczete == slowa.begin() ? 9 : czas - std::prev(zaczete)->start;
      const double do_ = nastepne == slowa.end() ? 0 : nastepne->start - czas;
      cechy_.wiersz(k)[od_slowa] = ulamek(std::log(1 + od) / 2.3);
      cechy_.wiersz(k)[do_slowa] = ulamek(std::log(1 + do_) / 2.3);
    }
  }

  void oznacz_wypowiedzi(std::span<const Utterance> wypowiedzi,
                         std::span<const std::vector<std::uint64_t>> grupy) {
    struct Ujecie {
      std::size_t miejsce = 0, w_grupie = 1;
      double przerwa = 60;  // seconds to the next take: from a minute on as good as none
    };
    std::vector<Ujecie> ujecia(wypowiedzi.size());
    for (const auto& grupa : grupy)
      for (std::size_t i = 0; i < grupa.size(); ++i) {
        Ujecie& ujecie = ujecia.at(grupa[i]);
        ujecie = {i, grupa.size()};
        if (i + 1 < grupa.size())
          ujecie.przerwa = wypowiedzi[grupa[i + 1]].start - wypowiedzi[grupa[i]].end;
      }

    for (std::size_t i = 0; i < wypowiedzi.size(); ++i) {
      const double od = wypowiedzi[i].start, do_ = wypowiedzi[i].end;
      const auto [miejsce, w_grupie, przerwa] = ujecia[i];
      const bool ostatnie = miejsce + 1 == w_grupie;
      w_czasie(od, do_, [&](std::span<float> ramka) {
        ramka[powtorzone] = !ostatnie;
        ramka[miejsce_w_grupie] = (miejsce + 1.0) / w_grupie;
        ramka[dlugosc] = ulamek(std::log(1 + (do_ - od)) / 3);
        ramka[ostatnie_ujecie] = ostatnie && w_grupie > 1;
        ramka[wielkosc_grupy] = ulamek(w_grupie / 6.0);
        ramka[bliskosc_nastepnego] = 1 - ulamek(przerwa / 60);
      });
    }
  }

 private:
  // The frames from one time (seconds) to another.
  template <class F>
  void w_czasie(double od, double do_, F&& oznacz) {
    const auto granica = [&](double czas) {
      return granica_wycinka(nasycona<std::int64_t>(czas / krok_), cechy_.wierszy);
    };
    const std::size_t koniec = granica(do_);
    for (std::size_t k = granica(od); k < koniec; ++k) oznacz(cechy_.wiersz(k));
  }

  Macierz<float>& cechy_;
  double krok_;  // seconds per frame
};

}  // namespace

Macierz<float> cechy_akustyczne(std::size_t hop, std::span<const float> probki,
                                std::span<const Word> slowa, std::span<const Utterance> wypowiedzi,
                                std::span<const std::vector<std::uint64_t>> grupy_ujec,
                                WysokoscGlosu druga_wysokosc, const Macierz<float>* dodatkowe,
                                const PostepPracy& postep) {
  const Ramki ramki{hop, probki};
  if (dodatkowe && dodatkowe->wierszy < ramki.ile())
    throw std::invalid_argument("further columns end before the recording");

  Macierz<float> cechy(ramki.ile(), kolumny_cech::dodatkowe + (dodatkowe ? dodatkowe->kolumn : 0));
  log_mel(ramki, cechy, {}, czesc_postepu(postep, 0, widmo_trwa));
  wpisz(cechy_dodatkowe(ramki, druga_wysokosc, czesc_postepu(postep, widmo_trwa, 1)), cechy,
        kolumny_cech::glos);
  if (dodatkowe) wpisz(*dodatkowe, cechy, kolumny_cech::dodatkowe);

  Kontekst otoczenie(cechy, hop);
  otoczenie.oznacz_slowa(slowa);
  otoczenie.odmierz_slowa(slowa);
  otoczenie.oznacz_wypowiedzi(wypowiedzi, grupy_ujec);
  return cechy;
}

}  // namespace muravel
