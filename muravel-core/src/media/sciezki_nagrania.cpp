#include "media/sciezki_nagrania.h"

#include <algorithm>
#include <array>
#include <optional>
#include <string_view>
#include <utility>

#include "media/blad_mediow.h"
#include "media/czytnik_pakietow.h"
#include "media/miejsca_klatek.h"
#include "media/przelicznik.h"
#include "wspolne/liczby.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

// The first frames after a jump lack what the codec remembers of those before.
constexpr int ramek_rozbiegu = 3;

}  // namespace

// One track: its decoder, and what it has decoded around the place that is being read.
class SciezkiNagrania::Sciezka {
 public:
  Sciezka(const AVFormatContext& plik, const AVStream& strumien)
      : indeks_(strumien.index),
        kodek_(otworz_dekoder(strumien)),
        klatka_(av_frame_alloc()),
        miejsca_(plik, strumien) {
    if (strumien.duration > 0) trwanie_ = strumien.duration * av_q2d(strumien.time_base) + 1;
  }

  int indeks() const { return indeks_; }
  std::uint32_t czestotliwosc() const { return czestotliwosc_; }  // 0 before any sound
  std::size_t kanalow() const { return bufor_.size(); }
  std::int64_t od() const { return od_; }
  std::int64_t za() const { return od_ + ramek(); }
  std::int64_t ramek() const {
    return bufor_.empty() ? 0 : static_cast<std::int64_t>(bufor_[0].size());
  }
  bool pusta() const { return ramek() == 0; }
  // What it has of these frames.
  std::vector<std::span<const float>> wycinek(std::int64_t od, std::int64_t koniec) const {
    std::vector<std::span<const float>> kanaly(bufor_.begin(), bufor_.end());
    for (auto& kanal : kanaly) kanal = kanal.subspan(od - od_, koniec - od);
    return kanaly;
  }
  bool umiejscowiona() const { return miejsca_.znane(); }

  // The track's end, as far as it's known.
  std::int64_t koniec() const { return koniec_; }
  // Nothing comes after what was decoded, or after `ramka` when that is nothing.
  void zakoncz(std::int64_t ramka) {
    koniec_ = std::min(koniec_, pusta() && !widziana_ ? ramka : za());
  }

  void zdekoduj(const AVPacket* pakiet) {
    if (avcodec_send_packet(kodek_.get(), pakiet) < 0) return;  // damaged: passed over
    while (avcodec_receive_frame(kodek_.get(), klatka_.get()) >= 0) przyjmij();
  }

  // The next packet comes from elsewhere.
  void porzuc() {
    avcodec_flush_buffers(kodek_.get());
    for (auto& kanal : bufor_) kanal.clear();
    od_ = 0;
    widziana_ = false;
    miejsca_.po_skoku();
    do_pominiecia_ = ramek_rozbiegu;
  }
  // The next packet is the track's first one again. A decoder that was only flushed would give
  // other samples.
  void zacznij_od_nowa(const AVStream& strumien) {
    porzuc();
    kodek_ = otworz_dekoder(strumien);
    miejsca_.od_nowa();
    do_pominiecia_ = 0;
  }

  void zapomnij_przed(std::int64_t ramka) {
    const std::int64_t ile = std::clamp<std::int64_t>(ramka - od_, 0, ramek());
    for (auto& kanal : bufor_) kanal.erase(kanal.begin(), kanal.begin() + ile);
    od_ += ile;
  }

  std::int64_t poczatek() const { return miejsca_.poczatek(); }

  bool gra() const { return pasuje_ && glosnosc_ != 0; }
  float glosnosc() const { return glosnosc_; }
  void ustaw_glosnosc(float glosnosc) { glosnosc_ = glosnosc; }
  void wyklucz_poza(std::uint32_t czestotliwosc) { pasuje_ = czestotliwosc_ == czestotliwosc; }

 private:
  void przyjmij();

  int indeks_;
  Wlasny<AVCodecContext> kodek_;
  Wlasny<AVFrame> klatka_;
  std::optional<Przelicznik> przelicznik_;
  std::uint32_t czestotliwosc_ = 0;
  double trwanie_ = 0;  // seconds; 0: unknown
  std::int64_t koniec_ = std::numeric_limits<std::int64_t>::max();

  Kanaly bufor_;
  std::int64_t od_ = 0;  // the position of its first frame
  bool widziana_ = false;
  int do_pominiecia_ = 0;
  MiejscaKlatek miejsca_;

  float glosnosc_ = 1;
  bool pasuje_ = true;  // its rate is the others' too
};

// Puts a decoded frame where it belongs.
void SciezkiNagrania::Sciezka::przyjmij() {
  if (!przelicznik_) {
    const int tempo = klatka_->sample_rate;
    if (tempo < 1000 || tempo > 3'000'000) return;
    czestotliwosc_ = static_cast<std::uint32_t>(tempo);
    if (trwanie_ > 0) koniec_ = nasycona<std::int64_t>(trwanie_ * tempo);
    przelicznik_.emplace(
        FormatDzwieku{.czestotliwosc = tempo, .kanalow = klatka_->ch_layout.nb_channels});
    bufor_.resize(static_cast<std::size_t>(klatka_->ch_layout.nb_channels));
  }
  const auto probki = przelicznik_->przelicz(klatka_.get());
  if (probki.empty()) return;
  const auto ile = static_cast<std::int64_t>(probki[0].size());

  if (pusta()) {
    od_ = miejsca_.pierwszej(*klatka_, od_);
  } else if (const std::int64_t cisza = miejsca_.kolejnej(*klatka_, za()) - za(); cisza > 0) {
    const bool dluga = cisza > 60 * std::int64_t{czestotliwosc_};  // nobody keeps an hour of it
    if (dluga) od_ = za() + cisza;
    for (auto& kanal : bufor_) kanal.resize(dluga ? 0 : kanal.size() + cisza);
  }
  widziana_ = true;
  if (do_pominiecia_ > 0) {
    --do_pominiecia_;
    od_ += ile;
    return;
  }
  for (std::size_t k = 0; k < bufor_.size(); ++k)
    bufor_[k].insert(bufor_[k].end(), probki[k].begin(), probki[k].end());
}

struct SciezkiNagrania::Plik {
  fs::path sciezka;
  CzytnikPakietow pakiety;
  bool ma_indeks = false;

  AVFormatContext& wejscie() const { return pakiety.plik(); }

  // Video that nobody looks at isn't even read.
  void tylko(const std::vector<Sciezka>& sciezki) {
    for (unsigned i = 0; i < wejscie().nb_streams; ++i)
      wejscie().streams[i]->discard = AVDISCARD_ALL;
    for (const Sciezka& s : sciezki)
      if (static_cast<unsigned>(s.indeks()) < wejscie().nb_streams)
        wejscie().streams[s.indeks()]->discard = AVDISCARD_DEFAULT;
  }

  // Some films index only their pictures, and of the sound what has been read before.
  int strumien_z_indeksem(int dzwiek, int obraz, double sekunda) const {
    const bool blizej = obraz >= 0 && wpis_przed(obraz, sekunda) > wpis_przed(dzwiek, sekunda) + 1;
    return blizej ? obraz : dzwiek;
  }
  double wpis_przed(int i, double sekunda) const {
    AVStream* const strumien = wejscie().streams[i];
    const AVIndexEntry* const wpis = avformat_index_get_entry_from_timestamp(
        strumien, znacznik(i, sekunda), AVSEEK_FLAG_BACKWARD);
    return wpis ? double(wpis->timestamp) * av_q2d(strumien->time_base)
                : -std::numeric_limits<double>::infinity();
  }
  std::int64_t znacznik(int strumien, double sekunda) const {
    return nasycona<std::int64_t>(sekunda / av_q2d(wejscie().streams[strumien]->time_base));
  }

  bool skocz(int dzwiek, double sekunda) {
    // Some containers read their index only when they are first asked to jump.
    if (!std::exchange(ma_indeks, true)) pakiety.skocz(dzwiek, 0);
    const int obraz = av_find_best_stream(&wejscie(), AVMEDIA_TYPE_VIDEO, -1, -1, nullptr, 0);
    const int strumien = strumien_z_indeksem(dzwiek, obraz, sekunda);
    return skocz_wedlug(strumien, sekunda) ||
           (strumien != obraz && obraz >= 0 && skocz_wedlug(obraz, sekunda));
  }
  // A file without an index gets one as it is read, of the streams that aren't passed over.
  bool skocz_wedlug(int strumien, double sekunda) {
    AVDiscard& pomijane = wejscie().streams[strumien]->discard;
    const AVDiscard dotad = std::exchange(pomijane, AVDISCARD_DEFAULT);
    const bool jest = pakiety.skocz(strumien, znacznik(strumien, sekunda));
    pomijane = dotad;
    return jest;
  }
  // Where nothing can be jumped to: from the file's beginning.
  void dojdz(int dzwiek, double sekunda) {
    const std::int64_t cel = znacznik(dzwiek, sekunda);
    for (const AVPacket* pakiet = pakiety.dalej();
         pakiet && !(pakiet->stream_index == dzwiek && pakiet->pts >= cel);)
      pakiet = pakiety.dalej();
  }
};

bool czytelny_wprost(const fs::path& plik) try {
  const auto wejscie = poznaj_plik(plik);
  for (unsigned i = 0; i < wejscie->nb_streams; ++i) {
    const AVStream& strumien = *wejscie->streams[i];
    const AVCodecParameters& parametry = *strumien.codecpar;
    if (parametry.codec_type != AVMEDIA_TYPE_AUDIO || !pcm(parametry)) continue;
    if (strumien.time_base.den < std::int64_t{strumien.time_base.num} * parametry.sample_rate)
      return false;
  }
  static constexpr std::array<std::string_view, 8> znane{"mov",  "mp4", "m4a", "matroska",
                                                         "webm", "wav", "w64", "aiff"};
  std::string_view nazwy = wejscie->iformat->name;  // "mov,mp4,m4a,3gp,3g2,mj2"
  while (!nazwy.empty())
    if (std::ranges::count(znane, oderwij(nazwy, ",")) > 0) return true;
  return false;
} catch (const Blad&) {
  return false;
}

SciezkiNagrania::SciezkiNagrania(fs::path plik, const std::vector<std::int32_t>& sciezki,
                                 std::int64_t ramek) try
    : plik_(std::make_unique<Plik>(Plik{plik, CzytnikPakietow(poznaj_plik(plik))})), ramek_(ramek) {
  for (const std::int32_t indeks : sciezki)
    sciezki_.emplace_back(plik_->wejscie(), strumien_dzwieku(plik_->wejscie(), indeks));
  plik_->tylko(sciezki_);
  for (int pakietow = 0; pakietow < 10000; ++pakietow)
    if (std::ranges::all_of(sciezki_, &Sciezka::umiejscowiona) || !zdekoduj_pakiet()) break;

  for (const Sciezka& s : sciezki_) {
    if (czestotliwosc_ == 0) czestotliwosc_ = s.czestotliwosc();
  }
  if (czestotliwosc_ == 0) throw BladMediow::bez_dzwieku(plik);
  for (Sciezka& s : sciezki_) {
    s.wyklucz_poza(czestotliwosc_);
    if (s.gra() && s.kanalow() > 1) kanalow_ = 2;
  }
} catch (const BladFfmpeg& blad) {
  throw BladMediow::nie_doczytano(plik, blad);
}

SciezkiNagrania::~SciezkiNagrania() = default;

void SciezkiNagrania::ustaw_glosnosci(std::span<const float> glosnosci) {
  for (std::size_t i = 0; i < sciezki_.size(); ++i)
    sciezki_[i].ustaw_glosnosc(i < glosnosci.size() ? glosnosci[i] : 0);
}

// False at the end of the file.
bool SciezkiNagrania::zdekoduj_pakiet() {
  while (const AVPacket* const pakiet = plik_->pakiety.dalej()) {
    const auto sciezka = std::ranges::find(sciezki_, pakiet->stream_index, &Sciezka::indeks);
    if (sciezka == sciezki_.end()) continue;
    if (sciezka->gra())
      sciezka->zdekoduj(pakiet);
    else if (!sciezka->pusta())
      sciezka->porzuc();  // what follows a gap can't be appended
    return true;
  }
  for (Sciezka& s : sciezki_) s.zdekoduj(nullptr);
  return false;
}

bool SciezkiNagrania::potrzebny_skok(std::int64_t od) const {
  return std::ranges::any_of(sciezki_, [&](const Sciezka& s) {
    return s.gra() && s.koniec() > od &&
           (s.pusta() || od < s.od() || od > s.za() + 3 * std::int64_t{czestotliwosc_});
  });
}

// Only a file just opened surely begins with its very first packets.
void SciezkiNagrania::otworz_od_nowa() {
  const auto stare = std::exchange(plik_->pakiety, CzytnikPakietow(otworz_wejscie(plik_->sciezka)));
  plik_->ma_indeks = false;
  plik_->tylko(sciezki_);
  for (Sciezka& s : sciezki_) s.zacznij_od_nowa(*stare.plik().streams[s.indeks()]);
}

// To about the last place before that frame from which the file can be decoded.
void SciezkiNagrania::skocz(std::int64_t ramka) {
  ++skokow_;
  if (ramka <= 0) return otworz_od_nowa();
  const Sciezka& pierwsza = sciezki_.front();
  const double sekunda = static_cast<double>(ramka + pierwsza.poczatek()) / czestotliwosc_;
  const bool jest = plik_->skocz(pierwsza.indeks(), sekunda);
  if (!jest) otworz_od_nowa();
  for (Sciezka& s : sciezki_) s.porzuc();
  if (!jest) plik_->dojdz(pierwsza.indeks(), sekunda);
}

// Decodes until every track that sounds reaches the end of the range. False when one begins too
// late.
bool SciezkiNagrania::wczytaj(std::int64_t od, std::int64_t koniec) {
  const auto gra = [&](const Sciezka& s) { return s.gra() && s.koniec() > od; };
  while (std::ranges::any_of(sciezki_, [&](const Sciezka& s) {
    return gra(s) && (s.pusta() || s.za() < std::min(s.koniec(), koniec));
  })) {
    if (zdekoduj_pakiet()) continue;
    // Without this every read behind a track's end would search the file for more.
    for (Sciezka& s : sciezki_)
      if (gra(s) && plik_->pakiety.do_konca()) s.zakoncz(od);
    break;
  }
  return std::ranges::none_of(sciezki_, [&](const Sciezka& s) { return gra(s) && s.od() > od; });
}

// Tries ever longer run-ups: a file may not find the place it's asked for.
bool SciezkiNagrania::przygotuj(std::int64_t od, std::int64_t koniec) try {
  if (!potrzebny_skok(od) && wczytaj(od, koniec)) return true;
  const std::int64_t pol_sekundy = czestotliwosc_ / 2;
  for (const int rozbieg : {1, 4, 7}) {
    skocz(od - rozbieg * pol_sekundy);
    if (wczytaj(od, koniec)) return true;
  }
  return false;
} catch (const BladFfmpeg&) {
  return false;
}

Kanaly SciezkiNagrania::czytaj(std::int64_t od_ramki, std::int64_t ramek) {
  const auto [od, ile] = istniejacy(od_ramki, ramek);
  Kanaly wynik(kanalow_, std::vector<float>(static_cast<std::size_t>(ile)));
  if (ile == 0 || !przygotuj(od, od + ile)) return wynik;

  const std::int64_t sekunda = czestotliwosc_;
  for (Sciezka& s : sciezki_) {
    if (s.od() < od - 25 * sekunda) s.zapomnij_przed(od - 20 * sekunda);
    if (!s.gra()) continue;
    const std::int64_t pierwsza = std::max(od, s.od()), za = std::min(od + ile, s.za());
    if (pierwsza < za) domiksuj(wynik, pierwsza - od, s.wycinek(pierwsza, za), s.glosnosc());
  }
  return wynik;
}

}  // namespace muravel
