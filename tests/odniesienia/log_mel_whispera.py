#!/usr/bin/env python3
"""Computes with plain numpy what the Whisper-style encoder hears of a recording.

  log_mel_whispera.py recording.wav mel_filters_128.f32

The recording is 16 kHz, mono, 16 bits. Each 30 s are a window of their own.
"""
import sys
import time
import wave

import numpy as np

if len(sys.argv) != 3:
    sys.exit(__doc__)
with wave.open(sys.argv[1]) as wav:
    probki = np.frombuffer(wav.readframes(wav.getnframes()), "<i2") / 32768
filtry = np.fromfile(sys.argv[2], "<f4").reshape(128, 201).astype(float)
hann = 0.5 - 0.5 * np.cos(2 * np.pi * np.arange(400) / 400)

poczatek = time.perf_counter()
okna = 0
for od in range(0, len(probki), 480000):
    okno = np.zeros(480000)
    dzwiek = probki[od : od + 480000]
    okno[: len(dzwiek)] = dzwiek
    ramki = np.lib.stride_tricks.sliding_window_view(np.pad(okno, 200, "reflect"), 400)
    moce = np.abs(np.fft.rfft(ramki[:480000:160] * hann)) ** 2
    mel = np.log10(np.maximum(moce @ filtry.T, 1e-10))
    mel = (np.maximum(mel, mel.max() - 8) + 4) / 4
    okna += 1
print(f"{okna} windows, {time.perf_counter() - poczatek:.3f} s")
