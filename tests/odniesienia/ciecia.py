"""From one keep probability per frame to kept ranges and cuts, and what listening to them proved.

Probabilities are 32-bit floats; `krok` is the number of samples at 16 kHz in one frame.
"""
import math
from dataclasses import dataclass
from decimal import ROUND_HALF_UP, Decimal
from statistics import mean, median

import numpy as np


def najblizsza(x):
    """The nearest integer, halves away from zero."""
    return int(Decimal(x).quantize(0, ROUND_HALF_UP))


def ramek_w(krok, sekundy):
    return max(1, najblizsza(sekundy * (16000 / krok)))


def ramki_zakresu(krok, zakres, n):
    r = 16000 / krok
    return range(int(zakres["start"] * r), min(int(zakres["end"] * r), n))


# --- masks and runs ----------------------------------------------------------------------------


@dataclass
class Parametry:
    budzet: float | None
    najkrotsza_przerwa: int
    najkrotszy_bieg: int
    prog: float


def parametry_ciec(krok, model):
    budzet = 0.2 if model == "freeroam" else None
    return Parametry(budzet, ramek_w(krok, 0.2), ramek_w(krok, 0.35), 0.45)


def maska_progowa(krok, prob, parametry):
    surowa = [int(p >= np.float32(parametry.prog)) for p in prob]
    polowa = ramek_w(krok, 0.05) // 2
    n = len(surowa)

    def glos(i):
        okno = [surowa[min(max(j, 0), n - 1)] for j in range(i - polowa, i + polowa + 1)]
        return int(2 * sum(okno) > len(okno))

    return wygladz_maske([glos(i) for i in range(n)], parametry)


def wygladz_maske(maska, parametry):
    """Closes short pauses, then drops short islands."""
    maska = list(maska)
    if 1 not in maska:
        return maska  # nothing to join across the pause
    for wartosc, najkrotszy in [(0, parametry.najkrotsza_przerwa), (1, parametry.najkrotszy_bieg)]:
        for a, b in biegi(maska, wartosc):
            if b - a < najkrotszy:
                maska[a:b] = [1 - wartosc] * (b - a)
    return maska


def biegi(maska, wartosc):
    zmiany = [i for i in range(1, len(maska)) if maska[i] != maska[i - 1]]
    granice = [0, *zmiany, len(maska)]
    return [(a, b) for a, b in zip(granice, granice[1:]) if a < b and maska[a] == wartosc]


def bieg_na_zakres(bieg, probek_ramki, przesuniecie, calosc, dokladne):
    s, e = bieg
    fs = dokladne[s] if dokladne and s < len(dokladne) else 0
    fe = dokladne[e - 1] if dokladne and e - 1 < len(dokladne) else 0
    if s + fs >= e + fe:
        fs = fe = 0  # they would turn the range around
    r0 = max((s + fs) * probek_ramki + przesuniecie, 0)
    r1 = min((e + fe) * probek_ramki + przesuniecie, calosc)
    return najblizsza(r0), najblizsza(r1)


def biegi_mowy(krok, model, prob, czestotliwosc, od, do, prog, najkrotszy):
    """Runs of speech between two samples, in seconds."""
    r = 16000 / krok
    a = int(max(od, 0) / czestotliwosc * r)
    b = min(math.ceil(do / czestotliwosc * r), len(prob))
    if do <= od or b <= a + 2:
        return []
    parametry = parametry_ciec(krok, model)
    parametry.prog = prog
    parametry.najkrotszy_bieg = ramek_w(krok, najkrotszy)
    return [
        ((a + s) / r, (a + e) / r) for s, e in biegi(maska_progowa(krok, prob[a:b], parametry), 1)
    ]


# --- the cut -----------------------------------------------------------------------------------


def policz_ciecia(
    krok, prob, czestotliwosc, wypowiedzi, grupy, model, dokladne, budzet, ranking, ms, prog
):
    """Kept ranges in samples; whatever may be missing is None."""
    parametry = parametry_ciec(krok, model)
    if prog is not None:
        parametry.prog = prog
    maska = maska_progowa(krok, prob, parametry)
    if model == "freeroam":
        if wypowiedzi is not None:
            budzet = parametry.budzet if budzet is None else budzet
            tnij_rankingiem(krok, maska, prob, wypowiedzi, budzet, ranking)
            maska = wygladz_maske(maska, parametry)
    elif wypowiedzi is not None and grupy is not None:
        domknij_powtorzenia(krok, maska, wypowiedzi, grupy)

    probek_ramki = krok * czestotliwosc / 16000
    przesuniecie = ms / 1000 * czestotliwosc
    calosc = len(prob) * probek_ramki
    return [
        bieg_na_zakres(bieg, probek_ramki, przesuniecie, calosc, dokladne)
        for bieg in biegi(maska, 1)
    ]


def zostalo(krok, maska, wypowiedz):
    return sum(maska[i] for i in ramki_zakresu(krok, wypowiedz, len(maska)))


def wytnij(krok, maska, wypowiedz):
    for i in ramki_zakresu(krok, wypowiedz, len(maska)):
        maska[i] = 0


def tnij_rankingiem(krok, maska, prob, wypowiedzi, budzet, ranking):
    """Removes the weakest utterances, as large a share of them as the budget says."""
    if not wypowiedzi or budzet <= 0:
        return
    if ranking is None or len(ranking) != len(wypowiedzi):
        ranking = [ocena_wypowiedzi(krok, prob, w) for w in wypowiedzi]
    kandydaci = [i for i, w in enumerate(wypowiedzi) if zostalo(krok, maska, w) > 0]
    kandydaci.sort(key=lambda i: ranking[i])
    for i in kandydaci[: najblizsza(min(budzet, 1) * len(kandydaci))]:
        wytnij(krok, maska, wypowiedzi[i])


def ocena_wypowiedzi(krok, prob, wypowiedz):
    ramki = ramki_zakresu(krok, wypowiedz, len(prob))
    return median(float(prob[i]) for i in ramki) if ramki else 1.0


def domknij_powtorzenia(krok, maska, wypowiedzi, grupy):
    """Removes earlier attempts of which at most 40 % is left."""
    for i in sorted({i for grupa in grupy for i in grupa[:-1]}):
        dlugosc = len(ramki_zakresu(krok, wypowiedzi[i], len(maska)))
        if dlugosc and 0 < zostalo(krok, maska, wypowiedzi[i]) / dlugosc <= 0.4:
            wytnij(krok, maska, wypowiedzi[i])


def budzet_z_glowicy(krok, prob, wypowiedzi, glowica, przesuniecie):
    if not wypowiedzi or len(glowica) != len(wypowiedzi):
        return 0.0
    maska = maska_progowa(krok, prob, parametry_ciec(krok, "freeroam"))
    szanse = [p for w, p in zip(wypowiedzi, glowica) if zostalo(krok, maska, w) > 0]
    suma = 0.0
    for p in szanse:
        if p is not None and math.isfinite(p):
            logit = math.log(max(1 - p, 1e-6) / max(p, 1e-6)) + przesuniecie
            suma += 1 / (1 + math.exp(-logit))
    return min(suma / len(szanse), 0.6) if szanse else 0.0


def ciecia_freeroam(krok, prob, wypowiedzi, limit):
    """Splits long utterances at the middle of their inner pauses; gives (start, end) pairs."""
    maska = maska_progowa(krok, prob, parametry_ciec(krok, "freeroam"))
    wynik = []
    for w in wypowiedzi:
        granice = [w["start"], w["end"]]
        ramki = ramki_zakresu(krok, w, len(maska))
        if w["end"] - w["start"] > limit and ramki:
            a, b = ramki.start, ramki.stop
            przerwy = [(s, e) for s, e in biegi(maska[a:b], 0) if s != 0 and a + e < b]
            granice[1:1] = [(a + (s + e) // 2) * krok / 16000 for s, e in przerwy]
        wynik += zip(granice, granice[1:])
    return wynik


# --- junctions ---------------------------------------------------------------------------------


def okno_styku(krok):
    return ramek_w(krok, 0.12)


def skok_sredniej(prob, a, b, w_dol):
    hi, lo = min(len(prob), a + b + 1), max(a - b, 0)
    if hi < lo + 2 or lo >= a or a >= hi:
        return 0.0
    przed, po = mean(map(float, prob[lo:a])), mean(map(float, prob[a:hi]))
    return min(max(przed - po if w_dol else po - przed, 0.0), 1.0)


def pewnosc_styku(krok, prob, od, do):
    """Of a junction that leaves the source at `od` and goes on at `do`, in seconds."""
    r, okno = 16000 / krok, okno_styku(krok)
    spadek = skok_sredniej(prob, max(int(od * r), 0), okno, True)
    wzrost = skok_sredniej(prob, max(int(do * r), 0), okno, False)
    return min(spadek, wzrost)


def lista_ciec(krok, zakresy, prob, czestotliwosc):
    ciecia = []
    for (_, koniec), (poczatek, _) in zip(zakresy, zakresy[1:]):
        od, do = koniec / czestotliwosc, poczatek / czestotliwosc
        conf = pewnosc_styku(krok, prob, od, do)
        ciecia.append({"out": od, "into": do, "removed": do - od, "conf": conf})
    return ciecia


def statystyki_odsluchu(segmenty, dziennik, ciecia, dobre, czestotliwosc):
    """How much of the kept (start, end) ranges and of their junctions was listened to."""

    def uslyszane(od, do):
        return sum(max(min(do, b) - max(od, a), 0) for a, b in dziennik["heard"])

    def uslyszana_strona(od, do):
        return do - od < 1 or uslyszane(od, do) / (do - od) >= 0.9

    A = int(0.25 * czestotliwosc)
    maska, niepewne = [], []
    for (s, t), (u, v) in zip(segmenty, segmenty[1:]):
        przed, po = min(t - s, A), min(v - u, A)
        maska.append(uslyszana_strona(t - przed, t) and uslyszana_strona(u, u + po))
        chwila = t / czestotliwosc
        ciecie = min(ciecia, key=lambda c: abs(c["out"] - chwila), default=None)
        niepewne.append(
            ciecie is not None and abs(ciecie["out"] - chwila) <= 0.25 and ciecie["conf"] < dobre
        )

    zachowane = sum(do - od for od, do in segmenty)
    z_tego = sum(uslyszane(od, do) for od, do in segmenty)
    return {
        "coverage": z_tego / zachowane if zachowane >= 1 else 0.0,
        "heard_seconds": z_tego / czestotliwosc,
        "kept_seconds": zachowane / czestotliwosc,
        "play_seconds": dziennik["playSeconds"],
        "open_seconds": dziennik["openSeconds"],
        "junctions": len(maska),
        "junctions_heard": sum(maska),
        "junctions_heard_mask": "".join("01"[u] for u in maska),
        "uncertain": sum(niepewne),
        "uncertain_heard": sum(n and u for n, u in zip(niepewne, maska)),
        "boundary_moves": dziennik["boundaryMoves"],
        "clips_killed": dziennik["clipsKilled"],
        "splits": dziennik["splits"],
        "cuts_removed": dziennik["cutsRemoved"],
        "undos": dziennik["undos"],
        "variants_opened": dziennik["variantsOpened"],
    }
