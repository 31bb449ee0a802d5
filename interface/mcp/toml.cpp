/*
 * Walks once through a TOML text and records where headers and assignments stand, without turning
 * values into data. All steps share the position gdzie_, move it past what they have read, and
 * throw through blad when the text doesn't fit. A header sets tabela_, which is put before the
 * keys that follow it; wartosc then calls itself through elementy for arrays and inline tables.
 * napisZToml uses the same string reader to get the text of a single value.
 */
#include "interface/mcp/toml.h"

#include <QString>
#include <algorithm>

#include "wspolne/blad.h"

namespace muravel::interfejs {
namespace {

constexpr bool jestCyfra(char z, int podstawa = 10) {
  return (z >= '0' && z <= '9') ||
         (podstawa == 16 && ((z >= 'a' && z <= 'f') || (z >= 'A' && z <= 'F')));
}
constexpr bool wKluczu(char z) {
  return jestCyfra(z) || (z >= 'a' && z <= 'z') || (z >= 'A' && z <= 'Z') || z == '_' || z == '-';
}

// gdzie_ never passes the end of plik_, which substr relies on. The reader is for one use:
// wszystko moves the entries out.
class CzytnikToml {
 public:
  explicit CzytnikToml(std::string_view plik) : plik_(plik) {}

  std::vector<WpisToml> wszystko() {
    zjedz("\xEF\xBB\xBF");
    for (pomin(); gdzie_ < plik_.size(); pomin()) {
      if (teraz() == '[')
        naglowek();
      else
        przypisanie(tabela_, /*wewnatrz=*/false);
      // Nothing but a comment may follow on the line, so "a = 1 b = 2" fails.
      koniecLinii();
    }
    return std::move(wpisy_);
  }

  std::string napis() {
    const char cudzyslow = teraz();
    const std::string potrojny(3, cudzyslow);
    // Three quotes are tried first. An empty "" doesn't match them, so it opens with one quote and
    // closes at once with the next.
    const bool wieleLinii = zjedz(potrojny);
    if (!wieleLinii) ++gdzie_;
    // TOML doesn't count a line break right behind the opening quotes as part of the text.
    if (wieleLinii && !zjedz("\r\n")) zjedz("\n");
    std::string wynik;
    while (true) {
      if (wieleLinii ? zjedz(potrojny) : zjedz({&cudzyslow, 1})) break;
      const char znak = wez();
      if (znak == '\n' && !wieleLinii) blad();
      // Only double quotes know escapes; between single ones a backslash is plain text.
      if (znak == '\\' && cudzyslow == '"')
        wynik += ucieczka(wieleLinii);
      else
        wynik += znak;
    }
    // Up to two quotes may belong to the text just before the closing three. In """a"""" the first
    // three after the a close it, and the one left over is added, giving a".
    for (int i = 0; wieleLinii && i < 2 && teraz() == cudzyslow; ++i) wynik += wez();
    return wynik;
  }

 private:
  [[noreturn]] static void blad() { throw Blad("not TOML"); }

  // The zero at the end matches nothing that the loops look for, so they stop there without a
  // bounds check of their own.
  char teraz() const { return gdzie_ < plik_.size() ? plik_[gdzie_] : '\0'; }
  char wez() {
    if (gdzie_ == plik_.size()) blad();
    return plik_[gdzie_++];
  }
  bool zjedz(std::string_view co) {
    const bool jest = plik_.substr(gdzie_).starts_with(co);
    if (jest) gdzie_ += co.size();
    return jest;
  }
  void odstepy() {
    while (teraz() == ' ' || teraz() == '\t') ++gdzie_;
  }
  void komentarz() {
    if (teraz() == '#') gdzie_ = std::min(plik_.find('\n', gdzie_), plik_.size());
  }
  void pomin() {  // whatever may stand between two entries
    // Goes round until a pass moves nothing; npos makes sure of the first pass.
    for (std::size_t przed = plik_.npos; przed != gdzie_;) {
      przed = gdzie_;
      odstepy();
      komentarz();
      if (!zjedz("\r\n")) zjedz("\n");
    }
  }
  void koniecLinii() {
    odstepy();
    komentarz();
    if (gdzie_ < plik_.size() && !zjedz("\r\n") && !zjedz("\n")) blad();
  }

  std::string ucieczka(bool wieleLinii) {
    const char znak = wez();
    constexpr std::string_view zwykle = "btnfre\"\\", znaczenia = "\b\t\n\f\r\x1b\"\\";
    // The two texts are paired by position: "n" is at index 2, and so is the line break. A new
    // escape must go into both at the same place.
    if (const auto ktora = zwykle.find(znak); ktora != zwykle.npos) return {znaczenia[ktora]};
    if (const int cyfr = znak == 'x' ? 2 : znak == 'u' ? 4 : znak == 'U' ? 8 : 0) {
      const std::string_view kod = plik_.substr(gdzie_, cyfr);
      // Near the end of the file substr gives fewer characters than asked for. With length and
      // digits checked, stoul can't fail.
      if (std::ssize(kod) < cyfr ||
          !std::ranges::all_of(kod, [](char z) { return jestCyfra(z, 16); }))
        blad();
      gdzie_ += kod.size();
      const auto litera = static_cast<char32_t>(std::stoul(std::string(kod), nullptr, 16));
      return QString::fromUcs4(&litera, 1).toStdString();
    }
    if (!wieleLinii) blad();
    // The character just read is already part of the gap, so it is given back. The gap must hold a
    // line break, or the backslash was no valid escape.
    --gdzie_;  // the line goes on where the next text stands
    const std::size_t przed = gdzie_;
    while (gdzie_ < plik_.size() &&
           std::string_view(" \t\r\n").find(teraz()) != std::string_view::npos)
      ++gdzie_;
    if (plik_.substr(przed, gdzie_ - przed).find('\n') == std::string_view::npos) blad();
    return {};
  }

  // Appends to the key it is given: under [a.b], the line c."d e" = 1 yields a, b, c, "d e". The
  // copy leaves tabela_ as it was.
  std::vector<std::string> klucz(std::vector<std::string> wynik) {
    do {
      odstepy();
      if (teraz() == '"' || teraz() == '\'') {
        wynik.push_back(napis());
      } else {
        const std::size_t od = gdzie_;
        while (wKluczu(teraz())) ++gdzie_;
        if (od == gdzie_) blad();
        wynik.emplace_back(plik_.substr(od, gdzie_ - od));
      }
      odstepy();
    } while (zjedz("."));
    return wynik;
  }

  void naglowek() {
    const std::size_t od = gdzie_;
    // Tried before the single bracket, which would match "[[" as well.
    const bool lista = zjedz("[[");
    if (!lista) ++gdzie_;
    tabela_ = klucz({});
    if (!zjedz(lista ? "]]" : "]")) blad();
    wpisy_.push_back({lista ? WpisToml::listaTabel : WpisToml::tabela, tabela_, od, gdzie_});
  }

  void przypisanie(const std::vector<std::string>& tabela, bool wewnatrz) {
    // An index, not a reference: inline tables add entries while the value is read, and the vector
    // may move. For a = {b = 1} the entry for a comes first, then a.b with wewnatrz set, and a
    // gets its end and text last.
    const std::size_t od = gdzie_, ktory = wpisy_.size();
    const std::vector<std::string> caly = klucz(tabela);
    if (!zjedz("=")) blad();
    odstepy();
    if (!wLiscie_) wpisy_.push_back({WpisToml::wartosc, caly, od});
    const std::size_t tresc = gdzie_;
    wartosc(caly);
    if (wLiscie_) return;
    wpisy_[ktory].do_ = gdzie_;
    // Spaces and a comment behind the value are not yet read here, so they stay out of tresc.
    wpisy_[ktory].tresc = plik_.substr(tresc, gdzie_ - tresc);
    wpisy_[ktory].wewnatrz = wewnatrz;
  }

  void wartosc(const std::vector<std::string>& klucz) {
    constexpr int najglebiej = 100;
    // The limit keeps deeply nested brackets from using up the stack through recursion.
    if (++glebokosc_ > najglebiej) blad();
    if (teraz() == '"' || teraz() == '\'') {
      napis();
    } else if (zjedz("[")) {
      // While this is above zero, assignments in inline tables are read but leave no entries.
      ++wLiscie_;
      elementy(']', [&] { wartosc(klucz); });
      --wLiscie_;
    } else if (zjedz("{")) {
      elementy('}', [&] { przypisanie(klucz, /*wewnatrz=*/true); });
    } else {
      liczba();
    }
    --glebokosc_;
  }

  // The opening bracket is already eaten. The loop's condition eats the closing one, so an empty
  // list and a comma after the last element both work.
  template <class F>
  void elementy(char koniec, F&& element) {
    for (pomin(); !zjedz({&koniec, 1}); pomin()) {
      element();
      pomin();
      if (!zjedz(",") && teraz() != koniec) blad();
    }
  }

  // Or a time, or one of the few words.
  void liczba() {
    const std::size_t od = gdzie_;
    const auto dalej = [&] {
      while (wKluczu(teraz()) || teraz() == '+' || teraz() == '.' || teraz() == ':') ++gdzie_;
    };
    dalej();
    const std::string_view tekst = plik_.substr(od, gdzie_ - od);
    // A date may be parted from its time by a space, where the run of characters stops. It goes on
    // only if a digit follows, so a comment after a date isn't swallowed.
    if (tekst.size() == 10 && tekst[4] == '-' && teraz() == ' ' && gdzie_ + 1 < plik_.size() &&
        jestCyfra(plik_[gdzie_ + 1])) {  // "1979-05-27 07:32:00"
      ++gdzie_;
      dalej();
    }
    // The sign is set aside so that "-inf" is found among the words; a sign alone leaves nothing
    // and fails.
    const std::string_view bezZnaku =
        tekst.substr(tekst.starts_with('+') || tekst.starts_with('-') ? 1 : 0);
    constexpr std::string_view slowa[] = {"true", "false", "inf", "nan"};
    if (!std::ranges::count(slowa, bezZnaku) && (bezZnaku.empty() || !jestCyfra(bezZnaku[0])))
      blad();
  }

  // Only a view: the entries' tresc points into the same text, which must outlive them.
  const std::string_view plik_;
  std::size_t gdzie_ = 0;
  std::vector<std::string> tabela_;  // that the last header opened
  std::vector<WpisToml> wpisy_;
  int wLiscie_ = 0, glebokosc_ = 0;
};

}  // namespace

// Compares whole parts: a.b lies under a, and so does a itself, but ab does not.
bool WpisToml::pod(const std::vector<std::string>& czym) const {
  return klucz.size() >= czym.size() && std::equal(czym.begin(), czym.end(), klucz.begin());
}

std::vector<WpisToml> wpisyToml(std::string_view plik) { return CzytnikToml(plik).wszystko(); }

std::optional<std::string> napisZToml(std::string_view tresc) {
  // Numbers, arrays and the like give nothing, while a text that opens but never closes throws.
  if (!tresc.starts_with('"') && !tresc.starts_with('\'')) return std::nullopt;
  return CzytnikToml(tresc).napis();
}

}  // namespace muravel::interfejs
