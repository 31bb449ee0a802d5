// The Polish texts, screen by screen. "(many)" marks the plural that only Polish has.
#include <unordered_map>

#include "interface/stan/l10n.h"

namespace muravel::interfejs {
namespace {

// Pairs of the English text, as the code asks for it, and its Polish form. The key must match to
// the last character: "Cut" and "cut" are different entries, and some keys open with „ where
// others have “. A space at the end also makes a key of its own: "audio tracks" gives "ścieżki
// dźwiękowe", "audio tracks " gives "ścieżek dźwiękowych". Changing an English text in the code
// without changing it here loses its translation. Numbered places such as {0} must appear in the
// Polish text too, or the value put there would be missing from it.
constexpr std::pair<std::string_view, const char*> teksty[] = {
    // Controls
    {"Cut", "Wytnij"},
    {"Copy", "Kopiuj"},
    {"Paste", "Wklej"},
    {"Select all", "Zaznacz wszystko"},
    {"clear", "wyczyść"},
    {"close", "zamknij"},

    // The road from dropped files to a project
    {"“{0}” is not a supported media file.\nAudio: WAV, AIFF, CAF, MP3, M4A, FLAC, AAC. Video: "
     "MOV, MP4, MKV.",
     "„{0}” to plik, którego program nie obsługuje.\nDźwięk: WAV, AIFF, CAF, MP3, M4A, FLAC, AAC. "
     "Wideo: MOV, MP4, MKV."},
    {"„{0}” has multiple audio tracks. When loading several clips at once, track selection is "
     "unavailable. Drop this file separately.",
     "„{0}” ma kilka ścieżek dźwiękowych. Przy kilku klipach naraz nie da się ich wybrać, więc "
     "wrzuć ten plik osobno."},
    {"checking whether the processor or the graphics card is faster, once on this computer",
     "sprawdzam, co na tym komputerze liczy szybciej: procesor czy karta graficzna; tylko ten raz"},
    {"now", "przed chwilą"},
    {"{0} min ago", "{0} min temu"},
    {"{0} hr ago", "{0} godz. temu"},
    {"1 day ago", "1 dzień temu"},
    {"{0} days ago", "{0} dni temu"},
    {"{0} wk ago", "{0} tyg. temu"},
    {"{0} mo ago", "{0} mies. temu"},
    {"1 yr ago", "1 rok temu"},
    {"{0} yr ago", "{0} lata temu"},

    // Stages of long work
    {"{0} left", "zostało {0}"},
    {"extracting track {0}", "wypakowuję ścieżkę {0}"},
    {"extracting {0}", "wypakowuję {0}"},
    {"placing {0}…", "układam {0}…"},
    {"placing tracks on the timeline…", "układam ścieżki na osi czasu…"},
    {"Camera follows the speaker", "Kamera za mówcą"},
    {"opening", "otwieram"},
    {"opening files…", "otwieram pliki…"},
    {"opening project", "otwieram projekt"},
    {"preparing", "przygotowuję"},
    {"loading audio", "wczytuję dźwięk"},
    {"preparing the speech model", "przygotowuję model mowy"},
    {"transcribing", "spisuję słowa"},
    {"listening", "słucham"},
    {"finding cuts", "szukam cięć"},
    {"drawing the waveform", "rysuję falę"},
    {"done", "gotowe"},
    {"mixing tracks", "miksuję ścieżki"},
    {"joining clips", "łączę klipy"},
    {"retrying on the processor", "próbuję jeszcze raz na procesorze"},

    // Models
    {"Understands what is being said and how each sentence fits the whole recording: listens with "
     "a fine-tuned Whisper and cuts on the same tight boundaries.",
     "Rozumie, o czym mowa i jak każde zdanie pasuje do całego nagrania: słucha dostrojonym "
     "Whisperem i tnie po tych samych ciasnych granicach."},
    {"The previous model: recognizes speech with Parakeet and cuts by how the speech sounds, and "
     "in Digest Drevik picks which utterances go. Choose it if you prefer its cuts or Korund is "
     "too heavy for this computer.",
     "Poprzedni model: rozpoznaje mowę Parakeetem i tnie po jej brzmieniu, a w Skrócie Drevik "
     "wybiera, które wypowiedzi odpadają. Wybierz go, jeśli wolisz jego cięcia albo Korund jest za "
     "ciężki dla tego komputera."},

    // Saving
    {"saving", "zapisuję"},
    {"saved", "zapisano"},
    {"NOT SAVED", "NIE ZAPISANO"},
    {"saved as “{0}”", "zapisano jako „{0}”"},
    {"{0} copy", "{0} kopia"},

    // Exports
    {"saved {0} · {1}{2}", "zapisano {0} · {1}{2}"},
    {"error: {0}", "błąd: {0}"},
    {"{0} files · one per clip", "pliki: {0} · osobny dla każdego klipu"},
    {"{0} clips joined · {1} cuts", "połączone klipy: {0} · cięcia: {1}"},
    {"{0} clips, hard cuts", "klipy: {0}, cięcia na ostro"},
    {"{0}×{1} is too large for MP4. H.264 above 4K may be unreadable by hardware decoders. Use MOV "
     "(ProRes) or export XML.",
     "{0}×{1} to za dużo na MP4. Dekodery sprzętowe mogą nie odczytać H.264 powyżej 4K. Wybierz "
     "MOV (ProRes) albo XML."},
    {"This recording has no video. Export audio or XML.",
     "To nagranie nie ma obrazu. Wyeksportuj dźwięk albo XML."},
    {"export cancelled", "eksport przerwany"},

    // Colour tables
    {"“{0}” does not appear to be a .cube lookup table.",
     "„{0}” nie wygląda na tablicę kolorów .cube."},
    {"“{0}” does not specify its size (LUT_3D_SIZE).",
     "„{0}” nie podaje swojego rozmiaru (LUT_3D_SIZE)."},
    {"“{0}” has {1} entries instead of {2}. The file is incomplete.",
     "„{0}” ma wpisów {1} zamiast {2}. Plik jest niekompletny."},

    // Uploads
    {"missing file {0} in package", "w paczce brakuje pliku {0}"},
    {"server rejected ({0}): {1}", "serwer odmówił ({0}): {1}"},
    {"upload of {0} stopped at {1} B. The server accepts requests, but the file is not growing "
     "(usually out of disk space)",
     "wysyłanie {0} stanęło na {1} B. Serwer przyjmuje żądania, ale plik nie rośnie (zwykle "
     "brakuje mu miejsca na dysku)"},
    {"checksum mismatch", "suma kontrolna się nie zgadza"},
    {"No internet connection.", "Brak połączenia z internetem."},
    // Editing
    {"{0} s of silence", "{0} s ciszy"},
    {"brief silence", "krótka cisza"},
    {"steady sound", "jednostajny dźwięk"},
    {"adding cut padding", "dodaję luz przy cięciach"},
    {"aligning to frames", "wyrównuję do klatek"},
    {"rebuilding timeline", "układam oś od nowa"},
    {"ready", "gotowe"},
    {"“{0}”", "„{0}”"},
    {"word", "słowa"},
    {"start of {0}", "początek {0}"},
    {"end of speech", "koniec mowy"},
    {"end of {0}", "koniec {0}"},
    {"end of silence", "koniec ciszy"},
    {"before {0}", "przed {0}"},
    {"speech onset", "początek mowy"},
    {"attack of {0}", "atak {0}"},
    {"silence", "cisza"},
    {"very quiet sound", "bardzo cichy dźwięk"},
    {"quieter sound", "cichszy dźwięk"},
    {"quiet sound", "cichy dźwięk"},
    {"sound", "dźwięk"},
    {"loud sound", "głośny dźwięk"},

    // The start screens
    {"Cleanup", "Porządek"},
    {"Digest", "Skrót"},
    {"mode", "tryb"},
    {"drop a clip", "wrzuć klip"},
    {"drag files here or click to browse", "przeciągnij pliki albo kliknij, żeby je wybrać"},
    {"Choose recordings", "Wybierz nagrania"},
    {"Recordings", "Nagrania"},
    {"cleanup cuts and tidies up; digest throws out a lot of repetition",
     "porządek tnie i wygładza, skrót wyrzuca dużo powtórzeń"},
    {"for cutting and tidying up, with full control",
     "do cięcia i porządkowania, z pełną kontrolą"},
    {"for throwing out a lot of repetition", "do wyrzucania wielu powtórzeń"},
    {"discard", "odrzuć"},
    {"Continue", "Dalej"},
    {"several files", "kilka plików"},
    {"one after another", "jeden po drugim"},
    {"synchronize by sound", "zsynchronizuj po dźwięku"},
    {"project name", "nazwa projektu"},
    {"start editing", "zacznij montaż"},
    {"back", "wróć"},
    {"recent projects", "ostatnie projekty"},
    {"search", "szukaj"},
    {"nothing here yet", "nic tu jeszcze nie ma"},
    {"no project matches", "żaden projekt nie pasuje"},
    {"source file is missing", "brak pliku źródłowego"},
    {"delete project; source material stays intact",
     "usuń projekt; materiał źródłowy zostanie nietknięty"},
    {"could not load", "nie udało się wczytać"},
    {"progress", "postęp"},
    {"finishing…", "kończę…"},

    // Which sound to cut by
    {"This file has {0} {1}", "Ten plik ma {0} {1}"},
    {"audio tracks", "ścieżki dźwiękowe"},
    {"audio tracks ", "ścieżek dźwiękowych"},
    {"Choose the sound to cut by. Usually that is the microphone.",
     "Wybierz dźwięk, po którym mam ciąć. Zwykle jest to mikrofon."},
    {"Track {0}", "Ścieżka {0}"},
    {"preview", "odsłuch"},
    {"5 s", "5 s"},
    {"stop", "stop"},
    {"could not preview audio track {0}", "nie udało się odsłuchać ścieżki {0}"},
    {"select at least one track", "zaznacz choć jedną ścieżkę"},
    {"cut using the selected track", "tnij po zaznaczonej ścieżce"},
    {"cut using {0} selected tracks", "tnij po zaznaczonych ścieżkach: {0}"},
    {"Cut using the selected track", "Tnij po zaznaczonej ścieżce"},
    {"Cut using {0} selected tracks", "Tnij po zaznaczonych ścieżkach: {0}"},
    {"All {0} files are in sync", "Zsynchronizowane wszystkie pliki: {0}"},
    {"{0} of {1} files are in sync", "Zsynchronizowane pliki: {0} z {1}"},
    {"No sync found, so it stays out of the edit.",
     "Nie pasuje do pozostałych, więc nie wejdzie do montażu."},
    {"Picture of the edit", "Obraz montażu"},
    {"Reference for the others", "Wzorzec dla pozostałych"},
    {"Starts at {0} s of the picture", "Zaczyna się w {0} s obrazu"},
    {", clock drift {0} ppm corrected", ", poprawiony dryf zegara {0} ppm"},
    {"No sound, so they cannot be synchronized: {0}",
     "Bez dźwięku, więc nie da się ich zsynchronizować: {0}"},
    {"Where the microphone is silent, use the camera sound",
     "Gdzie mikrofon milczy, użyj dźwięku z kamery"},

    // Failures of the core
    {"Synchronizing needs at least two files with sound.",
     "Do synchronizacji potrzebne są co najmniej dwa pliki z dźwiękiem."},
    {"One of the clips has no audio that could be read.",
     "Z jednego z klipów nie da się odczytać dźwięku."},
    {"Select at least one track", "Zaznacz choć jedną ścieżkę"},
    {"There is nothing to export.", "Nie ma czego eksportować."},
    {"Cannot open “{0}”. The file may be damaged, incomplete, open in another program, or only in "
     "OneDrive and not downloaded.\n"
     "Supported: WAV, AIFF, CAF, MP3, M4A, MOV, MP4, MKV, FLAC with AAC, MP3, PCM, ALAC, FLAC, "
     "Opus, Vorbis or AC-3 sound.\n"
     "Reason: {1}",
     "Nie umiem otworzyć „{0}”. Plik może być uszkodzony, niekompletny, otwarty w innym programie "
     "albo leżeć tylko w OneDrive, bez pobrania na ten komputer.\n"
     "Obsługiwane: WAV, AIFF, CAF, MP3, M4A, MOV, MP4, MKV, FLAC z dźwiękiem AAC, MP3, PCM, ALAC, "
     "FLAC, Opus, Vorbis albo AC-3.\n"
     "Powód: {1}"},
    {"The sound in “{0}” uses the {1} codec, which this computer cannot decode.\n"
     "Supported sound: AAC, MP3, PCM, ALAC, FLAC, Opus, Vorbis, AC-3. Convert the file, for "
     "example to MP4 with AAC sound.",
     "Dźwięk w „{0}” jest zapisany kodekiem {1}, którego ten komputer nie odczyta.\n"
     "Obsługiwany dźwięk: AAC, MP3, PCM, ALAC, FLAC, Opus, Vorbis, AC-3. Przekonwertuj plik, na "
     "przykład do MP4 z dźwiękiem AAC."},
    {"„{0}” has no audio. The app uses audio to calculate cuts.",
     "„{0}” nie ma ścieżki dźwiękowej, a program tnie po dźwięku."},

    // The window
    {"Could not load the core (libmuravel_ffi.so next to muravel):\n{0}",
     "Nie udało się wczytać rdzenia (libmuravel_ffi.so obok programu muravel):\n{0}"},
    {"model", "model"},
    {"models {0} incomplete ({1} files): {2}", "modele {0} niekompletne (pliki: {1}): {2}"},
    {"that didn't work", "nie udało się"},

    // The editor
    {"Timeline", "Oś czasu"},
    {"The whole edit", "Cały montaż"},
    {"⌫  {0} · delete · Esc", "⌫  {0}, usuń, esc"},
    {"show the picture", "pokaż obraz"},
    {"hide the picture", "schowaj obraz"},
    {"Save As", "Zapisz jako"},
    {"back to the main menu", "wróć do menu głównego"},
    {"material length, after editing, reduction", "długość materiału, po montażu, skrócenie"},
    {"smooth timeline following: on", "płynne podążanie osi: włączone"},
    {"smooth timeline following: off, jump to playhead",
     "płynne podążanie osi: wyłączone, oś przeskakuje do głowicy"},
    {"boundary and razor snapping: on", "przyciąganie granic i żyletki: włączone"},
    {"boundary and razor snapping: off", "przyciąganie granic i żyletki: wyłączone"},
    {"clip movement locked (Falling Timeline lock)", "przenoszenie klipów zablokowane"},
    {"move clips: hold a clip to reposition it",
     "przenoszenie klipów: przytrzymaj klip, żeby zmienić jego miejsce"},
    {"model cut padding: +{0} ms per side, click to change",
     "luz przy cięciach modelu: +{0} ms z każdej strony, kliknij, żeby zmienić"},
    {"model cut padding: cuts stay where the model placed them",
     "luz przy cięciach modelu: cięcia zostają tam, gdzie postawił je model"},
    {"cut padding", "luz przy cięciach"},
    {"pointer (A)", "wskaźnik (A)"},
    {"blade (B)", "żyletka (B)"},
    {"previous cut", "poprzednie cięcie"},
    {"next cut", "następne cięcie"},
    {"FastCut: up to 2× in long clips, 1× for one second before cuts",
     "FastCut: do 2× w długich klipach, 1× przez sekundę przed cięciem"},
    {"undo (Ctrl+Z)", "cofnij (Ctrl+Z)"},
    {"play from the start (Space)", "odtwórz od początku (spacja)"},
    {"play / pause (Space)", "odtwórz / wstrzymaj (spacja)"},
    {"segment", "fragment"},
    {"{0} · suggested removal · Esc cancels", "{0}, proponowane usunięcie, esc odrzuca"},
    {"keyboard shortcuts (?)", "skróty klawiszowe (?)"},
    {"choose a format and save the edit", "wybierz format i zapisz montaż"},
    {"Cancel export", "Przerwij eksport"},
    {"show the exported file in its folder", "pokaż wyeksportowany plik w folderze"},
    {"click a segment on the timeline", "kliknij fragment na osi"},
    {"start", "początek"},
    {"end", "koniec"},
    {"restore some removed material", "oddaj trochę wyciętego materiału"},
    {"trim to the next anchor", "przytnij do następnej kotwicy"},
    {"undo cut", "cofnij cięcie"},
    {"restore start", "oddaj początek"},
    {"restore end", "oddaj koniec"},
    {"nothing to undo at this cut", "przy tym cięciu nie ma czego cofnąć"},
    {"cut", "tnij"},
    {"split the segment at the playhead", "podziel fragment przy głowicy"},
    {"insert 2 s of silence at the selected cut: this pause is not in the recording; the export "
     "uses silent audio and black video",
     "wstaw 2 s ciszy przy zaznaczonym cięciu: tej pauzy nie ma w nagraniu, w eksporcie będzie tam "
     "cisza i czarny obraz"},
    {"select a cut between clips to insert a pause",
     "zaznacz cięcie między klipami, żeby wstawić pauzę"},
    {"key {0}", "klawisz {0}"},
    {"delete segment", "usuń fragment"},
    {"selected segments: {0}", "zaznaczone fragmenty: {0}"},
    {"deselect", "odznacz"},
    {"delete selected", "usuń zaznaczone"},

    // Questions over the editor
    {"back to the main menu?", "wrócić do menu głównego?"},
    {"the project saves automatically, nothing is lost",
     "projekt zapisuje się sam, nic nie zginie"},
    {"don't ask again", "nie pytaj więcej"},
    {"stay", "zostań"},
    {"SAVE AS", "ZAPISZ JAKO"},
    {"save", "zapisz"},
    {"new project name", "nazwa nowego projektu"},
    {"Creates a separate project with a copy of this edit and analysis. “{0}” stays in the library "
     "as it is now; further changes apply to the copy.",
     "Powstanie osobny projekt z kopią tego montażu i analizy. „{0}” zostanie w bibliotece taki, "
     "jaki jest teraz, a dalsze zmiany trafią do kopii."},
    {"Cancel", "Anuluj"},

    // Keys and gestures
    {"space", "spacja"},
    {"{0} was assigned to “{1}”, it now uses {2}", "{0} należało do „{1}”, które ma teraz {2}"},
    {"press a key", "naciśnij klawisz"},
    {"press a key or Esc to cancel", "naciśnij klawisz albo esc, żeby zrezygnować"},
    {"click to change", "kliknij, żeby zmienić"},
    {"keyboard shortcuts", "skróty klawiszowe"},
    {"PLAYBACK", "ODSŁUCH"},
    {"TOOLS", "NARZĘDZIA"},
    {"SEGMENT", "FRAGMENT"},
    {"MOUSE", "MYSZ"},
    {"opens this sheet · Esc closes", "otwiera tę ściągawkę, esc zamyka"},
    {"click a key and press a new one", "kliknij klawisz i naciśnij nowy"},
    {"restore defaults", "przywróć domyślne"},
    {"restore {0}", "przywróć {0}"},
    {"play / pause", "odtwórz / wstrzymaj"},
    {"playhead −0.1 s", "głowica −0,1 s"},
    {"playhead +0.1 s", "głowica +0,1 s"},
    {"jump −1 s", "skok −1 s"},
    {"jump +1 s", "skok +1 s"},
    {"next cut to review", "następne cięcie do przejrzenia"},
    {"previous cut to review", "poprzednie cięcie do przejrzenia"},
    {"pointer", "wskaźnik"},
    {"blade", "żyletka"},
    {"cut at playhead", "tnij przy głowicy"},
    {"edit through text", "montuj w tekście"},
    {"give back the start", "oddaj początek"},
    {"trim the start", "przytnij początek"},
    {"give back the end", "oddaj koniec"},
    {"trim the end", "przytnij koniec"},
    {"undo this cut", "cofnij to cięcie"},
    {"undo", "cofnij"},
    {"redo", "ponów"},
    {"insert 2 s of silence", "wstaw 2 s ciszy"},
    {"save now", "zapisz teraz"},
    {"save as a new project", "zapisz jako nowy projekt"},
    {"click", "kliknięcie"},
    {"place the playhead and select", "stawia głowicę i zaznacza"},
    {"drag a seam", "przeciągnięcie styku"},
    {"move a boundary", "przesuwa granicę"},
    {"Ctrl+drag", "Ctrl+przeciągnięcie"},
    {"no snapping", "bez przyciągania"},
    {"far away", "daleko"},
    {"a long jump lands in silence", "długi skok ląduje w ciszy"},
    {"Ctrl+click", "Ctrl+kliknięcie"},
    {"add to selection", "dodaje do zaznaczenia"},
    {"Shift+click", "Shift+kliknięcie"},
    {"select a range", "zaznacza zakres"},
    {"wheel", "kółko"},
    {"scroll the timeline", "przewija oś"},
    {"Ctrl/Alt+wheel", "Ctrl/Alt+kółko"},
    {"zoom the timeline at the cursor", "przybliża oś przy kursorze"},

    // Export
    {"Export", "Eksport"},
    {"VIDEO", "WIDEO"},
    {"AUDIO", "DŹWIĘK"},
    {"TIMELINE", "OŚ CZASU"},
    {"{0} clips on the timeline", "klipy na osi: {0}"},
    {"one file", "jeden plik"},
    {"the entire narrative in timeline order", "cała opowieść w kolejności z osi"},
    {"separate files", "osobne pliki"},
    {"one file per clip, each at its own quality", "plik na klip, każdy we własnej jakości"},
    {"Only the tracks you can hear (solo / unmuted) will be exported, just like in playback. XML "
     "timelines keep all tracks of the source file.",
     "Wyeksportują się tylko ścieżki, które słychać (solo, niewyciszone), tak jak w odsłuchu. Osie "
     "XML zachowują wszystkie ścieżki pliku źródłowego."},
    {"Output quality matches the highest-quality clip in the project to minimize data loss.",
     "Jakość jest taka jak najlepszego klipu w projekcie, żeby stracić jak najmniej."},
    {"Output quality matches your source material to minimize data loss.",
     "Jakość jest taka jak materiału źródłowego, żeby stracić jak najmniej."},
    {"Choose a folder. Each clip will be saved as a separate file.",
     "Wybierz folder. Każdy klip zapisze się w osobnym pliku."},

    // The transcript
    {"Transcript", "Transkrypcja"},
    {"no transcript", "brak transkrypcji"},
    {"hide text", "schowaj tekst"},
    {"edit through text: struck-through words have been removed; ⌫ toggles the selection",
     "montaż w tekście: przekreślone słowa są wycięte, ⌫ odwraca zaznaczenie"},
    {"{0} of material without speech remains · click and press ⌫ to remove",
     "zostało {0} materiału bez mowy, kliknij i naciśnij ⌫, żeby usunąć"},
    {"inserted pause {0} · click and press ⌫ to remove",
     "wstawiona pauza {0}, kliknij i naciśnij ⌫, żeby usunąć"},
    {"removed {0}{1} · click and press ⌫ to restore",
     "wycięto {0}{1}, kliknij i naciśnij ⌫, żeby przywrócić"},
    {" · confidence {0}%", ", pewność {0}%"},
    {" · trimmed recording edge", ", przycięty brzeg nagrania"},
    {" · manual cut", ", cięcie ręczne"},
    {"⌫ will remove {0}", "⌫ usunie: {0}"},
    {"⌫ will restore {0}", "⌫ przywróci: {0}"},
    {"⌫ will remove {0}, restore {1}", "⌫ usunie: {0}, przywróci: {1}"},
    {"⌫ will remove {0} without speech", "⌫ usunie {0} bez mowy"},
    {"⌫ will remove the pause", "⌫ usunie pauzę"},
    {"⌫ will restore {0} ", "⌫ przywróci {0} "},

    // Tracks and notices beside the timeline
    {"Used for cuts", "Po niej idą cięcia"},
    {"Picture", "Obraz"},
    {"Camera {0}", "Kamera {0}"},
    {"volume", "głośność"},
    {"hide", "schowaj"},
    {"solo", "solo"},
    {"mute", "wycisz"},
    {"Show only this camera", "Pokazuj tylko tę kamerę"},
    {"Turn this camera off in the picture and the export",
     "Wyłącz tę kamerę w obrazie i w eksporcie"},
    {"per side", "z każdej strony"},
    {"no speech found in “{0}”, kept in full", "w „{0}” nie słychać mowy, został w całości"},
    {"no speech found in {0} clips, kept in full", "klipy bez mowy: {0}, zostały w całości"},
    {"source file is missing, playback is off: “{0}”",
     "brakuje pliku źródłowego, odsłuch nie działa: „{0}”"},
    {"no permission to read “{0}”, playback is off",
     "brak uprawnień do odczytu „{0}”, odsłuch nie działa"},
    {"cannot open “{0}”, playback is off: {1}",
     "nie da się otworzyć „{0}”, odsłuch nie działa: {1}"},
    {"locate file", "wskaż plik"},
    {"Where is “{0}”?", "Gdzie jest „{0}”?"},
    {"recordings", "nagrania"},
    {"could not read this file", "nie udało się odczytać tego pliku"},
    {"this file has a different length than the analyzed material, pick the original",
     "ten plik ma inną długość niż przeanalizowany materiał, wskaż oryginał"},
    {"A lot of unclear speech", "Dużo niewyraźnej mowy"},
    {"Digest had a hard time with this recording. If the project is cut badly, use Cleanup for the "
     "best result.",
     "Skrót słabo sobie poradził z tym nagraniem. Jeśli projekt jest źle pocięty, najlepszy wynik "
     "da Czyszczenie."},
};

}  // namespace

// Looks up one whole text and gives null when the table has no entry, so the caller has to check
// before using the result. The text must come with its places still open: "{0} min ago" is found,
// "5 min ago" is not. What is returned points to a string literal, which lasts as long as the
// program and must not be freed. Entries that read the same in both languages, such as "solo" or
// "5 s", give their text and not null, so null means that a translation is lacking.
const char* poPolsku(std::string_view tekst) {
  // Built from the table on the first call and kept, so later calls cost one hash lookup instead
  // of a walk through the whole list. The language makes sure that this happens once even if
  // several threads come first together. Keys and values only point into the literals of the
  // table, and no text is copied. The map holds each key once: if an English text stood in the
  // table twice, one of its translations would be dropped without a word, and the standard doesn't
  // say which. A text that needs two translations therefore needs two different keys.
  static const std::unordered_map<std::string_view, const char*> tablica(std::begin(teksty),
                                                                         std::end(teksty));
  // Compares the contents and not the addresses, so the text may come from anywhere and needs no
  // zero at its end. A lookup adds nothing to the map, and the view that was passed in isn't kept.
  const auto znaleziony = tablica.find(tekst);
  // Null differs from an empty translation, which would be a valid pointer to an empty text.
  return znaleziony == tablica.end() ? nullptr : znaleziony->second;
}

}  // namespace muravel::interfejs
