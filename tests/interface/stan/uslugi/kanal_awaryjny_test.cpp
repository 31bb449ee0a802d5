/*
 * Checks which message the emergency document gives, first from its text alone and then fetched
 * from a local TLS server.
 */
#include "interface/stan/uslugi/kanal_awaryjny.h"

#include <gtest/gtest.h>

#include "interface/poczekaj.h"
#include "interface/serwer_tls.h"
#include "interface/stan/l10n.h"

namespace muravel::interfejs {
namespace {

TEST(KanalAwaryjny, SaysWhatTheDocumentSays) {
  ustawJezyk("en");
  const std::string wycofana = "THIS VERSION HAS BEEN WITHDRAWN. UPDATE THE APP";
  // The message for Windows comes before the general one unless it is empty. Without a message, a
  // minimum of 25 is above the running build 24 and gives the withdrawal text, while 24 isn't.
  // Values of the wrong type count as missing.
  const std::pair<const char*, std::string> przypadki[] = {
      {R"({"komunikat": "all", "komunikat_windows": "here", "minimalny_build_windows": 30})",
       "here"},
      {R"({"komunikat": "all", "komunikat_windows": ""})", "all"},
      {R"({"komunikat": 7, "minimalny_build_windows": 25})", wycofana},
      {R"({"minimalny_build_windows": 24})", ""},
      {R"({"minimalny_build_windows": "25"})", ""},
      {"[]", ""},
      {"{\"komunikat\": \"\xff\"}", ""},
      {"", ""},
  };
  for (const auto& [dokument, tekst] : przypadki)
    EXPECT_EQ(KanalAwaryjny::tresc(dokument).toStdString(), tekst) << dokument;
}

TEST(KanalAwaryjny, IsSilentWithoutAGoodAnswer) {
  SerwerTls serwer;
  KanalAwaryjny kanal;
  const QByteArray dokument = R"({"komunikat": "careful"})";
  serwer.odpowiedzi["/stan.json"] = odpowiedzHttp(dokument);
  poczekaj(kanal.sprawdz());
  // The message has to be there first, or the empty ones below would prove nothing.
  EXPECT_EQ(kanal.komunikat(), "careful");
  // Each bad answer clears the old message, even a 404 that carries the good document.
  for (const QByteArray& odpowiedz :
       {odpowiedzHttp(dokument, "404 Not Found"), QByteArray(), odpowiedzHttp("<html>")}) {
    serwer.odpowiedzi["/stan.json"] = odpowiedz;
    poczekaj(kanal.sprawdz());
    EXPECT_EQ(kanal.komunikat(), "");
  }
}

}  // namespace
}  // namespace muravel::interfejs
