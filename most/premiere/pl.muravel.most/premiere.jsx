// Runs inside Premiere Pro, in its old JavaScript without JSON: only plain text comes out.

// The name of the open project; empty when none is.
function muravelProjekt() {
  return app.isDocumentOpen() ? app.project.name : "";
}

// Every sequence in two lines: its id, its name.
function muravelSekwencje() {
  var linie = [];
  for (var i = 0; i < app.project.sequences.numSequences; i++) {
    var sekwencja = app.project.sequences[i];
    linie.push(sekwencja.sequenceID, sekwencja.name.replace(/[\r\n]+/g, " "));
  }
  return linie.join("\n");
}

function muravelWczytaj(plik) {
  return String(app.project.importFiles([plik], true, app.project.rootItem, false));
}

function muravelPokaz(id) {
  app.project.openSequence(id);
  return "";
}

// The files of what is selected in the project panel, a line each; a bin gives all that it holds.
function muravelKlipy() {
  var pliki = [];
  function dodaj(element) {
    var wewnatrz = element.children;
    if (wewnatrz && wewnatrz.numItems) {
      for (var i = 0; i < wewnatrz.numItems; i++) dodaj(wewnatrz[i]);
      return;
    }
    try {
      var plik = element.getMediaPath();
      if (plik) pliki.push(plik);
    } catch (e) {}  // empty bins and titles have none
  }
  var wybrane = app.getCurrentProjectViewSelection() || [];
  for (var i = 0; i < wybrane.length; i++) dodaj(wybrane[i]);
  return pliki.join("\n");
}
