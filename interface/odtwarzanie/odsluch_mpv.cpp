/*
 * Plays the edit through libmpv as one list of file pieces, as long as the edit's timeline. An
 * edit leads to wczytaj(), which asks the core for files and pieces and has the player open the
 * result; otwarto() then starts or pauses it. Position reports come back through zdarzenie(), and
 * pozycja() works out from the last one where the sound is now. Lists are numbered by lista_, so
 * that a slow older one can't replace a newer one.
 */
#include "interface/odtwarzanie/odsluch_mpv.h"

#include <QDataStream>

#include "interface/bridge/wywolania.h"
#include "interface/odtwarzanie/styki.h"
#include "wspolne/fastcut.h"

namespace muravel::interfejs {

using namespace std::chrono_literals;

OdsluchMpv::OdsluchMpv(const ModelEdytora& model) : model_(model) {
  gracz_.polecenie({"set", "keep-open", "yes"});
  gracz_.polecenie({"set", "pause", "yes"});
  gracz_.polecenie({"set", "hr-seek", "yes"});
  gracz_.polecenie({"set", "gapless-audio", "yes"});  // the list's files may differ in format
  if (srodowisko::cicho.wlaczona()) gracz_.polecenie({"set", "mute", "yes"});
  gracz_.obserwuj("time-pos", MPV_FORMAT_DOUBLE);
  gracz_.obserwuj("eof-reached", MPV_FORMAT_FLAG);
  gracz_.obserwuj("duration", MPV_FORMAT_DOUBLE);
  gracz_.obserwuj("current-ao", MPV_FORMAT_STRING);
  wczytaj();
}

void OdsluchMpv::graj(double od) {
  gra_ = true;
  od_ = od;
  koniec_ = false;
  // Reset before the tempo and the jump: an old report would otherwise pass for the new place.
  // Until a report close to od_ comes, pozycja() stays at od_.
  meldunek_.reset();
  przesuniecie_ = 0;
  zmienFastCut(fastCut_);
  if (bezKarty_) gracz_.polecenie({"ao-reload"});  // there may be one now
  // A list that waits for its delay, or one that failed, is loaded now; it begins at od_, so no
  // seek is needed.
  if (odlozone_.chodzi() || nieudana_) return wczytaj();
  if (!wczytana_) return gracz_.polecenie({"set", "pause", "yes"});  // begins when it is there
  gracz_.polecenie({"seek", fmt::format("{}", od).c_str(), "absolute+exact"});
  gracz_.polecenie({"set", "pause", "no"});
}

void OdsluchMpv::stop() {
  gra_ = false;
  gracz_.polecenie({"set", "pause", "yes"});
}

void OdsluchMpv::przeplanuj() {
  if (!gra_) return odlozone_.za(300ms);  // one list for a burst of edits
  // Until the new list is there the old one plays on, whose times are others.
  if (meldunek_)
    przesuniecie_ = model_.glowica.playhead() - naLiscie();
  else
    od_ = model_.glowica.playhead();
  wczytaj();
}

void OdsluchMpv::zmienMiks() {
  // No list was asked for so far, because wczytaj() returns early while the tracks are awaited.
  // Later a change of volumes needs just a new filter, not a new list.
  if (lista_ == 0) return wczytaj();  // it waited for the tracks
  if (!sciezkiRazem_.empty()) gracz_.polecenie({"set", "af", graf().c_str()});
}

void OdsluchMpv::zmienFastCut(bool wlaczony) {
  fastCut_ = wlaczony;
  ustawTempo(1);
  const ListaFragmentow& segments = model_.segments();
  const double teraz = gra_ ? od_ : model_.glowica.playhead();
  const auto klip = segments.klipPod(teraz);
  const double koniec = klip ? segments.startKlipu(*klip + 1) : teraz;
  // Begun less than fastcut_za_pozno before the end of a clip, FastCut leaves the tempo at 1 until
  // that end. Otherwise 0 is stored, and no time of the edit lies before it.
  spokojnieDo_ = koniec - teraz < fastcut_za_pozno ? koniec : 0;
}

double OdsluchMpv::celFastCut() const {
  const ListaFragmentow& segments = model_.segments();
  const double teraz = model_.glowica.playhead();
  const auto klip = segments.klipPod(teraz);
  if (!klip || teraz < spokojnieDo_) return 1;
  return tempo_fastcut(teraz - segments.startKlipu(*klip), segments.dlugoscKlipu(*klip));
}

void OdsluchMpv::dobierzTempo() {
  // The time is noted even when nothing is chosen below, so that a pause doesn't count as one long
  // step.
  const double odOstatniego = teraz() - std::exchange(dobrane_, teraz());
  if (!fastCut_ || !gra_ || !meldunek_) return;
  const double cel = celFastCut();
  // Nears the target by the time that has passed, not by frames: from 1 towards 1.5 it is at about
  // 1.32 after 0.1 s. Within 0.002 the target itself is taken, or it would never quite be reached.
  const double dalej = cel + (tempo_ - cel) * std::exp(-odOstatniego / 0.1);
  ustawTempo(std::abs(dalej - cel) < 0.002 ? cel : dalej);
}

void OdsluchMpv::ustawTempo(double tempo) {
  tempo_ = tempo;
  // The player hears of steps from 0.02 up, and of a return to exactly 1 however small the step
  // is.
  if (tempo == tempoGracza_ || (tempo != 1 && std::abs(tempo - tempoGracza_) < 0.02)) return;
  // Done before tempoGracza_ changes, since naLiscie() counts the time since the report at the old
  // speed. A report of 5.0 that is 0.2 s old at speed 1.5 becomes 5.3 as of now.
  if (meldunek_) meldunek_ = {naLiscie(), teraz()};
  tempoGracza_ = tempo;
  gracz_.polecenie({"set", "speed", fmt::format("{:.3f}", tempo).c_str()});
}

void OdsluchMpv::wczytaj() {
  odlozone_.stop();
  if (model_.sciezki.czekaja()) return;
  wczytana_ = nieudana_ = false;
  // The new number makes lists still being prepared outdated; wczytajListe() compares it once its
  // list has come.
  uruchom(wczytajListe(++lista_));
}

QCoro::Task<> OdsluchMpv::wczytajListe(std::uint64_t ktora) {
  std::string adres;
  try {
    adres = co_await lista();
  } catch (...) {
    // The failure of an outdated list says nothing about the newest one.
    nieudana_ = ktora == lista_;
    throw;
  }
  if (ktora != lista_) co_return;  // there is a newer one
  // Must come before the report and the shift are cleared, as pozycja() needs both. It gives the
  // edit's time that the old list has reached, and the new list begins there.
  if (gra_) od_ = pozycja().pozycja;
  koniec_ = false;
  meldunek_.reset();
  przesuniecie_ = 0;
  zmienMiks();
  // Kept for otwarto(): if od_ is another by the time the list is open, somebody has jumped
  // meanwhile.
  otwieranaOd_ = gra_ ? od_ : model_.glowica.playhead();
  const std::string opcje = fmt::format("start={},pause={}", otwieranaOd_, gra_ ? "no" : "yes");
  gracz_.polecenie({"loadfile", adres.c_str(), "replace", opcje.c_str()});
}

// As long as the edit's timeline, pauses included.
QCoro::Task<std::string> OdsluchMpv::lista() {
  const IdProjektu id = model_.nagranie.id();
  // A copy, because the edit may change during the waits below; the joins and the pieces must come
  // from the same state.
  const std::vector<Seg> segments = model_.segments().lista();
  const Nagranie& nagranie = model_.nagranie;
  std::vector<std::string> pliki;  // of joined recordings only the first one's tracks are known
  if (nagranie.projekt().info.klipy.size() < 2 || model_.sciezki.maSynchro())
    for (const ZrodloMiksu& zrodlo : model_.sciezki.miks()) pliki.push_back(zrodlo.sciezka);
  std::optional<std::string> dzwiek;
  if (!pliki.empty())  // asked each time: the work folder may have been emptied
    dzwiek = sciezkiRazem_ = co_await rdzen::plikSciezekOdsluchu(zycie_, id, pliki);
  else
    dzwiek = co_await rdzen::plikAudioOdsluchu(zycie_, id);
  std::string wpisy;
  if (dzwiek) {
    const Styki styki(segments, nagranie.sampleRate());
    wpisy =
        styki.lista(co_await rdzen::edlOdsluchu(zycie_, id, *dzwiek, styki.sklejane()), *dzwiek);
    if (wpisy.empty()) wpisy = co_await rdzen::edlOdsluchu(zycie_, id, *dzwiek, segments);
  } else {  // several recordings, each with its own sound
    const auto dodaj = [&](const std::string& plik, double od, double ile) {
      wpisy += wpisListy(plik, od, ile);
    };
    for (const Seg& seg : segments) {
      if (seg.cisza) {
        dodaj(plikCiszy(nagranie.czas(seg.r1 - seg.r0)), 0, nagranie.czas(seg.r1 - seg.r0));
        continue;
      }
      for (const KlipInfo& klip : nagranie.projekt().info.klipy) {
        // The part of the piece that lies in this recording, in samples. A piece 900–1500 and a
        // recording 1000–2000 share 1000–1500, which is 500 samples from the start of that file.
        const std::int64_t od = std::max(seg.r0, klip.r0), po = std::min(seg.r1, klip.r1);
        if (klip.sciezka && od < po)
          dodaj(*klip.sciezka, nagranie.czas(od - klip.r0), nagranie.czas(po - od));
      }
    }
  }
  std::ranges::replace(wpisy, '\n', ';');
  co_return "edl://" + wpisy;
}

// Lists know no silence: it comes from a file.
std::string OdsluchMpv::plikCiszy(double sekundy) {
  constexpr std::uint32_t hz = 8000;
  // Two bytes for each 16-bit sample of one channel, rounded up to whole samples: 1.5 s makes
  // 12000 samples, 24000 bytes.
  const auto bajtow = 2 * static_cast<std::uint32_t>(std::ceil(sekundy * hz));
  if (bajtow > cisza_.size()) {
    if (!cisza_.open()) throw std::runtime_error(cisza_.errorString().toStdString());
    QDataStream wav(&cisza_);
    wav.setByteOrder(QDataStream::LittleEndian);
    wav.writeRawData("RIFF", 4);
    // This field counts what follows it: the 44 bytes of header without the first 8, and the
    // samples.
    wav << 36 + bajtow;
    wav.writeRawData("WAVEfmt ", 8);
    wav << std::uint32_t{16} << std::uint16_t{1} << std::uint16_t{1} << hz << 2 * hz
        << std::uint16_t{2} << std::uint16_t{16};
    wav.writeRawData("data", 4);
    wav << bajtow;
    cisza_.write(QByteArray(static_cast<int>(bajtow), 0));
    cisza_.close();
  }
  return cisza_.fileName().toStdString();
}

std::string OdsluchMpv::graf() const {
  // The joined file holds two channels for each track, in the order of miks(): track 0 is c0 and
  // c1, track 1 is c2 and c3. Each copy of the sound keeps its own pair, gets its volume and is
  // then added up. With normalize=0 amix doesn't turn the sum down by the number of tracks.
  const std::vector<ZrodloMiksu> zrodla = model_.sciezki.miks();
  std::string wejscia, tory, wyjscia;
  for (std::size_t i = 0; i < zrodla.size(); ++i) {
    wejscia += fmt::format("[s{}]", i);
    tory += fmt::format(";[s{0}]pan=stereo|c0=c{1}|c1=c{2},volume={3:.4f}[t{0}]", i, 2 * i,
                        2 * i + 1, zrodla[i].gain);
    wyjscia += fmt::format("[t{}]", i);
  }
  return fmt::format("lavfi=[asplit={0}{1}{2};{3}amix=inputs={0}:normalize=0]", zrodla.size(),
                     wejscia, tory, wyjscia);
}

// Jumps don't reach the player while it opens a list.
void OdsluchMpv::otwarto() {
  // Set before graj(), which would otherwise only pause and wait for the list again.
  wczytana_ = true;
  if (gra_ && od_ != otwieranaOd_) graj(od_);
  gracz_.polecenie({"set", "pause", gra_ ? "no" : "yes"});
}

void OdsluchMpv::zdarzenie(const mpv_event& zdarzenie) {
  if (zdarzenie.event_id == MPV_EVENT_FILE_LOADED) return otwarto();
  if (zdarzenie.event_id == MPV_EVENT_END_FILE) {
    const auto& koniec = *static_cast<const mpv_event_end_file*>(zdarzenie.data);
    // This event also comes when a new list replaces the old one, which is no failure.
    if (koniec.reason != MPV_END_FILE_REASON_ERROR) return;
    wczytana_ = false;
    nieudana_ = true;
    throw BladDoPokazania(std::string("libmpv: ") + mpv_error_string(koniec.error));
  }
  if (zdarzenie.event_id != MPV_EVENT_PROPERTY_CHANGE) return;
  // The format tells which property it is: the string is current-ao, the flag eof-reached, and the
  // two doubles are told apart by name. One without a value has none of these formats, so its data
  // isn't read.
  const auto& nowa = *static_cast<const mpv_event_property*>(zdarzenie.data);
  if (nowa.format == MPV_FORMAT_STRING)
    bezKarty_ = std::string_view(*static_cast<const char* const*>(nowa.data)) == "null";
  // An end that is told before the first report belongs to the place before the jump.
  if (nowa.format == MPV_FORMAT_FLAG) koniec_ = *static_cast<const int*>(nowa.data) && meldunek_;
  if (nowa.format != MPV_FORMAT_DOUBLE) return;
  const double pozycja = *static_cast<const double*>(nowa.data);
  if (std::string_view(nowa.name) == "duration") {
    dlugosc_ = pozycja;
    return;
  }
  // The first reports after a jump may still tell of the place before it.
  if (meldunek_ || std::abs(pozycja - od_) < 0.5) meldunek_ = {pozycja, teraz()};
}

// Reports are rarer than pictures.
double OdsluchMpv::naLiscie() const {
  // Needs a report. The time since then is counted for one second at most, so the position stands
  // still when the player falls silent instead of running on.
  return meldunek_->pozycja + std::min(teraz() - meldunek_->kiedy, 1.0) * tempoGracza_;
}

PozycjaSilnika OdsluchMpv::pozycja() const {
  if (!gra_ || !meldunek_) return {.pozycja = od_};
  const double koniec = model_.segments().editedDuration(),
               pozycja = std::min(naLiscie() + przesuniecie_, koniec);
  return {.pozycja = pozycja,
          .gra = true,
          // The end is reported before it is heard.
          .zakonczone = koniec_ && (pozycja >= koniec || teraz() - meldunek_->kiedy >= 1),
          .tempo = tempo_};
}

}  // namespace muravel::interfejs
