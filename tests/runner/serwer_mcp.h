// The program's server and an assistant that calls it.
#pragma once
#include <nlohmann/json.hpp>

#include "runner/proces.h"

namespace muravel {

struct SerwerMcp {
  using json = nlohmann::json;

  // Sends one request as a single line of JSON. The id is raised first, so the first request has
  // id 1.
  void zapytaj(const char* metoda, const json& parametry) {
    const json prosba = {{"id", ++id}, {"method", metoda}, {"params", parametry}};
    proces->write((prosba.dump() + "\n").c_str());
  }
  // Nothing but messages may come before it.
  json wynik() {
    // Skips progress messages and takes the first one with an id, without comparing it, so each
    // answer must be read before the next request.
    for (;;) {
      const json odpowiedz = json::parse(proces->linia());
      if (odpowiedz.contains("id")) return odpowiedz.at("result");
      EXPECT_EQ(odpowiedz["method"], "notifications/progress");
    }
  }
  json wolaj(const char* metoda, const json& parametry) {
    zapytaj(metoda, parametry);
    return wynik();
  }

  void zacznij(const char* narzedzie, const json& argumenty) {
    // The token is taken before zapytaj raises the id: the first call has token 0 and id 1.
    zapytaj("tools/call",
            {{"name", narzedzie}, {"arguments", argumenty}, {"_meta", {{"progressToken", id}}}});
  }
  std::string tekst() { return wynik()["content"][0]["text"]; }
  std::string narzedzie(const char* nazwa, const json& argumenty) {
    zacznij(nazwa, argumenty);
    return tekst();
  }

  std::unique_ptr<Proces> proces;
  int id = 0;
};

}  // namespace muravel
