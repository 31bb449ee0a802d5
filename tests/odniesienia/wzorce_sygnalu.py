"""The cases of the signal fixtures, each with the reference's answer."""
import numpy as np
from scipy.signal import resample_poly

from cechy import cechy_akustyczne, cechy_dodatkowe, do_16k, ile_ramek, log_mel
from cisza import kwantyl, pierwszy_w_oknie, poziomy, wykryj_cisze
from przepisy import sygnal
from sklejka import sklejka


def ton(hz, glosnosc, od=None, do=None):
    return skladnik({"ton": hz, "glosnosc": glosnosc}, od, do)


def szum(ziarno, glosnosc, od=None, do=None):
    return skladnik({"szum": ziarno, "glosnosc": glosnosc}, od, do)


def skladnik(opis, od, do):
    return opis | ({} if od is None else {"od": od, "do": do})


def dzwiek(czestotliwosc, probek, *skladniki):
    return {"czestotliwosc": czestotliwosc, "probek": probek, "skladniki": list(skladniki)}


def glos(podstawa, glosnosc, od, do):
    """Five harmonics, the second the strongest."""
    return [
        ton(podstawa * k, glosnosc * sila, od, do)
        for k, sila in enumerate([0.6, 1, 0.5, 0.3, 0.2], start=1)
    ]


def przepisy_wzorce():
    """Some samples of each sound, far ones too."""
    for przepis, ktore in [
        ([0.5, -1], [0, 1]),
        (dzwiek(48000, 500000, ton(997.5, 0.5), szum(1, 0.25, 3, 499000), ton(50, 0.1, 5, 8)),
         [0, 3, 4, 5, 7, 8, 498999, 499000, 499999]),
    ]:
        x = sygnal(przepis)
        yield {"probki": przepis, "probek": len(x), "wynik": {i: x[i] for i in ktore}}


def pewne(funkcja, x, atol):
    """The function's answer for x, once it is clear that it doesn't hang on the last digits."""
    wynik = funkcja(x)
    kierunek = np.where(np.arange(len(x)) * 7 % 5 < 2, np.inf, -np.inf).astype(np.float32)
    obok = np.where(x == 0, x, np.nextafter(x, kierunek))
    np.testing.assert_allclose(funkcja(obok), wynik, rtol=0, atol=atol)
    return wynik


# --- to 16 kHz ---------------------------------------------------------------------------------


def do_16k_wzorce():
    impuls = [1] + [0] * 39
    przypadki = [(48000, impuls), (48000, [1, 2, 3, 4]), (44100, []), (8000, [0.5])]
    przypadki += [(16000, [0.25, -1])]
    przypadki += [
        (r, dzwiek(r, n, szum(r, 0.5), ton(440, 0.4)))
        for r, n in [
            (48000, 301), (44100, 300), (8000, 60), (11025, 90), (22050, 151), (32000, 160),
            (96000, 500), (12000, 75), (16001, 60),
        ]
    ]
    for czestotliwosc, przepis in przypadki:
        x = sygnal(przepis)
        y = do_16k(x, czestotliwosc)
        if len(x):
            inny = resample_poly(x.astype(float), 16000, czestotliwosc)
            assert len(y) == len(inny) and np.allclose(y, inny, atol=1e-6)
        yield {"czestotliwosc": czestotliwosc, "probki": przepis, "wynik": y}


# --- log-mel and the extra measures ------------------------------------------------------------


def log_mel_wzorce():
    mowa = dzwiek(
        16000, 80000, szum(1, 0.01), *glos(140, 0.2, 8000, 30000), *glos(210, 0.1, 41000, 66000)
    )
    krotkie = dzwiek(16000, 6000, szum(2, 0.05), ton(700, 0.3, 2000, 4000))
    szumy = dzwiek(16000, 80000, szum(12, 0.05), szum(13, 0.3, 30000, 50000))
    for nazwa, hop, przepis, okno, wiersze, ramki in [
        ("window of 300 frames with both edges",
         160, mowa, None, None, [0, 149, 150, 151, 348, 349, 497]),
        ("shorter than its window", 160, krotkie, None, None, [0, 17, 35]),
        ("even window of 8", 6000, szumy, None, None, [0, 4, 9, 13]),
        ("a large step gives the smallest window, 3", 16000, szumy, None, None, [0, 2, 4]),
        ("a window of its own", 400, szumy, 25, None, [11, 12, 100]),
        ("fewer rows than frames", 160, krotkie, None, 20, [19]),
        ("one frame", 160, dzwiek(16000, 400, szum(3, 0.1)), None, None, [0]),
        ("too short for a frame", 160, dzwiek(16000, 399, szum(3, 0.1)), None, None, []),
        ("digital silence", 160, dzwiek(16000, 4000), None, None, [0, 22]),
    ]:
        wynik = pewne(lambda x: log_mel(hop, x, okno), sygnal(przepis), 1e-4)
        yield {
            "nazwa": nazwa,
            "hop": hop,
            "probki": przepis,
            "okno": okno,
            "wiersze": wiersze or len(wynik),
            "wynik": {str(i): wynik[i] for i in ramki},
        }


def cechy_dodatkowe_wzorce():
    dlugie = dzwiek(
        16000, 96400, szum(4, 0.003),
        *glos(110, 0.2, 0, 30000), *glos(180, 0.15, 36000, 60000), *glos(290, 0.2, 63000, 96400),
    )
    z_przerwa = dzwiek(16000, 4000, *glos(150, 0.3, 0, 1500), szum(5, 0.2, 2500, 4000))
    for nazwa, hop, przepis, ramki in [
        ("pitch against its mean over 501 frames", 160, dlugie,
         [0, 10, 100, 187, 223, 249, 250, 251, 300, 349, 350, 351, 400, 500, 600]),
        ("voice, digital silence, noise", 100, z_przerwa, range(0, 37, 2)),
        ("200 Hz has a lag of 79 samples", 160, dzwiek(16000, 720, ton(200, 0.3)), [0, 2]),
        ("the mean is taken after the window, so an offset counts as voice",
         160, dzwiek(16000, 400, ton(0, 0.3)), [0]),
        ("too short for a frame", 160, dzwiek(16000, 399, szum(3, 0.1)), []),
    ]:
        for wzgledna in (False, True):
            wynik = pewne(lambda x: cechy_dodatkowe(hop, x, wzgledna), sygnal(przepis), 1e-4)
            yield {
                "nazwa": nazwa,
                "hop": hop,
                "probki": przepis,
                "wzgledna_wysokosc": wzgledna,
                "ramek": len(wynik),
                "wynik": {str(i): wynik[i] for i in ramki},
            }


# --- the whole matrix --------------------------------------------------------------------------


def slowo(start, conf):
    return {"w": "a", "start": start, "end": start + 0.2, "conf": conf, "min_conf": conf}


def wypowiedz(start, end):
    return {"start": start, "end": end}


def macierz_wzorce():
    """Columns 89 to 100 of every frame, and some frames whole."""
    szesc_sekund = dzwiek(16000, 96000, szum(6, 0.05), *glos(160, 0.2, 20000, 70000))
    pol_sekundy = dzwiek(16000, 8000, szum(7, 0.1))
    slowa = [slowo(0.7, 0.5), slowo(1.0, 0.9), slowo(1.2, 0.8), slowo(3.3, 0.25), slowo(5.0, 1)]
    wypowiedzi = [
        wypowiedz(0.7, 1.5), wypowiedz(1.9, 2.0), wypowiedz(2.0, 2.95), wypowiedz(3.3, 3.3),
        wypowiedz(3.4, 4.6), wypowiedz(4.5, 5.2), wypowiedz(5.4, 9.0),
    ]
    # 0.57 / 0.01 is below 57, 0.07 / 0.01 above 7: truncation shows the order of operations.
    ciasne = [slowo(0.07, 0.3), slowo(0.29, 0.6), slowo(0.35, 0.7)]
    for nazwa, hop, przepis, s, w, g, wzgledna, dalsze, ramki in [
        ("words, takes and utterances", 1600, szesc_sekund, slowa, wypowiedzi,
         [[0, 2, 5], [1], [3], [4, 6]], False, 2, [0, 13, 57]),
        ("in no group; in two groups", 1600, szesc_sekund, slowa[:1], wypowiedzi,
         [[0, 1, 2, 4], [2, 5]], True, 0, []),
        ("bounds that aren't whole frames", 160, pol_sekundy, ciasne, [wypowiedz(0.07, 0.29)],
         [], True, 0, [7]),
        ("a start before the recording counts from its end, so nothing is marked",
         1600, pol_sekundy,
         [slowo(-0.1, 0.5)], [], [], False, 0, []),
        ("neither words nor utterances", 1600, pol_sekundy, [], [], [], False, 0, []),
        ("one frame", 160, dzwiek(16000, 400, szum(3, 0.1)), slowa, wypowiedzi, [], False, 1, [0]),
        ("too short for a frame",
         160, dzwiek(16000, 399, szum(3, 0.1)), slowa, [], [], False, 0, []),
    ]:
        x = sygnal(przepis)
        n = ile_ramek(hop, x)
        kolejne = np.arange(n * dalsze, dtype=np.float32).reshape(n, dalsze) if dalsze else None
        wynik = cechy_akustyczne(hop, x, s, w, g, wzgledna, kolejne)
        yield {
            "nazwa": nazwa,
            "hop": hop,
            "probki": przepis,
            "slowa": s,
            "wypowiedzi": w,
            "grupy": g,
            "wzgledna_wysokosc": wzgledna,
            "dalszych_kolumn": dalsze,
            "kontekst": wynik[:, 89:101],
            "cale": {str(i): wynik[i] for i in ramki},
        }


# --- levels and pauses -------------------------------------------------------------------------

ANALIZA = {"minimum": 0.15, "hop_ms": 5.0, "okno_ms": 20.0, "margines": 25.0}


def poziomy_wzorce():
    """Around the length of one window (320 samples at 16 kHz, a step of 80)."""
    for n in [1, 319, 320, 321, 400, 401, 480]:
        przepis = dzwiek(16000, n, szum(8, 0.5))
        db, odniesienie, h = poziomy(sygnal(przepis), 16000, 5.0, 20.0)
        yield {"probki": przepis, "poziomy": db, "odniesienie": odniesienie, "hop": h}


def sekundy(r, *chwile):
    return [round(chwila * r) for chwila in chwile]


def na_granicach(r):
    """Over a steady tone, others at both corners: half their power must pass.

    A frame is heard from 4 dB above the floor, at 1.51 times the steady tone's power: the tones
    with 2.8 times that power stay just below, those with 3.25 times rise just above.
    """
    tony = [
        ton(hz, 0.02 * moc**0.5, *sekundy(r, od, od + 0.5))
        for od, hz, moc in [(1, 300, 2.8), (2, 300, 3.25), (3, 3400, 2.8), (4, 3400, 3.25)]
    ]
    return dzwiek(r, 6 * r, ton(1000, 0.02), *tony)


def cisze_wzorce():
    def mowa(r, glosnosc, *zakresy):
        return [t for od, do in zakresy for t in (
            ton(310, glosnosc, *sekundy(r, od, do)), ton(1240, glosnosc, *sekundy(r, od, do)),
        )]

    zdania = [(0.4, 1.1), (1.5, 2.2), (2.3, 3.1), (3.6, 5.2), (5.4, 6.0)]
    przypadki = [
        ("quiet room", dzwiek(48000, 300000, szum(9, 0.001), *mowa(48000, 0.2, *zdania)), True),
        ("digital silence only", dzwiek(48000, 48000), True),
        ("no samples", dzwiek(48000, 0), True),
        ("shorter than a window", dzwiek(48000, 500, szum(9, 0.1)), True),
        # 29 and 30 frames fit into the two pauses.
        ("just too short, just long enough",
         dzwiek(16000, 16000, ton(500, 0.3, 0, 4000), ton(500, 0.3, 6560, 10000),
                ton(500, 0.3, 12640, 16000)), False),
    ]
    for r in [11025, 16000, 22050, 24000, 32000, 44100, 48000, 88200, 96000]:
        buczenie = dzwiek(r, round(6.3 * r), ton(70, 0.06), szum(r, 0.002), *mowa(r, 0.2, *zdania))
        przypadki.append((f"speech over a hum at {r} Hz", buczenie, True))
    przypadki.append(("the same hum, unaware of noise", buczenie, False))
    for r in [16000, 44100]:
        przypadki.append((f"corners of the speech band 3 dB down at {r} Hz", na_granicach(r), True))
    r = 16000
    zdan = [(t + 0.5, t + 3.5) for t in range(0, 160, 5)]
    przypadki.append((
        "the room grows louder after 90 s",
        dzwiek(r, 160 * r, szum(10, 0.002), szum(11, 0.06, 90 * r, 160 * r), *mowa(r, 0.25, *zdan)),
        True,
    ))
    for nazwa, przepis, na_tle_szumu in przypadki:
        x, r = sygnal(przepis), przepis["czestotliwosc"]
        wynik = pewne(lambda x: wykryj_cisze(x, r, **ANALIZA, na_tle_szumu=na_tle_szumu), x, 0)
        yield {"nazwa": nazwa, "probki": przepis, "na_tle_szumu": na_tle_szumu, "wynik": wynik}


# --- splicing ----------------------------------------------------------------------------------


def sklejka_wzorce():
    """Speech at several levels; of the result every 53rd frame."""
    r, n = 8000, 40000
    lewy = dzwiek(r, n, szum(14, 0.002), *glos(120, 0.3, 0, 9000), *glos(190, 0.05, 12000, 40000))
    prawy = dzwiek(r, n, szum(15, 0.01), *glos(170, 0.2, 8000, 31000))
    ciecia = [(0, 5000, False), (5700, 8900, False), (8900, 9100, False), (12500, 14000, False),
              (14007, 14100, False), (20000, 20001, False), (2000, 4000, False),
              (30500, 50000, False)]
    z_ciszami = [(0, 800, True), (300, 7000, False), (0, 500, True), (10000, 11500, False),
                 (0, 333, True), (13000, 13050, False), (0, 1, True), (13300, 20000, False),
                 (21000, 24000, False), (0, 400, True)]
    for kanaly in [[lewy], [lewy, prawy]]:
        for segmenty in [ciecia, z_ciszami]:
            wynik = sklejka([sygnal(kanal) for kanal in kanaly], segmenty, r)
            yield {"kanaly": kanaly, "segmenty": segmenty, "ramek": wynik.shape[1],
                   "wynik": [kanal[::53] for kanal in wynik]}


# --- small helpers -----------------------------------------------------------------------------


def kwantyl_wzorce():
    for liczby in [[], [4.5], [3, 1, 2], [5, -1, 5, 0.25, 9, 9, -7]]:
        for q in [-1, 0, 0.1, 0.25, 0.5, 0.9, 1, 2]:
            yield {"liczby": liczby, "q": q, "wynik": kwantyl(liczby, q)}


def pierwszy_w_oknie_wzorce():
    """`wynik` is the anchor's index."""
    kotwice = [
        (0.5, 0), (1.0, 5), (1.2, 2), (1.4, 1), (2.0, 4), (2.0, 4), (3.0, 4), (3.2, 10), (4.0, 9),
        (4.5, 8), (5.0, 11), (6.0, 3), (6.5, 1), (7.0, 2), (8.0, 6), (8.1, 7),
    ]
    for od, do, t in [
        (0.9, 1.5, 1.45), (0.9, 1.5, 1.0), (2.0, 3.0, 2.5), (2.0, 3.0, 2.6), (0.0, 0.9, 0.5),
        (3.1, 3.9, 3.2), (4.0, 4.5, 4.0), (4.0, 4.4, 9.0), (4.6, 5.5, 5.0), (6.0, 7.0, 6.5),
        (6.0, 7.0, 6.25), (1.4, 1.4, 0.0), (1.5, 1.4, 1.4), (8.05, 9.0, 8.0), (8.0, 8.1, 9.0),
    ]:
        wynik = pierwszy_w_oknie(kotwice, od, do, t)
        yield {"kotwice": kotwice, "od": od, "do": do, "t": t, "wynik": wynik}
