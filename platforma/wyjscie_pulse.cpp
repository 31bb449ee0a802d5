/*
 * Plays on the default device of a PulseAudio server, with libpulse's loop on a thread of its own.
 * The constructor connects, asks what the default device plays and opens a stream to match, and
 * waits for each answer under one common deadline. The loop's thread then pulls the sound: its
 * write callback has the player fill the server's buffer. While that thread runs, whoever else
 * touches the context or the stream must hold the loop's lock; callbacks run with it held.
 */
#include <pulse/pulseaudio.h>

#include <algorithm>
#include <optional>

#include "platforma/wyjscie_dzwieku.h"
#include "wspolne/bledy.h"

namespace muravel {
namespace {

// How long the server may hold sound before it's heard.
constexpr std::uint32_t bufor_ms = 40;
// By itself libpulse waits for half a minute.
constexpr pa_usec_t najdluzej = 2'000'000;

[[noreturn]] void nie_gra(const std::string& powod) {
  throw Blad(bledy::wyjscie_nie_dziala, {powod});
}
[[noreturn]] void milczy() { throw WyjscieMilczy("wyjście dźwięku: brak odpowiedzi"); }

// The connection to the sound server and the thread that serves it.
class Polaczenie {
 public:
  Polaczenie()
      : petla_(pa_threaded_mainloop_new()),
        kontekst_(pa_context_new(pa_threaded_mainloop_get_api(petla_), "Muravel")) {
    pa_context_set_state_callback(kontekst_, budzik<pa_context>, petla_);
    pa_context_connect(kontekst_, nullptr, PA_CONTEXT_NOFLAGS, nullptr);
    // Waiting on the loop has no time limit of its own. This timer wakes the waiter at the
    // deadline, so that it can see that time is up even if the server says nothing.
    pa_context_rttime_new(
        kontekst_, termin_,
        [](pa_mainloop_api*, pa_time_event*, const timeval*, void* petla) {
          budzik<void>(nullptr, petla);
        },
        petla_);
    pa_threaded_mainloop_start(petla_);
  }
  Polaczenie(const Polaczenie&) = delete;
  Polaczenie& operator=(const Polaczenie&) = delete;
  ~Polaczenie() {
    // Stopping waits for the loop's thread, so the caller must not hold the lock here. After it no
    // callback can run, and the rest needs no lock.
    pa_threaded_mainloop_stop(petla_);
    pa_context_set_state_callback(kontekst_, nullptr, nullptr);
    pa_context_disconnect(kontekst_);
    pa_context_unref(kontekst_);
    pa_threaded_mainloop_free(petla_);
  }

  pa_context* kontekst() const { return kontekst_; }
  pa_threaded_mainloop* petla() const { return petla_; }
  std::string blad() const { return pa_strerror(pa_context_errno(kontekst_)); }

  // Under the loop's lock, as everything that touches the server. False: there is no time left.
  template <class F>
  bool czekaj_az(F gotowe) const {
    while (!gotowe()) {
      if (pa_rtclock_now() >= termin_) return false;
      // Gives the lock up while it sleeps, which lets the callbacks run, and has it again on
      // return. A wake-up may be meant for something else, so the condition is checked anew.
      pa_threaded_mainloop_wait(petla_);
    }
    return true;
  }

  template <class T>
  static void budzik(T*, void* petla) {
    pa_threaded_mainloop_signal(static_cast<pa_threaded_mainloop*>(petla), 0);
  }

 private:
  // One deadline for the connection, the question about the device and the stream together: if
  // connecting takes 1.5 s, 0.5 s is left for the other two.
  const pa_usec_t termin_ = pa_rtclock_now() + najdluzej;
  pa_threaded_mainloop* petla_;
  pa_context* kontekst_;
};

class Zajeta {  // the loop's lock, for a scope
 public:
  explicit Zajeta(const Polaczenie& polaczenie) : petla_(polaczenie.petla()) {
    pa_threaded_mainloop_lock(petla_);
  }
  Zajeta(const Zajeta&) = delete;
  Zajeta& operator=(const Zajeta&) = delete;
  ~Zajeta() { pa_threaded_mainloop_unlock(petla_); }

 private:
  pa_threaded_mainloop* petla_;
};

struct Karta {
  pa_sample_spec probki;
  pa_channel_map kanaly;
};

// What the default device plays; none when there is no device.
std::optional<Karta> domyslna_karta(const Polaczenie& polaczenie) {
  struct Odpowiedz {
    const Polaczenie& polaczenie;
    std::optional<Karta> karta;
    bool koniec = false;
  } odpowiedz{polaczenie};
  pa_operation* pytanie = pa_context_get_sink_info_by_name(
      polaczenie.kontekst(), "@DEFAULT_SINK@",
      [](pa_context*, const pa_sink_info* karta, int koniec, void* dokad) {
        auto& o = *static_cast<Odpowiedz*>(dokad);
        // Copied, because the server's description is valid only during this call.
        if (karta) o.karta = {karta->sample_spec, karta->channel_map};
        // The end comes in a call of its own, without a device; a negative value, which reports an
        // error, ends the wait too.
        if (koniec) o.koniec = true;
        pa_threaded_mainloop_signal(o.polaczenie.petla(), 0);
      },
      &odpowiedz);
  if (!pytanie) return std::nullopt;
  // The operation can also end without a last call, for instance when the connection breaks, so
  // its state is checked as well.
  const bool odpowiedziano = polaczenie.czekaj_az(
      [&] { return odpowiedz.koniec || pa_operation_get_state(pytanie) != PA_OPERATION_RUNNING; });
  // A late answer would otherwise be written into odpowiedz, which is gone once this function is
  // left.
  if (!odpowiedziano) pa_operation_cancel(pytanie);
  pa_operation_unref(pytanie);
  if (!odpowiedziano) milczy();
  return odpowiedz.karta;
}

// The server converts to whatever the device takes, so every device takes floats.
class WyjsciePulse : public WyjscieDzwieku {
 public:
  explicit WyjsciePulse(Grajacy& grajacy) : grajacy_(grajacy) {
    const Zajeta zajeta(polaczenie_);
    const bool odpowiada = polaczenie_.czekaj_az([&] {
      const pa_context_state_t stan = pa_context_get_state(polaczenie_.kontekst());
      // A failed connection ends the wait too. The question about the device then can't be sent,
      // and the constructor throws brak_wyjscia.
      return stan == PA_CONTEXT_READY || !PA_CONTEXT_IS_GOOD(stan);
    });
    if (!odpowiada) milczy();
    const std::optional<Karta> karta = domyslna_karta(polaczenie_);
    if (!karta) throw Blad(bledy::brak_wyjscia);
    otworz_strumien(*karta);
  }

  ~WyjsciePulse() override {
    // With the lock held no callback is under way, and none comes after the stream is dropped. The
    // lock is released before polaczenie_ is destroyed, as its destructor requires.
    const Zajeta zajeta(polaczenie_);
    porzuc_strumien();
  }

  FormatWyjscia format() const override { return format_; }
  void odpocznij(bool tak) override {
    const Zajeta zajeta(polaczenie_);
    // Nobody waits for the answer; letting go of the operation doesn't cancel the request.
    if (pa_operation* prosba = pa_stream_cork(strumien_, tak, nullptr, nullptr))
      pa_operation_unref(prosba);
  }

 private:
  void otworz_strumien(const Karta& karta) {
    // One loudspeaker still gets both channels: the server knows how to add them up.
    pa_channel_map kanaly = karta.kanaly;
    if (kanaly.channels < 2) pa_channel_map_init_stereo(&kanaly);
    const pa_sample_spec probki{PA_SAMPLE_FLOAT32LE, karta.probki.rate, kanaly.channels};
    // Set before the stream is connected, since dograj() takes the size of a frame from it and may
    // be called before the constructor ends.
    format_ = {probki.rate, probki.channels};
    strumien_ = pa_stream_new(polaczenie_.kontekst(), "Odsłuch", &probki, &kanaly);
    if (!strumien_) nie_gra(polaczenie_.blad());

    pa_stream_set_state_callback(strumien_, Polaczenie::budzik<pa_stream>, polaczenie_.petla());
    pa_stream_set_write_callback(
        strumien_,
        [](pa_stream*, std::size_t, void* ja) { static_cast<WyjsciePulse*>(ja)->dograj(); }, this);
    // Leaves a value to the server. Only the target length is chosen here: 40 ms at 48000 Hz with
    // two channels of 4-byte floats is 15360 bytes.
    constexpr auto domyslnie = static_cast<std::uint32_t>(-1);
    const pa_buffer_attr bufor{
        .maxlength = domyslnie,
        .tlength = static_cast<std::uint32_t>(pa_usec_to_bytes(bufor_ms * 1000, &probki)),
        .prebuf = domyslnie,
        .minreq = domyslnie,
        .fragsize = domyslnie};
    constexpr int flagi =
        PA_STREAM_ADJUST_LATENCY | PA_STREAM_INTERPOLATE_TIMING | PA_STREAM_AUTO_TIMING_UPDATE;
    pa_stream_connect_playback(strumien_, nullptr, &bufor, static_cast<pa_stream_flags_t>(flagi),
                               nullptr, nullptr);
    const bool odpowiada =
        polaczenie_.czekaj_az([&] { return pa_stream_get_state(strumien_) != PA_STREAM_CREATING; });
    if (pa_stream_get_state(strumien_) != PA_STREAM_READY) {
      // Read before the stream is dropped, as the calls there may change the last error.
      const std::string powod = polaczenie_.blad();
      // The destructor doesn't run for an object whose constructor throws, so the stream has to be
      // dropped here.
      porzuc_strumien();
      if (!odpowiada) milczy();
      nie_gra(powod);
    }
    // Replaces the callback that only woke the constructor. Until here a failure was thrown; from
    // now on it goes to the player.
    pa_stream_set_state_callback(
        strumien_,
        [](pa_stream* strumien, void* ja) {
          const auto& wyjscie = *static_cast<WyjsciePulse*>(ja);
          if (!PA_STREAM_IS_GOOD(pa_stream_get_state(strumien)))
            wyjscie.grajacy_.utracone(wyjscie.polaczenie_.blad());
        },
        this);
  }

  void porzuc_strumien() {
    // Callbacks go first, or the disconnection asked for here would be reported to the player as a
    // lost device.
    pa_stream_set_write_callback(strumien_, nullptr, nullptr);
    pa_stream_set_state_callback(strumien_, nullptr, nullptr);
    pa_stream_disconnect(strumien_);
    pa_stream_unref(strumien_);
  }

  // Everything that the server has room for, straight into its memory.
  void dograj() {
    const std::size_t ramka = sizeof(float) * format_.kanalow;
    for (;;) {
      const std::size_t wolne = pa_stream_writable_size(strumien_);
      if (wolne == static_cast<std::size_t>(-1) || wolne < ramka) return;
      void* miejsce = nullptr;
      std::size_t bajtow = wolne;
      // The server may offer less than was asked for; the next turn of the loop takes the rest.
      if (pa_stream_begin_write(strumien_, &miejsce, &bajtow) < 0 || !miejsce) return;
      // Whole frames only: with two channels a frame is 8 bytes, so 4100 bytes become 4096.
      bajtow -= bajtow % ramka;
      grajacy_.podaj({static_cast<float*>(miejsce), bajtow / sizeof(float)}, format_.kanalow,
                     opoznienie());
      if (pa_stream_write(strumien_, miejsce, bajtow, nullptr, 0, PA_SEEK_RELATIVE) < 0) return;
    }
  }

  std::chrono::nanoseconds opoznienie() const {
    pa_usec_t mikrosekund = 0;
    int ujemne = 0;
    if (pa_stream_get_latency(strumien_, &mikrosekund, &ujemne) < 0)
      return std::chrono::milliseconds(bufor_ms);  // not measured yet
    // A negative latency counts as none, so the player never gets a delay below zero.
    return std::chrono::microseconds(ujemne ? 0 : mikrosekund);
  }

  Grajacy& grajacy_;
  Polaczenie polaczenie_;
  FormatWyjscia format_;
  pa_stream* strumien_ = nullptr;
};

}  // namespace

std::unique_ptr<WyjscieDzwieku> domyslne_wyjscie(Grajacy& grajacy) {
  return std::make_unique<WyjsciePulse>(grajacy);
}

}  // namespace muravel
