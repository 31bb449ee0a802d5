/*
 * Computes SHA-256 digests, of bytes in memory in one go and of files a megabyte at a time, and
 * writes digests as hexadecimal text. A hash object takes the pieces in order and then gives its
 * result once.
 */
#include "support/skrot.h"

#include <openssl/evp.h>

#include <memory>
#include <new>
#include <vector>

#include "platforma/pliki.h"

namespace muravel {
namespace {

// By OpenSSL, which uses the processor's SHA instructions: models are gigabytes, and libsodium's
// plain code takes ten times as long.
class Sha256 {
 public:
  Sha256() : stan_(EVP_MD_CTX_new()) {
    // When the second call fails, `stan_` already owns the context and frees it.
    if (!stan_ || !EVP_DigestInit_ex(stan_.get(), EVP_sha256(), nullptr)) throw std::bad_alloc();
  }
  void dodaj(std::span<const std::byte> bajty) {
    EVP_DigestUpdate(stan_.get(), bajty.data(), bajty.size());
  }
  // This closes the context: neither `dodaj` nor `wynik` may follow.
  Skrot wynik() {
    Skrot skrot;
    EVP_DigestFinal_ex(stan_.get(), reinterpret_cast<unsigned char*>(skrot.data()), nullptr);
    return skrot;
  }

 private:
  struct Zwolnij {
    void operator()(EVP_MD_CTX* stan) const { EVP_MD_CTX_free(stan); }
  };
  std::unique_ptr<EVP_MD_CTX, Zwolnij> stan_;
};

}  // namespace

Skrot sha256(std::string_view bajty) {
  Sha256 sha;
  sha.dodaj(std::as_bytes(std::span(bajty)));
  return sha.wynik();
}

std::string sha256_pliku(const std::filesystem::path& sciezka) {
  return sha256_pliku(Plik::do_odczytu(sciezka));
}

std::string sha256_pliku(const Plik& plik) {
  std::vector<std::byte> bufor(std::size_t{1} << 20);
  Sha256 sha;
  std::uint64_t wczytane = 0;
  // The position moves by what really came, so a short read goes on where it stopped; 0 ends the
  // loop.
  while (const std::size_t ile = plik.czytaj(bufor, wczytane)) {
    sha.dodaj(std::span(bufor).first(ile));
    wczytane += ile;
  }
  return hex_male(sha.wynik());
}

std::string hex_male(std::span<const std::byte> bajty) {
  constexpr std::string_view cyfry = "0123456789abcdef";
  std::string tekst;
  tekst.reserve(2 * bajty.size());
  for (const std::byte bajt : bajty) {
    // The high half comes first: 0x2f becomes "2f".
    tekst += cyfry[std::to_integer<std::size_t>(bajt >> 4)];
    tekst += cyfry[std::to_integer<std::size_t>(bajt & std::byte{15})];
  }
  return tekst;
}

}  // namespace muravel
