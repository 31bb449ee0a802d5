/*
 * Writes a film: pictures are encoded as they arrive, and sound is either encoded from a source or
 * copied from a recording. Construction opens the first video encoder that works, adds the streams
 * and writes the header. Each added picture first pulls the sound up to its own end, then goes to
 * the encoder under the next number. Finishing drains the sound, the picture and the container in
 * that order, and the public steps that write run inside zapisujac_plik.
 */
#include "media/film.h"

extern "C" {
#include <libavutil/imgutils.h>
#include <libavutil/opt.h>
}

#include <fmt/format.h>

#include "media/koder_dzwieku.h"
#include "media/kopia_dzwieku.h"
#include "wspolne/bledy.h"

namespace muravel {
namespace {

struct KoderObrazu {
  const char* nazwa;
  AVPixelFormat piksele;
  std::vector<std::pair<const char*, const char*>> opcje = {};  // its own
};

// In the order of preference.
std::vector<KoderObrazu> kodery(const UstawieniaFilmu& film) {
  // As good and about as large as with "prores_ks", in a quarter of the time.
  const auto prores = [](const char* profil, AVPixelFormat piksele) {
    return std::vector{KoderObrazu{"prores", piksele, {{"profile", profil}, {"vendor", "apl0"}}}};
  };
  switch (film.kodek) {
    case KodekWideo::h264:
      return {{"h264_mf", AV_PIX_FMT_NV12, {{"rate_control", "cbr"}}},
              {"libopenh264", AV_PIX_FMT_YUV420P},
              // At these bit rates nobody can tell it from slower ones, which take three times as
              // long; faster ones smear skin.
              {"libx264", AV_PIX_FMT_YUV420P, {{"preset", "veryfast"}}}};
    case KodekWideo::prores_proxy:
      return prores("0", AV_PIX_FMT_YUV422P10);
    case KodekWideo::prores_lt:
      return prores("1", AV_PIX_FMT_YUV422P10);
    case KodekWideo::prores_standard:
      return prores("2", AV_PIX_FMT_YUV422P10);
    case KodekWideo::prores_hq:
      return prores("3", AV_PIX_FMT_YUV422P10);
    case KodekWideo::prores_4444:
      // The one profile here that can carry alpha, and it does so only when the film asks for it.
      return prores("4", film.alfa ? AV_PIX_FMT_YUVA444P10 : AV_PIX_FMT_YUV444P10);
  }
  return {};
}

Wlasny<AVCodecContext> otworz_koder(const Kontener& kontener, const UstawieniaFilmu& film,
                                    const KoderObrazu& wybrany) {
  const auto [licznik, mianownik] = film.klatek_na_sekunde;
  auto kodek = nowy_koder(wybrany.nazwa, kontener);
  kodek->width = film.szerokosc;
  kodek->height = film.wysokosc;
  kodek->pix_fmt = wybrany.piksele;
  kodek->framerate = {static_cast<int>(licznik), static_cast<int>(mianownik)};
  // One tick lasts one picture, so dodaj can use the plain numbers 0, 1, 2 as time stamps.
  kodek->time_base = av_inv_q(kodek->framerate);
  kodek->sample_aspect_ratio = {static_cast<int>(film.piksel.licznik),
                                static_cast<int>(film.piksel.mianownik)};
  kodek->color_range = AVCOL_RANGE_MPEG;
  kodek->color_primaries = static_cast<AVColorPrimaries>(film.barwy.podstawowe);
  kodek->color_trc = static_cast<AVColorTransferCharacteristic>(film.barwy.przejscie);
  kodek->colorspace = static_cast<AVColorSpace>(film.barwy.macierz);
  if (film.kodek == KodekWideo::h264) {
    kodek->bit_rate = std::max<std::int64_t>(film.przeplywnosc, 0);
    kodek->profile = 100;  // High
    // The distance between keyframes in pictures: 30 pictures and 0.5 keyframes a second give 60.
    // Rounding could give 0 where more keyframes than pictures are wanted, so 1 is the least.
    kodek->gop_size = std::max(
        static_cast<int>(std::lround(av_q2d(kodek->framerate) / film.kluczowych_na_sekunde)), 1);
  }
  // Has to happen before avcodec_open2. The child search reaches the options that belong to the
  // codec itself and not to the common context.
  for (const auto& [nazwa, wartosc] : wybrany.opcje)
    sprawdz(av_opt_set(kodek.get(), nazwa, wartosc, AV_OPT_SEARCH_CHILDREN));
  sprawdz(avcodec_open2(kodek.get(), nullptr, nullptr));
  return kodek;
}

// The first encoder that opens.
Wlasny<AVCodecContext> otworz_koder(const Kontener& kontener, const UstawieniaFilmu& film) {
  std::string powod;
  for (const KoderObrazu& koder : kodery(film)) {
    // A candidate that fails with BladFfmpeg makes way for the next, and powod keeps the reason of
    // the last one only. Other exceptions end the search at once.
    try {
      return otworz_koder(kontener, film, koder);
    } catch (const BladFfmpeg& blad) {
      powod = fmt::format("{}: {}", koder.nazwa, blad.tekst());
    }
  }
  throw BladEksportu(bledy::brak_kodera, {powod});
}

// ProRes films get uncompressed 24-bit sound. For h264 it is AAC, with 192 kbit/s for a single
// channel and 320 otherwise.
KodekDzwieku kodek_dzwieku(KodekWideo film, const ZrodloDzwieku& dzwiek) {
  if (film != KodekWideo::h264) return {"pcm_s24le", AV_SAMPLE_FMT_S32};
  return {"aac", AV_SAMPLE_FMT_FLTP, dzwiek.kanalow() == 1 ? 192'000 : 320'000};
}

// QuickTime files take tracks of nearly every kind.
const char* rodzaj_pliku(KodekWideo film, const DzwiekFilmu& dzwiek) {
  // A null source is still the pointer case, so a silent h264 film becomes mp4, while one with
  // copied tracks becomes mov.
  return film == KodekWideo::h264 && std::holds_alternative<ZrodloDzwieku*>(dzwiek) ? "mp4" : "mov";
}

}  // namespace

// Members are built in this order and destroyed in reverse. The encoders and the copy are given
// kontener, and format reads the pixel format of the opened obraz, so both must stay ahead of what
// uses them.
struct PisarzFilmu::Stan {
  Kontener kontener;
  Koder obraz;
  std::optional<KoderDzwieku> dzwiek;
  std::optional<KopiaDzwieku> kopia;
  FormatObrazu format;
  std::int64_t klatek = 0;

  Stan(const std::filesystem::path& cel, const UstawieniaFilmu& film, const DzwiekFilmu& slychac,
       Przerwanie przerwanie)
      : kontener(cel, rodzaj_pliku(film.kodek, slychac), std::move(przerwanie)),
        obraz(kontener, otworz_koder(kontener, film)),
        format{film.szerokosc, film.wysokosc, film.piksel, obraz.kodek().pix_fmt, film.barwy} {
    // At most one of kopia and dzwiek is filled. A null source leaves both empty, and the film has
    // no sound.
    if (const auto* const nagranie = std::get_if<std::filesystem::path>(&slychac))
      kopia.emplace(kontener, *nagranie);
    else if (ZrodloDzwieku* const zrodlo = std::get<ZrodloDzwieku*>(slychac))
      dzwiek.emplace(kontener, *zrodlo, kodek_dzwieku(film.kodek, *zrodlo));
    // The header describes the streams, so picture and sound must have added theirs by now.
    kontener.zapisz_naglowek();
  }
};

PisarzFilmu::PisarzFilmu(const std::filesystem::path& cel, const UstawieniaFilmu& ustawienia,
                         const DzwiekFilmu& dzwiek, Przerwanie przerwanie)
    : stan_(zapisujac_plik([&] {
        return std::make_unique<Stan>(cel, ustawienia, dzwiek, std::move(przerwanie));
      })) {}

PisarzFilmu::~PisarzFilmu() = default;

const FormatObrazu& PisarzFilmu::format() const { return stan_->format; }

std::string PisarzFilmu::koder() const { return stan_->obraz.kodek().codec->name; }

void PisarzFilmu::dodaj(const Obraz& obraz) {
  zapisujac_plik([&] {
    // The file plays smoothly when sound lies beside the picture that it goes with.
    const double koniec = double(stan_->klatek + 1) * av_q2d(stan_->obraz.kodek().time_base);
    // At 25 pictures a second, the first call brings the sound up to 0.04 s, where picture 0 ends.
    if (stan_->dzwiek) stan_->dzwiek->koduj_do(koniec);
    if (stan_->kopia) stan_->kopia->kopiuj_do(koniec);
    // The clone shares the pixels by reference but has fields of its own. Setting the time stamp
    // and type leaves the caller's picture as it was, so the same one can be added many times.
    const Wlasny<AVFrame> klatka(av_frame_clone(obraz.get()));
    if (!klatka) throw BladFfmpeg(AVERROR(ENOMEM));
    klatka->pts = stan_->klatek++;
    klatka->pict_type = AV_PICTURE_TYPE_NONE;  // the encoder decides where keyframes go
    stan_->obraz.dodaj(*klatka);
  });
}

void PisarzFilmu::zakoncz() {
  zapisujac_plik([&] {
    // The container is closed last, since the sound and the picture still write to it while they
    // finish.
    if (stan_->dzwiek) stan_->dzwiek->zakoncz();
    if (stan_->kopia) stan_->kopia->zakoncz();
    stan_->obraz.zakoncz();
    stan_->kontener.zakoncz();
  });
}

Obraz klatka_czarna(const FormatObrazu& format) {
  return zapisujac_plik([&] {
    Wlasny<AVFrame> klatka(av_frame_alloc());
    klatka->width = format.szerokosc;
    klatka->height = format.wysokosc;
    klatka->format = format.piksele;
    sprawdz(av_frame_get_buffer(klatka.get(), 0));
    // AVFrame keeps its line sizes as int, but av_image_fill_black takes ptrdiff_t.
    const std::ptrdiff_t wiersze[] = {klatka->linesize[0], klatka->linesize[1], klatka->linesize[2],
                                      klatka->linesize[3]};
    // Black isn't all zeros here: in the limited range, 8-bit luma is 16 and chroma 128. The range
    // is the one that the video encoder is opened with.
    sprawdz(av_image_fill_black(klatka->data, wiersze, static_cast<AVPixelFormat>(format.piksele),
                                AVCOL_RANGE_MPEG, format.szerokosc, format.wysokosc));
    return Obraz(std::move(klatka));
  });
}

}  // namespace muravel
