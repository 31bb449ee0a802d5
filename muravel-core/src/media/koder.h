// Encoders and the file that they write into.
#pragma once
#include "media/blad_eksportu.h"
#include "media/ffmpeg.h"
#include "platforma/pliki.h"
#include "support/przerwanie.h"

namespace muravel {

// Runs what throws BladFfmpeg or BladSystemu and tells it as a failed save.
template <class F>
auto zapisujac_plik(F&& f) {
  try {
    return f();
  } catch (const BladFfmpeg& blad) {
    throw BladEksportu::zapis(blad);
  } catch (const BladSystemu& blad) {
    throw BladEksportu::zapis(blad);
  }
}

// A media file in the making: first its streams, then its header, then packets. It stands under
// its name once `zakoncz` is done; until then an earlier file stays.
class Kontener {
 public:
  Kontener(const std::filesystem::path& cel, const char* format, Przerwanie przerwanie);

  bool wspolne_naglowki() const { return wyjscie_->oformat->flags & AVFMT_GLOBALHEADER; }
  AVStream& dodaj_strumien(const AVCodecContext& kodek);
  AVStream& dodaj_strumien(const AVStream& kopiowany);
  void zapisz_naglowek();
  void dodaj(AVPacket& pakiet);  // takes its data over
  void zakoncz();
  const Przerwanie& przerwanie() const { return przerwanie_; }

 private:
  struct Zamykacz {
    void operator()(AVFormatContext* wyjscie) const;
  };

  AVStream& nowy_strumien();

  Przerwanie przerwanie_;
  NowaTresc tresc_;
  std::unique_ptr<AVFormatContext, Zamykacz> wyjscie_;
};

// An encoder ready to be set up. Throws when FFmpeg has none of that name.
Wlasny<AVCodecContext> nowy_koder(const char* nazwa, const Kontener& kontener);

// Fills one stream of a file. Looks at every frame and packet whether the user wants to stop.
class Koder {
 public:
  Koder(Kontener& kontener, Wlasny<AVCodecContext> otwarty);
  Koder(const Koder&) = delete;
  Koder& operator=(const Koder&) = delete;
  ~Koder();

  const AVCodecContext& kodek() const { return *kodek_; }

  void dodaj(const AVFrame& klatka) { wyslij(&klatka); }
  void zakoncz() { wyslij(nullptr); }

 private:
  void wyslij(const AVFrame* klatka);

  Kontener& kontener_;
  Wlasny<AVCodecContext> kodek_;
  AVStream& strumien_;
  Wlasny<AVPacket> pakiet_;
};

}  // namespace muravel
