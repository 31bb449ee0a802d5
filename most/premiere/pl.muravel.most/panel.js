// The button that opens clips in Muravel.
"use strict";

const T = wybierzTeksty({
  en: {
    wyslij: "Open in Muravel",
    wybierz: "Select clips in the project panel first.",
    wyslano: (ile) => `Clips sent: ${ile}. Muravel opens them as soon as it runs.`,
    blad: "Start Muravel once, then try again.",
  },
  pl: {
    wyslij: "Otwórz w Muravelu",
    wybierz: "Najpierw zaznacz klipy w panelu projektu.",
    wyslano: (ile) => `Wysłane klipy: ${ile}. Muravel otworzy je, gdy tylko będzie działał.`,
    blad: "Uruchom raz Muravela i spróbuj ponownie.",
  },
});

const przycisk = document.getElementById("wyslij");
const stan = document.getElementById("stan");
przycisk.textContent = T.wyslij;

async function wyslijKlipy() {
  const pliki = (await premiere("muravelKlipy")).split("\n").filter(Boolean);
  if (!pliki.length) return T.wybierz;
  const id = `premiere-${Date.now()}`;
  zapisz(path.join(most, "do_muravela", `${id}.json`), { id, host: "premiere", pliki });
  return T.wyslano(pliki.length);
}

przycisk.onclick = async () => {
  przycisk.disabled = true;
  stan.textContent = await wyslijKlipy().catch(() => T.blad);
  przycisk.disabled = false;
};
