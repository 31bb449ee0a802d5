#include "interface/stan/uslugi/wydania.h"

#include <QDateTime>
#include <QRegularExpression>
#include <QUrlQuery>

#include "interface/stan/l10n.h"
#include "interface/stan/uslugi/adresy.h"
#include "interface/stan/uslugi/http.h"
#include "wspolne/cudzy_json.h"
#include "wspolne/liczby.h"

namespace muravel::interfejs {
namespace {

using namespace std::chrono_literals;
using Json = nlohmann::json;

// What the pattern's group catches, trimmed; nothing: it isn't there.
std::optional<QString> znaleziony(const QString& tekst, const QString& wzor) {
  const auto trafienie =
      QRegularExpression(wzor, QRegularExpression::DotMatchesEverythingOption).match(tekst);
  return trafienie.hasMatch() ? std::optional(trafienie.captured(1).trimmed()) : std::nullopt;
}

std::optional<QString> element(const QString& wpis, const QString& nazwa, const QString& tresc) {
  return znaleziony(wpis, "<" + nazwa + ">\\s*(" + tresc + ")\\s*</" + nazwa + ">");
}

std::optional<QString> atrybut(const QString& wpis, const QString& nazwa) {
  return znaleziony(wpis, "<enclosure(?=\\s)[^>]*?\\s" + nazwa + "=\"([^\"]*)\"");
}

std::optional<WydanieWKanale> wydanie(const QString& wpis) {
  const auto build = element(wpis, "sparkle:version", "[0-9]+");
  auto url = atrybut(wpis, "url");
  const auto podpis = atrybut(wpis, "sparkle:edSignature");
  bool liczba = false;
  const int numer = build.value_or("").toInt(&liczba);
  if (!liczba || !url || !podpis) return {};
  return WydanieWKanale{.build = numer,
                        .wersja = element(wpis, "sparkle:shortVersionString", ".*?").value_or(""),
                        .url = QUrl(url->replace("&amp;", "&")),
                        .podpis = podpis->toStdString(),
                        .dlugosc = atrybut(wpis, "length").value_or("").toLongLong(),
                        .argumenty = atrybut(wpis, "sparkle:installerArguments")
                                         .value_or("/SILENT /SP- /NOICONS")
                                         .split(QRegularExpression("\\s+"), Qt::SkipEmptyParts)};
}

QString tekst(const Json& wpis, const char* klucz) {
  const Json wartosc = wpis.value(klucz, Json(""));
  return QString::fromStdString(wartosc.is_string() ? wartosc.get<std::string>() : wartosc.dump());
}

}  // namespace

std::string WydanieWKanale::nazwaPliku() const {
  static const QRegularExpression zwykla("^[A-Za-z0-9][A-Za-z0-9 ._+()-]{0,119}$");
  const QString nazwa = url.fileName(QUrl::FullyDecoded);
  const bool dobra = zwykla.match(nazwa).hasMatch() && nazwa != "tmp";  // the installer's folder
  return dobra ? nazwa.toStdString() : "download";
}

std::vector<WydanieWKanale> czytajKanal(const QString& kanal) {
  static const QRegularExpression wpisy("<item>(.*?)</item>",
                                        QRegularExpression::DotMatchesEverythingOption);
  std::vector<WydanieWKanale> wynik;
  for (auto trafienia = wpisy.globalMatch(kanal); trafienia.hasNext();)
    if (auto jedno = wydanie(trafienia.next().captured(1))) wynik.push_back(*std::move(jedno));
  return wynik;
}

std::optional<WydanieWKanale> najnowszeWydanie(const std::vector<WydanieWKanale>& wydania) {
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
  const QDate dzien = QDateTime::fromSecsSinceEpoch(kiedy).date();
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
  const OdpowiedzHttp odpowiedz =
      co_await zapytaj(wolajacy, {.adres = adres, .limity = {.polaczenie = 15s}});
  const Json dokument = cudzy_json<Json>(odpowiedz.tresc.toStdString());
  std::vector<Wydanie> wynik;
  for (const Json& wpis : dokument.at("wydania").get_ref<const Json::array_t&>())
    wynik.push_back({.build = nasycona<int>(wpis.at("build").get<double>()),
                     .wersja = tekst(wpis, "wersja"),
                     .kiedy = nasycona<std::int64_t>(wpis.at("kiedy").get<double>()),
                     .tresc = tekst(wpis, "tresc")});
  co_return wynik;
}

}  // namespace muravel::interfejs
