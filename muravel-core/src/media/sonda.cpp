/*
 * Tells what sound tracks and picture a media file has, how long they run and when they begin,
 * from its headers, its tags and, if need be, its first pictures. sonduj has the sound described
 * first, so a file without a decodable track ends in a BladMediow before any picture is decoded.
 * Then the picture's missing parameters are filled in, its description is built from them, and the
 * timecode is read at the frame rate found there; each step needs the one before. They share one
 * FFmpeg context, whose read position and stream parameters change when pictures are decoded.
 */
#include "media/sonda.h"

extern "C" {
#include <libavutil/parseutils.h>
#include <libavutil/pixdesc.h>
}

#include <algorithm>
#include <array>
#include <charconv>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <numbers>

#include <fmt/format.h>
#include <fmt/ranges.h>

#include "media/blad_mediow.h"
#include "media/edit_lista.h"
#include "media/ffmpeg.h"
#include "wspolne/klatki_montazu.h"
#include "wspolne/liczby.h"
#include "wspolne/siatka_klatek.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

std::optional<std::int64_t> przeplywnosc(const AVCodecParameters& parametry) {
  // FFmpeg gives 0 for a bit rate that it doesn't know.
  return parametry.bit_rate != 0 ? std::optional(parametry.bit_rate) : std::nullopt;
}

// "pcm_s24le" has 24 bits.
std::optional<std::uint16_t> bity_pcm(std::string kodek) {
  if (!kodek.starts_with("pcm_")) return std::nullopt;
  // Only the digits stay, so "pcm_f32le" gives 32 and "pcm_s16be_planar" 16.
  std::erase_if(kodek, [](char znak) { return znak < '0' || znak > '9'; });
  return liczba_z_tekstu<std::uint16_t>(kodek);
}

// Seconds from the container's start to the stream's; 0 when either is unknown. The two count in
// different units: 96000 at a time base of 1/48000 is 2 s, and with a container start of 1500000
// microseconds the result is 0.5.
double poczatek(const AVFormatContext& wejscie, const AVStream& strumien) {
  if (strumien.start_time == AV_NOPTS_VALUE || wejscie.start_time == AV_NOPTS_VALUE) return 0;
  return double(strumien.start_time) * av_q2d(strumien.time_base) -
         double(wejscie.start_time) / AV_TIME_BASE;
}

double trwanie(const AVFormatContext& wejscie, const AVStream& strumien) {
  if (strumien.duration > 0) return double(strumien.duration) * av_q2d(strumien.time_base);
  // The tag and the container's duration are both taken as an end, not a length, so the stream's
  // start is subtracted: 10 s with a start at 0.5 gives 9.5. An unknown container duration is
  // hugely negative, which the max below turns into 0.
  std::int64_t koniec = 0;  // Matroska files may tell it in a tag
  const auto znacznik = metadana(strumien.metadata, "DURATION");
  if (!znacznik || av_parse_time(&koniec, znacznik->c_str(), 1) < 0) koniec = wejscie.duration;
  return std::max(0.0, double(koniec) / AV_TIME_BASE - poczatek(wejscie, strumien));
}

StrumienAudio opisz_dzwiek(const AVFormatContext& wejscie, const AVStream& strumien,
                           std::size_t numer) {
  const AVCodecParameters& parametry = *strumien.codecpar;
  const std::string kodek = avcodec_get_name(parametry.codec_id);
  // The index counts the file's streams of every kind, while the number counts from 1 the sound
  // tracks that can be decoded.
  return {.indeks = strumien.index,
          .numer = static_cast<std::uint32_t>(numer),
          .poczatek = poczatek(wejscie, strumien),
          .trwanie = trwanie(wejscie, strumien),
          .kodek = nazwa_kodeka(parametry),
          .czestotliwosc = static_cast<std::uint32_t>(parametry.sample_rate),
          .kanalow = static_cast<std::uint16_t>(parametry.ch_layout.nb_channels),
          .bity = bity_pcm(kodek),
          .skompresowany = !kodek.starts_with("pcm_"),
          .przeplywnosc = przeplywnosc(parametry),
          .jezyk = metadana(strumien.metadata, "language"),
          .tytul = metadana(strumien.metadata, "title")};
}

// A film that keeps its rate may miss it by a little: its last frame counts as others do.
double klatek_na_sekunde(const AVStream& strumien) {
  const auto okragle = [](double tempo) {
    return std::abs(tempo - dokladne_klatki(tempo).wartosc()) < 0.02;
  };
  const auto zwykle = [](double tempo) {
    return zwykle_klatki(std::round(tempo)) == std::round(tempo);
  };
  // The average comes first when it is itself a usual rate. The other rate is the one that fits
  // the timestamps and can be far higher when frames come unevenly, so it counts only within 3% of
  // the average: for 24.6 that allows a difference below 0.738, enough for 25.
  const AVRational srednie = strumien.avg_frame_rate, dokladne = strumien.r_frame_rate;
  // Without an average there is nothing to go by, and 30 is assumed.
  if (srednie.num <= 0 || srednie.den <= 0) return 30;
  const double tempo = av_q2d(srednie), stale = dokladne.den > 0 ? av_q2d(dokladne) : 0;
  if (okragle(tempo) && zwykle(tempo)) return tempo;
  if (okragle(stale) && std::abs(stale - tempo) < 0.03 * tempo) return stale;
  return zwykle_klatki(tempo);
}

// Clockwise degrees, 0 to 359.
std::int32_t obrot(const AVStream& strumien) {
  const std::string znacznik = metadana(strumien.metadata, "rotate").value_or("");
  auto stopnie = liczba_z_tekstu<double>(przyciety(znacznik));
  // The display matrix counts only when the tag holds no number. Its entries are scaled, but the
  // scale cancels out in the angle: 65536 and 0 give 90 degrees.
  if (const auto macierz = macierz_obrazu(strumien); !stopnie && !macierz.empty())
    stopnie = std::atan2(macierz[1], macierz[0]) * 180 / std::numbers::pi;
  // The remainder keeps its sign in C++, so -450 becomes -90 here and 270 below.
  const int reszta = najblizsza_calkowita<std::int32_t>(stopnie.value_or(0)) % 360;
  return reszta < 0 ? reszta + 360 : reszta;
}

// Some cameras store a wide picture in narrow frames.
Ulamek piksel(const AVStream& strumien) {
  // The container's pixel shape goes before the codec's; when the chosen one is no valid ratio,
  // pixels count as square.
  const AVRational z_pliku = strumien.sample_aspect_ratio,
                   z_obrazu = strumien.codecpar->sample_aspect_ratio;
  const AVRational piksel = z_pliku.num > 0 ? z_pliku : z_obrazu;
  return piksel.num > 0 && piksel.den > 0 ? Ulamek{piksel.num, piksel.den} : Ulamek{1, 1};
}

bool ma_alfe(const AVCodecParameters& parametry) {
  const char* nazwa = av_get_pix_fmt_name(static_cast<AVPixelFormat>(parametry.format));
  return std::ranges::any_of(std::array{"yuva", "rgba", "bgra", "gbrap"},
                             [&](const char* poczatek) {
                               // The name is null for an unknown format, and a string_view can't
                               // be made from null.
                               return std::string_view(nazwa ? nazwa : "").starts_with(poczatek);
                             });
}

// Leaves of a picture of H.264 what comes before its content. In MP4 and QuickTime files each part
// of it stands behind its length.
void bez_tresci(AVPacket& pakiet, const AVCodecParameters& parametry) {
  constexpr int dosc = 64;  // bytes of the first slice, for its header
  // A first byte of 1 marks the MP4 form of the codec's setup data; with start codes instead, the
  // lengths below wouldn't exist and the packet stays as it is. The data may be shared with
  // others, hence it's made writable before it is changed.
  if (parametry.codec_id != AV_CODEC_ID_H264 || parametry.extradata_size < 5 ||
      parametry.extradata[0] != 1 || av_packet_make_writable(&pakiet) < 0)
    return;
  // The low two bits hold the size of a length field less one: 3 means four bytes.
  const int bajtow = (parametry.extradata[4] & 3) + 1;
  for (std::int64_t i = 0; i + bajtow < pakiet.size;) {
    std::uint8_t* const dlugosc = pakiet.data + i;
    std::int64_t ile = 0;
    // The highest byte comes first: 0, 0, 1, 44 is 300.
    for (int k = 0; k < bajtow; ++k) ile = ile << 8 | dlugosc[k];
    const int rodzaj = dlugosc[bajtow] & 31;
    i += bajtow;
    // Types 1 and 5 are slices of a picture; parts such as parameter sets are stepped over whole,
    // since the decoder needs them. With 4-byte lengths, a part of 20 bytes and then a slice of
    // 5000, the slice begins at 28 and the packet is cut to 92 bytes.
    if ((rodzaj == 1 || rodzaj == 5) && ile > dosc && i + dosc <= pakiet.size) {
      // The length must match what is left, or the decoder would take the slice for damaged. 64
      // fits in the last byte, so the others become 0.
      std::fill_n(dlugosc, bajtow, std::uint8_t{0});
      dlugosc[bajtow - 1] = dosc;
      return av_shrink_packet(&pakiet, static_cast<int>(i + dosc));
    }
    i += ile;
  }
}

// Some codecs say in the pictures themselves how they are to be seen. A whole one can take half a
// second.
void dopelnij_opis(AVFormatContext& wejscie, AVStream& strumien) {
  constexpr int najwiecej = 100;  // pictures: damaged ones tell nothing, and a film may have hours
  if (strumien.codecpar->format != AV_PIX_FMT_NONE) return;
  const auto kodek = otworz_dekoder(strumien);
  kodek->error_concealment = 0;
  kodek->log_level_offset = AV_LOG_TRACE;  // what is missing is no error
  const Wlasny<AVPacket> pakiet(av_packet_alloc());
  // Packets of other streams are read past without being counted. The file isn't wound back
  // afterwards, so a caller can't expect to read it from its beginning.
  for (int obrazow = 0; obrazow < najwiecej && kodek->pix_fmt == AV_PIX_FMT_NONE &&
                        av_read_frame(&wejscie, pakiet.get()) >= 0;) {
    if (pakiet->stream_index == strumien.index) {
      ++obrazow;
      bez_tresci(*pakiet, *strumien.codecpar);
      // The result is of no interest: a cut picture may well fail, yet its header can already have
      // set the pixel format that ends the loop.
      avcodec_send_packet(kodek.get(), pakiet.get());
    }
    av_packet_unref(pakiet.get());
  }
  avcodec_parameters_from_context(strumien.codecpar, kodek.get());
}

}  // namespace

StrumienWideo opisz_obraz(const AVStream& strumien) {
  const AVCodecParameters& parametry = *strumien.codecpar;
  StrumienWideo obraz{
      .kodek = nazwa_kodeka(parametry),
      .klatek_na_sekunde = klatek_na_sekunde(strumien),
      .szerokosc_zapisu = static_cast<std::uint32_t>(parametry.width),
      .wysokosc_zapisu = static_cast<std::uint32_t>(parametry.height),
      .obrot = obrot(strumien),
      .piksel = piksel(strumien),
      .alfa = ma_alfe(parametry),
      .barwy = {parametry.color_primaries, parametry.color_trc, parametry.color_space},
      .przeplywnosc = przeplywnosc(parametry)};
  obraz.szerokosc = obraz.szerokosc_zapisu;
  obraz.wysokosc = obraz.wysokosc_zapisu;
  // After a quarter turn the sides change places, and so does the pixel shape: 1440x1080 with
  // pixels of 4:3 is seen as 1080x1440 with 3:4. The stored size stays as it was.
  if (obraz.obrot % 180 != 0) {
    std::swap(obraz.szerokosc, obraz.wysokosc);
    std::swap(obraz.piksel.licznik, obraz.piksel.mianownik);
  }
  return obraz;
}

namespace {

// The container's own timecode, or else that of its first stream with one, pictures first.
std::optional<std::string> znacznik_timecode(const AVFormatContext& wejscie) {
  const std::span strumienie(wejscie.streams, wejscie.nb_streams);
  auto znacznik = metadana(wejscie.metadata, "timecode");
  for (const bool obraz : {true, false}) {
    for (const AVStream* strumien : strumienie) {
      // The first pass takes the video streams, the second all others; once a timecode is found,
      // later ones are ignored.
      if (!znacznik && obraz == (strumien->codecpar->codec_type == AVMEDIA_TYPE_VIDEO))
        znacznik = metadana(strumien->metadata, "timecode");
    }
  }
  return znacznik;
}

// The picture must have been described already, since its frame rate decides how the text is read.
void znajdz_timecode(const std::filesystem::path& plik, const AVFormatContext& wejscie,
                     OpisMediow& opis) {
  const Ulamek tempo = dokladne_klatki(opis.obraz->klatek_na_sekunde);
  // A fractional rate is passed on as its nominal one with the flag set: 30000/1001 gives 30,
  // while 25/1 gives 25 without it.
  const bool ntsc = tempo.mianownik != 1;
  const auto czytaj = [&](const std::optional<std::string>& tekst) {
    return timecode_z_tekstu(tekst.value_or(""), ntsc ? tempo.licznik / 1000 : tempo.licznik, ntsc);
  };
  opis.timecode = czytaj(znacznik_timecode(wejscie));
  if (!opis.timecode) opis.timecode_xmp = czytaj(timecode_z_metadanych(plik));
}

// "2024-05-17T09:30:00.5Z", or with a zone such as +02:00.
std::optional<double> czas_z_tekstu(const std::string& tekst) {
  int rok = 0, miesiac = 0, dzien = 0, godzina = 0, minuta = 0, przeczytane = 0;
  // The last item stores how much was read, but only if all before it matched; 0 therefore means
  // that the date is malformed.
  std::sscanf(tekst.c_str(), "%4d-%2d-%2d%*1[T ]%2d:%2d:%n", &rok, &miesiac, &dzien, &godzina,
              &minuta, &przeczytane);
  const char* const koniec = tekst.data() + tekst.size();
  double sekunda = 0;
  const auto [reszta, blad] = std::from_chars(tekst.data() + przeczytane, koniec, sekunda);
  std::string strefa(reszta, koniec);
  // What follows the seconds is the zone, written as hours and minutes in one number: "+02:00"
  // counts as 200. None at all is taken as UTC.
  std::erase(strefa, ':');
  const auto przesuniecie =
      strefa.empty() || strefa == "Z" ? 0 : liczba_z_tekstu<std::int32_t>(strefa);

  const auto miedzy = [](auto od, auto x, auto najwyzej) { return od <= x && x <= najwyzej; };
  // Seconds may reach 60 for a leap second. The limit on years also turns away 1904, where
  // QuickTime's clock starts.
  if (przeczytane == 0 || blad != std::errc{} || !przesuniecie || rok < 1971 ||
      !miedzy(1, miesiac, 12) || !miedzy(1, dzien, 31) || !miedzy(0, godzina, 23) ||
      !miedzy(0, minuta, 59) || !miedzy(0.0, sekunda, 60.999999))
    return std::nullopt;
  const std::chrono::sys_days miesiac_od =
      std::chrono::year(rok) / std::chrono::month(static_cast<unsigned>(miesiac)) / 1;
  // Division and remainder both keep the zone's sign: 09:30 at 200 is 570 - 120 = 450 minutes, and
  // -330 adds 180 and 30.
  const int minuty = godzina * 60 + minuta - *przesuniecie / 100 * 60 - *przesuniecie % 100;
  // Seconds since 1970 in UTC. 2024-05-17 is day 19860, so 09:30:00.5Z gives 1715938200.5.
  return (miesiac_od.time_since_epoch().count() + dzien - 1) * 86400.0 + minuty * 60.0 + sekunda;
}

// The tracks and how long they are.
OpisMediow opisz_sciezki(const std::filesystem::path& plik, const AVFormatContext& wejscie) {
  OpisMediow opis;
  std::optional<std::string> nieznany_kodek;
  for (const AVStream* strumien : std::span(wejscie.streams, wejscie.nb_streams)) {
    if (strumien->codecpar->codec_type != AVMEDIA_TYPE_AUDIO) continue;
    if (da_sie_dekodowac(*strumien)) {
      opis.dzwiek.push_back(opisz_dzwiek(wejscie, *strumien, opis.dzwiek.size() + 1));
    } else if (!nieznany_kodek) {
      // Kept for the error below, which names the first such codec, and only if no track can be
      // decoded.
      nieznany_kodek = nazwa_kodeka(*strumien->codecpar);
    }
  }
  if (opis.dzwiek.empty() && nieznany_kodek)
    throw BladMediow::nieznany_kodek(plik, *nieznany_kodek);
  if (opis.dzwiek.empty()) throw BladMediow::bez_dzwieku(plik);

  // An unknown duration is a negative value in FFmpeg and becomes 0.
  opis.trwanie = static_cast<double>(std::max<std::int64_t>(wejscie.duration, 0)) / AV_TIME_BASE;
  opis.zgadniete = wejscie.duration_estimation_method == AVFMT_DURATION_FROM_BITRATE;
  return opis;
}

}  // namespace

OpisMediow sonduj(const std::filesystem::path& plik) {
  const auto wejscie = poznaj_plik(plik);
  OpisMediow opis = opisz_sciezki(plik, *wejscie);
  if (const AVStream* obraz = strumien_obrazu(*wejscie)) {
    // Has to come before the description, which reads the pixel format and colours from the same
    // stream's parameters.
    dopelnij_opis(*wejscie, *wejscie->streams[obraz->index]);
    opis.obraz = opisz_obraz(*obraz);
    znajdz_timecode(plik, *wejscie, opis);
  }
  opis.przesuniecie = przesuniecie_edit_listy(plik);
  return opis;
}

OpisMediow sonduj_dzwiek(const std::filesystem::path& plik) {
  // The picture, timecode and edit list offset keep their defaults here.
  return opisz_sciezki(plik, *poznaj_plik(plik));
}

std::optional<double> czas_utworzenia(const std::filesystem::path& plik) try {
  const auto wejscie = otworz_wejscie(plik);
  auto znacznik = metadana(wejscie->metadata, "creation_time");
  for (unsigned i = 0; !znacznik && i < wejscie->nb_streams; ++i)
    znacznik = metadana(wejscie->streams[i]->metadata, "creation_time");
  // Without a tag the empty text fails to parse, so the result is empty too. Errors other than
  // BladFfmpeg still reach the caller.
  return czas_z_tekstu(znacznik.value_or(""));
} catch (const BladFfmpeg&) {
  return std::nullopt;
}

std::string opis_strumienia_audio(const StrumienAudio& strumien) {
  std::vector<std::string> czesci;
  const auto dodaj = [&](const std::optional<std::string>& tekst) {
    if (tekst && !tekst->empty()) czesci.push_back(*tekst);
  };
  dodaj(strumien.tytul);
  // "und" is the ISO 639 code for an undetermined language, which tells the user nothing.
  if (strumien.jezyk != "und") dodaj(strumien.jezyk);
  dodaj(strumien.kanalow == 1   ? "mono"
        : strumien.kanalow == 2 ? "stereo"
                                : fmt::format("{} kanałów", strumien.kanalow));
  // Whole kilohertz: 48000 gives 48, and 44100 gives 44.
  dodaj(fmt::format("{} kHz", strumien.czestotliwosc / 1000));
  dodaj(strumien.kodek);
  return fmt::format("{}", fmt::join(czesci, ", "));
}

}  // namespace muravel
