"""How words were spoken, frame by frame in the plainest way."""
import sys
import wave

import numpy as np

KROK, OKNO = 160, 640


def ton_yin(x):
    x = np.concatenate([x.astype(float), np.zeros(248)])
    r = np.array([x[:OKNO] @ x[tau : tau + OKNO] for tau in range(248)])
    d = np.array([2 * (r[0] - r[tau]) - np.sum(x[:tau] ** 2) for tau in range(1, 248)])
    c = d / (np.cumsum(d) / np.arange(1, 248) + np.finfo(float).tiny)
    c = dict(enumerate(c, start=1))
    okresy = range(40, 248)

    def dolek(t):
        if t == 40:
            return c[40] < c[41]
        if t == 247:
            return c[247] < c[246]
        return c[t] < c[t - 1] and c[t] <= c[t + 1]

    okres = next((t for t in okresy if c[t] < 0.1 and dolek(t)), None) or min(okresy, key=c.get)
    przesuniecie = 0
    if 40 < okres < 247:
        a, b, e = c[okres - 1], c[okres], c[okres + 1]
        m, h = (e - a) / 2, e + a - 2 * b
        przesuniecie = -m / h if abs(m) < abs(h) else 0
    return 16000 / (okres + przesuniecie)


def nachylenie(czasy, wartosci):
    return np.polyfit(czasy, wartosci, 1)[0] if len(czasy) >= 3 else 0


def cechy_prozodii(probki, slowa):
    """Words are lists of start, end, sentence, letters. Every frame is measured, needed or not."""
    slowa = np.array(slowa, np.float32).astype(float)  # times are numbers of 32 bits
    ile = len(probki) // KROK + 1
    dopelnione = np.concatenate([np.zeros(320), probki, np.zeros(OKNO)])
    ramki = [dopelnione[i * KROK : i * KROK + OKNO] for i in range(ile)]
    lf0 = np.log([ton_yin(r) for r in ramki])
    poziom = np.array([20 * np.log10(np.sqrt(np.mean(r**2)) + 1e-5) for r in ramki])

    zakresy = [(max(int(100 * s[0]), 0), min(int(100 * s[1]) + 1, ile)) for s in slowa]
    wewnatrz = np.zeros(ile, bool)
    for b, e in zakresy:
        wewnatrz[b:e] = True
    zwykly = np.median(poziom[wewnatrz])
    skoki = np.concatenate([[0], np.abs(np.diff(lf0)), [0]])
    dzwieczne = ((np.minimum(skoki[:-1], skoki[1:]) < 0.08) & (poziom > zwykly - 20)
                 & (lf0 > np.log(70)) & (lf0 < np.log(390)))
    glos = lf0[wewnatrz & dzwieczne]
    mi, sigma = (glos.mean(), glos.std() + 0.001) if len(glos) > 20 else (np.log(150), 0.2)
    z, e_ = (lf0 - mi) / sigma, (poziom - zwykly) / 6

    tempa = np.array([(s[1] - s[0]) / (s[3] + 1) for s in slowa])
    tempo = np.median(tempa[tempa > 0]) if np.any(tempa > 0) else 0.05
    w = np.zeros((len(slowa), 17))
    for k, (b, e) in enumerate(zakresy):
        if b >= e:
            continue

        def glosne(od, do):
            return [i for i in range(od, do) if dzwieczne[i]]

        def mediana(numery):
            return np.median(z[numery]) if numery else w[k, 0]

        v = glosne(b, e)
        w[k, 0] = np.mean(z[v]) if v else 0
        w[k, 1] = len(v) / (e - b)
        koniec = glosne(max(b, e - 25), e)
        w[k, 2] = nachylenie(np.array(koniec) / 100, z[koniec])
        w[k, 3] = mediana(glosne(max(b, e - 10), e))
        w[k, 4] = mediana(glosne(b, min(b + 10, e)))
        w[k, 5] = np.percentile(z[v], 90) - np.percentile(z[v], 10) if len(v) > 3 else 0
        w[k, 6] = np.mean(e_[b:e])
        w[k, 7] = nachylenie(np.arange(max(b, e - 25), e) / 100, e_[max(b, e - 25) : e])
        w[k, 8] = np.mean(e_[max(b, e - 10) : e])
        w[k, 9] = np.log(max(tempa[k], 0.001) / tempo)
    w[:-1, 10] = w[1:, 4] - w[:-1, 3]
    w[:-1, 11] = w[1:, 6] - w[:-1, 8]
    zdania = np.array([s[2] for s in slowa])
    poprzednie = None
    for zdanie in sorted(set(zdania)):
        numery = np.flatnonzero(zdania == zdanie)
        w[numery, 12:16] = w[numery[-1], [2, 3, 8, 9]]
        w[numery, 16] = 0 if poprzednie is None else w[numery[0], 4] - w[poprzednie, 3]
        poprzednie = numery[-1]
    w[:, [2, 12]] /= 10
    w[:, 7] *= 0.125
    return np.clip(w, -6, 6)


if __name__ == "__main__":  # prozodia.py recording.wav: 16 kHz, mono, 16 bits
    with wave.open(sys.argv[1]) as wav:
        minuta = np.frombuffer(wav.readframes(60 * 16000), "<i2") / 32768
    cechy_prozodii(minuta, [[0.4 * i, 0.4 * (i + 1), i // 10, 5] for i in range(150)])
