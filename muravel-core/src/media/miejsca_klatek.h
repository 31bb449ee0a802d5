// Where the frames of a sound track lie, in samples since its first one and at the rate of that
// one: joined recordings may go on at another. Decoded frames follow each other, but where packets
// are missing: a capture lost them, or the phone rang. Their times tell, some only to the
// millisecond.
#pragma once
#include "media/ffmpeg.h"

#include <cstdint>
#include <optional>

namespace muravel {

bool pcm(const AVCodecParameters& parametry);

class MiejscaKlatek {
 public:
  MiejscaKlatek(const AVFormatContext& plik, const AVStream& strumien);

  // Of the track's first frame, or of one after a jump; `domyslne` when the file doesn't tell.
  std::int64_t pierwszej(const AVFrame& klatka, std::int64_t domyslne);
  // Of one that was decoded after another one, which ended at `za`: there, or behind a gap.
  std::int64_t kolejnej(const AVFrame& klatka, std::int64_t za);

  int czestotliwosc() const { return czestotliwosc_; }
  std::int64_t ramek(const AVFrame& klatka) const {  // that it lasts
    return av_rescale(klatka.nb_samples, czestotliwosc_, klatka.sample_rate);
  }

  void po_skoku() { od_poczatku_ = false; }  // the next frame comes from elsewhere,
  void od_nowa() { od_poczatku_ = true; }    // or is the track's first one again

  bool znane() const { return zakotwiczone_ && siatka_znana_; }    // also after a jump
  std::int64_t poczatek() const { return poczatek_.value_or(0); }  // the first time stamp

 private:
  struct Siatka {  // where compressed frames may begin
    std::int64_t od, rozmiar;
  };

  std::optional<std::int64_t> znacznik(const AVFrame& klatka) const;
  std::int64_t wedlug_czasu(std::int64_t znacznik) const;
  void poznaj(std::optional<std::int64_t> znacznik, std::int64_t ile, std::int64_t za);

  AVRational jednostka_;
  int czestotliwosc_ = 0;  // 0 before the first frame
  double najdalej_;        // seconds: no gap reaches beyond the file's end
  std::optional<std::int64_t> poczatek_, koniec_poprzedniej_;  // by their time stamps
  bool od_poczatku_ = true;    // every frame since the track's first one was told
  bool zakotwiczone_ = false;  // `poczatek_` was compared with frames that follow each other
  std::optional<Siatka> siatka_;
  bool siatka_znana_;
};

}  // namespace muravel
