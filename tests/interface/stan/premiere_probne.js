// Premiere Pro as its scripting guide describes it, with one open project. Opens a page of the
// extension whose folder it is given, and prints what becomes of the project. In the environment:
//
//   OSIE=Talk;Film          the sequences that are there
//   WYBRANE=/a.mov;/b.wav   what is selected in the project panel: the last one lies in a bin
"use strict";
const fs = require("fs");
const path = require("path");
const vm = require("vm");

const [folder, strona] = process.argv.slice(2);
const kazdy = (zmienna) => (process.env[zmienna] || "").split(";").filter(Boolean);

// --- Inside Premiere

const sekwencje = kazdy("OSIE").map((name, i) => ({ sequenceID: `id-${i}`, name }));
Object.defineProperty(sekwencje, "numSequences", { get: () => sekwencje.length });

const znaki = { amp: "&", lt: "<", gt: ">", quot: '"' };
const pole = (xml, nazwa) =>
  xml.match(new RegExp(`<${nazwa}>([^<]*)</${nazwa}>`))[1].replace(/&(\w+);/g, (_, z) => znaki[z]);

// "0+2 from 1 of file:///a.mov": two seconds at the beginning, of what the file has after one.
function klipy(xml) {
  const opisane = [...xml.matchAll(/<file id="([^"]+)">.*?<pathurl>([^<]+)/gs)];
  const pliki = new Map(opisane.map(([, id, plik]) => [id, plik]));
  const obraz = xml.slice(xml.indexOf("<video>"), xml.indexOf("<audio>\n"));
  const czas = (klip, nazwa) => +(pole(klip, nazwa) / pole(xml, "timebase")).toFixed(6);
  return [...obraz.matchAll(/<clipitem .*?<\/clipitem>/gs)].map(([klip]) =>
    `${czas(klip, "start")}+${+(czas(klip, "end") - czas(klip, "start")).toFixed(6)}` +
    ` from ${czas(klip, "in")} of ${pliki.get(klip.match(/<file id="([^"]+)"/)[1])}`).join(", ");
}

const korzen = {};
const project = {
  name: 'Film "1".PRPROJ',
  rootItem: korzen,
  sequences: sekwencje,
  importFiles([plik], bezOkien, kosz, klatki) {
    const xml = fs.readFileSync(plik, "utf8");
    if (!xml.includes("</xmeml>") || !bezOkien || kosz !== korzen || klatki) return false;
    setTimeout(() => {  // it comes when the call has long returned
      const name = pole(xml, "name");
      sekwencje.push({ sequenceID: `id-${sekwencje.length}`, name });
      console.log(`${name}: ${klipy(xml)}`);
    }, 300);
  },
  openSequence: (id) => console.log(`shown: ${sekwencje.find((s) => s.sequenceID === id).name}`),
};

const elementy = kazdy("WYBRANE").map((plik) => ({ getMediaPath: () => plik }));
const kosz = { children: Object.assign(elementy.splice(-1), { numItems: 1 }) };
const pusty = { children: { numItems: 0 }, getMediaPath() { throw new Error("a bin"); } };
const app = {
  project,
  isDocumentOpen: () => true,
  getCurrentProjectViewSelection: () => process.env.WYBRANE ? [...elementy, kosz, pusty] : null,
};

const skrypt = fs.readFileSync(path.join(folder, "premiere.jsx"), "utf8");
if (/\b(let|const|class)\s|=>|`/.test(skrypt)) throw new Error("too new for ExtendScript");
const wPremiere = vm.createContext({ app });
vm.runInContext("JSON = undefined;" + skrypt, wPremiere);

// --- The page

const window = {
  __adobe_cep__: {
    evalScript(tekst, gotowe) {
      let wynik = "EvalScript error.";
      try {
        wynik = String(vm.runInContext(tekst, wPremiere));
      } catch (_) {}
      setTimeout(() => gotowe(wynik), 5);
    },
  },
};
const elementyStrony = {};
const document = { getElementById: (id) => (elementyStrony[id] = elementyStrony[id] || {}) };
const html = fs.readFileSync(path.join(folder, strona), "utf8");
const wStronie = vm.createContext({ window, document, require, process, setTimeout });
for (const [, plik] of html.matchAll(/<script src="([^"]+)"/g))
  vm.runInContext(fs.readFileSync(path.join(folder, plik), "utf8"), wStronie);

const { wyslij, stan } = elementyStrony;
if (wyslij) wyslij.onclick().then(() => console.log(stan.textContent));
