"""Words into utterances, utterances into groups of repeated takes."""
import re
from difflib import SequenceMatcher


def tokeny_slowa(tekst):
    return re.findall(r"[a-z']+|[0-9]+", tekst.replace("’", "'").lower())


def wypowiedzi_ze_slow(slowa, cisze):
    """A silence ends an utterance before the first word that begins after its middle."""
    wynik, grupa, j = [], [], 0
    for slowo in slowa:
        while j < len(cisze) and (cisze[j]["start"] + cisze[j]["end"]) / 2 <= slowo["start"]:
            if grupa:
                wynik.append(zamknij_wypowiedz(grupa, cisze[j]["start"]))
                grupa = []
            j += 1
        grupa.append(slowo)
    if grupa:
        wynik.append(zamknij_wypowiedz(grupa, None))
    return wynik


def zamknij_wypowiedz(slowa, cisza):
    start, end = slowa[0]["start"], slowa[-1]["end"]
    if cisza is not None and slowa[-1]["start"] < cisza <= end:
        end = cisza
    return {
        "start": start,
        "end": max(end, start + 0.01),
        "text": " ".join(s["w"] for s in slowa),
        "tokens": [t for s in slowa for t in tokeny_slowa(s["w"])],
        "nWords": len(slowa),
        "meanConf": zaokraglij4(sum(s["conf"] for s in slowa) / len(slowa)),
        "minConf": zaokraglij4(min(s["min_conf"] for s in slowa)),
    }


def zaokraglij4(x):
    return float(f"{x:.4f}")


def podobienstwo_sekwencji(a, b):
    return SequenceMatcher(None, a, b, autojunk=False).ratio()


def grupy_ujec(wypowiedzi):
    """Utterances alike enough and close enough in time are takes of one sentence."""
    znaki = [" ".join(w["tokens"]) for w in wypowiedzi]
    grupa = list(range(len(wypowiedzi)))  # the smallest index of the group each one is in
    for e in range(len(wypowiedzi)):
        for i in range(max(e - 6, 0), e):
            if min(len(znaki[i]), len(znaki[e])) < 4:
                continue
            if wypowiedzi[e]["start"] - wypowiedzi[i]["end"] > 45:
                continue
            if podobne(znaki[i], znaki[e]):
                stare = {grupa[i], grupa[e]}
                grupa = [min(stare) if g in stare else g for g in grupa]

    start = lambda i: wypowiedzi[i]["start"]
    grupy = [[i for i, g in enumerate(grupa) if g == korzen] for korzen in sorted(set(grupa))]
    return sorted([sorted(g, key=start) for g in grupy], key=lambda g: start(g[0]))


def podobne(a, b):
    wspolne = next((k for k, (x, y) in enumerate(zip(a, b)) if x != y), min(len(a), len(b)))
    return max(podobienstwo_sekwencji(a, b), wspolne / min(len(a), len(b))) >= 0.62
