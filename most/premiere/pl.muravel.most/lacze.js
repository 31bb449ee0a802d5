// Tells Muravel that Premiere is there, and makes sequences of the timelines that it sends.
"use strict";

const doHosta = path.join(most, "premiere", "do_hosta");
const obecny = path.join(most, "premiere", "obecny.json");

const T = wybierzTeksty({
  en: { nieWczytano: "Premiere Pro could not read the timeline" },
  pl: { nieWczytano: "Premiere Pro nie wczytał osi czasu" },
});

const odczekaj = (ms) => new Promise((dalej) => setTimeout(dalej, ms));

// --- Presence: only with an open project can anything be sent

async function zglosObecnosc() {
  const projekt = await premiere("muravelProjekt");
  if (projekt) zapisz(obecny, { czas: Date.now() / 1000, projekt });
  else fs.rmSync(obecny, { force: true });
}

// --- Timelines

async function sekwencje() {
  const linie = (await premiere("muravelSekwencje")).split("\n");
  const wynik = new Map();
  for (let i = 0; i + 1 < linie.length; i += 2) wynik.set(linie[i], linie[i + 1]);
  return wynik;
}

function wolnaNazwa(nazwa, zajete) {
  let wolna = nazwa;
  for (let numer = 2; zajete.includes(wolna); numer++) wolna = `${nazwa} ${numer}`;
  return wolna;
}

// The sequence takes its name from the file.
function nazwij(plik, nazwa) {
  const wXml = nazwa.replace(/&/g, "&amp;").replace(/</g, "&lt;");
  const xml = fs.readFileSync(plik, "utf8");
  fs.writeFileSync(plik, xml.replace(/(<sequence>\s*<name>)[^<]*/, (_, przed) => przed + wXml));
}

// Premiere says that it has read the file before the sequence is there.
async function nowaSekwencja(przedtem) {
  for (let proba = 0; proba < 60; proba++) {
    for (const [id, nazwa] of await sekwencje()) if (!przedtem.has(id)) return { id, nazwa };
    await odczekaj(500);
  }
  throw new Error("no new sequence");
}

async function wczytajOs({ xml, nazwa }) {
  const przedtem = await sekwencje();
  nazwij(xml, wolnaNazwa(nazwa, [...przedtem.values()]));
  if (await premiere("muravelWczytaj", xml) === "false") throw new Error("refused");
  const nowa = await nowaSekwencja(przedtem);
  await premiere("muravelPokaz", nowa.id);
  return nowa.nazwa;
}

async function wykonaj(nazwa) {
  const plik = path.join(doHosta, nazwa);
  const prosba = przeczytaj(plik);
  fs.unlinkSync(plik);  // done once, even when Premiere doesn't survive it
  if (!prosba || prosba.rodzaj !== "os") return;
  const odpowiedz = await wczytajOs(prosba).then(
    (nowa) => ({ ok: true, nazwa: nowa }),
    () => ({ ok: false, blad: T.nieWczytano }));  // what Premiere or the system says helps nobody
  zapisz(path.join(most, "premiere", "odpowiedzi", nazwa), odpowiedz);
}

// --- Both, again and again

const prosby = () => fs.readdirSync(doHosta).filter((nazwa) => nazwa.endsWith(".json"));

async function wykonajProsby() {
  for (const nazwa of prosby()) await wykonaj(nazwa);
}

// Side by side: a long import doesn't hide that Premiere is there. What fails, as when Muravel has
// never run, is tried again.
async function wKolko(co, przerwa) {
  for (;;) {
    await co().catch(() => {});
    await odczekaj(przerwa);
  }
}

try {
  for (const nazwa of prosby()) fs.unlinkSync(path.join(doHosta, nazwa));  // nobody waits for them
} catch (_) {}
wKolko(zglosObecnosc, 1000);
wKolko(wykonajProsby, 500);
