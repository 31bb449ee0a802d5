"""The cases of the cut planning fixtures, each with the reference's answer."""
from random import Random

import numpy as np

import ciecia
import kotwice
import luz
import ujecia


def ramki(biegi):
    """One value per frame from [value, how many frames] pairs."""
    return np.array([wartosc for wartosc, ile in biegi for _ in range(ile)], np.float32)


def losowe_ramki(los, ile, najdluzszy=90):
    """Runs of every length, with flicker between some of them."""
    biegi = []
    while ile > 0:
        dlugosc = min(los.choice([1, 1, 2, 3, 19, 20, 34, 35, los.randint(4, najdluzszy)]), ile)
        biegi.append([round(los.uniform(0.02, 0.98), 2), dlugosc])
        ile -= dlugosc
    return biegi


def zakres(start, end):
    return {"start": start, "end": end}


def zakresy(*pary):
    return [zakres(*para) for para in pary]


# --- masks -------------------------------------------------------------------------------------


def maska_wzorce():
    los = Random(1)
    tuz_pod = float(np.nextafter(np.float32(0.45), np.float32(0)))
    for nazwa, krok, prog, prob in [
        ("no frames", 160, None, []),
        ("nothing kept", 160, None, [[0.1, 300]]),
        ("pauses of 19 and 20 frames",
         160, None, [[0.9, 50], [0.1, 19], [0.9, 50], [0.1, 20], [0.9, 50]]),
        ("islands of 34 and 35 frames",
         160, None, [[0.1, 50], [0.9, 34], [0.1, 50], [0.9, 35], [0.1, 50]]),
        ("pauses close before islands go",
         160, None, [[0.1, 40], [0.9, 30], [0.1, 5], [0.9, 5], [0.1, 40]]),
        ("a short pause at either end closes too", 160, None, [[0.1, 19], [0.9, 60], [0.1, 19]]),
        ("at the threshold, and just below it", 160, None, [[0.45, 40], [tuz_pod, 40], [0.45, 40]]),
        ("a window of 3, a shortest run of 18",
         320, None, [[0.1, 20], [0.9, 17], [0.1, 10], [0.9, 18], [0.1, 9], [0.9, 1]]),
        ("random", 160, None, losowe_ramki(los, 1500)),
        ("random, flickering", 160, 0.6, losowe_ramki(los, 800, 6)),
        ("random", 320, 0.12, losowe_ramki(los, 800)),
        ("random", 256, 0.3, losowe_ramki(los, 800, 30)),
        ("random, 1000 frames a second", 16, None, losowe_ramki(los, 9000, 700)),
    ]:
        parametry = ciecia.parametry_ciec(krok, "scripted")
        if prog is not None:
            parametry.prog = prog
        maska = ciecia.maska_progowa(krok, ramki(prob), parametry)
        wynik = ciecia.biegi(maska, 1)
        yield {"nazwa": nazwa, "krok": krok, "prog": prog, "prob": prob, "wynik": wynik}


def biegi_mowy_wzorce():
    prob = [[0.05, 40], [0.3, 16], [0.05, 30], [0.3, 14], [0.05, 30], [0.9, 100], [0.05, 70]]
    for od, do in [(0, 144000), (-4800, 43200), (20000, 20000), (60000, 61440), (70001, 99999),
                   (120000, 900000), (28800, 36960)]:  # the last one holds 0.17 s of silence
        wynik = ciecia.biegi_mowy(160, "scripted", ramki(prob), 48000, od, do, 0.12, 0.15)
        yield {"krok": 160, "prob": prob, "czestotliwosc": 48000, "od": od, "do": do,
               "prog": 0.12, "najkrotszy": 0.15, "wynik": wynik}


# --- the cut -----------------------------------------------------------------------------------

ZDANIA = zakresy((0, 1), (1, 2), (2, 3), (3, 4), (4, 5), (5, 6), (6, 7), (7, 8))


def policz_ciecia_wzorce():
    los = Random(2)
    dwa = [[0.9, 100], [0.1, 50], [0.8, 100]]
    z_proba = [[0.9, 40], [0.2, 60], [0.9, 41], [0.2, 59], [0.9, 200]]
    osiem = [[p, 100] for p in (0.9, 0.5, 0.7, 0.5, 0.2, 0.95, 0.6, 0.5)]
    losowe = losowe_ramki(los, 3000)
    kawalki = sorted(round(los.uniform(0, 29), 2) for _ in range(24))
    wypowiedzi = zakresy(*zip(kawalki, kawalki[1:]))
    grupy = [[0, 3, 4], [1], [2, 5], [6, 7, 9, 12], [8], [10, 11], [13, 14, 15, 16, 17, 22]]
    ranking = [round(los.random(), 1) for _ in wypowiedzi]

    wspolne = {
        "krok": 160, "prob": [], "czestotliwosc": 48000, "wypowiedzi": None, "grupy": None,
        "model": "scripted", "dokladne": None, "budzet": None, "ranking": None, "ms": 0.0,
        "prog": None,
    }
    freeroam = {"model": "freeroam", "prob": osiem, "wypowiedzi": ZDANIA}
    for nazwa, zmiany in [
        ("no frames", {}),
        ("a later shift, up to the end", {"prob": dwa, "ms": 7.5}),
        ("an earlier shift, not before the start",
         {"prob": dwa, "ms": -7.5, "czestotliwosc": 44100}),
        ("fine offsets",
         {"prob": dwa, "dokladne": [[-1.25, 60], [0.6, 90], [-2.5, 60], [0.5, 40]]}),
        ("fine offsets for some frames only", {"prob": dwa, "dokladne": [[1.5, 120]]}),
        ("a threshold of its own", {"prob": osiem, "prog": 0.6}),
        ("40 % of an attempt goes, 41 % stays",
         {"prob": z_proba, "wypowiedzi": ZDANIA, "grupy": [[0, 1, 2]]}),
        ("the last attempt always stays",
         {"prob": z_proba, "wypowiedzi": ZDANIA, "grupy": [[1, 0], [2, 3]]}),
        ("take groups without utterances", {"prob": z_proba, "grupy": [[0, 1, 2]]}),
        ("freeroam: 0.2 of 7 candidates, the first of equals", freeroam),
        ("freeroam: a budget of its own", freeroam | {"budzet": 0.3}),
        ("freeroam: ranking", freeroam | {"budzet": 0.3, "ranking": [1, 9, 9, 9, 0, 9, 9, 2]}),
        ("freeroam: a ranking of another length", freeroam | {"budzet": 0.3, "ranking": [1, 9, 9]}),
        ("freeroam: a budget of 0", freeroam | {"budzet": 0.0}),
        ("freeroam: a budget above 1", freeroam | {"budzet": 1.5}),
        ("freeroam: no utterances", freeroam | {"wypowiedzi": None, "budzet": 0.5}),
        ("freeroam: take groups don't matter",
         freeroam | {"prob": z_proba, "grupy": [[0, 1, 2]], "budzet": 0.0}),
        ("random takes",
         {"prob": losowe, "wypowiedzi": wypowiedzi, "grupy": grupy, "ms": 3.3,
          "czestotliwosc": 44100}),
        ("random ranking",
         {"prob": losowe, "wypowiedzi": wypowiedzi, "model": "freeroam",
          "ranking": ranking, "budzet": 0.37}),
        ("random medians, 50 frames a second",
         {"krok": 320, "prob": losowe, "wypowiedzi": wypowiedzi, "model": "freeroam"}),
    ]:
        przypadek = wspolne | zmiany
        argumenty = przypadek | {"prob": ramki(przypadek["prob"])}
        if przypadek["dokladne"]:
            argumenty["dokladne"] = [float(d) for d in ramki(przypadek["dokladne"])]
        wynik = ciecia.policz_ciecia(**argumenty)
        lista = ciecia.lista_ciec(
            przypadek["krok"], wynik, argumenty["prob"], przypadek["czestotliwosc"]
        )
        yield {"nazwa": nazwa} | przypadek | {"wynik": wynik, "ciecia": lista}


def budzet_wzorce():
    prob = [[0.9, 150], [0.1, 200], [0.7, 250], [0.2, 51], [0.6, 49], [0.3, 100]]
    pelna = [0.5, 0.9, 0.999, None, 0.8, 0, 1, 0.3]
    for wypowiedzi, glowica, przesuniecie in [
        (ZDANIA, pelna, 0.0), (ZDANIA, pelna, -1.5), (ZDANIA, pelna, 4.0), (ZDANIA, pelna[1:], 0.0),
        ([], [], 0.0), (ZDANIA[2:3], [0.1], 0.0), (ZDANIA[:1], [None], 0.0),
    ]:
        budzet = ciecia.budzet_z_glowicy(160, ramki(prob), wypowiedzi, glowica, przesuniecie)
        oceny = [ciecia.ocena_wypowiedzi(160, ramki(prob), w) for w in wypowiedzi]
        yield {"krok": 160, "prob": prob, "wypowiedzi": wypowiedzi, "glowica": glowica,
               "przesuniecie": przesuniecie, "wynik": budzet, "oceny": oceny}


def ciecia_freeroam_wzorce():
    """`wynik` holds the start and end of every piece."""
    z_przerwami = [[0.9, 90], [0.1, 10], [0.9, 1000], [0.1, 41], [0.9, 1000], [0.1, 30],
                   [0.9, 1700]]
    for nazwa, prob, wypowiedzi in [
        ("inner pauses split", z_przerwami, zakresy((0.5, 0.9), (0.95, 35.0), (35.5, 40))),
        ("30 s stay whole", z_przerwami, zakresy((1, 31), (1, 31.01))),
        ("pauses at the edges don't split",
         [[0.1, 100], [0.9, 3100], [0.1, 100]], zakresy((0.5, 32.5))),
        ("a pause up to the last frame doesn't split", [[0.9, 3100], [0.1, 100]], zakresy((0, 45))),
        ("no frames", [], zakresy((0, 45))),
    ]:
        wynik = ciecia.ciecia_freeroam(160, ramki(prob), wypowiedzi, 30.0)
        yield {"nazwa": nazwa, "krok": 160, "prob": prob, "wypowiedzi": wypowiedzi, "limit": 30.0,
               "wynik": wynik}


# --- utterances and takes ----------------------------------------------------------------------


def slowo(w, start, end, conf=0.9, min_conf=0.5):
    return {"w": w, "start": start, "end": end, "conf": conf, "min_conf": min_conf}


def wypowiedzi_wzorce():
    ala = [slowo("Ala", 0.0, 0.4, 0.91234, 0.34567), slowo("ma", 0.5, 0.8, 0.8),
           slowo("kota.", 2.1, 2.5)]
    for nazwa, slowa, cisze in [
        ("no words", [], zakresy((0, 1))),
        ("one silence between words", ala, zakresy((1.0, 2.0))),
        ("a silence that starts inside the last word", ala, zakresy((0.7, 2.1))),
        ("silences that reach into the next word", ala, zakresy((0.3, 0.52), (1.0, 2.15))),
        ("a silence that the last word seems to begin in", ala, zakresy((0.45, 2.05))),
        ("several silences, some around the words", ala,
         zakresy((-0.3, 0.0), (0.42, 0.48), (0.9, 1.2), (1.3, 2.0), (2.6, 3.0))),
        ("silences without words between them", ala[2:], zakresy((0.1, 0.5), (0.7, 2.0))),
        ("a word without length", [slowo("o", 1.0, 1.0)], []),
        ("tokens",
         [slowo("Don’t", 0, 1), slowo("STOP-2x,", 1, 2), slowo("żółw", 2, 3), slowo("—", 3, 4)],
         []),
    ]:
        wynik = ujecia.wypowiedzi_ze_slow(slowa, cisze)
        yield {"nazwa": nazwa, "slowa": slowa, "cisze": cisze, "wynik": wynik}


def podobienstwo_wzorce():
    dlugi = "so today we will look at how the new camera does in low light and what it costs "
    for a, b in [
        ("", ""), ("", "abcd"), ("abcd", "abcx"), ("abxcd", "abcd"),
        ("first the lens", "first light, then the lens"),
        ("now on to now part one", "one one at what at on"),
        ("one one at what at on", "now on to now part one"),
        ("at new one on new", "new look new"), ("new look new", "at new one on new"),
        ("aaaa", "aa"), ("abab", "baba"), ("qabxcd", "abycdf"),
        # Above 200 characters some matchers leave out frequent ones.
        (dlugi * 3, (dlugi * 3).replace("camera", "lens").replace("so ", "")),
    ]:
        yield {"a": a, "b": b, "wynik": ujecia.podobienstwo_sekwencji(a, b)}


def grupy_ujec_wzorce():
    def mowione(*zdania):
        return [zakres(s, e) | {"tokens": tekst.split()} for s, e, tekst in zdania]

    def co_sekunde(*teksty):
        return mowione(*((i, i + 0.9, tekst) for i, tekst in enumerate(teksty)))

    for nazwa, wypowiedzi in [
        ("none", []),
        ("takes among other sentences", co_sekunde(
            "hello and welcome to the show", "today we talk about",
            "today we will talk about lenses", "sorry", "today we'll talk about lenses and light",
            "hello and welcome", "first the lens",
        )),
        ("44 s apart, 45 s apart, 46 s apart", mowione(
            (0, 1, "the same again"), (45, 46, "the same again"), (91, 92, "the same again"),
            (138, 139, "the same again"),
        )),
        ("three characters are too few", co_sekunde("abc", "abc", "a b", "abcd", "abcx")),
        ("six back, not seven", co_sekunde("one two three", "kkkk", "llll", "mmmm", "nnnn", "pppp",
                                           "rrrr", "one two three", "kkkk")),
        ("a chain joins what is too far apart", co_sekunde("one two three", "kkkk", "llll", "mmmm",
                                                           "one two threes", "pppp", "rrrr", "ssss",
                                                           "one two three")),
        ("the earlier one is compared with the later, not the reverse", co_sekunde(
            "now on to now part one", "one one at what at on", "at new one on new", "new look new",
        )),
        ("a common beginning is enough",
         co_sekunde("so we start", "so we start over with a much longer sentence")),
        ("ordered by time, not by index", mowione(
            (8, 9, "the same again"), (3, 4, "other words here"), (5, 6, "the same again"),
            (1, 2, "other words here"), (5, 7, "the same again"),
        )),
        ("no tokens", co_sekunde("", "", "")),
    ]:
        yield {"nazwa": nazwa, "wypowiedzi": wypowiedzi, "wynik": ujecia.grupy_ujec(wypowiedzi)}


# --- anchors -----------------------------------------------------------------------------------


def kotwice_wzorce():
    """Anchors as (label, time, kind); each set with questions about it."""
    slowa = [slowo(*s) for s in [("Ala", 0.5, 0.8), ("ma", 0.9, 1.1), ("kota", 2.52, 2.9),
                                 ("a", 3.0, 3.05), ("kot", 3.07, 3.4), ("śpi.", 4.6, 5.0)]]
    cisze = zakresy((0.0, 0.45), (1.15, 2.5), (3.42, 3.5), (3.7, 4.55), (5.1, 6.0))
    prob = [[0.1, 47], [0.4, 3], [0.9, 70], [0.2, 40], [0.6, 15], [0.95, 15], [0.2, 55],
            [0.6, 10], [0.95, 100], [0.05, 110], [0.8, 60]]
    szczyty = [[1, 45], [60, 35], [90, 35], [2, 130], [5, 3], [20, 10], [127, 30], [40, 40], [9, 3],
               [0, 60], [4, 40], [30, 60], [11, 20], [1, 89]]
    for nazwa, s, c, p, poziomy, na_sekunde in [
        ("a short recording", slowa, cisze, prob, szczyty, 100.0),
        ("levels four times as dense", slowa[:1], [], [], szczyty, 400.0),
        ("seven levels are too few", [], cisze[:1], [], [[90, 3], [1, 4]], 100.0),
        ("eight levels, ten a second", [], [], [], [[90, 3], [1, 5]], 10.0),
        ("no rate of levels", [], [], prob[:2], szczyty, 0.0),
        ("silent levels", [], [], [], [[0, 20]], 100.0),
        ("nothing", [], [], [], [], 100.0),
    ]:
        glosnosci = [k / 127 for k, ile in poziomy for _ in range(ile)]
        zbior = kotwice.szukaj_kotwic(s, c, ramki(p), 0.01, glosnosci, na_sekunde)
        obok = [g * (1 + 1e-6 * (-1) ** i) for i, g in enumerate(glosnosci)]
        assert zbior == kotwice.szukaj_kotwic(s, c, ramki(p), 0.01, obok, na_sekunde), nazwa
        pelny = nazwa == "a short recording"
        yield {
            "nazwa": nazwa, "slowa": s, "cisze": c, "prob": p, "sekund_ramki": 0.01,
            "szczyty": poziomy, "poziomow_na_sekunde": na_sekunde,
            "mowa": zbior[0], "model": zbior[1],
            "szczeble": list(pytania_o_szczeble(zbior)) if pelny else [],
            "najblizsze": list(pytania_o_najblizsza(zbior)) if pelny else [],
        }


def pytania_o_szczeble(zbior):
    for t, przed, po, n in [(2.5, 1.5, 1.5, 6), (2.5, 1.5, 1.5, 0), (3.06, 0.7, 0.7, 2),
                            (0.0, 1.0, 0.5, 9), (1.0, 1.0, 0.0, 4), (20.0, 1.0, 1.0, 3)]:
        wynik = kotwice.szczeble_kotwic(zbior, t, przed, po, n)
        yield {"t": t, "przed": przed, "po": po, "n": n, "wynik": wynik}


def pytania_o_najblizsza(zbior):
    for t, odleglosc in [(2.47, 0.2), (3.05, 0.05), (1.0, 0.25), (2.35, 0.08), (3.6, 0.15),
                         (3.57, 0.03), (9.0, 1.0)]:
        for wg_rodzaju, strona in [(False, None), (True, None), (True, 0), (True, 1), (False, 0)]:
            wynik = kotwice.najblizsza_kotwica(zbior, t, odleglosc, wg_rodzaju, strona)
            yield {"t": t, "odleglosc": odleglosc, "wg_rodzaju": wg_rodzaju, "strona": strona,
                   "wynik": wynik}


# --- slack and word ranges ---------------------------------------------------------------------


def luz_wzorce():
    dwa = [(48000, 96000, False), (110400, 200000, False)]
    z_cisza = [(0, 5000, False), (0, 9000, True), (4000, 8000, False), (8000, 8000, False),
               (30000, 30000, False), (20000, 24000, False), (8000, 12000, False)]
    na_siatce = [(2880, 7000, False), (9000, 13000, False)]
    for nazwa, segmenty, sekund, calosc, stale, siatka, punkty in [
        ("the edges meet in the middle", dwa, 0.25, 300000, [], None, None),
        ("each as far as the slack", dwa, 0.1, 300000, [], None, None),
        ("an odd gap", [(0, 10, False), (21, 30, False)], 1.0, 30, [], None, None),
        ("no slack", dwa, 0.0, 300000, [], None, None),
        ("negative slack", dwa, -1.0, 300000, [], None, None),
        ("no segments", [(5, 9, True)], 0.1, 300000, [], None, None),
        ("a fixed edge leaves the gap to the other", dwa, 0.25, 300000, [96000], None, None),
        ("a fixed edge on the other side", dwa, 1.0, 300000, [110400, 48000], None, None),
        ("all edges fixed", dwa, 0.25, 300000, [48000, 96000, 110400, 200000], None, None),
        ("touching and overlapping segments, inserted silence",
         z_cisza, 0.05, 24000, [], None, None),
        ("frames", na_siatce, 0.05, 14400, [], 1920, None),
        ("the frame after a fixed start isn't reached: nothing plays twice",
         na_siatce, 0.1, 14400, [9000], 1920, None),
        ("a frame boundary doesn't move a fixed end",
         na_siatce, 0.001, 14400, [7000, 13000], 1920, None),
        ("no frame beyond the end of the recording", na_siatce, 0.1, 14500, [], 1920, None),
        ("anchors",
         dwa, 0.25, 300000, [], None,
         [40000, 46000, 99000, 101000, 104000, 108000, 205000, 211000]),
        ("anchors and frames", dwa, 0.1, 300000, [110400], 1920, [44500, 97000, 99999, 205000]),
    ]:
        konce, poczatki = przesuniecia(segmenty, sekund, calosc, stale, siatka, punkty)
        yield {
            "nazwa": nazwa, "segmenty": segmenty, "luz": sekund, "czestotliwosc": 48000,
            "calosc": calosc, "stale": stale, "siatka": siatka, "kotwice": punkty,
            "konce": konce, "poczatki": poczatki,
        }


def przesuniecia(segmenty, sekund, calosc, stale, siatka, punkty):
    def dobierz(od, do, cel):
        return min((p for p in punkty if od <= p <= do), key=lambda p: abs(p - cel), default=None)

    return luz.przesuniecia_luzu(
        segmenty, sekund, 48000, calosc,
        wolno=lambda p: p not in stale,
        wyrownaj=lambda p: (p + siatka // 2) // siatka * siatka if siatka else p,
        dobierz=dobierz if punkty else None,
    )


def zasiegi_wzorce():
    def slowa(*pary):
        return [slowo("a", *para) for para in pary]

    for nazwa, s, c in [
        ("no words", [], zakresy((0, 1))),
        ("no silences", slowa((0.5, 1.0), (1.0, 6.0)), []),
        ("silences at both edges", slowa((1.0, 2.0)), zakresy((0.5, 1.05), (1.9, 2.6))),
        ("just within reach, and just beyond it", slowa((1.0, 2.0), (3.0, 4.0)),
         zakresy((1.05, 1.2), (1.7, 1.95), (3.07, 3.2), (3.7, 3.93))),
        ("a chain of silences",
         slowa((1.0, 2.0)), zakresy((0.9, 1.1), (1.15, 1.3), (1.6, 1.8), (1.85, 2.1))),
        ("inside a silence",
         slowa((1.1, 1.3), (4.0, 4.2), (6.1, 6.2)),
         zakresy((1.0, 1.5), (3.9, 4.4), (4.5, 5), (6, 6.5))),
        ("deep inside a long silence", slowa((1.1, 1.15), (1.2, 1.6)), zakresy((1.0, 3.0))),
        ("overlapping and contained words", slowa((0.0, 1.0), (0.5, 0.8), (0.9, 1.5)), []),
        ("words without length", slowa((0.5, 0.5), (1.2, 1.2), (2.0, 2.0)), zakresy((1.0, 1.5))),
        ("silences out of order", slowa((1.0, 2.0)), zakresy((1.9, 2.6), (0.5, 1.05))),
    ]:
        yield {"nazwa": nazwa, "slowa": s, "cisze": c, "wynik": luz.zasiegi(s, c)}


# --- listening ---------------------------------------------------------------------------------


def statystyki_wzorce():
    dziennik = {
        "heard": [], "playSeconds": 12.5, "openSeconds": 90.0, "boundaryMoves": 1, "clipsKilled": 2,
        "splits": 3, "cutsRemoved": 4, "undos": 5, "variantsOpened": 6,
    }
    segmenty = [(0, 1000), (2000, 2100), (3000, 5000), (5000, 5000), (7000, 8000)]
    ciecia_ = [{"out": o, "into": o + 0.1, "removed": 0.1, "conf": conf}
               for o, conf in [(0.9, 0.3), (1.1, 0.9), (2.35, 0.2), (5.3, 0.1)]]
    for nazwa, s, uslyszane, c in [
        ("nothing heard", segmenty, [], ciecia_),
        ("some sides heard",
         segmenty, [(775, 2090), (3000, 3225), (4700, 5100), (7000, 7224)], ciecia_),
        ("all heard, no cuts", segmenty, [(0, 8000)], []),
        ("one segment", segmenty[:1], [(500, 600)], ciecia_),
        ("only an empty segment", segmenty[3:4], [(0, 8000)], ciecia_),
        ("no segments", [], [(0, 8000)], ciecia_),
    ]:
        log = dziennik | {"heard": uslyszane}
        yield {"nazwa": nazwa, "segmenty": s, "dziennik": log, "ciecia": c, "dobre": 0.5,
               "czestotliwosc": 1000, "wynik": ciecia.statystyki_odsluchu(s, log, c, 0.5, 1000)}
