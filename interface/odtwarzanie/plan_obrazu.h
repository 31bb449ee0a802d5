// Which film is seen when: the picture that belongs to the edit.
#pragma once
#include "interface/model/model_edytora.h"

namespace muravel::interfejs {

struct UrywekFilmu {
  double poczatek, koniec;  // edited seconds
  double zrodlo;            // seconds of the file at `poczatek`
  std::string plik;
  int nagranie = 0;  // the number of that camera, or of the joined recording

  double wPliku(double czas) const { return zrodlo + czas - poczatek; }
  friend bool operator==(const UrywekFilmu&, const UrywekFilmu&) = default;
};

class PlanObrazu {
 public:
  explicit PlanObrazu(const ModelEdytora& model) : model_(model) {}

  const std::vector<UrywekFilmu>& kawalki() const;  // in order; nothing in inserted silences
  const UrywekFilmu* pod(double czas) const;        // null: no picture belongs there

  // Another number when the pieces are others.
  std::uint64_t wersja() const { return kawalki(), wersja_; }

 private:
  std::vector<UrywekFilmu> policz() const;

  const ModelEdytora& model_;
  mutable std::uint64_t montaz_ = 0, wersja_ = 0;  // what the pieces were made for; their own
  mutable std::vector<UrywekFilmu> kawalki_;
};

// All that a camera has recorded of the edit, shown or not. The first one gives the edit its time.
std::vector<KawalekObrazuDto> kawalkiKamery(const ModelEdytora& model, int kamera);

}  // namespace muravel::interfejs
