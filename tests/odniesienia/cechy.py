"""The features that the cut model sees, and the way of any sound to 16 kHz. Needs only numpy."""
import math

import numpy as np

OKNO = 400  # samples of one frame
PORCJA = 8192  # frames worked on at once


# --- to 16 kHz ---------------------------------------------------------------------------------


def do_16k(x, czestotliwosc):
    """Upsample by L, low-pass with a Kaiser-windowed sinc, downsample by M."""
    if czestotliwosc == 16000 or len(x) == 0:
        return x.astype(np.float32)
    g = math.gcd(czestotliwosc, 16000)
    L, M = 16000 // g, czestotliwosc // g
    h = filtr(L, M)
    srodek = 10 * max(L, M)
    i = np.arange(len(x))
    y = np.zeros(math.ceil(len(x) * L / M))
    for j in range(len(y)):
        k = j * M + srodek - i * L  # the tap that input sample i meets
        wazne = (0 <= k) & (k < len(h))
        y[j] = np.sum(h[k[wazne]] * x[wazne].astype(float))
    return y.astype(np.float32)


def filtr(L, M):
    K = max(L, M)
    n = np.arange(20 * K + 1)
    c = 10 * K
    h = np.sinc((n - c) / K) / K * np.i0(5.0 * np.sqrt(1 - ((n - c) / c) ** 2)) / np.i0(5.0)
    return h / h.sum() * L


# --- frames ------------------------------------------------------------------------------------


def ile_ramek(hop, x):
    return 0 if len(x) < OKNO else (len(x) - OKNO) // hop + 1


def ramki_z_oknem(hop, x, pierwsza, ile):
    """Frames under a symmetric Hann window; the product is made in 32 bits."""
    hann = (0.5 - 0.5 * np.cos(2 * np.pi * np.arange(OKNO) / (OKNO - 1))).astype(np.float32)
    poczatki = (pierwsza + np.arange(ile)) * hop
    ramki = np.lib.stride_tricks.sliding_window_view(x, OKNO)[poczatki]
    return (ramki * hann).astype(float)


def widmo_mocy(ramki, N):
    """Power of the N-point DFT of the frames, padded with zeros."""
    widmo = np.fft.rfft(ramki, N)
    return widmo.real**2 + widmo.imag**2


def porcje(ile):
    return [(p, min(PORCJA, ile - p)) for p in range(0, ile, PORCJA)]


# --- log-mel -----------------------------------------------------------------------------------


def bank_melowy(ile, f_lo, f_hi):
    """201 bins by `ile` triangles, each with a peak of 1."""
    mel = lambda f: 2595 * np.log10(1 + f / 700)
    m = mel(f_lo) + np.arange(ile + 2) * (mel(f_hi) - mel(f_lo)) / (ile + 1)
    f = 700 * (10 ** (m / 2595) - 1)
    prazek = np.clip(np.floor((OKNO + 1) * f / 16000), 0, 200).astype(int)
    W = np.zeros((201, ile))
    for i in range(ile):
        l, c, r = prazek[i : i + 3]
        c1 = max(c, l + 1)
        c, r = min(c1, 200), min(max(r, c1 + 1), 200)
        for k in range(l, c):
            W[k, i] = (k - l) / (c - l)
        for k in range(c, r):
            W[k, i] = (r - k) / (r - c)
    return W


def log_mel_ramek(hop, x):
    bank = bank_melowy(80, 50, 8000)
    wynik = np.empty((ile_ramek(hop, x), 80))
    for p, ile in porcje(len(wynik)):
        moc = widmo_mocy(ramki_z_oknem(hop, x, p, ile), OKNO)
        wynik[p : p + ile] = np.log(np.maximum(moc @ bank, 1e-10))
    return wynik


def log_mel(hop, x, okno_ramek=None):
    """Log-mel rows, each less the mean and over the deviation of the E frames around it."""
    X = log_mel_ramek(hop, x)
    if len(X) == 0:
        return X.astype(np.float32)
    E = okno_ramek or max(3, math.floor(16000 / hop * 3 + 0.5))
    V = E // 2  # frames before the middle one
    A = E - V - 1  # frames after it

    def srednia(Y):  # beyond the recording its first or last frame repeats
        Y = np.pad(Y, ((V, A), (0, 0)), mode="edge")
        sumy = np.vstack([np.zeros(80), np.cumsum(Y, axis=0)])
        return (sumy[E:] - sumy[:-E]) / E

    m = srednia(X)
    wariancja = srednia(X**2) - m**2
    return ((X - m) / (np.sqrt(np.maximum(wariancja, 1e-8)) + 0.001)).astype(np.float32)


# --- nine extra measures -----------------------------------------------------------------------


def cechy_dodatkowe(hop, x, wzgledna_wysokosc):
    """Voicing, flatness, zero crossings, four quarter energies, two pitch columns."""
    wynik = np.empty((ile_ramek(hop, x), 9), np.float32)
    for p, ile in porcje(len(wynik)):
        wynik[p : p + ile] = cechy_ramek(ramki_z_oknem(hop, x, p, ile))
    if len(wynik) == 0:
        return wynik

    s = wynik[:, 7].astype(float)
    r = np.clip(wynik[:, 8].astype(float), 0, 1) ** 2
    a, b = srednia_ruchoma(s * r), srednia_ruchoma(r)
    wzgledem_sredniej = np.clip(s - a / np.maximum(b, 1e-6), -1, 1) * r
    druga = wzgledem_sredniej if wzgledna_wysokosc else s
    wynik[:, 7] = wzgledem_sredniej
    wynik[:, 8] = np.clip(0.5 * druga, -1, 1) * r
    return wynik


def cechy_ramek(ramki):
    x = ramki - ramki.mean(axis=1, keepdims=True)
    P = widmo_mocy(x, 1024)
    R = autokorelacja(P)
    opoznienie = 40 + np.argmax(R[:, 40:228], axis=1)  # the smallest one wins ties
    v = R[np.arange(len(x)), opoznienie] / np.maximum(R[:, 0], 1e-10)

    moc = np.maximum(P[:, :512], 1e-12)
    plaskosc = np.exp(np.log(moc).mean(axis=1)) / moc.mean(axis=1)

    znak = np.sign(x)
    przejscia = np.sum(znak[:, 1:] != znak[:, :-1], axis=1) / 399

    e = (x**2).reshape(-1, 4, 100).mean(axis=2)
    calosc = e.mean(axis=1, keepdims=True)
    cwiartki = np.log(np.maximum(e, 1e-12)) - np.log(np.maximum(calosc, 1e-12))

    wynik = np.empty((len(x), 9))
    wynik[:, 0] = np.clip(v, 0, 1)
    wynik[:, 1] = np.clip(plaskosc, 0, 1)
    wynik[:, 2] = przejscia
    wynik[:, 3:7] = np.clip(cwiartki, -6, 6) / 6
    wynik[:, 7] = np.log2(16000 / opoznienie / 100)
    wynik[:, 8] = v
    return wynik


def autokorelacja(P):
    """Lags 0 to 227 from a 1024-point power spectrum."""
    return np.fft.irfft(P, 1024)[:, :228]


def srednia_ruchoma(y):
    """Over up to 250 frames on each side."""
    sumy = np.concatenate([[0], np.cumsum(y)])
    t = np.arange(len(y))
    od, do = np.maximum(0, t - 250), np.minimum(len(y), t + 251)
    return (sumy[do] - sumy[od]) / (do - od)


# --- where a frame lies among words, utterances and takes --------------------------------------


def kontekst(hop, n, slowa, wypowiedzi, grupy):
    """12 columns. Bounds of frames follow Python's slices: a negative one counts from the end."""
    krok = hop / 16000.0
    blok = np.zeros((n, 12))

    for i, slowo in enumerate(slowa):
        koniec = slowo["start"] + 0.4
        if i + 1 < len(slowa):
            koniec = min(slowa[i + 1]["start"], koniec)
        ramki = slice(int(slowo["start"] / krok), int(koniec / krok))
        blok[ramki, 0] = 1
        blok[ramki, 1] = slowo["conf"]

    if slowa:
        poczatki = np.array([slowo["start"] for slowo in slowa])
        t = np.arange(n) * krok
        e = np.searchsorted(poczatki, t, "right")  # words that start at or before t
        d = np.searchsorted(poczatki, t, "left")  # words that start before t
        od_slowa = np.where(e > 0, t - poczatki[np.maximum(e, 1) - 1], 9.0)
        do_slowa = np.maximum(poczatki[np.minimum(d, len(slowa) - 1)] - t, 0)
        blok[:, 10] = np.clip(np.log(1 + od_slowa) / 2.3, 0, 1)
        blok[:, 11] = np.clip(np.log(1 + do_slowa) / 2.3, 0, 1)

    miejsce = {u: (p, grupa) for grupa in grupy for p, u in enumerate(grupa)}
    for u, wypowiedz in enumerate(wypowiedzi):
        p, grupa = miejsce.get(u, (0, [u]))
        c = len(grupa)
        przerwa = 60.0
        if p + 1 < c:
            przerwa = max(wypowiedzi[grupa[p + 1]]["start"] - wypowiedz["end"], 0)
        dlugosc = wypowiedz["end"] - wypowiedz["start"]
        ramki = slice(int(wypowiedz["start"] / krok), int(wypowiedz["end"] / krok))
        blok[ramki, 4] = c >= 2 and p < c - 1
        blok[ramki, 5] = (p + 1) / c
        blok[ramki, 6] = np.clip(math.log(1 + dlugosc) / 3, 0, 1)
        blok[ramki, 7] = c >= 2 and p == c - 1
        blok[ramki, 8] = min(c, 6) / 6
        blok[ramki, 9] = 1 - np.clip(przerwa / 60, 0, 1)
    return blok


def cechy_akustyczne(
    hop, x, slowa=(), wypowiedzi=(), grupy=(), wzgledna_wysokosc=False, dalsze=None
):
    """The whole matrix: 80 log-mel, 9 extra, 12 context columns, then the further ones."""
    n = ile_ramek(hop, x)
    kolumny = 101 + (0 if dalsze is None else dalsze.shape[1])
    macierz = np.zeros((n, kolumny), np.float32)
    macierz[:, :80] = log_mel(hop, x)
    macierz[:, 80:89] = cechy_dodatkowe(hop, x, wzgledna_wysokosc)
    macierz[:, 89:101] = kontekst(hop, n, slowa, wypowiedzi, grupy)
    if dalsze is not None:
        macierz[:, 101:] = dalsze[:n]
    return macierz
