/*
 * Checks the call that verifies an installer's detached signature against a public key, both
 * passed as base64 text. The fixture signs 100,000 bytes with a fresh key pair and writes them to
 * a file; the tests then change the file or the texts. A signature that does not match gives
 * false, while input that cannot be checked at all is an error.
 */
#include <gmock/gmock.h>
#include <sodium.h>

#include "katalog_probny.h"
#include "muravel-ffi/klient.h"
#include "platforma/pliki.h"
#include "support/base64.h"
#include "tekst_bledu.h"

namespace muravel {
namespace {

using testing::StartsWith;

template <std::size_t N>
std::string base64(const std::array<unsigned char, N>& bajty) {
  std::string tekst;
  dopisz_base64(tekst, std::as_bytes(std::span(bajty)));
  return tekst;
}

class PodpisAktualizacji : public testing::Test {
 protected:
  PodpisAktualizacji() {
    std::array<unsigned char, crypto_sign_PUBLICKEYBYTES> klucz;
    std::array<unsigned char, crypto_sign_SECRETKEYBYTES> tajny;
    std::array<unsigned char, crypto_sign_BYTES> podpis;
    crypto_sign_keypair(klucz.data(), tajny.data());
    // The length is not asked for, since a detached signature has a fixed size of
    // crypto_sign_BYTES.
    crypto_sign_detached(podpis.data(), nullptr,
                         reinterpret_cast<const unsigned char*>(tresc_.data()), tresc_.size(),
                         tajny.data());
    dobry_ = {.podpis = base64(podpis), .klucz = base64(klucz)};
    zapisz(plik_, tresc_);
  }

  bool zgodny(const PodpisPliku& podpis) {
    return zawolaj<funkcje::podpis_aktualizacji_ok>(plik_, podpis);
  }
  std::string blad(const PodpisPliku& podpis) {
    return tekst_bledu([&] { zgodny(podpis); });
  }

  const KatalogProbny katalog_;
  const std::filesystem::path plik_ = katalog_ / "instalator.exe";
  const std::string tresc_ = std::string(100'000, 'a');
  PodpisPliku dobry_;
};

TEST_F(PodpisAktualizacji, BelongsToThisFileAndKey) {
  EXPECT_TRUE(zgodny(dobry_));
  // Line breaks and spaces around either text are ignored, as when it was read from a file.
  EXPECT_TRUE(zgodny({.podpis = " " + dobry_.podpis + "\r\n", .klucz = "\n" + dobry_.klucz}));
  // The length is right, so this is a mismatch and not an error.
  EXPECT_FALSE(zgodny({.podpis = base64(std::array<unsigned char, 64>{}), .klucz = dobry_.klucz}));
  std::string zmieniona = tresc_;
  zmieniona[50'000] = 'b';
  zapisz(plik_, zmieniona);
  EXPECT_FALSE(zgodny(dobry_));
}

TEST_F(PodpisAktualizacji, WhatCantBeCheckedIsAnError) {
  const std::string zera31 = base64(std::array<unsigned char, 31>{}),
                    zera32 = base64(std::array<unsigned char, 32>{}),
                    zera65 = base64(std::array<unsigned char, 65>{});
  // Both texts are bad, and the key is the one reported, because it is examined before the
  // signature.
  EXPECT_THAT(blad({.podpis = "?", .klucz = "?"}), StartsWith("klucz: "));
  EXPECT_EQ(blad({.podpis = "?", .klucz = zera31}), "klucz ma 31 bajtów zamiast 32");
  EXPECT_THAT(blad({.podpis = "?", .klucz = zera32}), StartsWith("klucz: "));
  EXPECT_THAT(blad({.podpis = "?", .klucz = dobry_.klucz}), StartsWith("podpis: "));
  // With the file gone, a signature of the wrong length is still reported first: the file is read
  // only after both texts have passed.
  std::filesystem::remove(plik_);
  EXPECT_EQ(blad({.podpis = zera65, .klucz = dobry_.klucz}), "podpis ma 65 bajtów zamiast 64");
  EXPECT_EQ(blad(dobry_), plik_.string() + ": " + BladSystemu(ENOENT).tekst());
}

}  // namespace
}  // namespace muravel
