"""Sound made by formula, so that a fixture stays small and every language makes the same samples.

A recipe is a plain list of samples, or
  {"czestotliwosc": rate, "probek": count, "skladniki": [part, ...]}
Each part is added on the samples from `od` up to `do` (the whole sound when absent):
  {"ton": hz, "glosnosc": a}       a * sin(2 pi hz i / rate + 1), i counted from the sound's start
  {"szum": seed, "glosnosc": a}    a * (x / 2^31 - 1), where x runs through
                                   x = (1664525 x + 1013904223) mod 2^32 from the seed on
Sums are doubles, in the order of the list; the result is narrowed to 32 bits at the end.
The phase of 1 keeps tones off exact zeros, whose sign would be a matter of luck.
"""
import numpy as np


def sygnal(przepis):
    if isinstance(przepis, list):
        return np.array(przepis, np.float32)
    suma = np.zeros(przepis["probek"])
    for skladnik in przepis["skladniki"]:
        od, do = skladnik.get("od", 0), skladnik.get("do", len(suma))
        if "ton" in skladnik:
            faza = 2 * np.pi * skladnik["ton"] * np.arange(od, do) / przepis["czestotliwosc"] + 1
            fala = np.sin(faza)
        else:
            fala = szum(skladnik["szum"], do - od)
        suma[od:do] += skladnik["glosnosc"] * fala
    return suma.astype(np.float32)


def szum(ziarno, ile):
    wynik = np.empty(ile)
    x = ziarno
    for i in range(ile):
        x = (1664525 * x + 1013904223) % 2**32
        wynik[i] = x / 2**31 - 1
    return wynik
