// Files that are never lost: open ones owned by an object, new ones written beside the old and
// moved over it when complete. Every failure is a BladSystemu.
#pragma once
#include <chrono>
#include <cstddef>
#include <cstdint>
#include <filesystem>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "wspolne/blad.h"
#include "wspolne/tekst.h"

namespace muravel {

class Plik {
 public:
  static Plik do_odczytu(const std::filesystem::path& sciezka);  // folders are refused
  static Plik nowy(const std::filesystem::path& sciezka);        // created, or emptied

  explicit Plik(int uchwyt) : uchwyt_(uchwyt) {}  // takes the descriptor over
  Plik(Plik&& inny) noexcept;
  Plik& operator=(Plik&& inny) noexcept;
  ~Plik();

  std::uint64_t rozmiar() const;
  // Fewer bytes than asked for only where the file ends. Any thread, no shared position.
  std::size_t czytaj(std::span<std::byte> miejsce, std::uint64_t od) const;
  // Adds at the end of what was written before.
  void dopisz(std::span<const std::byte> dane);
  void zapisz(std::span<const std::byte> dane, std::uint64_t od);  // over what lies there
  // Makes room: what lies from `od` on moves that many bytes towards the end.
  void rozsun(std::uint64_t od, std::uint64_t o_ile);
  void utrwal();   // to the disk itself
  void zamknij();  // reports what a write delayed until now; the destructor stays silent

 private:
  int uchwyt_;
};

struct StanPliku {
  std::uint64_t rozmiar = 0;
  std::int64_t zmieniony = 0;  // nanoseconds since 1970-01-01 UTC

  friend bool operator==(const StanPliku&, const StanPliku&) = default;
};
StanPliku stan_pliku(const std::filesystem::path& sciezka);

// Whether its last change is so long ago; not where nobody can tell.
bool starszy(const std::filesystem::path& sciezka, std::chrono::seconds ile);

// When the file or folder was made, in the same nanoseconds; its last change where the file system
// doesn't keep that.
std::int64_t czas_powstania(const std::filesystem::path& sciezka);

Blad blad_pliku(const std::filesystem::path& sciezka, const Blad& powod);  // "{path}: {why}"

// Calls f; a failure names the file.
template <class F>
auto o_pliku(const std::filesystem::path& sciezka, F&& f) {
  try {
    return f();
  } catch (const Blad& blad) {
    throw blad_pliku(sciezka, blad);
  }
}

// The whole content of a file.
std::string caly_plik(const std::filesystem::path& sciezka);

// "{name}.{process}-{counter}.tmp" beside the target: no two writers share it. Of a long name only
// the beginning is kept.
std::filesystem::path sciezka_tymczasowa(const std::filesystem::path& cel);
// Whether a path is such a name, and whether its process has ended without it. That takes a day:
// the process may run on another computer that uses the same drive.
bool jest_tymczasowa(const std::filesystem::path& sciezka);
bool porzucona(const std::filesystem::path& sciezka);
// The name that one was to get whose process has ended; nothing for any other file. For folders of
// the user's, where others write too.
std::optional<std::string> cel_porzuconej(const std::filesystem::path& sciezka);

// The next content of a file. Whoever fills `sciezka()` calls `podmien()` at the end; without it
// the destructor deletes the half-made file and the target stays as it was.
class NowaTresc {
 public:
  explicit NowaTresc(std::filesystem::path cel);
  NowaTresc(std::filesystem::path cel, std::filesystem::path tymczasowa);
  NowaTresc(const NowaTresc&) = delete;
  NowaTresc& operator=(const NowaTresc&) = delete;
  ~NowaTresc();

  const std::filesystem::path& sciezka() const { return tymczasowa_; }
  const std::filesystem::path& cel() const { return cel_; }

  void zapisz(std::string_view bajty);  // for content that is ready

  // Brings the file to the disk, moves it over the target in one step and makes the move itself
  // last. A failure leaves the target untouched.
  void podmien();

 private:
  std::filesystem::path cel_, tymczasowa_;
  bool podmieniona_ = false;
};

// Replaces a file's content with these bytes, through a NowaTresc.
void zapisz_calosc(const std::filesystem::path& cel, std::string_view bajty);

// A folder's own entries (names, renames) to the disk.
void utrwal_katalog(const std::filesystem::path& katalog);

// A new name in one step, on the disk when this returns. It takes the place of a file, or of an
// empty folder, that has the name already.
void przemianuj(const std::filesystem::path& stara, const std::filesystem::path& nowa);

// A folder inside one that is there, on the disk. Where a drive may go meanwhile: nothing is made
// under its mount point.
void utworz_katalog(const std::filesystem::path& katalog);

// The folder with all its missing parents, on the disk.
void utworz_katalogi(const std::filesystem::path& katalog);

// Whether a path leads into a folder, or to the folder itself, through whatever links. Neither
// has to exist.
bool lezy_w(const std::filesystem::path& sciezka, const std::filesystem::path& katalog);

// Which file or folder stands at a path now. A drive that goes leaves another one there: its mount
// point.
struct NumerPliku {
  std::uint64_t dysk = 0, numer = 0;

  friend bool operator==(const NumerPliku&, const NumerPliku&) = default;
};
NumerPliku numer_pliku(const std::filesystem::path& sciezka);

// Whether anything has this name; links aren't followed. Where nobody can tell, that is a failure:
// who deletes, moves or forgets something because another isn't there must have seen it.
bool istnieje(const std::filesystem::path& sciezka);

// What lies directly in a folder.
std::vector<std::filesystem::directory_entry> wpisy_katalogu(const std::filesystem::path& katalog);

// Everything in a folder, except for the entry called `bez`; on the disk when this returns. Links
// become copies of the files that they lead to. `dokad` is created, but not the folder around it; it
// can't lie inside `skad`.
void kopiuj_katalog(const std::filesystem::path& skad, const std::filesystem::path& dokad,
                    const std::filesystem::path& bez = {});

// The folder and everything in it; links are deleted, never followed. It may be missing.
void usun_katalog(const std::filesystem::path& katalog);

}  // namespace muravel
