/*
 * Decides which camera is seen when, as a plan of shots that each hold a start in source seconds
 * and a camera. The plan in force is part of the edit state, so undo covers it, while the choices
 * about cameras and microphones are kept here and make no undo step. What is shown is derived from
 * both: `planPokazany` filters the plan by those choices, puts camera 0 where a file has no
 * picture, and caches the result until `odswiez`. Edits work on the underlying plan and go through
 * `Historia::zmienKamery`; only loading and a first computed plan go in by `bezKroku`. `policz`
 * has the core work out a plan that follows the speaker, one run at a time, and merges it with
 * what was chosen by hand.
 */
#include "interface/model/kamery.h"

#include "interface/bridge/wywolania.h"

namespace muravel::interfejs {
namespace {

constexpr double bezKonca = std::numeric_limits<double>::infinity();

// A shot stores no end: it lasts until the next one starts, and the last one goes on for ever, so
// callers clip it with `std::min`.
double koniecUjecia(const std::vector<UjecieDto>& plan, std::size_t i) {
  return i + 1 < plan.size() ? plan[i + 1].od : bezKonca;
}

// The shot at a time; the first one also before it starts. Not for an empty plan.
std::size_t ujecieW(const std::vector<UjecieDto>& plan, double czas) {
  // The plan must be sorted by start. With starts 0, 5 and 9, time 5 finds the shot at 9 and steps
  // back to the one at 5: a shot owns its first instant, not its end.
  const auto dalsze = std::ranges::upper_bound(plan, czas, {}, &UjecieDto::od);
  return dalsze == plan.begin() ? 0 : static_cast<std::size_t>(dalsze - plan.begin()) - 1;
}

int kameraPlanu(const std::vector<UjecieDto>& plan, double czas) {
  return plan[ujecieW(plan, czas)].kamera;
}

// Where somebody has chosen another camera than the old program that choice stays; elsewhere the
// new one holds, but for remains of its shots that would only flash up.
std::vector<UjecieDto> zWyboremReki(const std::vector<UjecieDto>& moj,
                                    const std::vector<UjecieDto>& dawnyProgram,
                                    const std::vector<UjecieDto>& nowyProgram) {
  constexpr double najkrotszeUjecie = 2;  // seconds; the program makes none that is shorter
  std::set<double> chwile;
  // Between two neighbouring starts none of the three plans changes, so one look at each start is
  // enough. No plan may be empty here, since `kameraPlanu` reads a shot from each.
  for (const auto* plan : {&moj, &dawnyProgram, &nowyProgram})
    for (const UjecieDto& ujecie : *plan) chwile.insert(ujecie.od);

  std::vector<UjecieDto> razem;
  const auto dodaj = [](std::vector<UjecieDto>& plan, const UjecieDto& ujecie) {
    if (plan.empty() || plan.back().kamera != ujecie.kamera) plan.push_back(ujecie);
  };
  for (const double czas : chwile) {
    const int moja = kameraPlanu(moj, czas);
    const bool wybrana = moja != kameraPlanu(dawnyProgram, czas);
    dodaj(razem, {czas, wybrana ? moja : kameraPlanu(nowyProgram, czas)});
  }
  std::vector<UjecieDto> wynik;
  for (std::size_t i = 0; i < razem.size(); ++i) {
    // A dropped remnant leaves its time to the shot before it. Say the old program has camera 1
    // throughout, the user put camera 3 at 10 to 20, and the new one goes to camera 2 at 9.
    // Merged, that is 1 at 0, 2 at 9, 3 at 10, 2 at 20; the second lasts 1 s and isn't the user's,
    // so 1 runs on to 10.
    const bool mignie = koniecUjecia(razem, i) - razem[i].od < najkrotszeUjecie;
    if (i == 0 || !mignie || razem[i].kamera == kameraPlanu(moj, razem[i].od))
      dodaj(wynik, razem[i]);
  }
  return wynik;
}

// In or out of one set, and out of the other.
void przelacz(std::set<std::int32_t>& zbior, std::set<std::int32_t>& drugi, int kamera) {
  if (zbior.erase(kamera)) return;
  zbior.insert(kamera);
  drugi.erase(kamera);
}

}  // namespace

// The nine colours repeat: camera 9 looks like camera 0. The absolute value keeps a negative
// number inside the table, so -1 takes the colour of camera 1.
std::uint32_t barwaKamery(int kamera) {
  constexpr std::uint32_t barwy[] = {0xFF4CC7FF, 0xFFFF75BD, 0xFF33E6C7, 0xFFFFB342, 0xFF9499FF,
                                     0xFFFF997A, 0xFF9EEBFF, 0xFFF5B3EB, 0xFFBDC7DB};
  return barwy[static_cast<std::size_t>(std::abs(kamera)) % std::size(barwy)];
}

// Cuts the plan to a stretch, leaving out empty parts. For shots of camera 1 at 0 and camera 2 at
// 5, the stretch 3 to 8 gives camera 1 from 3 to 5 and camera 2 from 5 to 8. An empty plan or
// stretch gives nothing.
std::vector<WidzianeUjecie> ujeciaMiedzy(const std::vector<UjecieDto>& plan, double od, double to) {
  std::vector<WidzianeUjecie> wynik;
  for (std::size_t i = ujecieW(plan, od); i < plan.size() && od < to; ++i) {
    const double koniec = std::min(to, koniecUjecia(plan, i));
    if (od < koniec) wynik.push_back({plan[i].kamera, od, koniec});
    od = std::max(od, koniec);
  }
  return wynik;
}

QCoro::Task<> Kamery::wczytajKamery() {
  try {
    if (!rdzen::maSynchro(nagranie_.id())) co_return;
    kamery_ = co_await rdzen::kameryProjektu(zycie_, nagranie_.id());
    zgodne_ = rdzen::zgodneNagrania(nagranie_.id());
  } catch (const std::exception& blad) {
    otoczenie_.awaria("kamery", blad);
    co_return;
  }
  // The camera list is in place only now, and both `maMulticam` and the cached plan have to be
  // judged after it.
  odswiez();
  if (!maMulticam()) {
    otoczenie_.zmiany.powiadom();
    co_return;
  }
  if (const auto& montaz = nagranie_.projekt().montaz; montaz && montaz->plan)
    bezKroku(przyjmij(*montaz->plan));
  otoczenie_.odtwarzacz.przeplanuj();
  otoczenie_.zmiany.powiadom();
  // A computed plan is put in only where the speaker is followed and no shots were saved;
  // otherwise it is just remembered, to compare with and to go back to.
  policz(plan().ujecia->empty() && zaMowca() ? Wynik::zastosuj_bez_kroku : Wynik::zapamietaj);
}

// Takes over the choices at once but only returns the plan: the caller puts it into the edit
// state.
PlanUjec Kamery::przyjmij(const PlanKamerDto& zapisany) {
  ustawienia_ = {zapisany.kameraMikrofonu,
                 zapisany.kameraSzeroka,
                 {zapisany.kameryWylaczone.begin(), zapisany.kameryWylaczone.end()},
                 {zapisany.kameraSolo.begin(), zapisany.kameraSolo.end()}};
  odswiez();
  return {zapisany.kamery, zapisany.planOdlozony, zapisany.zaMowca};
}

std::optional<PlanKamerDto> Kamery::doZapisu() const {
  if (!maMulticam()) return std::nullopt;
  const PlanUjec plan = this->plan();
  const auto& [mikrofony, szeroka, wylaczone, solo] = ustawienia_;
  // The plan in force, not the raw one of the state, which may still be empty while the computed
  // plan stands in for it.
  return PlanKamerDto{.kamery = obowiazujacy(),
                      .kameraMikrofonu = mikrofony,
                      .kameraSzeroka = szeroka,
                      .kameryWylaczone = {wylaczone.begin(), wylaczone.end()},
                      .kameraSolo = {solo.begin(), solo.end()},
                      .zaMowca = plan.zaMowca,
                      .planOdlozony = *plan.planOdlozony};
}

// Undo can lead back to before the core had made its plan: then that one holds.
const std::vector<UjecieDto>& Kamery::obowiazujacy() const {
  // The function returns a reference, so the empty plan has to outlive the call.
  static const std::vector<UjecieDto> brak;
  const auto& kamery = montaz_.stan().kamery;
  if (kamery && !kamery->ujecia->empty()) return *kamery->ujecia;
  return zaMowca() && planProgramu_ ? *planProgramu_ : brak;
}

// Never empty: without a plan it is camera 0 from the start, so looking up a shot in it always
// works.
std::vector<UjecieDto> Kamery::ujecia() const {
  const auto& plan = obowiazujacy();
  return plan.empty() ? std::vector<UjecieDto>{{0, 0}} : plan;
}

void Kamery::zmienUjecia(std::vector<UjecieDto> ujecia) {
  PlanUjec nowy = plan();
  nowy.ujecia = std::move(ujecia);
  historia_.zmienKamery(std::move(nowy));
}

// Leaves the undo stacks alone and tells nobody; callers notify the player, and the saving where
// it is needed.
void Kamery::bezKroku(PlanUjec plan) {
  StanMontazu stan = montaz_.stan();
  stan.kamery = std::move(plan);
  montaz_.ustaw(std::move(stan));
}

// The edit may look different, though its plan is the same.
void Kamery::odswiez() {
  pokazany_.reset();
  montaz_.odswiez();
}

// These choices aren't part of the edit state, so there is no step to undo, but player, saving and
// listeners must hear of them as after an edit.
void Kamery::poUstawieniach() {
  odswiez();
  otoczenie_.odtwarzacz.przeplanuj();
  otoczenie_.doZapisu.powiadom();
  otoczenie_.zmiany.powiadom();
}

// --- What is shown

const std::vector<UjecieDto>& Kamery::planPokazany() const {
  static const std::vector<UjecieDto> brak;
  if (!maMulticam()) return brak;
  const auto& kamery = montaz_.stan().kamery;
  const std::uint64_t wersja = kamery ? kamery->ujecia.wersja() : 0;
  // The version covers only the shots in the state. Whatever else goes into the result, such as
  // the choices, the camera files and the computed plan, must be followed by `odswiez`, or the old
  // plan stays on show.
  if (!pokazany_ || pokazany_->ujecia != wersja) {
    const auto& [mikrofony, szeroka, wylaczone, solo] = ustawienia_;
    const auto widoczny =
        rdzen::planWidoczny(ujecia(), {.liczba_kamer = static_cast<std::uint32_t>(ile()),
                                       .kameryWylaczone = {wylaczone.begin(), wylaczone.end()},
                                       .kameraSolo = {solo.begin(), solo.end()},
                                       .kameraSzeroka = szeroka});
    pokazany_ = {wersja, zPokryciem(widoczny)};
  }
  return pokazany_->plan;
}

// Where a camera began a new file nothing is missing: sound only tells about when that was.
std::vector<UjecieDto> Kamery::zPokryciem(const std::vector<UjecieDto>& plan) const {
  constexpr double styk = 0.01;  // seconds
  std::vector<UjecieDto> wynik;
  const auto dodaj = [&](double od, int kamera) {
    // A shot that starts where the last one did leaves that one without length, so it goes; the
    // one before it may then have the same camera and simply runs on.
    if (!wynik.empty() && wynik.back().kamera != kamera && std::abs(wynik.back().od - od) < 1e-9)
      wynik.pop_back();
    if (wynik.empty() || wynik.back().kamera != kamera) wynik.push_back({od, kamera});
  };
  for (std::size_t i = 0; i < plan.size(); ++i) {
    const int kamera = plan[i].kamera;
    const double od = i == 0 ? 0 : plan[i].od;  // the first one also shows what lies before it
    // Camera 0 and numbers that stand for no camera in the list have no coverage to check and pass
    // unchanged.
    if (kamera <= 0 || kamera >= ile()) {
      dodaj(od, kamera);
      continue;
    }
    const double to = koniecUjecia(plan, i);
    auto [poczatek, koniec] = pokrycie(kamera);
    // Differences below `styk` are closed, so that no sliver of camera 0 appears: a shot from 3
    // with coverage from 3.006 starts at 3.
    if (std::abs(od - poczatek) < styk) poczatek = od;
    if (std::abs(to - koniec) < styk) koniec = to;
    // Up to three parts. A shot of camera 2 from 0 to 10 with coverage from 3 to 8 becomes camera
    // 0 at 0, camera 2 at 3 and camera 0 at 8.
    if (od < poczatek) dodaj(od, 0);
    if (std::max(od, poczatek) < std::min(to, koniec)) dodaj(std::max(od, poczatek), kamera);
    if (to > koniec) dodaj(std::max(od, koniec), 0);
  }
  return wynik;
}

Zasieg Kamery::pokrycie(int kamera) const {
  if (kamera == 0) return {0, bezKonca};  // stands in for the others
  const KameraInfo& k = kamery_[static_cast<std::size_t>(kamera)];
  if (k.sciezka.empty()) return {};  // its file is away
  // A moment in the file lies at `off` plus `s` times its file time: with `off` 10, `s` 1 and 60 s
  // of length the range is 10 to 70. An unknown length leaves the end open, and each matching
  // entry of `zgodne_` below can only narrow the range.
  Zasieg wynik{k.off, k.trwanie > 0 ? k.off + k.s * k.trwanie : bezKonca};
  for (const auto& [sciezka, zgodne] : zgodne_)
    if (sciezka == k.sciezkaDzwieku)
      wynik = {std::max(wynik.start, zgodne.start), std::min(wynik.end, zgodne.end)};
  return wynik;
}

std::optional<int> Kamery::kameraW(double czas) const {
  const auto& plan = planPokazany();
  if (plan.empty()) return std::nullopt;
  return kameraPlanu(plan, czas);
}

std::optional<int> Kamery::kameraPodGlowica() const {
  const auto czas = glowica_.rawTime();
  return czas ? kameraW(*czas) : std::nullopt;
}

// Only when one shot with a negative camera makes up the whole shown plan; a negative shot among
// others doesn't count.
bool Kamery::czernKamer() const {
  return planPokazany().size() == 1 && planPokazany().front().kamera < 0;
}

double Kamery::kameraMowi(int kamera, double czas) const {
  const auto k = static_cast<std::size_t>(kamera);
  const double i = std::floor(czas / krokAktywnosci_);
  // Also covers a plan not computed yet, a negative camera, which turns into a huge index, and a
  // time outside the table. With steps of 0.5 s, time 1.3 reads entry 2.
  if (k >= aktywnosc_.size() || !(i >= 0 && i < static_cast<double>(aktywnosc_[k].size())))
    return 0;
  return aktywnosc_[k][static_cast<std::size_t>(i)];
}

std::vector<Kamery::Kawalek> Kamery::kawalkiKamer(const Seg& seg,
                                                  const std::string& glownyPlik) const {
  const double poczatek = nagranie_.czas(seg.r0), koniec = nagranie_.czas(seg.r1);
  const auto& plan = planPokazany();
  if (plan.empty()) return {{glownyPlik, poczatek, koniec - poczatek}};

  std::vector<Kawalek> wynik;
  for (const auto& [kamera, od, to] : ujeciaMiedzy(plan, poczatek, koniec)) {
    Kawalek kawalek{glownyPlik, od, to - od};
    if (kamera > 0 && kamera < ile()) {
      const KameraInfo& k = kamery_[static_cast<std::size_t>(kamera)];
      // The reverse of the sum in `pokrycie`: with `off` 2 and `s` 1, source second 12 is second
      // 10 of the camera's file. The length stays in source seconds. Camera 0 and negative numbers
      // keep the main file.
      kawalek = {k.sciezka, (od - k.off) / k.s, to - od};
    }
    wynik.push_back(std::move(kawalek));
  }
  return wynik;
}

// --- Edits of the plan

void Kamery::wybierzKamere(int kamera) {
  const auto czas = glowica_.rawTime();
  if (!maMulticam() || kamera < 0 || kamera >= ile() || !czas) return;
  const bool gra = glowica_.playing();
  otoczenie_.log("kamera {} w {:.2f} ({})", kamera, *czas, gra ? "przełącz" : "podmień");
  // Changes `ujecia()` and not the shown plan, so that switched-off cameras and gaps in coverage,
  // which are only derived, don't get written into the edit.
  zmienUjecia(gra ? rdzen::planPrzelacz(ujecia(), *czas, kamera)
                  : rdzen::planPodmien(ujecia(), *czas, kamera));
}

void Kamery::przelaczZaMowca() {
  if (!maMulticam() || liczy_) return;
  PlanUjec nowy = plan();
  // Both plans are kept, one in force and one put aside, so switching there and back brings the
  // same shots again. Only an empty one needs filling: camera 0 for the manual plan, the computed
  // plan for the other.
  std::swap(nowy.ujecia, nowy.planOdlozony);
  nowy.zaMowca = !nowy.zaMowca;
  if (nowy.ujecia->empty()) {
    if (!nowy.zaMowca)
      nowy.ujecia = std::vector<UjecieDto>{{0, 0}};
    else if (planProgramu_)
      nowy.ujecia = *planProgramu_;
  }
  const bool policzony = !nowy.ujecia->empty();
  historia_.zmienKamery(std::move(nowy));
  // The step is already made, with an empty plan. The result counts as a first one in
  // `policzProgram` and goes in without a step, so one undo takes back the whole switch.
  if (!policzony) policz(Wynik::zastosuj);
}

void Kamery::przywrocPlanProgramu() {
  if (maMulticam() && planProgramu_) zmienUjecia(*planProgramu_);
}

bool Kamery::planZmienionyReka() const {
  // Starts may differ by a millionth of a second, and a different number of shots counts as a
  // change.
  return zaMowca() && planProgramu_ &&
         !std::ranges::equal(*planProgramu_, obowiazujacy(), [](const auto& a, const auto& b) {
           return a.kamera == b.kamera && std::abs(a.od - b.od) <= 1e-6;
         });
}

void Kamery::usunKlipyObrazu() {
  if (!maMulticam() || wybor_.obraz().empty()) return;
  std::vector<UjecieDto> nowe = ujecia();
  for (const Zasieg& zakres : wybor_.obraz()) {
    // The camera is looked up, and the replacement's coverage checked, at the middle of the
    // stretch only.
    const double srodek = zakres.start + (zakres.end - zakres.start) / 2;
    const int teraz = kameraW(srodek).value_or(0);
    int inna = teraz;
    // Goes round from the camera after the present one: with four cameras and 2 on show it tries
    // 3, 0, 1 and then 2 itself. If none is on and covers the middle, the camera stays.
    for (int i = 1; i <= ile(); ++i) {
      const int kamera = (teraz + i) % ile();
      const auto [od, ku] = pokrycie(kamera);
      if (!wlaczona(kamera) || srodek < od || srodek >= ku) continue;
      inna = kamera;
      break;
    }
    nowe = rdzen::planUstaw(nowe, zakres, inna);
  }
  zmienUjecia(std::move(nowe));
}

// --- The plan that follows the speaker

void Kamery::policz(Wynik wynik) {
  if (!maMulticam()) return;
  if (liczy_) {
    // Requests that come during a run shrink to one, which keeps the greatest `Wynik` asked for.
    ponownie_ = std::max(ponownie_.value_or(Wynik::zapamietaj), wynik);
  } else {
    uruchom(policzProgram(wynik));
  }
}

QCoro::Task<> Kamery::policzProgram(Wynik wynik) {
  // Set before the first wait, so that a `policz` meanwhile queues up instead of starting a second
  // run.
  liczy_ = true;
  otoczenie_.zmiany.powiadom();
  const auto wersja = [this] { return montaz_.stan().kamery ? plan().ujecia.wersja() : 0; };
  const std::uint64_t przed = wersja();
  try {
    const ZaMowcaDto program = co_await rdzen::policzZaMowca(zycie_, nagranie_.id(), *doZapisu());
    // The former program is needed below: only against it can be told which shots the user chose.
    const auto dawny = std::exchange(planProgramu_, program.plan.kamery);
    odswiez();
    aktywnosc_ = program.aktywnosc;
    krokAktywnosci_ = program.krok;
    auto& mikrofony = ustawienia_.kameraMikrofonu;  // the user's own choices stay
    for (const auto& para : program.plan.kameraMikrofonu)
      if (std::ranges::find(mikrofony, para.first, [](auto& p) { return p.first; }) ==
          mikrofony.end())
        mikrofony.push_back(para);

    const bool pierwszy = zaMowca() && plan().ujecia->empty();  // also after undo: no edit
    const bool edytowano = wersja() != przed;                   // meanwhile
    // A first plan always goes in. A later one needs a request to apply it, a former program to
    // compare with, and a plan nobody touched during the wait; otherwise it is only remembered in
    // `planProgramu_`.
    if (pierwszy || (wynik != Wynik::zapamietaj && dawny && !edytowano)) {
      PlanUjec nowy = plan();
      nowy.ujecia = pierwszy ? *planProgramu_ : zWyboremReki(ujecia(), *dawny, *planProgramu_);
      if (wynik == Wynik::zastosuj && !pierwszy) {
        historia_.zmienKamery(std::move(nowy));
      } else {
        bezKroku(std::move(nowy));
        otoczenie_.odtwarzacz.przeplanuj();
        otoczenie_.doZapisu.powiadom();
      }
    }
  } catch (const std::exception& blad) {
    otoczenie_.awaria("kamera za mówcą", blad);
  }
  // Reached after a failure too, so an error doesn't block later runs. It must precede the last
  // line, or the waiting request would merely be queued again.
  liczy_ = false;
  otoczenie_.zmiany.powiadom();
  if (const auto dalej = std::exchange(ponownie_, std::nullopt)) policz(*dalej);
}

// --- Choices

bool Kamery::wlaczona(int kamera) const {
  const auto& solo = ustawienia_.kameraSolo;
  // While any camera is solo, only the solo set counts and the switched-off set is ignored.
  return solo.empty() ? !ustawienia_.kameryWylaczone.contains(kamera) : solo.contains(kamera);
}

void Kamery::przelaczWylaczenieKamery(int kamera) {
  if (!maMulticam()) return;
  przelacz(ustawienia_.kameryWylaczone, ustawienia_.kameraSolo, kamera);
  poUstawieniach();
}

void Kamery::przelaczSoloKamery(int kamera) {
  if (!maMulticam()) return;
  przelacz(ustawienia_.kameraSolo, ustawienia_.kameryWylaczone, kamera);
  poUstawieniach();
}

void Kamery::ustawKamereSzeroka(int kamera) {
  if (!maMulticam()) return;
  auto& szeroka = ustawienia_.kameraSzeroka;
  // Choosing the same camera again takes the choice back. The shown plan follows at once, a
  // recomputed one later, as the choices go to the core with `doZapisu`.
  szeroka = szeroka == kamera ? std::nullopt : std::optional(kamera);
  poUstawieniach();
  if (zaMowca()) policz(Wynik::zastosuj);
}

void Kamery::ustawMikrofonKamery(std::int32_t trackID, int kamera) {
  if (!maMulticam()) return;
  auto& mikrofony = ustawienia_.kameraMikrofonu;
  const auto wpis = std::ranges::find(mikrofony, trackID, [](auto& p) { return p.first; });
  if (wpis != mikrofony.end())
    wpis->second = kamera;
  else
    mikrofony.emplace_back(trackID, kamera);
  // No `odswiez` here: the shown plan doesn't depend on microphones, only the computed one does.
  otoczenie_.doZapisu.powiadom();
  if (zaMowca()) policz(Wynik::zastosuj);
}

// --- Stretches of picture

std::optional<Zasieg> Kamery::klipObrazu(int kamera, double x) const {
  const ListaFragmentow& segments = montaz_.segments();
  const auto czas = segments.rawTime(x);
  if (!czas) return std::nullopt;
  const Seg& seg = segments[segments.fragmentDo(x)];
  for (const auto& [ta, od, to] :
       ujeciaMiedzy(planPokazany(), nagranie_.czas(seg.r0), nagranie_.czas(seg.r1)))
    if (ta == kamera && od <= *czas && *czas < to) return Zasieg{od, to};
  return std::nullopt;
}

void Kamery::kliknijObraz(int kamera, double x, Zaznacz jak) {
  const auto klip = klipObrazu(kamera, x);
  if (!klip) {
    // A click beside the camera's clips clears the pieces selected as well as the picture.
    wybor_.wybierz(std::nullopt);
    wybor_.ustawWielo({});
    return wybor_.ustawObraz({});
  }
  std::vector<Zasieg> obraz = wybor_.obraz();
  if (jak == Zaznacz::tylko) {
    obraz = {*klip};
  } else {
    // Clips are recognised by their start alone. One already selected is taken out first; `dodaj`
    // puts it back, while the remaining mode leaves it out and so toggles.
    const auto ten = [&](const Zasieg& z) { return std::abs(z.start - klip->start) < 1e-6; };
    const bool byl = std::erase_if(obraz, ten) > 0;
    if (!byl || jak == Zaznacz::dodaj) obraz.push_back(*klip);
  }
  wybor_.ustawObraz(std::move(obraz));
}

void Kamery::zgasZaznaczenieObrazu() {
  if (!wybor_.obraz().empty()) wybor_.ustawObraz({});
}

}  // namespace muravel::interfejs
