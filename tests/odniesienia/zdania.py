"""What the Korund editing models are told of sentences and words, in double precision."""
import numpy as np

from przepisy import sygnal

WYPELNIACZE = {"yyy", "eee", "umm", "emm", "mmm", "mhm", "hmm", "aha"}
ODDECHY = {"(inhale)", "(exhale)"}
KLASY = ["slowo", "urwane", "wypelniacz", "oddech", "zdarzenie"]


def polowka(x):
    return np.asarray(x, np.float32).astype(np.float16).astype(float)


def klasa(tekst):
    """Of texts that are spelled as the models know them."""
    rdzen = tekst.lower().strip("!,.?…")
    if rdzen.startswith("("):
        return "oddech" if rdzen in ODDECHY else "zdarzenie"
    if rdzen and "-" in (rdzen[0], rdzen[-1]):
        return "urwane"
    return "wypelniacz" if rdzen in WYPELNIACZE else "slowo"


def forma(tekst, dodatkowe="_"):
    return "".join(z for z in tekst.lower() if z.isalnum() or z in dodatkowe)


class Mozg:
    def __init__(self, wagi):
        self.mu, self.w, self.werdykt_w = (sygnal(wagi[k]).astype(float) for k in ("mu", "w", "werdykt_w"))
        self.w = self.w.reshape(1280, 64)
        self.werdykt_b = wagi["werdykt_b"]

    def __call__(self, osadzenie):
        """The projections, the logit, and whether there is nothing to judge."""
        if not np.any(osadzenie):
            return np.zeros(64), 0, True
        rzuty = np.clip((polowka(osadzenie) - self.mu) @ self.w, -5, 5)
        return rzuty, self.werdykt_b + rzuty @ self.werdykt_w, False


def ramki(start, koniec, ile, typ=float):
    krok = typ(0.01)
    return range(max(int(typ(start) / krok), 0), min(int(typ(koniec) / krok) + 1, ile))


class Zdania:
    def __init__(self, slowa, osadzenia, mozg, ile_ramek):
        self.slowa = slowa
        self.klasy = [klasa(s["tekst"]) for s in slowa]
        self.osadzenia = [polowka(o) for o in osadzenia]
        self.werdykty = [mozg(o) for o in self.osadzenia]
        podzial = self.podziel()
        self.zdania, self.cechy, srednie = [], [], []
        for nr, zdanie in enumerate(podzial):
            start, koniec = slowa[zdanie[0]]["start"], slowa[zdanie[-1]]["koniec"]
            if not ramki(start, koniec, ile_ramek):
                continue
            poprzednie = podzial[nr - 1] if nr else None
            nastepne = podzial[nr + 1] if nr + 1 < len(podzial) else None
            self.zdania.append(zdanie)
            self.cechy.append(self.opisz(zdanie, poprzednie, nastepne))
            osadzone = [self.osadzenia[i] for i in zdanie if not self.werdykty[i][2]]
            srednia = np.mean(osadzone, axis=0) if osadzone else np.zeros(1280)
            srednie.append(polowka(srednia / (np.linalg.norm(srednia) + 1e-6)))
        self.starty = [slowa[z[0]]["start"] for z in self.zdania]
        self.konce = [slowa[z[-1]]["koniec"] for z in self.zdania]
        self.podobienstwa = np.array(srednie) @ np.array(srednie).T
        formy = [[forma(slowa[i]["tekst"], "_'") for i in z] for z in self.zdania]
        self.tresc = [[f for f in z if f] for z in formy]
        self.sasiedztwo = [self.strona(i, 1) + self.strona(i, -1) for i in range(len(self.zdania))]

    def podziel(self):
        zdania, otwarte = [], []
        for i, slowo in enumerate(self.slowa):
            if self.klasy[i] in ("zdarzenie", "oddech"):
                continue
            if otwarte and slowo["start"] - self.slowa[otwarte[-1]]["koniec"] > 0.7:
                zdania.append(otwarte)
                otwarte = []
            otwarte.append(i)
            if slowo["tekst"].strip().endswith((".", "!", "?", "…")):
                zdania.append(otwarte)
                otwarte = []
        return zdania + [otwarte] if otwarte else zdania

    def opisz(self, zdanie, poprzednie, nastepne):
        slowa = self.slowa
        start, koniec = slowa[zdanie[0]]["start"], slowa[zdanie[-1]]["koniec"]
        calosc = max(slowa[-1]["koniec"], 1)
        osadzone = [i for i in zdanie if not self.werdykty[i][2]]
        n = len(zdanie)

        def srednia(wartosci):
            return sum(wartosci) / len(wartosci) if len(wartosci) else 0

        logp = [slowa[i]["logp"] for i in osadzone]
        zdarzenia = self.klasy[poprzednie[-1] + 1 if poprzednie else 0 : zdanie[-1] + 1]
        rzuty = np.mean([self.werdykty[i][0] for i in osadzone], axis=0) if osadzone else np.zeros(64)
        return [
            len(osadzone) / n,
            srednia([self.werdykty[i][1] for i in osadzone]),
            srednia(logp),
            min(logp, default=0),
            n,
            koniec - start,
            n / max(koniec - start, 0.1),
            sum(self.klasy[i] == "wypelniacz" for i in zdanie) / n,
            sum(self.klasy[i] == "urwane" for i in zdanie) / n,
            sum(slowa[i]["podejrzane"] for i in zdanie) / n,
            sum(k in ("zdarzenie", "oddech") for k in zdarzenia),
            min(start - slowa[poprzednie[-1]]["koniec"] if poprzednie else start, 30),
            min((slowa[nastepne[0]]["start"] if nastepne else calosc) - koniec, 30),
            start / calosc,
            srednia([slowa[i]["pewnosc"] for i in zdanie]),
            *rzuty,
        ]

    def pokrycie(self, a, b):
        return len(set(self.tresc[a]) & set(self.tresc[b])) / max(len(set(self.tresc[a])), 1)

    def poczatek(self, a, b):
        ile = min(len(self.tresc[a]), len(self.tresc[b]), 3)
        return ile >= 2 and self.tresc[a][:ile] == self.tresc[b][:ile]

    def koniec(self, a, b):
        return min(len(self.tresc[a]), len(self.tresc[b])) >= 2 and self.tresc[a][-2:] == self.tresc[b][-2:]

    def strona(self, i, kierunek):
        najlepsze, suma, podobnych, poczatek = None, -1, 0, 0
        j = i + kierunek
        while 0 <= j < len(self.zdania) and abs(j - i) <= 16 and abs(self.starty[j] - self.starty[i]) <= 120:
            cos, pokrycie = self.podobienstwa[i, j], self.pokrycie(i, j)
            if cos + pokrycie > suma:
                najlepsze, suma = j, cos + pokrycie
            podobnych += cos > 0.9
            if kierunek == 1 and self.poczatek(i, j):
                poczatek = 1
            j += kierunek
        if najlepsze is None:
            return [-1, 0, poczatek, 120, 0, 0, podobnych]
        return [
            self.podobienstwa[i, najlepsze],
            self.pokrycie(i, najlepsze),
            poczatek,
            abs(self.starty[najlepsze] - self.starty[i]),
            self.cechy[najlepsze][4] / max(self.cechy[i][4], 1),
            self.cechy[najlepsze][1],
            podobnych,
        ]

    # --- single words

    def wiersze_slow(self, dalekie):
        kryte = {i: (u, v) for u, z in enumerate(self.zdania) for v, i in enumerate(z)}
        kolejne = sorted(kryte)
        powtorzenia = self.powtorzenia(kolejne)
        wiersze = []
        for nr, i in enumerate(kolejne):
            u, v = kryte[i]
            k, slowo = len(self.zdania[u]), self.slowa[i]
            rzuty, logit, puste = self.werdykty[i]
            przed = slowo["start"] - (self.slowa[i - 1]["koniec"] if i else 0)
            po = self.slowa[i + 1]["start"] - slowo["koniec"] if i + 1 < len(self.slowa) else 0
            wiersze.append([
                *(self.klasy[i] == k for k in KLASY),
                slowo["podejrzane"], slowo["pewnosc"], slowo["koniec"] - slowo["start"],
                min(przed, 10), min(po, 10), slowo["logp"], logit, puste,
                v / max(k - 1, 1), v == 0, v == k - 1, k,
                *powtorzenia[nr], *self.sasiedztwo[u],
                *(self.cechy[u][k] for k in (1, 2, 7, 8)),
                *rzuty, *self.dalekie(u, dalekie),
            ])
        return [kryte[i][0] for i in kolejne], wiersze

    def powtorzenia(self, kolejne):
        formy = [forma(self.slowa[i]["tekst"]) for i in kolejne]
        starty = [self.slowa[i]["start"] for i in kolejne]
        wynik = []
        for i in range(len(kolejne)):
            wiersz = []
            for n in range(1, 5):
                tu, dalej = formy[i : i + n], formy[i + n : i + 2 * n]
                wiersz.append(
                    tu == dalej and all(tu)
                    and starty[i + n] - self.slowa[kolejne[i + n - 1]]["koniec"] < 1.5)
            odstepy = [starty[j] - starty[i] for j in range(len(kolejne)) if formy[i] and formy[j] == formy[i]]
            for granica in (10, 60):
                wiersz.append(sum(0 < t <= granica for t in odstepy))
                wiersz.append(sum(-granica <= t < 0 for t in odstepy))
            wynik.append(wiersz + [min([60] + [t for t in odstepy if t > 0])])
        return wynik

    def dalekie(self, i, odleglosc):
        wynik = []
        for kierunek in (1, -1):
            kandydaci = [j for j, t in enumerate(self.starty) if kierunek * (t - self.starty[i]) > odleglosc]
            if not kandydaci:
                wynik += [0] * 4
                continue
            j = max(kandydaci, key=lambda j: self.podobienstwa[i, j] + self.pokrycie(i, j))
            cos, pokrycie = self.podobienstwa[i, j], self.pokrycie(i, j)
            wynik += [cos + pokrycie, cos, pokrycie, abs(self.starty[j] - self.starty[i]) / 60]
        return wynik

    # --- other takes

    def zgodnosci(self, s):
        oceny = [self.pokrycie(s, i) + self.podobienstwa[s, i] for i in range(len(self.zdania))]
        oceny[s] = -9
        return oceny

    def dopasowania(self, szkice):
        wynik = []
        for s in range(len(self.zdania)):
            wiersz, oceny = np.zeros(20), self.zgodnosci(s)
            strony = [(range(s + 1, len(oceny)), 0, 18), (range(s), 9, 19)]
            for zakres, kolumna, ile in strony if self.tresc[s] else []:
                if not zakres:
                    continue
                v = max(zakres, key=lambda i: oceny[i])
                wiersz[kolumna : kolumna + 9] = [
                    oceny[v], self.podobienstwa[s, v], self.pokrycie(s, v),
                    self.poczatek(s, v), self.koniec(s, v),
                    np.log(1 + abs(self.starty[v] - self.starty[s])),
                    len(self.tresc[v]) / len(self.tresc[s]), *szkice[v]]
                wiersz[ile] = sum(oceny[i] > 1.3 for i in zakres)
            wynik.append(wiersz)
        return wynik

    def jaccard(self, a, b):
        if a == b or not (0 <= a < len(self.zdania) and 0 <= b < len(self.zdania)):
            return 0
        a, b = set(self.tresc[a]), set(self.tresc[b])
        return len(a & b) / len(a | b) if a and b else 0

    def otoczenie(self, s, z, d):
        return max(self.jaccard(s + d, z + d + e) for e in (-1, 0, 1))

    def ciag(self, a, b):
        a, b = self.tresc[a], self.tresc[b]
        return max(n for n in range(min(len(a), len(b)) + 1) for i in range(len(a) - n + 1)
                   for j in range(len(b) - n + 1) if a[i : i + n] == b[j : j + n])

    def cechy_pary(self, s, z, pierwsza, szkice):
        wiersz = self.podobienstwa[s]
        po, po2, przed, przed2 = (self.otoczenie(s, z, d) for d in (1, 2, -1, -2))
        n_s, n_z, odstep = len(self.tresc[s]), len(self.tresc[z]), self.starty[z] - self.starty[s]
        return [
            po, po2, przed, przed2, max(po, po2), max(przed, przed2),
            wiersz[z], (wiersz[z] - wiersz.mean()) / (wiersz.std() + 1e-6),
            self.pokrycie(s, z), self.pokrycie(z, s), self.jaccard(s, z),
            self.poczatek(s, z), self.koniec(s, z), self.ciag(s, z) / n_s, self.ciag(s, z),
            np.sign(odstep), np.log(1 + abs(odstep)), n_z / n_s, n_s, n_z, *szkice[z],
            pierwsza, self.konce[s] - self.starty[s]]

    def duble(self, kandydatow, zespoly, szkice):
        wynik = []
        for s in range(len(self.zdania)):
            oceny, najlepsze = self.zgodnosci(s), [0, 0]
            kolejne = sorted(range(len(oceny)), key=lambda i: (-oceny[i], i))[:kandydatow]
            for z in kolejne if self.tresc[s] else []:
                if not self.tresc[z]:
                    continue
                cechy = self.cechy_pary(s, z, z == kolejne[0], szkice)
                najlepsze[0] = max(najlepsze[0], ocen_drzewa(zespoly[0], cechy))
                if self.jaccard(s, z) >= 0.25 or self.poczatek(s, z) or self.koniec(s, z):
                    najlepsze[1] = max(najlepsze[1], ocen_drzewa(zespoly[1], cechy))
            wynik.append(najlepsze)
        return wynik


def ocen_drzewa(zespol, cechy):
    cechy = np.array(cechy, np.float32).astype(float)
    suma = zespol["baza"]
    for drzewo in zespol["drzewa"]:
        wezel = drzewo[0]
        while not wezel[4]:
            wezel = drzewo[wezel[2] if cechy[wezel[0]] <= wezel[1] else wezel[3]]
        suma += wezel[5]
    return 1 / (1 + np.exp(-suma))


def przejscia(teksty, starty, szkice, okno, pomijane):
    """By its definition: every pair is asked for all its neighbours."""
    def klucz(tekst):
        f = forma(tekst)
        return None if len(f) <= 2 or f in pomijane or f.isnumeric() else f[:5]

    klucze, n = [klucz(t) for t in teksty], len(teksty)
    pary = {(a, b) for b in range(n) for a in range(b)
            if klucze[a] and klucze[a] == klucze[b] and klucze.count(klucze[a]) <= 60
            and starty[b] - starty[a] > 1}
    dalej, wstecz = [(0, None)] * n, [(0, None)] * n
    for a, b in sorted(pary):
        zgodnych = sum(any((a + k, b + k + e) in pary for e in (-1, 0, 1)) for k in range(-okno, okno + 1))
        for lista, tu, tam in ((dalej, a, b), (wstecz, b, a)):
            ocena = zgodnych / max(sum(k is not None for k in klucze[max(tu - okno, 0) : tu + okno + 1]), 1)
            stara, partner = lista[tu]
            blizej = partner is not None and abs(starty[tam] - starty[tu]) < abs(starty[partner] - starty[tu])
            if ocena > stara or (ocena == stara and blizej):
                lista[tu] = (ocena, tam)

    def blok(i, lista):
        ocena, p = lista[i]
        if p is None:
            return [0] * 4
        srednie = np.mean(szkice[max(p - 3, 0) : p + 4], axis=0)
        return [ocena, np.log(1 + abs(starty[p] - starty[i])), *srednie]

    wynik = []
    for i in range(n):
        wokol = range(max(i - 3, 0), min(i + 4, n))
        najlepsze = [max(wokol, key=lambda j: lista[j][0]) for lista in (dalej, wstecz)]
        wynik.append(blok(i, dalej) + blok(i, wstecz) + blok(najlepsze[0], dalej) + blok(najlepsze[1], wstecz))
    return wynik
