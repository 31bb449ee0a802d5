#include "upload/sekret.h"

#include <array>
#include <mutex>

#include "platforma/losowe.h"
#include "platforma/poswiadczenia.h"
#include "support/base64.h"

namespace muravel {
namespace {

const Poswiadczenie nazwa{"app.muravel.urzadzenie", "muravel"};

// 43 characters that stand in an address as they are.
std::string nowy_sekret() {
  std::array<std::byte, 32> bajty;
  losowe_bajty(bajty);
  std::string sekret;
  dopisz_base64(sekret, bajty);
  sekret.resize(sekret.find('='));
  for (char& znak : sekret) {
    if (znak == '+') znak = '-';
    if (znak == '/') znak = '_';
  }
  return sekret;
}

// The lock is held while one is made: two first callers must not make two.
class Sekret {
 public:
  std::optional<std::string> odczytaj() {
    const std::lock_guard straz(blokada_);
    return z_magazynu();
  }

  std::string zapewnij() {
    const std::lock_guard straz(blokada_);
    // One that only can't be read now isn't replaced: what was sent with it belongs to it.
    if (const auto sekret = z_magazynu()) return *sekret;
    const std::string nowy = nowy_sekret();
    zapisz_poswiadczenie(nazwa, nowy);
    znany_ = nowy;
    return nowy;
  }

 private:
  std::optional<std::string> z_magazynu() {
    if (!znany_) znany_ = odczytaj_poswiadczenie(nazwa);
    return znany_;
  }

  std::mutex blokada_;
  std::optional<std::string> znany_;
};

Sekret& sekret() {
  static auto& sekret = *new Sekret;
  return sekret;
}

}  // namespace

std::optional<std::string> odczytaj_sekret_urzadzenia() { return sekret().odczytaj(); }

std::string zapewnij_sekret_urzadzenia() { return sekret().zapewnij(); }

}  // namespace muravel
