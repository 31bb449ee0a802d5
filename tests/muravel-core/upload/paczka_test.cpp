/*
 * Interrupts the removal of a package from the queue at each change it makes on disk, and checks
 * the state left behind. A package that is still listed must be whole, and a repeated removal must
 * finish the work.
 */
#include "upload/paczka.h"

#include <gtest/gtest.h>

#include "awarie.h"
#include "katalog_probny.h"

namespace muravel {
namespace {

// Half a package stayed in the queue, and nothing behind it was sent any more.
TEST(Kolejka, AnInterruptedDeletionLeavesNoHalfOfAPackage) {
  const KatalogProbny katalog(w_pamieci());
  const auto kolejka = katalog / "kolejka", paczka = kolejka / "p1";
  uderzaj_przy_kazdej_zmianie(Awaria::smierc,
                              {.przygotuj =
                                   [&] {
                                     for (const char* plik : {"a", "b", "c"})
                                       zapisz(paczka / plik, "x");
                                   },
                               .dzialanie = [&] { usun_z_kolejki(paczka); },
                               .sprawdz =
                                   [&](bool) {
                                     // An unlisted package may have lost files already; only a
                                     // listed one must still have all three.
                                     if (!lista_kolejki(kolejka).empty())
                                       EXPECT_EQ(wpisy_katalogu(paczka).size(), 3);
                                     // The second call also has to clear what the interrupted one
                                     // left in the queue folder.
                                     usun_z_kolejki(paczka);
                                     EXPECT_TRUE(std::filesystem::is_empty(kolejka));
                                   }});
}

}  // namespace
}  // namespace muravel
