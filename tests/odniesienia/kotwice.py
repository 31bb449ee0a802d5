"""Points where a cut may safely fall. An anchor is (label, time in seconds, kind)."""
import math
from itertools import groupby

from ciecia import najblizsza

GRUPA = [0, 0, 1, 1, 1, 1, 1, 1, 1, 2, 0]
RANGA_A = [6, 0, 0, 0, 1, 2, 3, 4, 5, 7, 6]  # also the order within a group
RANGA_B = [8, 2, 1, 2, 3, 4, 5, 6, 7, 9, 0]
GLOSNOSC = {3: "cisza", 4: "cichutki dźwięk", 5: "cichszy dźwięk", 6: "cichy dźwięk",
            7: "dźwięk", 8: "głośny dźwięk"}


def czas(kotwica):
    return kotwica[1]


def szukaj_kotwic(slowa, cisze, prob, sekund_ramki, poziomy, poziomow_na_sekunde):
    """Anchors of speech and sound, and those of the cut model."""
    mowa = [(f"początek «{s['w']}»", s["start"], 0) for s in slowa]
    for cisza in cisze:
        s, e = cisza["start"], cisza["end"]
        poprzednie = [slowo["w"] for slowo in slowa if slowo["start"] <= s]
        nastepne = [slowo["w"] for slowo in slowa if slowo["start"] >= e]
        atak = max((s + e) * 0.5, e - 0.06)
        mowa += [
            (f"koniec «{poprzednie[-1]}»" if poprzednie else "koniec mowy", s, 1),
            (f"przed «{nastepne[0]}»" if nastepne else "koniec ciszy", e, 2),
            (f"atak «{nastepne[0]}»" if nastepne else "atak mowy", atak, 10),
        ]
    if len(poziomy) > 7 and poziomow_na_sekunde > 0:
        mowa += kotwice_glosnosci(poziomy, poziomow_na_sekunde)

    model = [
        (f"model {prog:.1f}", i * sekund_ramki, 9)
        for prog in (0.3, 0.5, 0.7)
        for i in range(1, len(prob))
        if (prob[i] >= prog) != (prob[i - 1] >= prog)
    ]
    return sorted(mowa, key=czas), sorted(model, key=czas)


def kotwice_glosnosci(poziomy, R):
    """One at the start of each run of equal loudness that lasts long enough."""
    dodatnie = sorted(p for p in poziomy if 0 < p < math.inf)
    P = dodatnie[math.floor((len(dodatnie) - 1) * 0.9)] if dodatnie else 1.0
    w = najblizsza(0.02 * R)
    okno = max(w, 1)

    def klasa(i):
        ostatnie = poziomy[max(0, i - okno + 1) : i + 1]
        x = 20 * math.log10(max(sum(ostatnie) / len(ostatnie), 1e-6) / max(P, 1e-6))
        return next((k for k, gora in enumerate([-30, -24, -18, -12, -6], start=3) if x <= gora), 8)

    kotwice = []
    for k, bieg in groupby(range(len(poziomy)), key=klasa):
        bieg = list(bieg)
        if len(bieg) >= max(2, w):
            kotwice.append((GLOSNOSC[k], bieg[0] / R, k))
    return kotwice


def szczeble_kotwic(zbior, t, przed, po, n):
    """The rungs around t: the n nearest before it and the n nearest after it."""
    w_oknie = lambda kotwice: [k for k in kotwice if t - przed <= czas(k) <= t + po]
    mowa = w_oknie(zbior[0])
    model = []
    for k in w_oknie(zbior[1]):
        wolna = all(abs(czas(k) - czas(m)) > 0.12 for m in mowa)
        if wolna and (not model or czas(k) - czas(model[-1]) >= 0.25):
            model.append(k)

    bez_powtorzen = []
    kolejnosc = lambda k: (GRUPA[k[2]], RANGA_A[k[2]])
    for k in sorted(mowa + model, key=czas):
        if not bez_powtorzen or czas(k) - czas(bez_powtorzen[-1]) >= 0.06:
            bez_powtorzen.append(k)
        elif kolejnosc(k) < kolejnosc(bez_powtorzen[-1]):
            bez_powtorzen[-1] = k

    wczesniejsze = [k for k in bez_powtorzen if czas(k) < t - 0.02]
    pozniejsze = [k for k in bez_powtorzen if czas(k) > t + 0.02]
    return wczesniejsze[max(len(wczesniejsze) - n, 0) :] + pozniejsze[:n]


def najblizsza_kotwica(zbior, t, odleglosc, wg_rodzaju, strona):
    if not wg_rodzaju:
        ranga = GRUPA
    else:
        ranga = RANGA_B if strona == 0 else RANGA_A
    daleko = lambda k: abs(czas(k) - t)
    mowa, model = ([k for k in kotwice if daleko(k) <= odleglosc] for kotwice in zbior)
    if mowa:
        return min(mowa, key=lambda k: (ranga[k[2]], daleko(k)))
    return min(model, key=daleko, default=None)
