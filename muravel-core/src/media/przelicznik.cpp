/*
 * Hands out decoded sound in the wanted form, and converts only when a frame differs from it. Each
 * frame's form is compared with the last one, and a change sets up a new resampler or none. The
 * result is a list of spans that point into the frame itself or into miejsce_, which the next
 * conversion overwrites.
 */
#include "media/przelicznik.h"

extern "C" {
#include <libswresample/swresample.h>
}

#include <algorithm>

namespace muravel {

std::span<std::span<const float>> Przelicznik::przelicz(const AVFrame* klatka) {
  if (klatka) dopasuj(*klatka);
  int ramek = klatka ? klatka->nb_samples : 0;
  if (swr_) {
    ramek = zamien(klatka, ramek);
    klatka = miejsce_.get();
  }
  blok_.clear();
  // With neither a frame nor a resampler, ramek is 0 and the null klatka isn't touched.
  for (int k = 0; ramek > 0 && k < wyjscie_.kanalow; ++k)
    blok_.emplace_back(reinterpret_cast<const float*>(klatka->extended_data[k]), ramek);
  return blok_;
}

// Some recordings change their form on the way.
void Przelicznik::dopasuj(const AVFrame& klatka) {
  const FormatDzwieku nowe{klatka.format, klatka.sample_rate, klatka.ch_layout.nb_channels};
  if (nowe == wejscie_) return;
  wejscie_ = nowe;
  swr_.reset();
  if (nowe == wyjscie_) return;

  AVChannelLayout z = klatka.ch_layout;
  if (z.order == AV_CHANNEL_ORDER_UNSPEC) av_channel_layout_default(&z, nowe.kanalow);
  AVChannelLayout na = z;
  // With equal counts the layout stays as it is, so only the sample format and rate change.
  if (nowe.kanalow != wyjscie_.kanalow) av_channel_layout_default(&na, wyjscie_.kanalow);

  SwrContext* swr = nullptr;
  sprawdz(swr_alloc_set_opts2(&swr, &na, static_cast<AVSampleFormat>(wyjscie_.probki),
                              wyjscie_.czestotliwosc, &z, static_cast<AVSampleFormat>(nowe.probki),
                              nowe.czestotliwosc, 0, nullptr));
  swr_.reset(swr);
  // Channels are mixed by where they lie in space. Recorders with many microphones don't say: then
  // every output channel is the average of all.
  const bool wiadomo = z.order != AV_CHANNEL_ORDER_UNSPEC && na.order != AV_CHANNEL_ORDER_UNSPEC;
  if (nowe.kanalow != wyjscie_.kanalow && !wiadomo) {
    // One weight for each pair of input and output: four microphones into two channels make eight
    // weights of 0.25. The matrix has to be set before swr_init.
    const std::vector<double> srednia(nowe.kanalow * wyjscie_.kanalow, 1.0 / nowe.kanalow);
    sprawdz(swr_set_matrix(swr, srednia.data(), nowe.kanalow));
  }
  sprawdz(swr_init(swr));
}

int Przelicznik::zamien(const AVFrame* klatka, int ramek) {
  // At least 4096, so that small frames of changing size don't need a new buffer each time.
  const int wyjdzie = std::max(sprawdz(swr_get_out_samples(swr_.get(), ramek)), 4096);
  if (!miejsce_ || miejsce_->nb_samples < wyjdzie) {
    miejsce_.reset(av_frame_alloc());
    miejsce_->format = wyjscie_.probki;
    miejsce_->nb_samples = wyjdzie;
    miejsce_->ch_layout.nb_channels = wyjscie_.kanalow;
    sprawdz(av_frame_get_buffer(miejsce_.get(), 0));
  }
  // A null source makes swr_convert give out what it still holds.
  const auto zrodlo = klatka ? const_cast<const std::uint8_t**>(klatka->extended_data) : nullptr;
  return sprawdz(
      swr_convert(swr_.get(), miejsce_->extended_data, miejsce_->nb_samples, zrodlo, ramek));
}

}  // namespace muravel
