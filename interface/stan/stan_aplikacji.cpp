/*
 * Takes dropped media files through probing, optional lining up and analysis to an open project,
 * and keeps the start screen's choices, the project list and the models. The road starts in
 * zacznij, which picks tnijPlik, tnijKlipy or synchronizuj; these lead into analizuj, then
 * otworzProjekt, stopping in between when the user must choose tracks or confirm the lining up.
 * Each such road runs through ruszaj, which turns an exception into FazaBlad. Progress goes
 * through eta_ and pracuj into faza_, and listeners hear of it through zmiany. Coroutines outlive
 * the calls that start them, so counters for files and list readings let late results be dropped.
 */
#include "interface/stan/stan_aplikacji.h"

#include <fmt/format.h>

#include <QStringList>
#include <filesystem>

#include "interface/bridge/wywolania.h"
#include "interface/podstawy/bledy.h"
#include "interface/podstawy/czas.h"
#include "interface/podstawy/obok.h"
#include "interface/podstawy/plynnosc.h"
#include "interface/podstawy/srodowisko.h"
#include "interface/stan/l10n.h"
#include "interface/stan/miejsca.h"
#include "interface/stan/uslugi/zdarzenia.h"
#include "interface/stan/wykonanie.h"
#include "wspolne/bledy.h"
#include "wspolne/dziennik.h"
#include "wspolne/formaty.h"
#include "wspolne/liczby.h"
#include "wspolne/tekst.h"

namespace muravel::interfejs {
namespace {

namespace fs = std::filesystem;

bool jestFilmem(const std::string& plik) { return ma_rozszerzenie(plik, rozszerzenia_filmow); }
bool jestDzwiekiem(const std::string& plik) { return ma_rozszerzenie(plik, rozszerzenia_dzwieku); }

QString nazwaQt(const std::string& plik) { return QString::fromStdString(nazwa_pliku(plik)); }

// Runs of digits compare as numbers, however long: "clip 2" before "clip 10".
bool naturalnieWczesniejsza(const QString& a, const QString& b) {
  const auto cyfra = [](QChar c) { return c >= u'0' && c <= u'9'; };
  // Returns the longest start of the text that is all digits or all other characters. It reads
  // front(), so the text must not be empty; the loop below ensures that.
  const auto bieg = [&](QStringView tekst) {
    const auto inny = std::ranges::find_if(
        tekst, [&, c = cyfra(tekst.front())](QChar znak) { return cyfra(znak) != c; });
    return tekst.first(inny - tekst.begin());
  };
  QStringView x = a, y = b;
  // For "clip 2" and "clip 10" the runs "clip " are equal, then "2" meets "10": one digit against
  // two, so "clip 2" comes first.
  while (!x.isEmpty() && !y.isEmpty()) {
    QStringView p = bieg(x), q = bieg(y);
    x = x.sliced(p.size());
    y = y.sliced(q.size());
    // Without leading zeros the longer run is the greater number, so nothing is converted and
    // nothing can overflow. "007" and "7" become equal here, and the next runs decide.
    if (cyfra(p.front()) && cyfra(q.front())) {
      while (p.startsWith(u'0')) p = p.sliced(1);
      while (q.startsWith(u'0')) q = q.sliced(1);
      if (p.size() != q.size()) return p.size() < q.size();
    }
    if (p != q) return p < q;
  }
  // When all runs were equal, the text that ended first comes first. Two equal texts give false,
  // as sorting requires.
  return x.isEmpty() && !y.isEmpty();
}

// Two recordings of the same moments: they share more than 0.3 of the shorter one.
bool nagraneRazem(const std::vector<std::optional<OknoNagrania>>& okna) {
  for (std::size_t i = 0; i < okna.size(); ++i)
    for (std::size_t j = i + 1; j < okna.size(); ++j) {
      // A file without a known window matches no other.
      if (!okna[i] || !okna[j]) continue;
      const OknoNagrania &a = *okna[i], &b = *okna[j];
      // Negative when the windows do not touch. Windows 0–100 and 80–120 share 20, the shorter
      // lasts 40, and 20 is more than 12, so they count as recorded together.
      const double wspolne = std::min(a.koniec, b.koniec) - std::max(a.poczatek, b.poczatek);
      const double krotsze = std::min(a.koniec - a.poczatek, b.koniec - b.poczatek);
      if (krotsze > 0 && wspolne > 0.3 * krotsze) return true;
    }
  return false;
}

// The tracks whose numbers the environment lists; nothing: the user chooses.
std::optional<std::vector<std::int32_t>> sciezkiZeSrodowiska(const Sonda& sonda) {
  const auto& lista = srodowisko::sciezki.tekst();
  if (!lista || lista->empty()) return std::nullopt;
  // Collects the tracks' indeks, not the listed numbers. A number that fits no track adds nothing,
  // so the list can be present and yet empty.
  std::vector<std::int32_t> wynik;
  for (const QString& numer : QString::fromStdString(*lista).split(',')) {
    const auto n = liczba_z_tekstu<std::uint32_t>(numer.trimmed().toStdString());
    for (const SciezkaAudio& sciezka : sonda.sciezkiAudio)
      if (n == sciezka.numer) wynik.push_back(sciezka.indeks);
  }
  return wynik;
}

}  // namespace

const char* nazwaTrybu(Tryb tryb) { return tryb == Tryb::freeroam ? "freeroam" : "scripted"; }

std::optional<Tryb> trybZ(std::string_view nazwa) {
  // Goes through nazwaTrybu, so both directions share one set of names. A new mode must be added
  // to this list and to nazwaTrybu, which calls everything but freeroam "scripted".
  for (const Tryb tryb : {Tryb::scripted, Tryb::freeroam})
    if (nazwa == nazwaTrybu(tryb)) return tryb;
  return std::nullopt;
}

// --- What is to be cut

void StanAplikacji::wrzuc(std::vector<std::string> sciezki) {
  if (sciezki.empty()) return;
  // One unsupported file turns down the whole drop, before anything is added to pliki_.
  const auto obcy = std::ranges::find_if(
      sciezki, [](const std::string& plik) { return !jestDzwiekiem(plik) && !jestFilmem(plik); });
  if (obcy != sciezki.end())
    return pokazBlad(
        T("“{0}” is not a supported media file.\nAudio: WAV, AIFF, CAF, MP3, M4A, "
          "FLAC, AAC. Video: MOV, MP4, MKV.",
          {nazwaQt(*obcy)}));

  auto pliki = pliki_;
  // Each path is checked against the growing list, so a path repeated within one drop is also
  // added once.
  for (std::string& nowy : sciezki)
    if (!std::ranges::count(pliki, nowy)) pliki.push_back(std::move(nowy));
  // Compares lower-case file names without their folders. Files with equal names keep the order in
  // which they were added.
  std::ranges::stable_sort(pliki, naturalnieWczesniejsza,
                           [](const std::string& plik) { return nazwaQt(plik).toLower(); });
  zmienPliki(std::move(pliki));
  krokNazwy_ = false;
  // Needs the sorted pliki_, which cannot be empty here. Every accepted drop replaces the name,
  // even one the user has typed.
  nazwa_ = rdzen::wolnaNazwa({tekst_sciezki(fs::path(pliki_.front()).stem())}).tekst;
  synchroWybrane_ = false;
  // Films mixed with sound files are taken for one shoot: one film among three files gives true,
  // three films among three give false. Only lists of one kind go on to the comparison of
  // recording times.
  const auto filmow = std::ranges::count_if(pliki_, jestFilmem);
  wspolneNagranie_ = filmow > 0 && filmow < std::ssize(pliki_);
  if (pliki_.size() > 1 && !wspolneNagranie_) uruchom(sprawdzNagraneRazem(pliki_));
  zmiany.powiadom();
}

QCoro::Task<> StanAplikacji::sprawdzNagraneRazem(std::vector<std::string> pliki) {
  // Remembers which list the guess is for. If the files change or the user decides during the
  // wait, the answer is dropped.
  const auto wersja = wersjaPlikow_;
  try {
    const auto okna = co_await rdzen::oknaNagran(zycie_, pliki);
    if (!nagraneRazem(okna) || synchroWybrane_ || wersja != wersjaPlikow_) co_return;
  } catch (const std::exception&) {  // only a guess
    co_return;
  }
  wspolneNagranie_ = true;
  zmiany.powiadom();
}

void StanAplikacji::zmienPliki(std::vector<std::string> pliki) {
  pliki_ = std::move(pliki);
  // Every replacement of pliki_ must pass here, or sprawdzNagraneRazem could apply its guess to
  // other files. Listeners are not told here; that is left to the callers, once their other fields
  // fit too.
  ++wersjaPlikow_;
}

void StanAplikacji::ustawPliki(std::vector<std::string> pliki) {
  zmienPliki(std::move(pliki));
  zmiany.powiadom();
}

void StanAplikacji::dalej() {
  if (!pliki_.empty() && tryb_) krokNazwy_ = true;
  zmiany.powiadom();
}

void StanAplikacji::wrocDoTrybu() {
  krokNazwy_ = false;
  zmiany.powiadom();
}

void StanAplikacji::odrzuc() {
  zmienPliki({});
  krokNazwy_ = false;
  nazwa_.clear();
  zmiany.powiadom();
}

void StanAplikacji::ustawTryb(Tryb tryb) {
  tryb_ = tryb;
  zmiany.powiadom();
}

void StanAplikacji::ustawSynchro(bool wspolneNagranie) {
  wspolneNagranie_ = wspolneNagranie;
  // Keeps a guess still under way from overriding the user; the next accepted drop clears it.
  synchroWybrane_ = true;
  zmiany.powiadom();
}

// --- The road to a project

void StanAplikacji::ustawFaze(Faza faza) {
  faza_ = std::move(faza);
  zmiany.powiadom();
}

void StanAplikacji::pokazBlad(QString tekst) { ustawFaze(FazaBlad{std::move(tekst)}); }

void StanAplikacji::ruszaj(QCoro::Task<> droga) {
  // The lambda captures nothing and takes all it needs as parameters, which live in the
  // coroutine's frame. Captures would be gone with the temporary lambda at the first suspension.
  uruchom([](StanAplikacji& stan, QCoro::Task<> droga) -> QCoro::Task<> {
    QString powod;
    try {
      co_await droga;
      co_return;
    } catch (const std::exception& blad) {
      powod = tekstBleduRdzenia(blad);
    }
    stan.eta_.zakoncz(Eta::Zakonczenie::nieudane);
    stan.pokazBlad(powod);
  }(*this, std::move(droga)));
}

// What is shown never goes back.
void StanAplikacji::postep(const std::string& etap, double ulamek) {
  // A step that falls behind is dropped whole, its stage text included.
  if (ulamek < eta_.najdalej()) return;
  eta_.aktualizuj(ulamek);
  const bool bezSlow = model() && !znaSlowa(*model());
  pracuj(bezSlow && etap == "transkrypcja" ? "cechy akustyczne" : etap, ulamek);
}

void StanAplikacji::zacznij() {
  if (pliki_.empty() || !tryb_) return;
  // The lists are passed by value, because pliki_ may change while the coroutine waits.
  if (pliki_.size() == 1)
    ruszaj(tnijPlik(pliki_.front()));
  else
    ruszaj(wspolneNagranie_ ? synchronizuj(pliki_) : tnijKlipy(pliki_));
}

QCoro::Task<> StanAplikacji::tnijPlik(std::string plik) {
  pracuj("opening", 0.02);
  const Sonda sonda = co_await rdzen::sonda(zycie_, plik);
  if (sonda.sciezkiAudio.empty()) throw BladDoPokazania(bledy::bez_dzwieku, {nazwa_pliku(plik)});
  if (sonda.sciezkiAudio.size() == 1) {
    co_await analizuj(plik, {.audioTrackID = sonda.domyslnaSciezka});
  } else if (auto wybrane = sciezkiZeSrodowiska(sonda)) {
    // Sorted here as in tnijPoSciezkach, so the order of choosing does not reach the analysis.
    std::ranges::sort(*wybrane);
    co_await analizuj(plik, {.wybraneSciezki = std::move(*wybrane)});
  } else {
    // This road ends here without an analysis. tnijPoSciezkach starts the next one from
    // pliki_.front(), so the files must stay in place until then.
    ustawFaze(FazaSciezki{sonda});
  }
}

QCoro::Task<> StanAplikacji::tnijKlipy(std::vector<std::string> klipy) {
  pracuj("opening", 0.02);
  // All clips are probed before the analysis starts; one without sound, or with several tracks,
  // stops them all.
  for (const std::string& klip : klipy) {
    const Sonda sonda = co_await rdzen::sonda(zycie_, klip);
    if (sonda.sciezkiAudio.empty()) throw BladDoPokazania(bledy::bez_dzwieku, {nazwa_pliku(klip)});
    if (sonda.sciezkiAudio.size() > 1)
      throw BladDoPokazania(bledy::kilka_sciezek, {nazwa_pliku(klip)});
  }
  co_await analizuj(klipy.front(), {.klipy = klipy});
}

QCoro::Task<> StanAplikacji::synchronizuj(std::vector<std::string> pliki) {
  pracuj("opening files…", 0.02);
  eta_.zacznij("sync");
  std::optional<WynikSynchro> wynik;
  auto postepy = rdzen::synchronizujPliki(zycie_, pliki);
  while (!wynik) {
    auto krok = co_await postepy.nastepny();
    // The steps may end only after one has carried a result; otherwise this loop would have
    // nothing to wait for.
    if (!krok) throw BladDoPokazania("synchronizacja bez wyniku");
    if (krok->wynik)
      wynik = std::move(krok->wynik);
    else
      postep(krok->etap, krok->ulamek);
  }
  auto przerwane = co_await rdzen::przerwaneNagrania(zycie_, wynik->pliki);
  eta_.zakoncz(Eta::Zakonczenie::udane);
  // The phase gets a copy of the result, since the next line may move its files away.
  ustawFaze(FazaSynchro{*wynik, std::move(przerwane)});
  if (srodowisko::synchroTnij.wlaczona()) tnijPoSynchro(std::move(wynik->pliki), true);
}

void StanAplikacji::tnijPoSciezkach(std::vector<std::int32_t> sciezki) {
  if (pliki_.empty()) return;
  std::ranges::sort(sciezki);
  ruszaj(analizuj(pliki_.front(), {.wybraneSciezki = std::move(sciezki)}));
}

void StanAplikacji::tnijPoSynchro(std::vector<PlikSynchroDto> pliki, bool wypelnij) {
  const auto wzorzec = std::ranges::find_if(pliki, &PlikSynchroDto::wzorzec);
  if (wzorzec == pliki.end()) return;
  // Moving a vector leaves its elements where they are, so wzorzec stays valid whichever argument
  // is built first.
  ruszaj(analizuj(std::string(wzorzec->sciezka), {}, std::move(pliki), wypelnij));
}

QCoro::Task<double> StanAplikacji::sekundyAudio(std::vector<std::string> pliki) {
  double sekundy = 0;
  try {
    // A failed probe ends the sum but keeps what was added before it. If the first one fails the
    // result is 0, which analizuj takes as an unknown length.
    for (const std::string& plik : pliki) sekundy += (co_await rdzen::sonda(zycie_, plik)).trwanie;
  } catch (const std::exception&) {  // the analysis itself will tell
  }
  co_return sekundy;
}

QCoro::Task<> StanAplikacji::zmierzKarty() {
  pracuj("checking whether the processor or the graphics card is faster, once on this computer",
         0.03);
  try {
    co_await zmierzWykonanie(zycie_);
    zglosDobor("pomiar");
  } catch (const std::exception& blad) {
    dziennik("graphics cards: {}", blad.what());
  }
  // Runs after a failed measurement too: that is only logged and does not stop the analysis.
  zastosujOrt();
}

QCoro::Task<> StanAplikacji::analizuj(std::string plik, OpcjeAnalizy opcje,
                                      std::vector<PlikSynchroDto> synchro, bool wypelnij) {
  pracuj("preparing", 0.03);
  const double sekundy =
      co_await sekundyAudio(opcje.klipy.empty() ? std::vector{plik} : opcje.klipy);
  const auto minuty = sekundy > 0 ? std::optional(sekundy / 60) : std::nullopt;
  if (potrzebnyPomiar()) co_await zmierzKarty();
  zglosSprzet();

  // Fetched after the waits above, because it points into listaModeli_, which sprawdzZasoby can
  // replace meanwhile. It must not be used after the next co_await.
  const ModelInfo* model = this->model();
  const std::string profil =
      model && model->id.starts_with("korund") ? "analysis.korund" : "analysis";
  NazwaProjektu nazwa{std::string(przyciety(nazwa_))};
  if (nazwa.tekst.empty()) nazwa = rdzen::wolnaNazwa({tekst_sciezki(fs::path(plik).stem())});
  // A mode must be set by now; zacznij checks it, and no method here empties it again.
  opcje.tryb = nazwaTrybu(*tryb_);
  if (model) opcje.modelID = model->id;

  ZdarzenieAnalizy zdarzenie{
      .model = opcje.modelID, .tryb = opcje.tryb, .sekund = sekundy, .wykonanie = opisWykonania()};
  const double poczatek = teraz();
  eta_.zacznij(profil, minuty);
  auto postepy = synchro.empty() ? rdzen::analizuj(zycie_, plik, nazwa, opcje)
                                 : rdzen::analizujSynchro(zycie_, nazwa, synchro, wypelnij, opcje);
  std::optional<ProjektInfo> projekt;
  while (!projekt) {
    const auto krok = co_await postepy.nastepny();
    // Leaves the loop instead of throwing, so that a failed card is still recorded and applied
    // before the error is raised.
    if (!krok) break;
    if (krok->etap == "retrying on the processor") eta_.zacznij(profil, minuty);
    projekt = krok->projekt;
    postep(krok->etap, krok->ulamek);
  }
  zdarzenie.trwalo = teraz() - poczatek;
  zdarzenie.kartaZawiodla = zapiszPorazkeKarty();
  if (zdarzenie.kartaZawiodla) {
    zastosujOrt();
    zglosDobor("karta zawiodla");
  }
  if (!projekt) throw BladDoPokazania("analiza skończyła się bez projektu");
  zglosAnalize(std::move(zdarzenie));

  eta_.zakoncz(Eta::Zakonczenie::udane);
  // Cleared only after success: when the analysis fails, the files are still there for another
  // try.
  zmienPliki({});
  co_await otworzProjekt(projekt->id);
}

void StanAplikacji::otworz(IdProjektu id) { ruszaj(otworzProjekt(std::move(id))); }

QCoro::Task<> StanAplikacji::otworzProjekt(IdProjektu id) {
  const double poczatek = Plynnosc::otwierany = teraz();
  const auto znany = std::ranges::find(listaProjektow_, id, &ProjektInfo::id);
  eta_.zacznij("project",
               znany == listaProjektow_.end() ? std::nullopt : std::optional(znany->trwanie / 60));
  pracuj("opening project", 0.1);
  ProjektOtwarty projekt = co_await rdzen::otworzProjekt(zycie_, id);
  if (srodowisko::scenariusz.tekst())
    fmt::print("[scenariusz] otwarcie w rdzeniu: {:.0f} ms\n", 1000 * (teraz() - poczatek));
  // The chosen mode follows the opened project, unless its mode has an unknown name.
  if (const auto tryb = trybZ(projekt.info.tryb)) tryb_ = tryb;
  eta_.zakoncz(Eta::Zakonczenie::udane);
  ustawFaze(FazaGotowe{std::move(projekt)});
}

void StanAplikacji::wrocNaPoczatek() {
  zmienPliki({});
  ustawFaze(FazaPusta{});
  odswiezProjekty();
  posprzataj();
}

void StanAplikacji::zacznijPrzenosic() {
  przedPrzenosinami_ = faza_;
  pracuj("moving projects", -1);
}

void StanAplikacji::skonczPrzenosic() {
  // Needs an earlier zacznijPrzenosic, for an empty optional must not be dereferenced. The
  // exchange empties it, so przenosi() is already false when listeners are told.
  faza_ = *std::exchange(przedPrzenosinami_, std::nullopt);
  zmiany.powiadom();
}

// --- Projects and models

void StanAplikacji::odswiezProjekty() { uruchom(wczytajProjekty()); }

QCoro::Task<> StanAplikacji::wczytajProjekty() {
  // Readings are numbered as they begin. If 2 finishes before 1, the shown number is 2, and 1 is
  // dropped when it arrives.
  const std::uint64_t odczyt = ++odczyt_;
  std::vector<ProjektInfo> lista;
  QString brak;
  try {
    lista = co_await naBoku(zycie_, [] { return rdzen::projekty(); });
  } catch (const std::exception& blad) {
    brak = tekstBleduRdzenia(blad);
  }
  if (odczyt < pokazanyOdczyt_) co_return;  // a later one was faster
  pokazanyOdczyt_ = odczyt;
  // Logged only when the reason changes, so a drive that stays away does not fill the log.
  if (brak != brakProjektow_) dziennik("projects: {}", brak.toStdString());
  listaProjektow_ = std::move(lista);
  brakProjektow_ = std::move(brak);
  zmiany.powiadom();
}

void StanAplikacji::dogonProjekty() {
  // Equal numbers mean that no newer reading is under way.
  if (wFazie<FazaPusta>() && odczyt_ == pokazanyOdczyt_) odswiezProjekty();
}

void StanAplikacji::usunProjekt(IdProjektu id) { uruchom(wyrzucProjekt(std::move(id))); }

QCoro::Task<> StanAplikacji::wyrzucProjekt(IdProjektu id) {
  // Must be worked out before the reset below. Only a repeated request for the same project, after
  // a failure for want of a trash, deletes for good.
  const bool naZawsze = nieusuniety_ && nieusuniety_->id == id && nieusuniety_->bezKosza;
  nieusuniety_.reset();
  try {
    co_await rdzen::wyrzucProjekt(zycie_, id, naZawsze);
  } catch (const Blad& blad) {
    dziennik("deleting a project: {}", blad.what());
    nieusuniety_ = {id, blad.jest(bledy::bez_kosza), powodBledu(blad)};
  }
  co_await wczytajProjekty();
  posprzataj();
}

void StanAplikacji::sprawdzZasoby() {
  try {
    zasoby_ = rdzen::sciezkiZasobow();
    listaModeli_ = rdzen::modele();
    // Keeps the choice while it is still offered, otherwise takes the first model, or none from an
    // empty list.
    if (!std::ranges::count(listaModeli_, wybranyModel_, &ModelInfo::id))
      wybranyModel_ = listaModeli_.empty() ? "" : listaModeli_.front().id;
  } catch (const std::exception& blad) {
    dziennik("models: {}", blad.what());
  }
  zmiany.powiadom();
}

const ModelInfo* StanAplikacji::model() const {
  const auto wybrany = std::ranges::find(listaModeli_, wybranyModel_, &ModelInfo::id);
  if (wybrany != listaModeli_.end()) return &*wybrany;
  return listaModeli_.empty() ? nullptr : &listaModeli_.front();
}

bool StanAplikacji::znaSlowa(const ModelInfo& model) const {
  // Until the resources have been read, the model is taken to know words.
  return model.id.starts_with("korund") || !zasoby_ || zasoby_->wagiParakeeta;
}

void StanAplikacji::ustawModel(std::string id) {
  if (wDrodze()) return;
  wybranyModel_ = std::move(id);
  zmiany.powiadom();
}

void StanAplikacji::pokaz(std::optional<std::string> nakladka) {
  nakladka_ = std::move(nakladka);
  zmiany.powiadom();
}

std::string StanAplikacji::kontekstZgloszenia() const {
  // std::visit needs an answer for every phase, so a new one without an overload here does not
  // compile.
  struct {
    const std::vector<std::string>& pliki;
    std::string operator()(const FazaPusta&) { return "start"; }
    std::string operator()(const FazaPraca& praca) {
      std::string tekst = praca.tekst;
      for (const std::string& plik : pliki)  // what they are called is nobody's business
        if (const auto gdzie = tekst.find(nazwa_pliku(plik)); gdzie != tekst.npos)
          tekst.replace(gdzie, nazwa_pliku(plik).size(), "…");
      return "praca (" + tekst + ")";
    }
    std::string operator()(const FazaSciezki&) { return "sciezki"; }
    std::string operator()(const FazaSynchro&) { return "synchro"; }
    std::string operator()(const FazaGotowe&) { return "edytor"; }
    std::string operator()(const FazaBlad&) { return "blad"; }
  } etap{pliki_};
  std::string wynik = fmt::format("etap: {}\ntryb: {}\n", std::visit(etap, faza_),
                                  tryb_ ? nazwaTrybu(*tryb_) : "-");
  if (const auto* gotowe = wFazie<FazaGotowe>()) {
    const Analiza& analiza = gotowe->otwartyProjekt.analiza;
    wynik += fmt::format("materiał: {:.0f}s\ncięć: {}\nprojekt: otwarty",
                         polowa_od_zera(analiza.duration), analiza.cuts.size());
  } else {
    wynik += "projekt: brak";
  }
  try {
    const OpisKomputera komputer = rdzen::opisKomputera();
    wynik += fmt::format("\nkomputer: {}, {} GB", komputer.procesor, komputer.pamiecGb);
  } catch (const std::exception&) {
  }
  return wynik;
}

QString dataWzgledna(double sekundy) {
  constexpr double od_1970_do_2001 = 978307200;
  const double teraz =
      std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
  // The argument counts from 2001 and the clock from 1970, hence the shift. A difference of 200000
  // s gives 3333 minutes, 55 hours and 2 days, so "2 days ago". A time in the future gives less
  // than 1 and reads "now".
  const auto minuty = nasycona<std::int64_t>((teraz - od_1970_do_2001 - sekundy) / 60);
  const std::int64_t godziny = minuty / 60, dni = godziny / 24;
  if (minuty < 1) return T("now");
  const auto ile = [](const char* tekst, std::int64_t n) { return T(tekst, {QString::number(n)}); };
  if (godziny < 1) return ile("{0} min ago", minuty);
  if (dni < 1) return ile("{0} hr ago", godziny);
  if (dni < 7) return dni == 1 ? T("1 day ago") : ile("{0} days ago", dni);
  // Divisions round down: 13 days are 1 week, 29 days 4 weeks, and 364 days 12 months.
  if (dni < 30) return ile("{0} wk ago", dni / 7);
  if (dni < 365) return ile("{0} mo ago", dni / 30);
  return dni / 365 == 1 ? T("1 yr ago") : ile("{0} yr ago", dni / 365);
}

}  // namespace muravel::interfejs
