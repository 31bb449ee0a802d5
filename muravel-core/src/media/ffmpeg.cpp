/*
 * Opens media files through FFmpeg, learns what streams they hold, opens decoders and describes
 * tracks. otworz_wejscie() gives a bare handle, poznaj_strumienie() must then fill in its streams,
 * and poznaj_plik() does both and turns a failure into BladMediow. Negative return codes become
 * exceptions in sprawdz(), and handles live in Wlasny, so an exception on the way releases them.
 */
#include "media/ffmpeg.h"

extern "C" {
#include <libavfilter/avfilter.h>
#include <libswresample/swresample.h>
}

#include <algorithm>
#include <cctype>
#include <limits>
#include <mutex>
#include <utility>
#include <vector>

#include <fmt/format.h>

#include "media/blad_mediow.h"
#include "wspolne/bledy.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

std::string opis_bledu(int kod) {
  char tekst[AV_ERROR_MAX_STRING_SIZE] = {};
  // The result can be ignored: for a code it doesn't know, av_strerror() still writes a generic
  // text.
  av_strerror(kod, tekst, sizeof tekst);
  return tekst;
}

// What the file says of a format that FFmpeg doesn't know: four letters, or one of WAV's numbers.
std::string nazwa_znacznika(const AVCodecParameters& parametry) {
  constexpr std::uint32_t pcm = 1, pcm_zmiennoprzecinkowe = 3;
  const std::uint32_t znacznik = parametry.codec_tag;
  if (znacznik == pcm || znacznik == pcm_zmiennoprzecinkowe)
    return fmt::format("{}-bit PCM", parametry.bits_per_coded_sample);
  std::string litery;
  // The first letter is the lowest byte: 0x31637661 holds 'a', 'v', 'c', '1' and becomes "AVC1".
  for (int i = 0; i < 4; ++i) litery += static_cast<char>(std::toupper(znacznik >> 8 * i & 0xFF));
  const bool czytelne = std::ranges::all_of(litery, [](char c) { return c >= ' ' && c <= '~'; });
  return czytelne ? litery : fmt::format("0x{:04X}", znacznik);
}

// The stream that begins first. A jump leads all others to where the one that was asked for goes
// on: only from there do they keep their beginnings.
int najwczesniejszy(AVFormatContext& wejscie) {
  // Stays -1 when no stream has an index, which lets FFmpeg choose the stream to seek by.
  int wynik = -1;
  double najwczesniej = std::numeric_limits<double>::infinity();
  for (AVStream* strumien : std::span(wejscie.streams, wejscie.nb_streams)) {
    const AVIndexEntry* const pierwszy = avformat_index_get_entry(strumien, 0);
    if (!pierwszy) continue;
    const double czas = static_cast<double>(pierwszy->timestamp) * av_q2d(strumien->time_base);
    if (czas < najwczesniej) wynik = strumien->index, najwczesniej = czas;
  }
  return wynik;
}

}  // namespace

void Zwalniacz::operator()(AVFormatContext* wejscie) const {
  AVIOContext* plik = wejscie->pb;  // opened by otworz_wejscie(), so FFmpeg leaves it open
  // This frees the struct that pb was read from, so the pointer had to be copied first; the bytes
  // are closed after the demuxer that reads them.
  avformat_close_input(&wejscie);
  avio_closep(&plik);
}
void Zwalniacz::operator()(AVFilterGraph* graf) const { avfilter_graph_free(&graf); }
void Zwalniacz::operator()(AVCodecContext* kodek) const { avcodec_free_context(&kodek); }
void Zwalniacz::operator()(AVFrame* klatka) const { av_frame_free(&klatka); }
void Zwalniacz::operator()(AVPacket* pakiet) const { av_packet_free(&pakiet); }
void Zwalniacz::operator()(SwrContext* przelicznik) const { swr_free(&przelicznik); }

// A code can stand for an errno.
BladFfmpeg::BladFfmpeg(int kod)
    : Blad(kod > -4096 ? Blad(BladSystemu(AVUNERROR(kod))) : Blad(opis_bledu(kod))) {}

int sprawdz(int kod) {
  if (kod < 0) throw BladFfmpeg(kod);
  return kod;
}

std::string adres_pliku(const std::filesystem::path& plik) { return "file:" + plik.string(); }

Wlasny<AVFormatContext> otworz_wejscie(const std::filesystem::path& plik) {
  static std::once_flag raz;
  std::call_once(raz, av_log_set_level, AV_LOG_ERROR);
  AVIOContext* bajty = nullptr;
  // Opened here and not by avformat_open_input(), because the whitelist below would refuse this
  // file as well.
  sprawdz(avio_open(&bajty, adres_pliku(plik).c_str(), AVIO_FLAG_READ));
  AVFormatContext* wejscie = avformat_alloc_context();
  wejscie->pb = bajty;
  // A playlist named like a recording could name any other file.
  AVDictionary* opcje = nullptr;
  av_dict_set(&opcje, "protocol_whitelist", "none", 0);
  const int kod = avformat_open_input(&wejscie, adres_pliku(plik).c_str(), nullptr, &opcje);
  av_dict_free(&opcje);
  // On failure avformat_open_input() frees the context but not a pb that the caller supplied, and
  // no owner exists yet to close it.
  if (kod < 0) avio_closep(&bajty);
  sprawdz(kod);
  return Wlasny<AVFormatContext>(wejscie);
}

// FFmpeg decodes up to twenty pictures to learn what an MP4 or QuickTime file has told already:
// half a second for a large film.
void poznaj_strumienie(AVFormatContext& wejscie) {
  // Only pictures whose width and index came with the header can go without probing; a stream with
  // an empty index is still examined.
  std::vector<AVStream*> pomijane;
  for (AVStream* strumien : std::span(wejscie.streams, wejscie.nb_streams))
    if (std::string_view(wejscie.iformat->name).starts_with("mov") &&
        strumien->codecpar->codec_type == AVMEDIA_TYPE_VIDEO && strumien->codecpar->width > 0 &&
        avformat_index_get_entries_count(strumien) > 0)
      pomijane.push_back(strumien);
  for (AVStream* strumien : pomijane) strumien->discard = AVDISCARD_ALL;
  sprawdz(avformat_find_stream_info(&wejscie, nullptr));
  if (pomijane.empty()) return;
  for (AVStream* strumien : pomijane) strumien->discard = AVDISCARD_DEFAULT;
  // At a time base of 1/90000 this is about 141 days before zero.
  constexpr std::int64_t przed_poczatkiem = -(std::int64_t{1} << 40);  // of every stream
  // Probing has read past packets of the streams left out, so reading returns to the start.
  av_seek_frame(&wejscie, najwczesniejszy(wejscie), przed_poczatkiem, AVSEEK_FLAG_BACKWARD);
}

Wlasny<AVFormatContext> poznaj_plik(const std::filesystem::path& plik) try {
  auto wejscie = otworz_wejscie(plik);
  poznaj_strumienie(*wejscie);
  return wejscie;
} catch (const BladFfmpeg& blad) {
  throw BladMediow::nie_otwarto(plik, blad);
}

Wlasny<AVCodecContext> otworz_dekoder(const AVStream& strumien, int watkow) {
  const AVCodec* dekoder = avcodec_find_decoder(strumien.codecpar->codec_id);
  if (!dekoder) throw BladFfmpeg(AVERROR_DECODER_NOT_FOUND);
  Wlasny<AVCodecContext> kodek(avcodec_alloc_context3(dekoder));
  sprawdz(avcodec_parameters_to_context(kodek.get(), strumien.codecpar));
  // The codec parameters carry no time base, so the decoder has to be told the unit of its
  // packets' time stamps.
  kodek->pkt_timebase = strumien.time_base;
  kodek->thread_count = watkow;
  sprawdz(avcodec_open2(kodek.get(), dekoder, nullptr));
  return kodek;
}

bool da_sie_dekodowac(const AVStream& strumien) try {
  // Opened for trial and closed at once: a decoder may exist and still refuse these parameters.
  otworz_dekoder(strumien);
  return true;
} catch (const BladFfmpeg&) {
  return false;
}

// A picture stream that can't be decoded gives way to the next. The result belongs to wejscie and
// is valid only as long as it.
const AVStream* strumien_obrazu(const AVFormatContext& wejscie) {
  for (const AVStream* strumien : std::span(wejscie.streams, wejscie.nb_streams)) {
    const bool okladka = strumien->disposition & AV_DISPOSITION_ATTACHED_PIC;
    if (strumien->codecpar->codec_type == AVMEDIA_TYPE_VIDEO && !okladka &&
        da_sie_dekodowac(*strumien))
      return strumien;
  }
  return nullptr;
}

// The index counts all streams, not just sound: with the picture at 0 and sound at 1, 0 throws and
// 1 is accepted.
const AVStream& strumien_dzwieku(const AVFormatContext& wejscie, std::int32_t indeks) {
  if (indeks < 0 || static_cast<unsigned>(indeks) >= wejscie.nb_streams ||
      wejscie.streams[indeks]->codecpar->codec_type != AVMEDIA_TYPE_AUDIO)
    throw BladMediow(bledy::brak_sciezki, {std::to_string(indeks)});
  return *wejscie.streams[indeks];
}

std::string nazwa_kodeka(const AVCodecParameters& parametry) {
  static constexpr std::pair<AVCodecID, const char*> pisane_inaczej[] = {
      {AV_CODEC_ID_AC3, "AC-3"},      {AV_CODEC_ID_EAC3, "E-AC-3"}, {AV_CODEC_ID_OPUS, "Opus"},
      {AV_CODEC_ID_VORBIS, "Vorbis"}, {AV_CODEC_ID_H264, "H.264"},  {AV_CODEC_ID_PRORES, "ProRes"},
  };
  for (const auto& [id, nazwa] : pisane_inaczej) {
    if (id == parametry.codec_id) return nazwa;
  }
  if (parametry.codec_id == AV_CODEC_ID_NONE) return nazwa_znacznika(parametry);
  std::string nazwa = avcodec_get_name(parametry.codec_id);
  // Cuts at the underscore, leaving "pcm"; without one, find() gives npos and the minimum keeps
  // the whole name, as for "aac".
  nazwa.resize(std::min(nazwa.find('_'), nazwa.size()));  // "pcm_s24le"
  std::ranges::transform(nazwa, nazwa.begin(), [](unsigned char c) { return std::toupper(c); });
  return nazwa;
}

std::optional<std::string> metadana(const AVDictionary* metadane, const char* klucz) {
  // Without flags the whole key must match, but not its case.
  const AVDictionaryEntry* wpis = av_dict_get(metadane, klucz, nullptr, 0);
  if (!wpis) return std::nullopt;
  return stratnie_utf8(wpis->value);
}

std::span<const std::int32_t> macierz_obrazu(const AVStream& strumien) {
#if LIBAVFORMAT_VERSION_INT >= AV_VERSION_INT(60, 16, 100)
  const AVCodecParameters& parametry = *strumien.codecpar;
  const AVPacketSideData* dane = av_packet_side_data_get(
      parametry.coded_side_data, parametry.nb_coded_side_data, AV_PKT_DATA_DISPLAYMATRIX);
  const std::uint8_t* bajty = dane ? dane->data : nullptr;
  const std::size_t rozmiar = dane ? dane->size : 0;
#else
  std::size_t rozmiar = 0;
  const std::uint8_t* bajty =
      av_stream_get_side_data(&strumien, AV_PKT_DATA_DISPLAYMATRIX, &rozmiar);
#endif
  // Nine 32-bit numbers take 36 bytes; shorter data counts as no matrix. The span points into the
  // stream's own memory, so it must not outlive the open file.
  if (!bajty || rozmiar < 9 * sizeof(std::int32_t)) return {};
  return {reinterpret_cast<const std::int32_t*>(bajty), 9};
}

}  // namespace muravel
