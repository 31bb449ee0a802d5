// The transcript as running text: words, and between them what the edit did there. Lines have one
// height, so that hours of talk take no longer to draw than a page.
#pragma once
#include <unordered_map>

#include "interface/malarze/typo.h"
#include "interface/model/model_edytora.h"

namespace muravel::interfejs {

// The words of a recording and lengths, each shaped once.
class Skladacz {
 public:
  const Tekst& slowo(const std::string& tekst);
  const Tekst& dlugosc(const QString& tekst);
  double szerokosc(const Nagranie& nagranie, int slowo);  // of its tile

 private:
  std::vector<float> szerokosci_;  // by number; 0: not known yet
  std::unordered_map<std::string, Tekst> slowa_;
  std::unordered_map<QString, Tekst> dlugosci_;
};

struct KafelTekstu {
  int slowo = -1;  // or a marker:
  const CiecieWTekscie* znacznik = nullptr;
  double lewa = 0, szerokosc = 0;
};

class UkladTekstu {
 public:
  static constexpr double wiersz = 30, nadTekstem = 6, margines = 14;

  // Takes as long as the words that `skladacz` doesn't know yet.
  UkladTekstu(const ModelEdytora& model, Skladacz& skladacz, double szerokosc);
  UkladTekstu() = default;
  UkladTekstu(UkladTekstu&&) = default;  // tiles point to its own markers
  UkladTekstu& operator=(UkladTekstu&&) = default;

  using Wiersz = std::vector<KafelTekstu>;
  const std::vector<Wiersz>& wiersze() const { return wiersze_; }
  double wysokosc() const { return static_cast<double>(wiersze_.size()) * wiersz + 2 * nadTekstem; }
  std::optional<int> wierszSlowa(int slowo) const;

  const KafelTekstu* pod(QPointF gdzie) const;  // null: between them

  // The word that a press or a drag means; `za`: the pointer is beyond its middle.
  struct Trafienie {
    int slowo;
    bool za;
  };
  std::optional<Trafienie> trafienie(QPointF gdzie) const;

 private:
  std::vector<CiecieWTekscie> znaczniki_;
  std::vector<Wiersz> wiersze_;
  std::vector<int> wierszSlowa_;
};

// 2.4 s, or 350 ms
QString opisDlugosci(double sekundy);

void malujWiersz(QPainter& p, const UkladTekstu::Wiersz& wiersz, double gora,
                 const ModelEdytora& model, Skladacz& skladacz, QColor akcent);

}  // namespace muravel::interfejs
