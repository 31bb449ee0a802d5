#include "media/dekoder_dzwieku.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "media/blad_mediow.h"
#include "media/dekoder_strumienia.h"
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
  if (indeks == AVERROR_DECODER_NOT_FOUND)
    indeks = av_find_best_stream(&wejscie, AVMEDIA_TYPE_AUDIO, -1, -1, nullptr, 0);
  if (indeks < 0) throw BladMediow::bez_dzwieku(plik);
  return indeks;
}

DekoderStrumienia otworz(const std::filesystem::path& plik, std::optional<std::int32_t> wybrany) {
  auto wejscie = poznaj_plik(plik);
  const int indeks = wybierz_strumien(*wejscie, plik, wybrany);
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
        najwyzej(opcje.koniec ? ramek_w(*opcje.koniec)
                              : std::numeric_limits<std::uint64_t>::max()) {}

  WidokKanalow wydaj(std::span<std::span<const float>> blok);
  std::uint64_t ramek_w(double sekund) const {
    return nasycona<std::uint64_t>(polowa_od_zera(sekund * przelicznik.wyjscie().czestotliwosc));
  }

  OpcjeDekodowania opcje;
  DekoderStrumienia dekoder;
  const AVFrame* klatka;  // none at the end
  int kanalow_nagrania;
  double poczatek;
  bool wydana = false;  // the latest block was `klatka`
  Przelicznik przelicznik;
  std::uint64_t najwyzej, wydanych = 0;  // samples of each channel
};

// Leaves out what lies beyond the wanted end.
WidokKanalow DekoderDzwieku::Stan::wydaj(std::span<std::span<const float>> blok) {
  const std::size_t ramek = std::min<std::uint64_t>(blok[0].size(), najwyzej - wydanych);
  for (auto& kanal : blok) kanal = kanal.first(ramek);
  wydanych += ramek;
  if (opcje.postep)
    opcje.postep(static_cast<double>(wydanych) / przelicznik.wyjscie().czestotliwosc);
  return blok;
}

DekoderDzwieku::DekoderDzwieku(const std::filesystem::path& plik, OpcjeDekodowania opcje) try
    : stan_(std::make_unique<Stan>(plik, std::move(opcje))) {
} catch (const BladFfmpeg& blad) {  // nothing in it can be decoded
  throw BladMediow::nie_otwarto(plik, blad);
}

DekoderDzwieku::DekoderDzwieku(DekoderDzwieku&&) noexcept = default;
DekoderDzwieku& DekoderDzwieku::operator=(DekoderDzwieku&&) noexcept = default;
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
  const std::uint64_t wedlug_czasu = stan_->ramek_w(std::min(trwanie + 1, 86400.0));
  // A header may claim anything. No codec keeps more than this in a byte.
  const std::int64_t rozmiar = std::max<std::int64_t>(avio_size(wejscie.pb), 0);
  const std::uint64_t wedlug_rozmiaru = 64 * rozmiar / std::max<std::uint16_t>(kanalow(), 1);
  return std::min({wedlug_czasu, wedlug_rozmiaru, stan_->najwyzej});
}

WidokKanalow DekoderDzwieku::dalej() try {
  Stan& s = *stan_;
  while (s.wydanych < s.najwyzej) {
    s.opcje.przerwanie.sprawdz();
    if (std::exchange(s.wydana, true)) s.klatka = s.dekoder.dalej();
    if (const auto blok = s.przelicznik.przelicz(s.klatka); !blok.empty()) return s.wydaj(blok);
    if (!s.klatka) break;
  }
  return {};
} catch (const BladFfmpeg& blad) {
  throw BladMediow::nie_doczytano(stan_->dekoder.wejscie().url, blad);
}

Dzwiek DekoderDzwieku::do_konca() {
  Dzwiek dzwiek{Kanaly(kanalow()), czestotliwosc()};
  for (auto& kanal : dzwiek.kanaly) zarezerwuj(kanal, spodziewanych_ramek());
  for (auto blok = dalej(); !blok.empty(); blok = dalej()) {
    for (std::size_t k = 0; k < blok.size(); ++k)
      dzwiek.kanaly[k].insert(dzwiek.kanaly[k].end(), blok[k].begin(), blok[k].end());
  }
  return dzwiek;
}

Dzwiek dekoduj_dzwiek(const std::filesystem::path& plik, const OpcjeDekodowania& opcje) {
  return DekoderDzwieku(plik, opcje).do_konca();
}

}  // namespace muravel
