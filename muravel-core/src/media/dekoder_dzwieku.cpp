/*
 * Decodes one track into blocks of float samples at the wanted rate and channels. The constructor
 * already decodes the first frame, because the resampler is set up from it. `dalej` then takes
 * frames from `nastepna`, which puts silence where `MiejscaKlatek` finds a gap, and feeds the
 * resampler until it yields samples; `wydaj` cuts them at the wanted end. After the last frame a
 * null one fetches what the resampler still holds.
 */
#include "media/dekoder_dzwieku.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "media/blad_mediow.h"
#include "media/dekoder_strumienia.h"
#include "media/miejsca_klatek.h"
#include "media/przelicznik.h"
#include "wspolne/liczby.h"

namespace muravel {
namespace {

int wybierz_strumien(AVFormatContext& wejscie, const std::filesystem::path& plik,
                     std::optional<std::int32_t> wybrany) {
  if (wybrany) return strumien_dzwieku(wejscie, *wybrany).index;
  // Phones write a second track that only they can decode: the best of the others is meant.
  const AVCodec* dekoder = nullptr;
  int indeks = av_find_best_stream(&wejscie, AVMEDIA_TYPE_AUDIO, -1, -1, &dekoder, 0);
  // When no track can be decoded, one is still looked for without asking for a decoder. `otworz`
  // can then name its codec instead of reporting that there is no sound.
  if (indeks == AVERROR_DECODER_NOT_FOUND)
    indeks = av_find_best_stream(&wejscie, AVMEDIA_TYPE_AUDIO, -1, -1, nullptr, 0);
  if (indeks < 0) throw BladMediow::bez_dzwieku(plik);
  return indeks;
}

DekoderStrumienia otworz(const std::filesystem::path& plik, std::optional<std::int32_t> wybrany) {
  auto wejscie = poznaj_plik(plik);
  const int indeks = wybierz_strumien(*wejscie, plik, wybrany);
  // Read before `wejscie` is moved into the decoder: the handler below couldn't get at it any
  // more.
  const std::string kodek = nazwa_kodeka(*wejscie->streams[indeks]->codecpar);
  try {
    return DekoderStrumienia(std::move(wejscie), indeks);
  } catch (const BladFfmpeg&) {
    throw BladMediow::nieznany_kodek(plik, kodek);
  }
}

// The first frame knows the recording's own form better than its header; a recording without any
// has only that.
FormatDzwieku wybierz_format(const OpcjeDekodowania& opcje, const AVCodecParameters& naglowek,
                             const AVFrame* klatka) {
  const int czestotliwosc = klatka ? klatka->sample_rate : naglowek.sample_rate;
  const int kanalow = klatka ? klatka->ch_layout.nb_channels : naglowek.ch_layout.nb_channels;
  // A damaged header may claim any rate; converting from it could fill the memory.
  if (czestotliwosc < 1000 || czestotliwosc > 3'000'000) throw BladFfmpeg(AVERROR_INVALIDDATA);
  return {.czestotliwosc = static_cast<int>(opcje.czestotliwosc.value_or(czestotliwosc)),
          .kanalow = opcje.kanalow.value_or(kanalow)};
}

}  // namespace

struct DekoderDzwieku::Stan {
  Stan(const std::filesystem::path& plik, OpcjeDekodowania o)
      : opcje(std::move(o)),
        dekoder(otworz(plik, opcje.strumien)),
        klatka(dekoder.dalej()),
        kanalow_nagrania(klatka ? klatka->ch_layout.nb_channels
                                : dekoder.strumien().codecpar->ch_layout.nb_channels),
        poczatek(klatka ? dekoder.czas(*klatka) : 0),
        przelicznik(wybierz_format(opcje, *dekoder.strumien().codecpar, klatka)),
        miejsca(dekoder.wejscie(), dekoder.strumien()),
        najwyzej(opcje.koniec ? ramek_w(*opcje.koniec)
                              : std::numeric_limits<std::uint64_t>::max()) {
    if (klatka) miejsca.pierwszej(*klatka, 0);
  }

  const AVFrame* nastepna();
  const AVFrame* cisza(std::int64_t ile);
  WidokKanalow wydaj(std::span<std::span<const float>> blok);
  std::uint64_t ramek_w(double sekund) const {
    return najblizsza_calkowita<std::uint64_t>(sekund * przelicznik.wyjscie().czestotliwosc);
  }

  // The order of these fields matters, as they are initialised in it: `dekoder` needs `opcje`,
  // `przelicznik` needs `klatka`, and `najwyzej` needs the output rate of `przelicznik`.
  OpcjeDekodowania opcje;
  DekoderStrumienia dekoder;
  const AVFrame* klatka;  // none at the end
  int kanalow_nagrania;
  double poczatek;
  bool wydana = false;  // `klatka`
  Przelicznik przelicznik;
  MiejscaKlatek miejsca;
  std::int64_t za = 0;       // where the latest frame ended, as `miejsca` counts
  std::int64_t cichych = 0;  // samples that are missing before `klatka`
  Wlasny<AVFrame> cicha;
  std::uint64_t najwyzej, wydanych = 0;  // samples of each channel
};

// None at the end.
const AVFrame* DekoderDzwieku::Stan::nastepna() {
  // A new frame is fetched only when the last one was given out; otherwise it still waits behind
  // its silence. The constructor's frame starts as not given out, so it comes first.
  if (std::exchange(wydana, true)) {
    klatka = dekoder.dalej();
    if (klatka && !opcje.bez_przerw) cichych = miejsca.kolejnej(*klatka, za) - za;
  }
  // A gap of 100000 samples gives silent frames of 65536 and 34464, then the waiting frame.
  // Overlapping frames make `cichych` negative, which adds no silence.
  const AVFrame* const wynik =
      cichych > 0 ? cisza(std::min<std::int64_t>(cichych, 1 << 16)) : klatka;
  wydana = wynik == klatka;
  if (wynik) za += miejsca.ramek(*wynik);
  return wynik;
}

const AVFrame* DekoderDzwieku::Stan::cisza(std::int64_t ile) {
  // Takes format and channels from the waiting frame, so that the resampler gets silence in the
  // same form as the sound. `klatka` can't be null here, since a gap is only measured before a
  // frame.
  cichych -= ile;
  cicha.reset(av_frame_alloc());
  cicha->format = klatka->format;
  cicha->sample_rate = miejsca.czestotliwosc();
  cicha->nb_samples = static_cast<int>(ile);
  sprawdz(av_channel_layout_copy(&cicha->ch_layout, &klatka->ch_layout));
  sprawdz(av_frame_get_buffer(cicha.get(), 0));
  av_samples_set_silence(cicha->extended_data, 0, cicha->nb_samples, cicha->ch_layout.nb_channels,
                         static_cast<AVSampleFormat>(cicha->format));
  return cicha.get();
}

// Leaves out what lies beyond the wanted end.
WidokKanalow DekoderDzwieku::Stan::wydaj(std::span<std::span<const float>> blok) {
  // The subtraction can't wrap, because `dalej` calls this only below the limit. With 120000
  // wanted and 119000 given, a block of 1024 is cut to 1000 by shortening its spans; no sample is
  // copied.
  const std::size_t ramek = std::min<std::uint64_t>(blok[0].size(), najwyzej - wydanych);
  for (auto& kanal : blok) kanal = kanal.first(ramek);
  wydanych += ramek;
  return blok;
}

DekoderDzwieku::DekoderDzwieku(const std::filesystem::path& plik, OpcjeDekodowania opcje) try
    : stan_(std::make_unique<Stan>(plik, std::move(opcje))) {
} catch (const BladFfmpeg& blad) {  // nothing in it can be decoded
  throw BladMediow::nie_otwarto(plik, blad);
}

// Defined here because the unique_ptr needs the complete `Stan` to delete it.
DekoderDzwieku::~DekoderDzwieku() = default;

std::uint32_t DekoderDzwieku::czestotliwosc() const {
  return static_cast<std::uint32_t>(stan_->przelicznik.wyjscie().czestotliwosc);
}

std::uint16_t DekoderDzwieku::kanalow() const {
  return static_cast<std::uint16_t>(stan_->przelicznik.wyjscie().kanalow);
}

std::uint16_t DekoderDzwieku::kanalow_nagrania() const {
  return static_cast<std::uint16_t>(stan_->kanalow_nagrania);
}

double DekoderDzwieku::poczatek() const { return stan_->poczatek; }

std::size_t DekoderDzwieku::spodziewanych_ramek() const {
  const AVFormatContext& wejscie = stan_->dekoder.wejscie();
  const double trwanie =
      static_cast<double>(std::max<std::int64_t>(wejscie.duration, 0)) / AV_TIME_BASE;
  // A second is added to the claimed length and the sum is capped at a day. An unknown duration is
  // negative and counts as 0, which leaves one second.
  const std::uint64_t wedlug_czasu = stan_->ramek_w(std::min(trwanie + 1, 86400.0));
  // A header may claim anything. No codec keeps more than this in a byte.
  const std::int64_t rozmiar = std::max<std::int64_t>(avio_size(wejscie.pb), 0);
  // A file of 1000000 bytes with 2 channels allows at most 32000000 samples a channel. If the size
  // can't be told, the hint is 0.
  const std::uint64_t wedlug_rozmiaru = 64 * rozmiar / std::max<std::uint16_t>(kanalow(), 1);
  return std::min({wedlug_czasu, wedlug_rozmiaru, stan_->najwyzej});
}

WidokKanalow DekoderDzwieku::dalej() try {
  Stan& s = *stan_;
  while (s.wydanych < s.najwyzej) {
    s.opcje.przerwanie.sprawdz();
    const AVFrame* const klatka = s.nastepna();
    // An empty block isn't the end yet, as the resampler may hold samples back. Only a null frame
    // that yields nothing ends the loop, so it has to be passed on before the check.
    if (const auto blok = s.przelicznik.przelicz(klatka); !blok.empty()) return s.wydaj(blok);
    if (!klatka) break;
  }
  return {};
} catch (const BladFfmpeg& blad) {
  throw BladMediow::nie_doczytano(stan_->dekoder.wejscie().url, blad);
}

}  // namespace muravel
