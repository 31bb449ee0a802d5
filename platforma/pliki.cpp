/*
 * Wraps the system's file calls, repeating interrupted ones and turning most failures into a
 * BladSystemu, and builds the copying, replacing and naming of files on them. Plik owns one
 * descriptor. NowaTresc writes beside its target, flushes the file, renames it over the target and
 * flushes the folder; in that order, a crash leaves either the old content or the new. Temporary
 * names carry the number of their process, by which porzucona and cel_porzuconej later tell
 * leftovers from files still in use.
 */
#include "platforma/pliki.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <csignal>
#include <cstdio>
#include <optional>
#include <utility>
#include <vector>

#include <fmt/format.h>

#include "wspolne/bledy.h"
#include "wspolne/liczby.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

// Repeats a call that a signal interrupted; throws when it fails.
template <class F>
auto wywolaj(F&& funkcja) {
  for (;;) {
    const auto wynik = funkcja();
    if (wynik != -1) return wynik;
    if (errno != EINTR) throw BladSystemu(errno);
  }
}

int otworz(const fs::path& sciezka, int flagi) {
  // O_CLOEXEC keeps the descriptor from programs that this one starts. The mode matters only for a
  // new file, and the umask narrows it.
  return wywolaj([&] { return ::open(sciezka.c_str(), flagi | O_CLOEXEC, 0666); });
}

void sprawdz(const std::error_code& kod) {
  if (kod) throw BladSystemu(kod.value());
}

// The process in a temporary file's name: "{name}.{process}.tmp", "{name}.{process}-{counter}.tmp".
std::optional<pid_t> proces_w_nazwie(const fs::path& sciezka) {
  if (sciezka.extension() != ".tmp") return std::nullopt;
  // "film.mov.1234-5.tmp" has the stem "film.mov.1234-5", whose extension is ".1234-5"; up to the
  // dash and without the dot, that leaves 1234.
  const std::string numery = sciezka.stem().extension();
  const std::string_view proces = std::string_view(numery).substr(0, numery.find('-'));
  return proces.empty() ? std::nullopt : liczba_z_tekstu<pid_t>(proces.substr(1));
}

// Signal 0 only asks whether the process exists. EPERM means that it does, under another user, so
// ESRCH alone counts as ended.
bool zakonczony(pid_t proces) { return ::kill(proces, 0) == -1 && errno == ESRCH; }

void kopiuj_plik(const fs::path& skad, const fs::path& dokad) {
  const Plik zrodlo = Plik::do_odczytu(skad);
  Plik kopia = Plik::nowy(dokad);
  std::vector<std::byte> bufor(std::size_t{1} << 20);
  std::uint64_t skopiowane = 0;
  while (const std::size_t ile = zrodlo.czytaj(bufor, skopiowane)) {
    kopia.dopisz(std::span(bufor).first(ile));
    skopiowane += ile;
  }
  kopia.utrwal();
  kopia.zamknij();
}

// Makes no folder but those that it copies: if the drive goes meanwhile, none is left under its
// mount point.
void kopiuj_tresc(const fs::path& skad, const fs::path& dokad, const fs::path& bez) {
  for (const fs::directory_entry& wpis : wpisy_katalogu(skad)) {
    const fs::path nazwa = wpis.path().filename();
    // Left out at the top level only: deeper calls pass an empty name, which matches no entry.
    if (nazwa == bez) continue;
    std::error_code kod;
    // Links aren't followed here, so a link back to an outer folder can't make this go round for
    // ever.
    if (fs::is_directory(wpis.symlink_status(kod))) {
      fs::create_directory(dokad / nazwa, kod);
      sprawdz(kod);
      kopiuj_tresc(wpis, dokad / nazwa, {});
    } else {
      kopiuj_plik(wpis, dokad / nazwa);
    }
  }
  // Comes after the entries are made, since it is their names in this folder that it makes last.
  utrwal_katalog(dokad);
}

}  // namespace

Plik Plik::do_odczytu(const fs::path& sciezka) {
  Plik plik(otworz(sciezka, O_RDONLY));
  struct stat stan;
  wywolaj([&] { return ::fstat(plik.uchwyt_, &stan); });
  // Opening a folder for reading succeeds, and only the first read would fail; this reports it at
  // once.
  if (S_ISDIR(stan.st_mode)) throw BladSystemu(EISDIR);
  return plik;
}

Plik Plik::nowy(const fs::path& sciezka) {
  // Open for reading too, because rozsun reads back what it moves.
  return Plik(otworz(sciezka, O_RDWR | O_CREAT | O_TRUNC));
}

// -1 marks a Plik without a descriptor, which the destructor passes over.
Plik::Plik(Plik&& inny) noexcept : uchwyt_(std::exchange(inny.uchwyt_, -1)) {}

Plik& Plik::operator=(Plik&& inny) noexcept {
  // The descriptor held so far goes to the other object and is closed when that one is destroyed.
  std::swap(uchwyt_, inny.uchwyt_);
  return *this;
}

Plik::~Plik() {
  if (uchwyt_ != -1) ::close(uchwyt_);
}

std::uint64_t Plik::rozmiar() const {
  struct stat stan;
  wywolaj([&] { return ::fstat(uchwyt_, &stan); });
  return static_cast<std::uint64_t>(stan.st_size);
}

std::size_t Plik::czytaj(std::span<std::byte> miejsce, std::uint64_t od) const {
  std::size_t ile = 0;
  // One pread may bring less than was asked, so only 0 means the end of the file. A result shorter
  // than the buffer therefore tells the caller that the file ended.
  while (ile < miejsce.size()) {
    const auto wynik = wywolaj([&] {
      return ::pread(uchwyt_, miejsce.data() + ile, miejsce.size() - ile,
                     static_cast<off_t>(od + ile));
    });
    if (wynik == 0) break;
    ile += static_cast<std::size_t>(wynik);
  }
  return ile;
}

void Plik::dopisz(std::span<const std::byte> dane) {
  while (!dane.empty()) {
    const auto wynik = wywolaj([&] { return ::write(uchwyt_, dane.data(), dane.size()); });
    dane = dane.subspan(static_cast<std::size_t>(wynik));
  }
}

void Plik::zapisz(std::span<const std::byte> dane, std::uint64_t od) {
  while (!dane.empty()) {
    const auto wynik = wywolaj(
        [&] { return ::pwrite(uchwyt_, dane.data(), dane.size(), static_cast<off_t>(od)); });
    dane = dane.subspan(static_cast<std::size_t>(wynik));
    od += static_cast<std::uint64_t>(wynik);
  }
}

// Moves everything from `od` to the end further on by `o_ile`. With 20 MB, `od` at 2 and `o_ile`
// of 1, the block 12–20 goes to 13–21, then 4–12 to 5–13, then 2–4 to 3–5. The gap keeps its old
// bytes until the caller writes there.
void Plik::rozsun(std::uint64_t od, std::uint64_t o_ile) {
  std::vector<std::byte> bufor(std::size_t{8} << 20);
  for (std::uint64_t koniec = rozmiar(); koniec > od;) {  // from the end: nothing is overwritten
    const std::size_t ile = std::min<std::uint64_t>(bufor.size(), koniec - od);
    koniec -= ile;
    zapisz(std::span(bufor).first(czytaj(std::span(bufor).first(ile), koniec)), koniec + o_ile);
  }
}

void Plik::utrwal() {
  wywolaj([&] { return ::fsync(uchwyt_); });
}

void Plik::zamknij() {
  // The descriptor is gone even when close() fails.
  if (::close(std::exchange(uchwyt_, -1)) == -1 && errno != EINTR) throw BladSystemu(errno);
}

StanPliku stan_pliku(const fs::path& sciezka) {
  struct stat stan;
  wywolaj([&] { return ::stat(sciezka.c_str(), &stan); });
  // Nanoseconds since 1970, multiplied in 64 bits.
  return {static_cast<std::uint64_t>(stan.st_size),
          stan.st_mtim.tv_sec * std::int64_t{1'000'000'000} + stan.st_mtim.tv_nsec};
}

bool starszy(const fs::path& sciezka, std::chrono::seconds ile) {
  std::error_code kod;
  const auto zmieniony = fs::last_write_time(sciezka, kod);
  // A file whose time can't be read counts as not older, so porzucona leaves it alone.
  return !kod && fs::file_time_type::clock::now() - zmieniony > ile;
}

std::int64_t czas_powstania(const fs::path& sciezka) {
  struct statx stan;
  wywolaj([&] {
    return ::statx(AT_FDCWD, sciezka.c_str(), AT_SYMLINK_NOFOLLOW, STATX_BTIME | STATX_MTIME,
                   &stan);
  });
  // Not every file system keeps the time of creation; the mask tells whether it was filled in, and
  // the last change stands in for it.
  const auto& czas = stan.stx_mask & STATX_BTIME ? stan.stx_btime : stan.stx_mtime;
  return czas.tv_sec * std::int64_t{1'000'000'000} + czas.tv_nsec;
}

Blad blad_pliku(const fs::path& sciezka, const Blad& powod) {
  return Blad(bledy::przy_pliku, {tekst_sciezki(sciezka)}, powod);
}

std::string caly_plik(const fs::path& sciezka) {
  const Plik plik = Plik::do_odczytu(sciezka);
  std::string tresc(plik.rozmiar(), '\0');
  // The file may have shrunk since its size was taken, so the text is cut to what was read. What
  // was added since then is left out.
  tresc.resize(plik.czytaj(std::as_writable_bytes(std::span(tresc)), 0));
  return tresc;
}

// Lies in the target's own folder, since a rename can't cross file systems. The counter keeps
// threads of one process apart.
fs::path sciezka_tymczasowa(const fs::path& cel) {
  static std::atomic<std::uint64_t> licznik = 0;
  return cel.parent_path() / fmt::format("{}.{}-{}.tmp", poczatek_nazwy(nazwa_pliku(cel)),
                                         ::getpid(), licznik.fetch_add(1));
}

bool jest_tymczasowa(const fs::path& sciezka) { return proces_w_nazwie(sciezka).has_value(); }

bool porzucona(const fs::path& sciezka) {
  const auto proces = proces_w_nazwie(sciezka);
  // This process's own number counts too, as an earlier process may have had it. The age of a day
  // guards files still being written.
  return proces && (*proces == ::getpid() || zakonczony(*proces)) &&
         starszy(sciezka, std::chrono::hours(24));
}

std::optional<std::string> cel_porzuconej(const fs::path& sciezka) {
  std::optional<std::string> cel;
  // A target can be a temporary file itself: "film.mov.12-0.tmp.34-1.tmp" gives
  // "film.mov.12-0.tmp" and then "film.mov". Each process on the way must have ended. A name
  // without a counter gives nothing.
  for (fs::path nazwa = sciezka.filename(); nazwa.extension() == ".tmp"; nazwa = *cel) {
    const fs::path bez_tmp = nazwa.stem();  // "film.mov.1234-5", of which a part may be one itself
    const std::string numery = bez_tmp.extension();
    const std::size_t kreska = numery.find('-');
    const auto proces = proces_w_nazwie(nazwa);
    // Numbers of 0 and below are refused before kill sees them, as it takes those for groups of
    // processes.
    if (kreska == numery.npos || !liczba_z_tekstu<std::uint64_t>(numery.substr(kreska + 1)) ||
        !proces || *proces <= 0 || !zakonczony(*proces))
      return std::nullopt;
    cel = bez_tmp.stem().native();
  }
  return cel;
}

NowaTresc::NowaTresc(fs::path cel) : cel_(std::move(cel)), tymczasowa_(sciezka_tymczasowa(cel_)) {}

NowaTresc::NowaTresc(fs::path cel, fs::path tymczasowa)
    : cel_(std::move(cel)), tymczasowa_(std::move(tymczasowa)) {}

NowaTresc::~NowaTresc() {
  // Without a successful rename, the temporary file is removed, also when an exception passes
  // through.
  if (!podmieniona_) ::unlink(tymczasowa_.c_str());
}

void NowaTresc::zapisz(std::string_view bajty) {
  ::unlink(tymczasowa_.c_str());  // a crash may have left one, and it may have become a link
  Plik plik = Plik::nowy(tymczasowa_);
  plik.dopisz(std::as_bytes(std::span(bajty)));
  plik.zamknij();
}

void NowaTresc::podmien() {
  // Flushed before the rename: otherwise a crash could leave the target's name on content that
  // never reached the drive. A new descriptor serves as well, since fsync is about the file.
  Plik(otworz(tymczasowa_, O_RDONLY)).utrwal();
  wywolaj([&] { return std::rename(tymczasowa_.c_str(), cel_.c_str()); });
  // Set before the folder is flushed: if that throws, the target already has its new content.
  podmieniona_ = true;
  utrwal_katalog(cel_.parent_path());
}

void zapisz_calosc(const fs::path& cel, std::string_view bajty) {
  NowaTresc tresc(cel);
  tresc.zapisz(bajty);
  tresc.podmien();
}

void utrwal_katalog(const fs::path& katalog) {
  // The parent of a bare name such as "a.txt" is an empty path, which stands for the current
  // folder.
  Plik otwarty(otworz(katalog.empty() ? fs::path(".") : katalog, O_RDONLY | O_DIRECTORY));
  try {
    otwarty.utrwal();
  } catch (const BladSystemu& blad) {
    if (blad.kod() != EINVAL) throw;  // a network drive that can't do this for folders
  }
}

void przemianuj(const fs::path& stara, const fs::path& nowa) {
  wywolaj([&] { return std::rename(stara.c_str(), nowa.c_str()); });
  // An exception from here comes after the move is done. do_kosza tells the two cases apart by
  // whether the old path still exists.
  utrwal_katalog(nowa.parent_path());
}

void utworz_katalog(const fs::path& katalog) {
  std::error_code kod;
  // False without an error means that the folder was there already, so there is nothing new to
  // flush.
  if (fs::create_directory(katalog, kod)) utrwal_katalog(katalog.parent_path());
  sprawdz(kod);
}

void utworz_katalogi(const fs::path& katalog) {
  std::error_code kod;
  // Climbs until a folder exists or the path runs out, then makes the missing ones from the
  // outermost in, each flushed into its parent.
  if (katalog.empty() || fs::is_directory(katalog, kod)) return;
  utworz_katalogi(katalog.parent_path());
  utworz_katalog(katalog);
}

bool lezy_w(const fs::path& sciezka, const fs::path& katalog) {
  std::error_code kod;
  const fs::path wewnatrz = fs::weakly_canonical(fs::absolute(sciezka, kod), kod);
  const fs::path zewnatrz = fs::weakly_canonical(fs::absolute(katalog, kod), kod);
  // Compares whole parts of the paths, so /a/bc doesn't lie in /a/b, while a folder does lie in
  // itself. The paths may end in parts that don't exist yet.
  return std::ranges::mismatch(zewnatrz, wewnatrz).in1 == zewnatrz.end();
}

NumerPliku numer_pliku(const fs::path& sciezka) {
  struct stat stan;
  wywolaj([&] { return ::stat(sciezka.c_str(), &stan); });
  return {stan.st_dev, stan.st_ino};
}

bool istnieje(const fs::path& sciezka) {
  std::error_code kod;
  // A link that leads nowhere still exists here. A missing file may set the error code as well, so
  // it is told apart before the code is checked.
  if (fs::symlink_status(sciezka, kod).type() == fs::file_type::not_found) return false;
  sprawdz(kod);
  return true;
}

std::vector<fs::directory_entry> wpisy_katalogu(const fs::path& katalog) {
  std::vector<fs::directory_entry> wpisy;
  std::error_code kod;
  // The list is complete before the caller gets it, so changes made while going through it don't
  // disturb the reading. An error midway throws instead of giving a part.
  for (fs::directory_iterator wpis(katalog, kod), koniec; !kod && wpis != koniec;
       wpis.increment(kod))
    wpisy.push_back(*wpis);
  sprawdz(kod);
  return wpisy;
}

void kopiuj_katalog(const fs::path& skad, const fs::path& dokad, const fs::path& bez) {
  // A copy inside its own source would keep finding itself. Checked before anything is made.
  if (lezy_w(dokad, skad)) throw BladSystemu(EINVAL);
  utworz_katalog(dokad);
  kopiuj_tresc(skad, dokad, bez);
}

void usun_katalog(const fs::path& katalog) {
  std::error_code kod;
  // A folder that is already missing is no error, and links inside are removed without touching
  // what they lead to.
  fs::remove_all(katalog, kod);
  sprawdz(kod);
}

}  // namespace muravel
