// The colours of the whole interface.
#pragma once
#include <QColor>
#include <cstdint>
#include <optional>

namespace muravel::interfejs {

enum class Tryb;

constexpr QColor argb(std::uint32_t kolor) {
  return QColor(kolor >> 16 & 255, kolor >> 8 & 255, kolor & 255, kolor >> 24);
}

namespace Barwy {
inline constexpr QColor tekst = argb(0xFFF0F3F8);       // text and icons
inline constexpr QColor tekstCichy = argb(0xFF9BA5B4);  // captions, hints, what is disabled
inline constexpr QColor tlo = argb(0xFF0B0D11);         // below everything
inline constexpr QColor studnia = argb(0xFF050609);     // behind pictures
inline constexpr QColor dymek = argb(0xFF1F242D);       // tooltips
inline constexpr QColor niebieski = argb(0xFF0000FF);   // Cleanup; primary answers
inline constexpr QColor czerwony = argb(0xFFFF0000);    // Digest
inline constexpr QColor niebieskiJasny = argb(0xFF3D5BFF);
inline constexpr QColor czerwonyJasny = argb(0xFFFF4A3A);
inline constexpr QColor fiolet = argb(0xFFC04DFF);       // what was edited or moved by hand
inline constexpr QColor roz = argb(0xFFFF2E88);          // removing what is selected
inline constexpr QColor ostrzezenie = argb(0xFFFFD400);  // warnings; third level of confidence
inline constexpr QColor alarm = argb(0xFFFF3030);        // errors; lowest level of confidence
inline constexpr QColor zielony = argb(0xFF00FF57);      // success; highest level of confidence
inline constexpr QColor limonka = argb(0xFFBFFF00);      // second level of confidence
inline constexpr QColor innaSciezka = argb(0xFF8A93A3);  // sound that the cut wasn't made from
inline constexpr QColor szklo = argb(0x14FFFFFF);
inline constexpr QColor szkloMocne = argb(0x1CFFFFFF);
inline constexpr QColor szkloNad = argb(0x26FFFFFF);        // under the pointer
inline constexpr QColor szkloWcisniete = argb(0x33FFFFFF);  // pressed
}  // namespace Barwy

// The accent of a mode, and its lit variant; without a mode both are the text's colour.
QColor akcent(std::optional<Tryb> tryb);
QColor akcentLit(std::optional<Tryb> tryb);
QColor barwaFali(Tryb tryb);  // of the track that was cut

QColor kryjaca(QColor kolor, double krycie);        // the same colour, so opaque
QColor mieszanka(QColor z, QColor ku, double ile);  // `ile` of the way from one to the other
QColor nalozona(QColor wierzch, QColor spod);       // one colour over another
inline QColor biel(double krycie) { return kryjaca(Qt::white, krycie); }
inline QColor czern(double krycie) { return kryjaca(Qt::black, krycie); }

}  // namespace muravel::interfejs
