// How thoroughly the user listened to an edit.
#pragma once
#include <span>

#include "wspolne/rekordy.h"

namespace muravel {

// The "review" object of a corrections file.
struct StatystykiOdsluchu {
  double coverage = 0;  // the heard share of what the edit keeps
  double heard_seconds = 0, kept_seconds = 0, play_seconds = 0, open_seconds = 0;
  std::int64_t junctions = 0, junctions_heard = 0;
  std::string junctions_heard_mask;  // "1" for each junction heard on both sides, else "0"
  std::int64_t uncertain = 0, uncertain_heard = 0;
  std::int64_t boundary_moves = 0, clips_killed = 0, splits = 0, cuts_removed = 0, undos = 0,
               variants_opened = 0;

  static constexpr std::string_view nazwa_rekordu = "StatystykiOdsluchu";
  static constexpr auto pola() {
    using S = StatystykiOdsluchu;
    return lista_pol(Pole{"coverage", &S::coverage}, Pole{"heard_seconds", &S::heard_seconds},
                     Pole{"kept_seconds", &S::kept_seconds}, Pole{"play_seconds", &S::play_seconds},
                     Pole{"open_seconds", &S::open_seconds}, Pole{"junctions", &S::junctions},
                     Pole{"junctions_heard", &S::junctions_heard},
                     Pole{"junctions_heard_mask", &S::junctions_heard_mask},
                     Pole{"uncertain", &S::uncertain}, Pole{"uncertain_heard", &S::uncertain_heard},
                     Pole{"boundary_moves", &S::boundary_moves},
                     Pole{"clips_killed", &S::clips_killed}, Pole{"splits", &S::splits},
                     Pole{"cuts_removed", &S::cuts_removed}, Pole{"undos", &S::undos},
                     Pole{"variants_opened", &S::variants_opened});
  }
  friend bool operator==(const StatystykiOdsluchu&, const StatystykiOdsluchu&) = default;
};

// `segmenty` are the edit's, in order: all of them count as kept. `cuts` are the analysis's; one
// with a confidence below `dobre` makes the junction beside it uncertain.
StatystykiOdsluchu statystyki_odsluchu(const ReviewLog& dziennik, std::span<const Seg> segmenty,
                                       std::span<const Cut> cuts, double dobre,
                                       std::uint64_t czestotliwosc);

}  // namespace muravel
