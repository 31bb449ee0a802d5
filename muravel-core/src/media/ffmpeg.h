// FFmpeg's handles with their owners, and the one place that knows its versions. Only the files
// of this folder include it.
#pragma once
extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/avutil.h>
}

#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <span>
#include <string>

#include "wspolne/blad.h"

struct AVFilterGraph;
struct SwrContext;

namespace muravel {

struct Zwalniacz {
  void operator()(AVFormatContext* wejscie) const;
  void operator()(AVFilterGraph* graf) const;
  void operator()(AVCodecContext* kodek) const;
  void operator()(AVFrame* klatka) const;
  void operator()(AVPacket* pakiet) const;
  void operator()(SwrContext* przelicznik) const;
};
template <class T>
using Wlasny = std::unique_ptr<T, Zwalniacz>;

// What FFmpeg couldn't do, in its own words. It stays inside this folder, which tells the others
// BladMediow or BladEksportu.
class BladFfmpeg : public Blad {
 public:
  using Blad::Blad;
  explicit BladFfmpeg(int kod);
};

// Returns what isn't an error, throws BladFfmpeg otherwise.
int sprawdz(int kod);

// A file's path as FFmpeg takes it, so that no name can pass for an address.
std::string adres_pliku(const std::filesystem::path& plik);

// Whatever the file holds, it can't make FFmpeg open anything but files.
Wlasny<AVFormatContext> otworz_wejscie(const std::filesystem::path& plik);

// Reads enough of it to know its streams. Of a picture that is all but its pixels' format and
// colours.
void poznaj_strumienie(AVFormatContext& wejscie);
// Opens it and does that. Throws BladMediow.
Wlasny<AVFormatContext> poznaj_plik(const std::filesystem::path& plik);

// 0 threads: as many as there are cores.
Wlasny<AVCodecContext> otworz_dekoder(const AVStream& strumien, int watkow = 1);
bool da_sie_dekodowac(const AVStream& strumien);

// Of several pictures, which some cameras record side by side, the first; covers don't count. None
// in a recording of sound.
const AVStream* strumien_obrazu(const AVFormatContext& wejscie);

// The track that was asked for by StrumienAudio::indeks; a BladMediow when it is none.
const AVStream& strumien_dzwieku(const AVFormatContext& wejscie, std::int32_t indeks);

// As people know it: "AAC", "H.264".
std::string nazwa_kodeka(const AVCodecParameters& parametry);

std::optional<std::string> metadana(const AVDictionary* metadane, const char* klucz);

// The matrix that turns the picture upright; empty when the stream has none.
std::span<const std::int32_t> macierz_obrazu(const AVStream& strumien);

}  // namespace muravel
