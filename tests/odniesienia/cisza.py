"""Levels of short frames and the pauses found from them; the quantile; the quietest anchor."""
import math

import numpy as np
from scipy.signal import butter, sosfilt

PASMO_MOWY = [16000, 22050, 24000, 32000, 44100, 48000, 88200, 96000]  # rates with a speech band


def kwantyl(liczby, q):
    if len(liczby) == 0:
        return 0.0
    s = np.sort(liczby)
    pozycja = min(max(q * (len(s) - 1), 0), len(s) - 1)
    i = math.floor(pozycja)
    return float(s[i] + (s[min(i + 1, len(s) - 1)] - s[i]) * (pozycja - i))


def pierwszy_w_oknie(kotwice, od, do, t):
    """Index of the best anchor in [od, do], or None; anchors are (time, kind), sorted by time."""
    ranga = {1: 0, 2: 0, 3: 0, 4: 1, 5: 2, 6: 3, 7: 4, 8: 5, 9: 7}
    mozliwe = [
        i for i, (czas, rodzaj) in enumerate(kotwice) if od <= czas <= do and rodzaj in ranga
    ]
    return min(mozliwe, key=lambda i: (ranga[kotwice[i][1]], abs(kotwice[i][0] - t)), default=None)


def probek(ms, czestotliwosc):
    return max(1, int(ms * czestotliwosc / 1000))


def poziomy(x, czestotliwosc, hop_ms, okno_ms):
    """Levels in dB, their reference level, and the hop in samples."""
    w, h = probek(okno_ms, czestotliwosc), probek(hop_ms, czestotliwosc)
    n = len(x)
    suma = np.concatenate([[0], np.cumsum(x.astype(float) ** 2)])
    if n > w:
        poczatki = np.arange(0, n - w, h)
        energia = suma[poczatki + w] - suma[poczatki]
    else:
        energia = suma[-1:]
    db = 20 * np.log10(np.sqrt(np.maximum(energia, 0) / w) + 1e-12)
    return db, kwantyl(db[db > -100], 0.9), h


def tlo(db, hop_ms):
    """The noise floor under each frame: minima of blocks of 5 s over 120 s, joined by lines."""
    B = max(1, int(1000 * 5.0 / hop_ms))
    N = max(1, len(db) // B)
    bloki = [kwantyl(db[i * B : (i + 1) * B], 0.1) for i in range(N)]
    gladkie = [
        min(bloki[min(max(j, 0), N - 1)] for j in range(i - 12, i + 12)) for i in range(N)
    ]
    t = np.arange(len(db)) / B - 0.5
    return np.interp(t, np.arange(N), gladkie)


def pasmo_mowy(x, czestotliwosc):
    if czestotliwosc not in PASMO_MOWY:
        return x
    od_300 = butter(4, 300, "highpass", fs=czestotliwosc, output="sos")
    do_3400 = butter(4, 3400, "lowpass", fs=czestotliwosc, output="sos")
    return sosfilt(np.vstack([od_300, do_3400]), x.astype(float)).astype(np.float32)


def flagi_ciszy(x, czestotliwosc, hop_ms, okno_ms, margines, na_tle_szumu):
    db, odniesienie, h = poziomy(x, czestotliwosc, hop_ms, okno_ms)
    prog = odniesienie - margines
    ciche = db <= prog
    if na_tle_szumu:
        zaszumione = prog < tlo(db, hop_ms) + 4
        if zaszumione.any():
            mowa, _, _ = poziomy(pasmo_mowy(x, czestotliwosc), czestotliwosc, hop_ms, okno_ms)
            ciche = np.where(zaszumione, mowa <= tlo(mowa, hop_ms) + 4, ciche)
    return ciche, h


def wykryj_cisze(x, czestotliwosc, minimum, hop_ms, okno_ms, margines, na_tle_szumu):
    """Pauses as (start, end) in seconds."""
    if len(x) == 0:
        return []
    ciche, h = flagi_ciszy(x, czestotliwosc, hop_ms, okno_ms, margines, na_tle_szumu)
    w = probek(okno_ms, czestotliwosc)
    zmiany = np.flatnonzero(np.diff(ciche.astype(int))) + 1
    granice = [0, *zmiany.tolist(), len(ciche)]
    return [
        (h * p / czestotliwosc, min(h * q + w, len(x)) / czestotliwosc)
        for p, q in zip(granice, granice[1:])
        if ciche[p] and minimum * czestotliwosc / h <= q - p
    ]
