/*
 * Makes hexadecimal identifiers, one derived from the system's installation number and one from
 * random bytes.
 */
#include "interface/stan/uslugi/identyfikatory.h"

#include <QCryptographicHash>
#include <span>

#include "platforma/komputer.h"
#include "platforma/losowe.h"

namespace muravel::interfejs {

std::string odciskKomputera() {
  const auto numer = QByteArray::fromStdString("muravel:" + numer_instalacji_systemu());
  const QByteArray skrot = QCryptographicHash::hash(numer, QCryptographicHash::Sha256);
  // 32 hexadecimal digits keep 128 of the digest's 256 bits.
  return skrot.toHex().first(32).toStdString();
}

std::string losowyNumer(std::size_t bajtow) {
  QByteArray bajty(static_cast<qsizetype>(bajtow), 0);
  losowe_bajty(std::as_writable_bytes(std::span(bajty.data(), bajtow)));
  // 16 bytes give 32 characters.
  return bajty.toHex().toStdString();
}

}  // namespace muravel::interfejs
