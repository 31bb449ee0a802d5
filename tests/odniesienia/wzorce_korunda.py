"""The cases of the fixtures on the Korund editing models, each with the reference's answer."""
from random import Random

import numpy as np

from prozodia import cechy_prozodii
from przepisy import sygnal
from wzorce_sygnalu import dzwiek, glos, szum
from zdania import Mozg, Zdania, przejscia

MOZG = {
    "mu": dzwiek(16000, 1280, szum(900, 0.1)),
    "w": dzwiek(16000, 1280 * 64, szum(901, 0.15)),
    "werdykt_w": dzwiek(16000, 64, szum(902, 0.5)),
    "werdykt_b": 0.25,
}
# Two flubbed sentences and what else the rules know of words.
ROZMOWA = """Dzień dobry Państwu, dzisiaj opowiem o (inhale) nowym projek- nowym projekcie. || Dzień dobry
Państwu, dzisiaj opowiem o nowym projekcie. Tak. (laugh) Tak, tak! | yyy więc więc zacznijmy od
początku od początku… 12 345 osób nie wie, co to jest; || ale ale Łódź's żółw to wie? – ? | Zacznijmy
od początku. (exhale) || 12 345 osób tego nie wie, nie wie, co to co to jest || Dobrze, koniec. | Dzień
dobry || Dobry dzień || koniec końców to wie"""


def slowa(los, tekst, przerwa):
    """Words at random times; "|" is a short pause, "||" a long one."""
    wynik, teraz = [], 0.05
    for fragment in tekst.split():
        if fragment.strip("|") == "":
            teraz += przerwa * len(fragment) ** 4
            continue
        trwa = round(los.uniform(0.08, 0.5), 3)
        wynik.append({"tekst": fragment, "start": round(teraz, 3), "koniec": round(teraz + trwa, 3),
                      "pewnosc": round(los.uniform(0.3, 1), 4), "logp": round(los.uniform(-3, 0), 4),
                      "podejrzane": los.random() < 0.15})
        teraz += trwa + round(los.uniform(0, 0.2), 3)
    return wynik


def osadzenie(los, tekst):
    """Equal words sound alike; some have no embedding."""
    slowo = sum(ord(z) * 31**i for i, z in enumerate(tekst.lower()[:4])) % 10007
    glosnosc = 0 if los.random() < 0.1 else 0.4
    return dzwiek(16000, 1280, szum(slowo, glosnosc), szum(los.randrange(10**6), glosnosc * 0.4))


def drzewo(los, glebokosc=3):
    """A full tree over the 24 features of a pair of sentences."""
    wezly = []
    for i in range(2**glebokosc - 1):
        wezly.append([los.randrange(24), round(los.uniform(0.03, 1.2), 2), 2 * i + 1, 2 * i + 2, 0, 0])
    for _ in range(2**glebokosc):
        wezly.append([0, 0, 0, 0, 1, round(los.uniform(-0.5, 0.5), 2)])
    return wezly


def zdania_wzorce():
    """Two recordings; the second one ends before its last words do."""
    for ziarno, tekst, przerwa, ramek, kandydatow in [
        (1, ROZMOWA, 0.9, 100000, 5),
        (2, " ".join(ROZMOWA.split()[::-1]), 0.2, 2400, 100),
    ]:
        los = Random(ziarno)
        lista = slowa(los, tekst, przerwa)
        przepisy = [osadzenie(los, s["tekst"]) for s in lista]
        zespoly = [{"baza": -0.2, "drzewa": [drzewo(los) for _ in range(12)]} for _ in range(2)]
        z = Zdania(lista, [sygnal(p) for p in przepisy], Mozg(MOZG), ramek)
        ktore, wiersze = z.wiersze_slow(8)
        szkice = [[round(los.random(), 3), round(los.random(), 3)] for _ in ktore]
        szkice_zdan = [np.mean([s for s, k in zip(szkice, ktore) if k == i], axis=0)
                       for i in range(len(z.zdania))]
        kryte = [i for zdanie in z.zdania for i in zdanie]
        wynik = {
            "zdania": [[zdanie[0], zdanie[-1]] for zdanie in z.zdania],
            "cechy": z.cechy, "sasiedztwo": z.sasiedztwo, "wiersze": wiersze[::7],
            "dopasowania": z.dopasowania(szkice_zdan),
            "duble": z.duble(kandydatow, zespoly, szkice_zdan),
            "przejscia": przejscia([lista[i]["tekst"] for i in kryte], [lista[i]["start"] for i in kryte],
                                   szkice, 4, {"dzisiaj"}),
        }
        yield {"slowa": lista, "osadzenia": przepisy, "mozg": MOZG, "ramek": ramek, "dalekie": 8,
               "szkice": szkice, "kandydatow": kandydatow, "zespoly": zespoly, "okno": 4,
               "pomijane": ["dzisiaj"], "wynik": {k: cyfry(w) for k, w in wynik.items()}}


def prozodia_wzorce():
    """A voice that rises, falls and whispers; words in it, around it and without length."""
    probki = dzwiek(
        16000, 48000, szum(5, 0.001),
        *glos(110, 0.2, 3200, 9600), *glos(123, 0.3, 9600, 16000), *glos(180, 0.1, 17000, 25600),
        szum(6, 0.1, 25600, 30400), *glos(150, 0.25, 30400, 40000))
    slowa = [[0.2, 0.6, 0, 4], [0.6, 0.98, 0, 6], [1.06, 1.6, 3, 9], [1.6, 1.9, 3, 0], [2.2, 2.1, 3, 2],
             [1.9, 2.22, 5, 3], [2.25, 2.49, 5, 1], [2.7, 9, 5, 5], [7, 8, 6, 2]]
    x = sygnal(probki)
    for ktore in (slowa, slowa[3:4], slowa[2:3] + slowa[5:6]):
        yield {"probki": probki, "slowa": ktore, "wynik": cyfry(cechy_prozodii(x, ktore))}


def cyfry(wiersze):
    """Five digits of everything."""
    return [[float(f"{x:.5g}") for x in wiersz] for wiersz in wiersze]
