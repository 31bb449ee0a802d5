/*
 * Delivers the picture that a film shows at a given time, turned, scaled and coloured. podejdz
 * comes first and chooses between a jump and plain decoding, dalej is repeated until it returns
 * false, and obraz filters the frame reached; klatka does all three. Between calls Stan holds two
 * neighbouring frames, so the current one is known to last until the time of the next. Filtry
 * wraps an FFmpeg filter graph, which przerob builds when needed and reuses for frames alike. The
 * functions at the end measure keyframe distances and lay out pixels for the screen.
 */
#include "media/film.h"

extern "C" {
#include <libavfilter/avfilter.h>
#include <libavfilter/buffersink.h>
#include <libavfilter/buffersrc.h>
}

#include <fmt/format.h>

#include <cstring>
#include <limits>
#include <map>
#include <utility>
#include <vector>

#include "media/blad_mediow.h"
#include "media/dekoder_dzwieku.h"
#include "media/dekoder_strumienia.h"
#include "media/koder.h"
#include "wspolne/liczby.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

using Opcje = std::vector<std::pair<const char*, std::string>>;

// The names that the filter "scale" gives to matrices.
const char* nazwa_macierzy(int macierz) {
  switch (macierz) {
    case AVCOL_SPC_BT709:
      return "bt709";
    case AVCOL_SPC_FCC:
      return "fcc";
    case AVCOL_SPC_SMPTE240M:
      return "smpte240m";
    case AVCOL_SPC_BT2020_NCL:
    case AVCOL_SPC_BT2020_CL:
      return "bt2020";
    default:
      return "bt601";
  }
}

// A chain of filters for frames of one size and pixel format: rotation, fast scaling, colour
// table, accurate fitting, final pixel format. Steps that the Obrobka doesn't ask for are left
// out.
class Filtry {
 public:
  // The state of the colour table's file, if there is one.
  using StanTablicy = std::optional<StanPliku>;

  Filtry(const AVFrame& wzor, const Obrobka& obrobka, const StanTablicy& tablica);

  // Whether they were made for frames like this one and for this table.
  bool pasuja(const AVFrame& klatka, const StanTablicy& tablica) const;
  Obraz przepusc(const AVFrame& klatka);

 private:
  AVFilterContext* dodaj(const char* nazwa, const Opcje& opcje = {});
  void obroc(std::int32_t obrot);
  void dopasuj(const AVFrame& wzor, const Obrobka& obrobka);

  int szerokosc_, wysokosc_, piksele_;
  StanTablicy tablica_;
  Wlasny<AVFilterGraph> graf_;
  AVFilterContext* ostatni_ = nullptr;
  AVFilterContext *wejscie_, *wyjscie_;
};

Filtry::Filtry(const AVFrame& wzor, const Obrobka& obrobka, const StanTablicy& tablica)
    : szerokosc_(wzor.width),
      wysokosc_(wzor.height),
      piksele_(wzor.format),
      tablica_(tablica),
      graf_(avfilter_graph_alloc()) {
  // The source needs a time base, but przerob takes the time from the decoded frame, not from the
  // filtered one. Pixels are declared square because najwiekszy accounts for their shape itself.
  wejscie_ = dodaj("buffer", {{"video_size", fmt::format("{}x{}", wzor.width, wzor.height)},
                              {"pix_fmt", std::to_string(wzor.format)},
                              {"time_base", "1/1000"},
                              {"pixel_aspect", "1/1"},
                              // Newer releases want to know these; older ones ignore them.
                              {"colorspace", std::to_string(wzor.colorspace)},
                              {"range", std::to_string(wzor.color_range)}});
  obroc(obrobka.obrot);
  if (obrobka.skalowanie == Skalowanie::szybkie)  // first: small pictures are coloured sooner
    dodaj("scale", {{"w", std::to_string(obrobka.format.szerokosc)},
                    {"h", std::to_string(obrobka.format.wysokosc)},
                    {"flags", "fast_bilinear"}});
  if (obrobka.kolory) {
    // 16 bits a channel, so that the table doesn't get values already rounded to 8.
    dodaj("format", {{"pix_fmts", "rgb48le"}});
    dodaj("lut3d", {{"file", obrobka.kolory->string()}, {"interp", "trilinear"}});
  }
  if (obrobka.skalowanie == Skalowanie::dokladne) dopasuj(wzor, obrobka);
  dodaj("format", {{"pix_fmts", std::to_string(obrobka.format.piksele)}});
  wyjscie_ = dodaj("buffersink");
  sprawdz(avfilter_graph_config(graf_.get(), nullptr));
}

AVFilterContext* Filtry::dodaj(const char* nazwa, const Opcje& opcje) {
  const AVFilter* filtr = avfilter_get_by_name(nazwa);
  AVFilterContext* nowy =
      filtr ? avfilter_graph_alloc_filter(graf_.get(), filtr, nullptr) : nullptr;
  if (!nowy) throw BladFfmpeg(fmt::format("filter {}", nazwa));
  AVDictionary* slownik = nullptr;
  for (const auto& [klucz, wartosc] : opcje) av_dict_set(&slownik, klucz, wartosc.c_str(), 0);
  const int kod = avfilter_init_dict(nowy, &slownik);
  // Options that the filter doesn't know stay in slownik instead of failing. It is freed before
  // kod is checked, so an error doesn't leak it.
  av_dict_free(&slownik);
  sprawdz(kod);
  if (ostatni_) sprawdz(avfilter_link(ostatni_, 0, nowy, 0));
  return ostatni_ = nowy;
}

void Filtry::obroc(std::int32_t obrot) {
  if (obrot == 90) dodaj("transpose", {{"dir", "clock"}});
  if (obrot == 270) dodaj("transpose", {{"dir", "cclock"}});
  if (obrot == 180) {
    dodaj("hflip");
    dodaj("vflip");
  }
}

struct Rozmiar {
  int szerokosc, wysokosc;
  friend bool operator==(const Rozmiar&, const Rozmiar&) = default;
};

// The largest picture of the same shape that fits into the film.
Rozmiar najwiekszy(Rozmiar obraz, const Ulamek& piksel, const FormatObrazu& format) {
  const auto iloraz = [](auto a, auto b) {
    return static_cast<double>(a) / static_cast<double>(b);
  };
  // The shape in the film's pixels. For 640x480 with square pixels in a film of 1920x1080 it is
  // 1.333: the width is min(1920, 1440) = 1440 and the height 1080, which leaves bars of 240 on
  // each side.
  const double ksztalt = iloraz(obraz.szerokosc, obraz.wysokosc) *
                         iloraz(piksel.licznik, piksel.mianownik) /
                         iloraz(format.piksel.licznik, format.piksel.mianownik);
  const double szerokosc = std::min<double>(format.szerokosc, format.wysokosc * ksztalt);
  // A very thin picture could round to 0, which the filter "scale" would take for the size of its
  // input.
  const auto calkowity = [](double x) { return std::max(najblizsza_calkowita<int>(x), 1); };
  return {calkowity(szerokosc), calkowity(szerokosc / ksztalt)};
}

// To the film's size, with black bars where the shape differs, and to its colours.
void Filtry::dopasuj(const AVFrame& wzor, const Obrobka& obrobka) {
  const FormatObrazu& format = obrobka.format;
  const bool lezy = obrobka.obrot == 90 || obrobka.obrot == 270;
  // wzor is as stored, but by this point in the chain obroc has turned the picture.
  const Rozmiar obraz = lezy ? Rozmiar{wzor.height, wzor.width} : Rozmiar{wzor.width, wzor.height};
  const Rozmiar film{format.szerokosc, format.wysokosc};
  const Rozmiar dopasowany = najwiekszy(obraz, obrobka.piksel, format);
  // After a colour table the picture is RGB and needs a matrix, and full range has to be narrowed.
  // Otherwise differing matrices count only when both are known.
  const bool inne_barwy =
      obrobka.kolory || wzor.color_range == AVCOL_RANGE_JPEG ||
      (wzor.colorspace != format.barwy.macierz && wzor.colorspace != AVCOL_SPC_UNSPECIFIED &&
       format.barwy.macierz != AVCOL_SPC_UNSPECIFIED);
  Opcje skala;
  if (dopasowany != obraz)
    skala = {{"w", std::to_string(dopasowany.szerokosc)},
             {"h", std::to_string(dopasowany.wysokosc)},
             {"flags", "bicubic"}};
  if (inne_barwy) {
    skala.emplace_back("out_color_matrix", nazwa_macierzy(format.barwy.macierz));
    skala.emplace_back("out_range", "tv");
  }
  if (!skala.empty()) dodaj("scale", skala);
  if (dopasowany != film)
    dodaj("pad", {{"w", std::to_string(film.szerokosc)},
                  {"h", std::to_string(film.wysokosc)},
                  {"x", "(ow-iw)/2"},
                  {"y", "(oh-ih)/2"},
                  {"color", "black"}});
}

bool Filtry::pasuja(const AVFrame& klatka, const StanTablicy& tablica) const {
  return klatka.width == szerokosc_ && klatka.height == wysokosc_ && klatka.format == piksele_ &&
         tablica == tablica_;
}

Obraz Filtry::przepusc(const AVFrame& klatka) {
  // This adds a reference and leaves klatka intact, since the same frame may be filtered again for
  // another table. Each filter here gives one frame for one, so the picture can be fetched at
  // once.
  sprawdz(av_buffersrc_write_frame(wejscie_, &klatka));
  Wlasny<AVFrame> obraz(av_frame_alloc());
  sprawdz(av_buffersink_get_frame(wyjscie_, obraz.get()));
  return Obraz(std::move(obraz));
}

DekoderStrumienia otworz(const std::filesystem::path& plik) {
  Wlasny<AVFormatContext> wejscie;
  try {
    wejscie = otworz_wejscie(plik);
    poznaj_strumienie(*wejscie);
  } catch (const BladFfmpeg& blad) {
    throw BladFfmpeg(fmt::format("{}: {}", tekst_sciezki(plik), blad.tekst()));
  }
  const AVStream* obraz = strumien_obrazu(*wejscie);
  if (!obraz) throw BladEksportu::bez_obrazu();
  return DekoderStrumienia(std::move(wejscie), obraz->index);
}

// Opens the file separately, for its sound. With sound that begins at 1.5 s, the picture stored at
// 1.5 s gets the time 0 and earlier ones get negative times.
double poczatek_dzwieku(const std::filesystem::path& plik) try {
  return DekoderDzwieku(plik).poczatek();
} catch (const BladMediow&) {
  return 0;  // it has none
}

}  // namespace

struct ZrodloObrazu::Stan {
  Stan(const std::filesystem::path& sciezka, Obrobka wybrana, Przerwanie p)
      : plik(sciezka),
        obrobka(std::move(wybrana)),
        przerwanie(std::move(p)),
        poczatek(poczatek_dzwieku(plik)),
        dekoder(otworz(plik)) {}

  std::filesystem::path plik;
  Obrobka obrobka;
  Przerwanie przerwanie;
  double poczatek;  // of the sound, in the decoder's seconds
  DekoderStrumienia dekoder;
  bool otwarty_teraz = true;          // nothing was decoded yet
  Wlasny<AVFrame> biezaca, nastepna;  // neighbours; none before the first and after the last
  bool na_poczatku = true;            // without a current frame: whether the next is the first
  std::map<std::optional<std::filesystem::path>, Filtry> filtry;  // by the colour table
  Filtry::StanTablicy tablica;
  Obraz obraz;  // made of the frame at that time
  double czas_obrazu = 0;
  std::uint64_t skokow = 0;

  void podejdz(double sekunda);
  bool dalej(double sekunda);
  Obraz przerob();
  bool trzeba_skoczyc(double sekunda) const;
  void skocz(double sekunda);
  void przesun();
  Wlasny<AVFrame> dekoduj();
  double czas(const AVFrame& klatka) const { return dekoder.czas(klatka) - poczatek; }
};

// Leaves the frames where dalej can reach the time by going forward only. Without a jump nothing
// is decoded here but the very first frame.
void ZrodloObrazu::Stan::podejdz(double sekunda) {
  if (trzeba_skoczyc(sekunda))
    skocz(sekunda);
  else if (otwarty_teraz)
    nastepna = dekoduj();
  otwarty_teraz = false;
}

// In the end the current frame is the one shown at that time, unless the recording begins later.
bool ZrodloObrazu::Stan::dalej(double sekunda) {
  // A frame is shown from its own time on, so an equal time counts as reached. From the start,
  // with frames at 0, 0.04 and 0.08 and a time of 0.05, two calls return true and the third finds
  // 0.08 too late.
  if (!nastepna || czas(*nastepna) > sekunda) return false;
  przerwanie.sprawdz();  // a keyframe can lie minutes back
  przesun();
  return true;
}

bool ZrodloObrazu::Stan::trzeba_skoczyc(double sekunda) const {
  // Without a current frame only a jump that didn't get to its end can have led here.
  const AVFrame* pierwsza = biezaca ? biezaca.get() : nastepna.get();
  // Decoding can't go back to a frame before those held. At the beginning there is nothing
  // earlier, so no jump is tried.
  if (!na_poczatku && (!pierwsza || sekunda < czas(*pierwsza))) return true;
  if (!nastepna && !otwarty_teraz) return false;  // the last frame stays
  constexpr double warto_ominac = 0.5;            // seconds of pictures: fewer are decoded sooner
  const double dalej = nastepna ? czas(*nastepna) : 0;
  if (sekunda <= dalej + warto_ominac) return false;
  // With the next frame at 10 s, 10.4 is simply decoded to. For 11.5 skok_omija is asked; if it
  // gives no answer, only times past 12 s are worth a jump.
  return dekoder.skok_omija(poczatek + dalej + warto_ominac, poczatek + sekunda)
      .value_or(sekunda > dalej + 2);
}

// Where frames are stored out of order, the keyframe before a time can be shown after it: then an
// earlier one is needed. Not every file can go back to its very beginning, so that is read anew.
void ZrodloObrazu::Stan::skocz(double sekunda) {
  // Goes back by 0, 1, 3, 7 s and so on. For 5 s with poczatek 0 the targets are 5, 4 and 2; then
  // -2 opens the file anew, which ends the loop.
  for (double wstecz = 0;; wstecz = 2 * wstecz + 1) {
    przerwanie.sprawdz();
    ++skokow;
    // Emptied before the jump, which may throw: trzeba_skoczyc then finds no frame and asks for a
    // jump again.
    biezaca.reset();
    nastepna.reset();
    na_poczatku = false;
    const double cel = poczatek + sekunda - wstecz;
    const bool od_nowa = cel <= 0 || !dekoder.skocz(cel);
    if (od_nowa) dekoder = otworz(plik);
    nastepna = dekoduj();
    na_poczatku = od_nowa;
    // A jump that yields no frame at all also goes further back. After reopening, the first frame
    // has to do even if it is later than the time.
    if (od_nowa || (nastepna && czas(*nastepna) <= sekunda)) return;
  }
}

// Without any frame where the file can't be read: then the next time needs a jump.
void ZrodloObrazu::Stan::przesun() {
  // Held here and not yet in biezaca, so that a throw by dekoduj leaves both empty, not a current
  // frame with a gap after it.
  auto dotad_nastepna = std::move(nastepna);
  biezaca.reset();
  na_poczatku = false;
  nastepna = dekoduj();
  biezaca = std::move(dotad_nastepna);
}

Wlasny<AVFrame> ZrodloObrazu::Stan::dekoduj() {
  AVFrame* klatka = dekoder.dalej();
  if (!klatka) return nullptr;
  Wlasny<AVFrame> nasza(av_frame_alloc());
  av_frame_move_ref(nasza.get(), klatka);
  return nasza;
}

ZrodloObrazu::ZrodloObrazu(const std::filesystem::path& plik, Obrobka obrobka,
                           Przerwanie przerwanie)
    : stan_(zapisujac_plik([&] {
        return std::make_unique<Stan>(plik, std::move(obrobka), std::move(przerwanie));
      })) {}

ZrodloObrazu::ZrodloObrazu(std::unique_ptr<Stan> stan) : stan_(std::move(stan)) {}
// Defaulted here, where Stan is complete: unique_ptr has to see the whole type to delete it.
ZrodloObrazu::ZrodloObrazu(ZrodloObrazu&&) noexcept = default;
ZrodloObrazu::~ZrodloObrazu() = default;

ZrodloObrazu ZrodloObrazu::do_ogladania(const std::filesystem::path& plik,
                                        std::optional<std::int32_t> obrot, ZegarFilmu zegar,
                                        Przerwanie przerwanie) try {
  auto stan = std::make_unique<Stan>(plik, Obrobka{.skalowanie = Skalowanie::szybkie},
                                     std::move(przerwanie));
  stan->obrobka.obrot = obrot.value_or(opisz_obraz(stan->dekoder.strumien()).obrot);
  // Replaces the start of the sound that Stan has found, so that times count from the file's own
  // zero.
  if (zegar == ZegarFilmu::plik) stan->poczatek = 0;
  return ZrodloObrazu(std::move(stan));
} catch (const BladEksportu&) {
  throw Blad(fmt::format("{}: brak obrazu", tekst_sciezki(plik)));
} catch (const BladFfmpeg& blad) {
  throw Blad(blad.tekst());
}

StrumienWideo ZrodloObrazu::opis() const { return opisz_obraz(stan_->dekoder.strumien()); }

void ZrodloObrazu::ustaw_format(const FormatObrazu& format) {
  stan_->obrobka.format = format;
  // The format is built into the graphs and pasuja doesn't compare it, so they have to go, and the
  // finished picture with them.
  stan_->filtry.clear();
  stan_->obraz = nullptr;
}

Obraz ZrodloObrazu::klatka(double sekunda) {
  podejdz(sekunda);
  while (dalej(sekunda)) {
  }
  return obraz();
}

void ZrodloObrazu::podejdz(double sekunda) try {
  stan_->podejdz(sekunda);
} catch (const BladFfmpeg& blad) {
  throw BladMediow::nie_doczytano(stan_->plik, blad);
}

// Moves by one frame at most. Until it has returned false, obraz may still give an earlier frame
// than the one due.
bool ZrodloObrazu::dalej(double sekunda) try {
  return stan_->dalej(sekunda);
} catch (const BladFfmpeg& blad) {
  throw BladMediow::nie_doczytano(stan_->plik, blad);
}

Obraz ZrodloObrazu::obraz() {
  return zapisujac_plik([&] { return stan_->przerob(); });
}

Obraz ZrodloObrazu::Stan::przerob() {
  // For a time before the first picture, that picture is shown early.
  const AVFrame* klatka = biezaca ? biezaca.get() : nastepna.get();
  if (!klatka) throw BladEksportu::bez_obrazu();
  const double czas = this->czas(*klatka);
  // The time alone is enough to know the picture by, because ustaw_kolory and ustaw_format drop
  // obraz.
  if (obraz && czas_obrazu == czas) return obraz;
  auto wlasciwe = filtry.find(obrobka.kolory);
  if (wlasciwe != filtry.end() && !wlasciwe->second.pasuja(*klatka, tablica)) {
    filtry.clear();  // the film changes its format here, or the table was replaced
    wlasciwe = filtry.end();
  }
  if (wlasciwe == filtry.end())
    wlasciwe = filtry.try_emplace(obrobka.kolory, *klatka, obrobka, tablica).first;
  obraz = wlasciwe->second.przepusc(*klatka);
  czas_obrazu = czas;
  return obraz;
}

CzasObrazu ZrodloObrazu::widoczny() const {
  const Stan& s = *stan_;
  constexpr double zawsze = std::numeric_limits<double>::infinity();
  // The picture stays the same from the first time up to, but not including, the second. A side
  // without a neighbour has no end.
  return {s.biezaca ? s.czas(*s.biezaca) : -zawsze, s.nastepna ? s.czas(*s.nastepna) : zawsze};
}

std::uint64_t ZrodloObrazu::skokow() const { return stan_->skokow; }

void ZrodloObrazu::ustaw_kolory(const std::optional<std::filesystem::path>& kolory) {
  const auto tablica = kolory ? stan_tablicy(*kolory) : std::nullopt;
  // Setting the same table again keeps the finished picture, unless the table's file has changed.
  // Graphs of other tables stay in filtry for a switch back.
  if (stan_->obrobka.kolory == kolory && stan_->tablica == tablica) return;
  stan_->obrobka.kolory = kolory;
  stan_->tablica = tablica;
  stan_->obraz = nullptr;
}

std::optional<StanPliku> stan_tablicy(const std::filesystem::path& tablica) try {
  return stan_pliku(tablica);
} catch (const BladSystemu&) {
  return std::nullopt;
}

// The longest distance between keyframes in the first 20 s, in seconds. It is 0 when the file ends
// sooner with a single keyframe seen, and nothing without a picture stream or a keyframe.
std::optional<double> odstep_klatek_kluczowych(const std::filesystem::path& film) {
  constexpr double dosc = 20;
  const auto wejscie = poznaj_plik(film);
  const AVStream* obraz = strumien_obrazu(*wejscie);
  if (!obraz) return std::nullopt;
  const double podstawa = av_q2d(obraz->time_base);
  std::optional<double> pierwszy, kluczowa, odstep;
  const auto dalej = [&](std::int64_t znacznik, bool jest_kluczowa) {
    const double czas = static_cast<double>(znacznik) * podstawa;
    if (!pierwszy) pierwszy = czas;
    const bool koniec = czas > *pierwszy + dosc;
    // A distance still open at the limit counts as far as it was seen: keyframes at 0, 2 and 7 s
    // and then a frame at 20.04 give 13.04.
    if (kluczowa && (koniec || jest_kluczowa))
      odstep = std::max(odstep.value_or(0), czas - *kluczowa);
    if (!koniec && jest_kluczowa) {
      kluczowa = czas;
      odstep = odstep.value_or(0);
    }
    return !koniec;
  };

  // Some containers read their index only when they are first asked to jump.
  av_seek_frame(wejscie.get(), obraz->index, 0, AVSEEK_FLAG_BACKWARD);
  AVStream* const indeks = wejscie->streams[obraz->index];
  const int wpisow = avformat_index_get_entries_count(indeks);
  const auto wpis = [&](int i) { return avformat_index_get_entry(indeks, i); };
  // The index serves if it has as many entries as there are frames or spans more than 20 s;
  // otherwise packets are read. The first condition also keeps wpis from being asked about an
  // empty index.
  const bool caly =
      wpisow > 0 && (wpisow == obraz->nb_frames ||
                     double(wpis(wpisow - 1)->timestamp - wpis(0)->timestamp) * podstawa > dosc);
  if (caly) {
    for (int i = 0; i < wpisow && dalej(wpis(i)->timestamp, wpis(i)->flags & AVINDEX_KEYFRAME);
         ++i) {
    }
    return odstep;
  }
  const Wlasny<AVPacket> pakiet(av_packet_alloc());
  for (bool trwa = true; trwa && av_read_frame(wejscie.get(), pakiet.get()) >= 0;
       av_packet_unref(pakiet.get())) {
    // Without a presentation time the decoding time stands in; a packet with neither is passed
    // over.
    const std::int64_t znacznik = pakiet->pts != AV_NOPTS_VALUE ? pakiet->pts : pakiet->dts;
    if (pakiet->stream_index == obraz->index && znacznik != AV_NOPTS_VALUE)
      trwa = dalej(znacznik, pakiet->flags & AV_PKT_FLAG_KEY);
  }
  return odstep;
}

// BGRA fits piksele, which counts on four bytes a pixel in a single plane.
FormatObrazu format_ekranu(int szerokosc, int wysokosc) {
  return {.szerokosc = szerokosc, .wysokosc = wysokosc, .piksele = AV_PIX_FMT_BGRA};
}

PikseleObrazu piksele(const Obraz& obraz) {
  const std::size_t wiersz = std::size_t{4} * obraz->width, wszystkie = wiersz * obraz->height;
  const std::uint8_t* dane = obraz->data[0];
  // Rows of a frame may be padded. For 100 pixels a row needs 400 bytes: with a linesize of 400
  // the frame's own data is returned, with 448 the rows are copied close together.
  if (std::cmp_equal(obraz->linesize[0], wiersz))
    return {obraz->width, obraz->height, obraz, {dane, wszystkie}};
  const auto scisle = std::make_shared<std::vector<std::uint8_t>>(wszystkie);
  for (int i = 0; i < obraz->height; ++i)
    std::memcpy(scisle->data() + i * wiersz, dane + std::ptrdiff_t{i} * obraz->linesize[0], wiersz);
  return {obraz->width, obraz->height, scisle, *scisle};
}

}  // namespace muravel
