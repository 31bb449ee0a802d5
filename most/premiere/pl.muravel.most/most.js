// What both parts of the extension share: the folder that Muravel and editing programs exchange
// files in (interface/stan/most.h tells what lies there), and the way to Premiere itself.
"use strict";

const fs = require("fs");
const path = require("path");

const most = path.join(process.env.APPDATA || "", "Muravel", "Most");

// Nothing when the file isn't there, or not whole yet.
function przeczytaj(plik) {
  try {
    return JSON.parse(fs.readFileSync(plik, "utf8"));
  } catch (_) {
    return null;
  }
}

// Muravel may look at any moment: the name appears when the file is whole.
function zapisz(plik, tresc) {
  fs.writeFileSync(plik + ".tmp", JSON.stringify(tresc));
  fs.renameSync(plik + ".tmp", plik);
}

// In the language that Muravel speaks.
function wybierzTeksty(teksty) {
  const muravel = przeczytaj(path.join(most, "muravel.json"));
  return teksty[muravel && muravel.jezyk] || teksty.en;
}

// Calls a function of premiere.jsx. Arguments travel as literals, in ASCII: the language there is
// older than the other line ends of Unicode.
function premiere(funkcja, ...argumenty) {
  const literaly = argumenty.map((a) =>
    JSON.stringify(a).replace(/[^ -~]/g, (z) => "\\u" + z.charCodeAt(0).toString(16).padStart(4, "0")));
  return new Promise((dobrze, zle) => {
    window.__adobe_cep__.evalScript(`${funkcja}(${literaly.join(", ")})`, (wynik) => {
      if (wynik === "EvalScript error.") zle(new Error(wynik));
      else dobrze(wynik);
    });
  });
}
