/*
 * Reads releases from two sources: an update feed, scanned as plain text rather than parsed as
 * XML, and the changelog that the service gives as JSON. For the feed, czytajKanal cuts out the
 * items, wydanie builds an entry from each one's element texts and enclosure attributes, and
 * najnowszeWydanie picks among the results. For the changelog, pobierzWydania fetches and checks
 * the list, while each Wydanie splits its own text into lines and words its own date. No results
 * are kept between calls.
 */
#include "interface/stan/uslugi/wydania.h"

#include <QDateTime>
#include <QRegularExpression>
#include <QUrlQuery>
#include <map>

#include "interface/stan/l10n.h"
#include "interface/stan/uslugi/adresy.h"
#include "interface/stan/uslugi/http.h"
#include "wspolne/cudzy_json.h"
#include "wspolne/liczby.h"

namespace muravel::interfejs {
namespace {

using namespace std::chrono_literals;
using Json = nlohmann::json;

// A feed is read from front to back, once: a nonsense one of megabytes mustn't stop the window.

// The text of the first element of that name that holds only text; nothing: there is none.
std::optional<QString> element(QStringView wpis, const QString& nazwa) {
  // The opening tag is matched letter for letter, so an element that carries attributes isn't
  // found.
  const QString poczatek = "<" + nazwa + ">", koniec = "</" + nazwa + ">";
  for (qsizetype i = 0; (i = wpis.indexOf(poczatek, i)) >= 0;) {
    i += poczatek.size();
    const qsizetype do_ = wpis.indexOf(u'<', i);
    if (do_ < 0) break;
    // The next "<" has to begin the closing tag. "<a> 7 </a>" gives "7"; in "<a>1<b/></a>" markup
    // comes first, so the search goes on behind the opening tag.
    if (wpis.sliced(do_).startsWith(koniec)) return wpis.sliced(i, do_ - i).trimmed().toString();
  }
  return std::nullopt;
}

// What the entry's enclosures say; the first one wins.
std::map<QString, QString> zalacznik(QStringView wpis) {
  static const QString poczatek = "<enclosure";
  std::map<QString, QString> atrybuty;
  for (qsizetype i = 0; (i = wpis.indexOf(poczatek, i)) >= 0;) {
    i += poczatek.size();
    while (i < wpis.size() && wpis[i] != u'>') {
      const qsizetype nazwa = i;
      while (i < wpis.size() && !wpis[i].isSpace() && wpis[i] != u'=' && wpis[i] != u'>') ++i;
      const QStringView jaki = wpis.sliced(nazwa, i - nazwa);
      if (!wpis.sliced(i).startsWith(u"=\"")) {
        // An empty name or one without a quoted value is passed over by one character, or the loop
        // would stand still at each space. At ">" nothing is skipped, so that the loop's condition
        // sees the end of the tag.
        i += i < wpis.size() && wpis[i] != u'>';
        continue;
      }
      const qsizetype od = i + 2, do_ = wpis.indexOf(u'"', od);
      if (do_ < 0) return atrybuty;
      // try_emplace keeps the value that was met first, attribute by attribute.
      atrybuty.try_emplace(jaki.toString(), wpis.sliced(od, do_ - od).trimmed().toString());
      i = do_ + 1;
    }
  }
  return atrybuty;
}

std::optional<WydanieWKanale> wydanie(QStringView wpis) {
  const std::map<QString, QString> plik = zalacznik(wpis);
  const auto atrybut = [&](const char* nazwa, const char* domyslnie = "") {
    const auto znaleziony = plik.find(nazwa);
    return znaleziony == plik.end() ? QString(domyslnie) : znaleziony->second;
  };
  bool liczba = false;
  // A missing version becomes an empty text, which toInt refuses just as it does "1.4" or a number
  // too large for an int. Each of these drops the entry.
  const int build = element(wpis, "sparkle:version").value_or("").toInt(&liczba);
  if (!liczba || !plik.contains("url") || !plik.contains("sparkle:edSignature")) return {};
  // A length that is missing or no number gives 0. The default arguments stand in only for a
  // missing attribute: one that is there but empty gives an empty list.
  return WydanieWKanale{.build = build,
                        .wersja = element(wpis, "sparkle:shortVersionString")
                                      .value_or("")
                                      .left(100),  // the window shows it
                        .url = QUrl(atrybut("url").replace("&amp;", "&")),
                        .podpis = atrybut("sparkle:edSignature").toStdString(),
                        .dlugosc = atrybut("length").toLongLong(),
                        .argumenty = atrybut("sparkle:installerArguments", "/SILENT /SP- /NOICONS")
                                         .simplified()
                                         .split(' ', Qt::SkipEmptyParts)};
}

// A missing key gives an empty text, and a value that is no string gives its JSON form: 14 becomes
// "14". An entry that isn't an object makes value() throw.
QString tekst(const Json& wpis, const char* klucz) {
  const Json wartosc = wpis.value(klucz, Json(""));
  return QString::fromStdString(wartosc.is_string() ? wartosc.get<std::string>() : wartosc.dump());
}

}  // namespace

std::string WydanieWKanale::nazwaPliku() const {
  static const QRegularExpression zwykla("^[A-Za-z0-9][A-Za-z0-9 ._+()-]{0,119}$");
  // The name is decoded before it is matched, so "Setup%201.4.exe" is judged, and returned, as
  // "Setup 1.4.exe". An empty name or one with a leading dot fails the pattern and becomes
  // "download".
  const QString nazwa = url.fileName(QUrl::FullyDecoded);
  const bool dobra = zwykla.match(nazwa).hasMatch() && nazwa != "tmp";  // the installer's folder
  return dobra ? nazwa.toStdString() : "download";
}

std::vector<WydanieWKanale> czytajKanal(const QString& kanal) {
  static const QString poczatek = "<item>", koniec = "</item>";
  std::vector<WydanieWKanale> wynik;
  for (qsizetype od = 0; (od = kanal.indexOf(poczatek, od)) >= 0;) {
    od += poczatek.size();
    const qsizetype do_ = kanal.indexOf(koniec, od);
    // An item without its end stops the reading; the entries found before it are still returned.
    if (do_ < 0) break;
    if (auto jedno = wydanie(QStringView(kanal).sliced(od, do_ - od)))
      wynik.push_back(*std::move(jedno));
    od = do_ + koniec.size();
  }
  return wynik;
}

std::optional<WydanieWKanale> najnowszeWydanie(const std::vector<WydanieWKanale>& wydania) {
  // Of several entries with the highest build the first in the feed wins: 7, 9, 9 gives the first
  // 9. An empty list gives nothing.
  const auto najnowsze = std::ranges::max_element(wydania, {}, &WydanieWKanale::build);
  return najnowsze == wydania.end() ? std::nullopt : std::optional(*najnowsze);
}

QStringList Wydanie::punkty() const {
  QStringList wynik;
  for (const QString& linia : tresc.split('\n'))
    if (const QString punkt = linia.trimmed(); !punkt.isEmpty()) wynik << punkt;
  return wynik;
}

QString Wydanie::data() const {
  static constexpr const char* polskie[] = {"stycznia", "lutego",       "marca",     "kwietnia",
                                            "maja",     "czerwca",      "lipca",     "sierpnia",
                                            "września", "października", "listopada", "grudnia"};
  static constexpr const char* angielskie[] = {"January",   "February", "March",    "April",
                                               "May",       "June",     "July",     "August",
                                               "September", "October",  "November", "December"};
  // The day is taken in the computer's time zone: 1772496000 is 3 March 2026 in UTC, but still 2
  // March in New York.
  const QDate dzien = QDateTime::fromSecsSinceEpoch(kiedy).date();
  // An invalid date has month 0, which would index before the start of the table below.
  if (!dzien.isValid()) return {};
  const auto& miesiace = jezyk() == Jezyk::polski ? polskie : angielskie;
  return QString("%1 %2 %3")
      .arg(dzien.day())
      .arg(QString::fromUtf8(miesiace[dzien.month() - 1]))
      .arg(dzien.year());
}

QCoro::Task<std::vector<Wydanie>> pobierzWydania(Zycie& wolajacy) {
  QUrl adres = adresy().konto;
  adres.setPath("/v1/changelog");
  adres.setQuery(
      QUrlQuery{{"lang", jezyk() == Jezyk::polski ? "pl" : "en"}, {"platforma", "windows"}});
  const OdpowiedzHttp odpowiedz = co_await zapytaj(
      wolajacy, {.adres = adres, .limity = {.polaczenie = 15s, .bajtow = 300'000}});
  const Json dokument = cudzy_json<Json>(odpowiedz.tresc.toStdString());
  constexpr qsizetype najwiecej = 1000;  // lines: a nonsense list would stop the window
  qsizetype linii = 0;
  std::vector<Wydanie> wynik;
  // A missing key or a value that isn't an array throws here, which is how callers learn that
  // there is no list.
  for (const Json& wpis : dokument.at("wydania").get_ref<const Json::array_t&>()) {
    // Numbers are read as double, so 12.0 serves as well as 12. A missing or non-numeric one
    // throws, and the whole list fails with it.
    Wydanie jedno{.build = nasycona<int>(wpis.at("build").get<double>()),
                  .wersja = tekst(wpis, "wersja"),
                  .kiedy = nasycona<std::int64_t>(wpis.at("kiedy").get<double>()),
                  .tresc = tekst(wpis, "tresc")};
    // Each entry costs one line for itself and one for each point. After an entry with 600 points
    // (601 lines), one with 399 makes 1001: it is left out, and so is everything behind it.
    linii += 1 + jedno.punkty().size();
    if (linii > najwiecej) break;
    wynik.push_back(std::move(jedno));
  }
  co_return wynik;
}

}  // namespace muravel::interfejs
