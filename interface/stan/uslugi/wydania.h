// Releases as the maker's services tell of them: the feed that updates come from, and the list of
// what each one changed.
#pragma once
#include <QCoroTask>
#include <QStringList>
#include <QUrl>
#include <optional>
#include <string>
#include <vector>

#include "interface/podstawy/zycie.h"

namespace muravel::interfejs {

struct WydanieWKanale {
  int build = 0;
  QString wersja;  // "1.4"; may be empty
  QUrl url;        // the installer's
  std::string podpis;
  qint64 dlugosc = 0;  // in bytes; 0: unknown
  QStringList argumenty;

  std::string nazwaPliku() const;  // a plain one, whatever the address ends with

  friend bool operator==(const WydanieWKanale&, const WydanieWKanale&) = default;
};

// What a feed offers, in its order. Entries without number, address or signature are left out.
std::vector<WydanieWKanale> czytajKanal(const QString& kanal);
std::optional<WydanieWKanale> najnowszeWydanie(const std::vector<WydanieWKanale>& wydania);

struct Wydanie {
  int build = 0;
  QString wersja;
  std::int64_t kiedy = 0;  // seconds since 1970-01-01 UTC
  QString tresc;

  QStringList punkty() const;  // its lines that say something
  QString data() const;        // "3 March 2026", in the user's language
};

QCoro::Task<std::vector<Wydanie>> pobierzWydania(Zycie& wolajacy);  // throws when there is no list

}  // namespace muravel::interfejs
