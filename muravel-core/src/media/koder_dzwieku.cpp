/*
 * Feeds a sound source to an encoder piece by piece, so that a film's sound can keep pace with its
 * picture. The encoder is opened with the source's rate and channel count, then koduj_do reads,
 * wraps and sends one frame at a time. zakodowane_ is both the next place to read and the next
 * time stamp, so it moves on only after a frame was sent.
 */
#include "media/koder_dzwieku.h"

#include <algorithm>
#include <limits>

namespace muravel {
namespace {

Wlasny<AVCodecContext> otworz_koder(const Kontener& kontener, const ZrodloDzwieku& dzwiek,
                                    const KodekDzwieku& wybrany) {
  auto kodek = nowy_koder(wybrany.nazwa, kontener);
  kodek->sample_rate = static_cast<int>(dzwiek.czestotliwosc());
  kodek->time_base = {1, kodek->sample_rate};
  kodek->sample_fmt = wybrany.probki;
  kodek->bit_rate = wybrany.przeplywnosc;
  // Only 24 of the 32 bits carry sound, as wypelnij_ramke fills them.
  if (wybrany.probki == AV_SAMPLE_FMT_S32) kodek->bits_per_raw_sample = 24;
  av_channel_layout_default(&kodek->ch_layout, std::max(static_cast<int>(dzwiek.kanalow()), 1));
  sprawdz(avcodec_open2(kodek.get(), nullptr, nullptr));
  return kodek;
}

}  // namespace

KoderDzwieku::KoderDzwieku(Kontener& kontener, ZrodloDzwieku& dzwiek, const KodekDzwieku& kodek)
    : dzwiek_(dzwiek),
      koder_(kontener, otworz_koder(kontener, dzwiek, kodek)),
      ramka_(av_frame_alloc()) {}

void KoderDzwieku::koduj_do(double sekunda) {
  const auto koniec = nasycona<std::int64_t>(sekunda * dzwiek_.czestotliwosc());
  // Whole frames go in, so the last may reach past the second: with 1024 samples at 48000 Hz, 0.04
  // s is 1920 samples and takes two frames, up to 2048.
  while (zakodowane_ < std::min(koniec, dzwiek_.ramek())) {
    wypelnij_ramke();
    koder_.dodaj(*ramka_);
    zakodowane_ += ramka_->nb_samples;
  }
}

void KoderDzwieku::zakoncz() {
  koduj_do(std::numeric_limits<double>::infinity());
  koder_.zakoncz();
}

void KoderDzwieku::wypelnij_ramke() {
  const AVCodecContext& kodek = koder_.kodek();
  // A frame size of 0 means that the encoder takes any number, as PCM does.
  const Kanaly kanaly = dzwiek_.czytaj(zakodowane_, kodek.frame_size > 0 ? kodek.frame_size : 4096);
  av_frame_unref(ramka_.get());  // the encoder may still hold the one before
  ramka_->nb_samples = static_cast<int>(kanaly.at(0).size());
  ramka_->format = kodek.sample_fmt;
  ramka_->sample_rate = kodek.sample_rate;
  ramka_->pts = zakodowane_;
  sprawdz(av_channel_layout_copy(&ramka_->ch_layout, &kodek.ch_layout));
  sprawdz(av_frame_get_buffer(ramka_.get(), 0));

  for (std::size_t k = 0; k < kanaly.size(); ++k) {
    if (kodek.sample_fmt == AV_SAMPLE_FMT_FLTP) {
      std::ranges::copy(kanaly[k], reinterpret_cast<float*>(ramka_->extended_data[k]));
    } else {
      // Channel k starts at sample k and steps over the others: stereo fills 0, 2, 4 and then 1,
      // 3, 5.
      auto* probka = reinterpret_cast<std::int32_t*>(ramka_->data[0]) + k;
      for (const float x : kanaly[k]) {
        *probka = calkowita_probka<24>(x) * 256;  // in the upper bits
        probka += kanaly.size();
      }
    }
  }
}

}  // namespace muravel
