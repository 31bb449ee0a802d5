#include "media/miejsca_klatek.h"

#include <algorithm>
#include <string_view>
#include <utility>

#include "wspolne/liczby.h"

namespace muravel {
namespace {

// Vorbis mixes long and short blocks. What each of them gives is a multiple of a quarter of a short
// one, whose size the first header tells.
std::optional<std::int64_t> krok_vorbis(const AVCodecParameters& parametry) {
  constexpr std::string_view poczatek = "\x01vorbis";
  constexpr std::size_t rozmiary_blokow = 28;
  if (parametry.codec_id != AV_CODEC_ID_VORBIS || parametry.extradata_size <= 0)
    return std::nullopt;
  const std::string_view naglowki(reinterpret_cast<const char*>(parametry.extradata),
                                  static_cast<std::size_t>(parametry.extradata_size));
  const std::size_t pierwszy = naglowki.find(poczatek);
  if (pierwszy == naglowki.npos || naglowki.size() <= pierwszy + rozmiary_blokow)
    return std::nullopt;
  return std::max(1, (1 << (naglowki[pierwszy + rozmiary_blokow] & 15)) / 4);
}

// Joined transport streams count anew, or from another hour: that is no gap.
double koniec_pliku(const AVFormatContext& plik) {
  if (plik.iformat->flags & AVFMT_TS_DISCONT) return 0;
  return plik.duration > 0 ? double(plik.duration) / AV_TIME_BASE + 1 : 86400;
}

}  // namespace

bool pcm(const AVCodecParameters& parametry) {
  return std::string_view(avcodec_get_name(parametry.codec_id)).starts_with("pcm_");
}

MiejscaKlatek::MiejscaKlatek(const AVFormatContext& plik, const AVStream& strumien)
    : jednostka_(strumien.time_base),
      najdalej_(koniec_pliku(plik)),
      siatka_znana_(pcm(*strumien.codecpar)) {
  if (const auto krok = krok_vorbis(*strumien.codecpar)) {
    siatka_ = {0, *krok};
    siatka_znana_ = true;
  }
}

std::int64_t MiejscaKlatek::pierwszej(const AVFrame& klatka, std::int64_t domyslne) {
  if (czestotliwosc_ == 0) czestotliwosc_ = klatka.sample_rate;
  const auto czas = znacznik(klatka);
  if (!poczatek_) poczatek_ = czas;
  koniec_poprzedniej_ = czas ? std::optional(*czas + ramek(klatka)) : std::nullopt;
  if (od_poczatku_) return 0;
  return czas ? wedlug_czasu(*czas) : domyslne;
}

std::int64_t MiejscaKlatek::kolejnej(const AVFrame& klatka, std::int64_t za) {
  const auto czas = znacznik(klatka);
  const auto poprzednia = std::exchange(koniec_poprzedniej_,
                                        czas ? std::optional(*czas + ramek(klatka)) : std::nullopt);
  if (od_poczatku_) poznaj(czas, ramek(klatka), za);
  if (!czas || !poprzednia || !znane()) return za;
  // Times are rounded, and clocks drift: only missing packets make a gap, once their sum is heard.
  const std::int64_t hz = czestotliwosc_, miejsce = wedlug_czasu(*czas);
  const bool przerwa = *czas - *poprzednia > hz / 200 && miejsce - za > hz / 10;
  return przerwa && double(miejsce) < najdalej_ * double(hz) ? miejsce : za;
}

std::optional<std::int64_t> MiejscaKlatek::znacznik(const AVFrame& klatka) const {
  if (klatka.best_effort_timestamp == AV_NOPTS_VALUE) return std::nullopt;
  constexpr std::int64_t rozsadny = std::int64_t{1} << 60;  // a damaged one may be any number
  return std::clamp(av_rescale_q_rnd(klatka.best_effort_timestamp, jednostka_, {1, czestotliwosc_},
                                     AV_ROUND_NEAR_INF),
                    -rozsadny, rozsadny);
}

// Time stamps may be rounded to milliseconds; the grid tells the sample.
std::int64_t MiejscaKlatek::wedlug_czasu(std::int64_t znacznik) const {
  const std::int64_t ramka = znacznik - poczatek();
  if (!siatka_) return ramka;
  const auto [od, rozmiar] = *siatka_;
  return od + rozmiar * najblizsza_calkowita(double(ramka - od) / double(rozmiar));
}

// The first frame's own time may not count what its decoder cut off. Two equal frames after it show
// how long all of them are.
void MiejscaKlatek::poznaj(std::optional<std::int64_t> znacznik, std::int64_t ile,
                           std::int64_t za) {
  if (!zakotwiczone_ && znacznik) poczatek_ = *znacznik - za;
  zakotwiczone_ = true;
  if (siatka_znana_) return;
  siatka_znana_ = siatka_.has_value();
  if (!siatka_)
    siatka_ = {za, ile};
  else if (siatka_->rozmiar != ile)
    siatka_.reset();
}

}  // namespace muravel
