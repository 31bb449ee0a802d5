#!/usr/bin/env python3
"""Writes every fixture anew into wzorce/, or into the folder given. Needs numpy and scipy."""
import json
import sys
from pathlib import Path

import numpy as np

import wzorce_ciec
import wzorce_korunda
import wzorce_sygnalu


def lista(wartosc):
    """Arrays for JSON; 32-bit floats in the seven digits that count."""
    if wartosc.dtype != np.float32:
        return wartosc.tolist()
    return float(f"{wartosc:.7g}") if wartosc.ndim == 0 else list(wartosc)


folder = Path(sys.argv[1] if len(sys.argv) > 1 else Path(__file__).parent / "wzorce")
folder.mkdir(exist_ok=True)
for modul in [wzorce_sygnalu, wzorce_ciec, wzorce_korunda]:
    for nazwa, przypadki in vars(modul).items():
        if nazwa.endswith("_wzorce"):
            wiersze = [json.dumps(p, default=lista, ensure_ascii=False) for p in przypadki()]
            plik = folder / (nazwa.removesuffix("_wzorce") + ".json")
            plik.write_text("[\n" + ",\n".join(wiersze) + "\n]\n", encoding="utf-8")
