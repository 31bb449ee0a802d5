"""Breathing room around cuts, and the span in which each word is heard."""
from ciecia import najblizsza


def przesuniecia_luzu(segmenty, luz, czestotliwosc, calosc, wolno, wyrownaj, dobierz):
    """New ends and new starts, as (old, new) samples; segments are (start, end, silence)."""
    e = najblizsza(czestotliwosc * max(luz, 0))
    zakresy = scalone((a, b) for a, b, cisza in segmenty if not cisza and a < b)
    if e <= 0 or not zakresy:
        return [], []
    dobierz = dobierz or (lambda od, do, cel: None)
    konce, poczatki = [], []

    def w_luce(p, od, do):  # aligned, but neither past the neighbour nor past the recording
        return min(max(wyrownaj(p), od), do, calosc)

    m = zakresy[0][0]
    if m > 0 and wolno(m):
        t = m - min(m, e)
        p = dobierz(t, m, t)
        u = w_luce(min(m, t if p is None else max(p, t)), 0, m)
        if u < m:
            poczatki.append((m, u))

    for (_, t), (u, _) in zip(zakresy, zakresy[1:]):
        v, w = wolno(t), wolno(u)
        if not v and not w:
            continue
        B = min((u - t) // 2 if v and w else u - t, e)
        C = t + B if v else t
        D = dobierz(t, C, C)
        E = w_luce(min(C, C if D is None else max(D, t)), t, u)
        F = u - B if w else u
        p = dobierz(F, u, F)
        G = w_luce(min(u, F if p is None else max(p, F)), t, u)
        if G < E:
            E = G = w_luce((t + u) // 2, t, u)
        if v and t < E:
            konce.append((t, E))
        if w and G < u:
            poczatki.append((u, G))

    o = zakresy[-1][1]
    if o < calosc and wolno(o):
        v = o + min(calosc - o, e)
        p = dobierz(o, v, v)
        v = w_luce(v if p is None else min(v, max(p, o)), o, calosc)
        if o < v:
            konce.append((o, v))
    return konce, poczatki


def scalone(zakresy):
    wynik = []
    for a, b in sorted(zakresy):
        if wynik and a <= wynik[-1][1]:
            wynik[-1] = (wynik[-1][0], max(wynik[-1][1], b))
        else:
            wynik.append((a, b))
    return wynik


def zasiegi(slowa, cisze):
    """One (start, end) per word, trimmed away from silences, never overlapping."""
    cisze = sorted((c["start"], c["end"]) for c in cisze)
    wynik = []
    for slowo in slowa:
        od, do = zasieg(slowo["start"], slowo["end"], cisze)
        if wynik and wynik[-1][1] > od:
            od = wynik[-1][1]
            do = max(do, od + 0.01)
        wynik.append((od, do))
    return wynik


def zasieg(b, c, cisze):
    pierwsza = next((i for i, (_, koniec) in enumerate(cisze) if koniec > b), len(cisze))

    d = b
    for start, koniec in cisze[pierwsza:]:
        if not (start <= d + 0.06 and koniec > d and c > d):
            break
        d = koniec

    f = c
    za = next((i for i, (_, koniec) in enumerate(cisze) if koniec > c), len(cisze))
    if za < len(cisze) and cisze[za][0] < c:
        za += 1  # the word ends inside this one
    for start, koniec in reversed(cisze[:za]):
        if not (d <= start < f and d < f and koniec >= f - 0.06):
            break
        f = start

    if d < f:
        return d, min(f, d + 2.0)
    return zasieg_w_ciszy(b, c, cisze[pierwsza:])


def zasieg_w_ciszy(b, c, cisze):
    """Silences cover the word: it is heard just after them, unless they last too long."""
    r = b
    nastepna = None
    for start, koniec in cisze:
        if start > r or koniec <= r:
            nastepna = start
            break
        r = koniec
    n = r + 0.08 if nastepna is None else nastepna
    if b < r and r - b <= 0.6:
        return r, min(n, r + 0.24, r + 2.0)
    return b, min(c, b + 0.08, b + 2.0)
