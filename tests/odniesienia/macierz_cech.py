#!/usr/bin/env python3
"""Computes the feature matrix of a recording with plain numpy, and says how long that took.

  macierz_cech.py recording.wav [hop [matrix.f32]]

The recording is 16 kHz, mono, 16 bits: sox in.wav -r 16000 -c 1 -b 16 recording.wav
The matrix, without words and utterances, goes to the last file: 101 little-endian floats a frame.
"""
import sys
import time
import wave

import numpy as np

from cechy import cechy_akustyczne

if len(sys.argv) < 2:
    sys.exit(__doc__)
with wave.open(sys.argv[1]) as wav:
    if (wav.getframerate(), wav.getnchannels(), wav.getsampwidth()) != (16000, 1, 2):
        sys.exit(f"{sys.argv[1]}: not 16 kHz, mono, 16 bits")
    probki = np.frombuffer(wav.readframes(wav.getnframes()), "<i2").astype(np.float32) / 32768
hop = int(sys.argv[2]) if len(sys.argv) > 2 else 160

poczatek = time.perf_counter()
macierz = cechy_akustyczne(hop, probki)
print(f"{len(macierz)} frames, {time.perf_counter() - poczatek:.3f} s")
if len(sys.argv) > 3:
    macierz.astype("<f4").tofile(sys.argv[3])
