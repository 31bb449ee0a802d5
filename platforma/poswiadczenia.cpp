/*
 * Reads and stores the user's secrets through libsecret's blocking calls. The lookup, the search
 * and the store share one schema and the same pair of attributes, so that what is stored under a
 * pair is found under it again. Reading and storing hand their GError to sprawdz, which turns it
 * into an exception; the question whether the store is open ignores errors and answers with a
 * bool.
 */
#include "platforma/poswiadczenia.h"

#include <libsecret/secret.h>

#include <memory>

#include "wspolne/bledy.h"

namespace muravel {
namespace {

// A locked store doesn't tell the schema of what it holds: who compared names found nothing there.
constexpr SecretSchema schemat = {.name = "muravel.poswiadczenie",
                                  .flags = SECRET_SCHEMA_DONT_MATCH_NAME,
                                  .attributes = {{"usluga", SECRET_SCHEMA_ATTRIBUTE_STRING},
                                                 {"uzytkownik", SECRET_SCHEMA_ATTRIBUTE_STRING}}};

// Takes the error over, so that it is freed as the throw leaves this function; null means that the
// call succeeded.
void sprawdz(GError* blad) {
  if (!blad) return;
  const std::unique_ptr<GError, decltype(&g_error_free)> wlasny(blad, g_error_free);
  throw Blad(bledy::pek_nie_dziala, {wlasny->message});
}

}  // namespace

std::optional<std::string> odczytaj_poswiadczenie(const Poswiadczenie& nazwa) {
  GError* blad = nullptr;
  const std::unique_ptr<char, decltype(&secret_password_free)> sekret(
      secret_password_lookup_sync(&schemat, nullptr, &blad, "usluga", nazwa.usluga.c_str(),
                                  "uzytkownik", nazwa.uzytkownik.c_str(), nullptr),
      secret_password_free);
  sprawdz(blad);
  // No secret and no error can mean two things: there is no such entry, or it is locked. The
  // search below tells them apart, since it lists locked items too and, without the unlock flag,
  // doesn't ask the user.
  if (sekret) return sekret.get();

  // The store gives nothing either when the user doesn't unlock it.
  GList* const zamkniete = secret_password_search_sync(&schemat, SECRET_SEARCH_NONE, nullptr, &blad,
                                                       "usluga", nazwa.usluga.c_str(), "uzytkownik",
                                                       nazwa.uzytkownik.c_str(), nullptr);
  sprawdz(blad);
  if (!zamkniete) return std::nullopt;
  g_list_free_full(zamkniete, g_object_unref);
  throw Blad(bledy::zamkniety_pek);
}

bool otwarty_magazyn_poswiadczen() {
  SecretService* magazyn = secret_service_get_sync(SECRET_SERVICE_NONE, nullptr, nullptr);
  if (!magazyn) return true;  // nobody is there who could ask
  SecretCollection* pek = secret_collection_for_alias_sync(
      magazyn, SECRET_COLLECTION_DEFAULT, SECRET_COLLECTION_NONE, nullptr, nullptr);
  // Without a default collection there is nothing open, so the answer is false.
  const bool otwarty = pek && !secret_collection_get_locked(pek);
  g_clear_object(&pek);
  g_clear_object(&magazyn);
  return otwarty;
}

void zapisz_poswiadczenie(const Poswiadczenie& nazwa, const std::string& sekret) {
  GError* blad = nullptr;
  // The boolean result can be dropped, because a failure sets blad as well.
  secret_password_store_sync(&schemat, SECRET_COLLECTION_DEFAULT, "Muravel", sekret.c_str(),
                             nullptr, &blad, "usluga", nazwa.usluga.c_str(), "uzytkownik",
                             nazwa.uzytkownik.c_str(), nullptr);
  sprawdz(blad);
}

}  // namespace muravel
