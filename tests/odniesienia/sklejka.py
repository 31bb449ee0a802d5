"""An edit as one continuous sound: crossfades where it jumps ahead, fades beside silences."""
import numpy as np


def sklejka(kanaly, segmenty, czestotliwosc):
    """One array per channel; segments are (start, end, inserted silence)."""
    ramek = len(kanaly[0])
    poziom_z = np.sum(kanaly, axis=0, dtype=np.float32) * np.float32(1 / len(kanaly))
    segmenty = [(a, b, q) if q else (max(a, 0), min(b, ramek), q) for a, b, q in segmenty]
    segmenty = [(a, b, q) for a, b, q in segmenty if a < b]

    def poziom(od, do):
        okno = poziom_z[max(od, 0) : max(do, 0)].astype(float)
        return max(np.sqrt(np.mean(okno**2)), 1e-9) if len(okno) else 1e-9

    def przejscie(poziom, drugi):  # a millisecond for every 0.8 dB
        ms = np.floor(abs(20 * np.log10(poziom / drugi)) / 0.8 + 0.5)
        return max(int(czestotliwosc * min(max(ms, 8), 40) / 1000), 2)

    def wyciszenie(poziom, dlugosc):
        return min(przejscie(poziom, 0.001), dlugosc // 2) if poziom > 0.001 else 0

    okno = int(czestotliwosc * 25 / 1000)
    czesci = []
    for i, (a, b, cisza) in enumerate(segmenty):
        if cisza:
            czesci.append(np.zeros((len(kanaly), b - a), np.float32))
            continue
        czesc = np.stack([kanal[a:b] for kanal in kanaly])
        przed = segmenty[i - 1] if i > 0 else (0, a, False)
        po = segmenty[i + 1] if i + 1 < len(segmenty) else (b, b, False)

        e = przed[1]
        if not przed[2] and e < a:
            n = min(przejscie(poziom(e - okno, e), poziom(a, a + okno)), a - e, (b - a) // 2)
            if i > 0 and n > 1:
                kat = np.arange(n) / (n - 1) * np.pi / 2
                stare = np.stack([kanal[e : e + n] for kanal in kanaly])
                czesc[:, :n] = np.cos(kat) * stare + np.sin(kat) * czesc[:, :n]
        if przed[2]:
            n = wyciszenie(poziom(a, min(a + okno, b)), b - a)
            czesc[:, :n] *= 0.5 - 0.5 * np.cos((np.arange(n) + 0.5) * np.pi / max(n, 1))
        if po[2]:
            n = wyciszenie(poziom(max(b - okno, a), b), b - a)
            gain = 0.5 - 0.5 * np.cos((np.arange(n) + 0.5) * np.pi / max(n, 1))
            czesc[:, b - a - n :] *= gain[::-1]
        czesci.append(czesc)
    return np.concatenate(czesci, axis=1)
