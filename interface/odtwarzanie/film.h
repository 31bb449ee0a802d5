// One video of the edit: the core decodes ahead of the playhead what the edit shows of it.
#pragma once
#include <QCoroTask>
#include <QImage>
#include <memory>

#include "bridge/rekordy.h"

namespace muravel::interfejs {

class Film {
 public:
  struct Opcje {
    int najszerzej = 960;     // pixels; the video itself may be narrower
    bool odPoczatku = false;  // its pieces count from where the file begins, not its sound
  };
  Film(std::string plik, Opcje opcje);

  // Where its pieces lie on the edit's timeline, and through which colour tables they are seen.
  void ustaw(std::vector<KawalekObrazuDto> kawalki, std::vector<KolorObrazuDto> kolory = {});

  // What it shows at that time of the edit, and when that picture begins. While the decoder is
  // behind, the newest one there is.
  std::optional<KlatkaDto> klatka(double czas) const;
  bool gotowy(double czas) const;  // it isn't behind
  bool bezObrazu() const;          // there is no picture in that file, or no such file
  std::uint32_t numer() const;     // the core's; 0 while it opens

 private:
  struct Otwarty;
  static QCoro::Task<> otworz(std::shared_ptr<Otwarty> film, std::string plik, Opcje opcje);

  std::shared_ptr<Otwarty> otwarty_;
};

// The picture stays in the core's memory for as long as it is shown.
QImage naObraz(KlatkaDto klatka);

}  // namespace muravel::interfejs
