/*
 * Builds the export window and carries out the export that is chosen there. `oknoEksportu` wraps
 * `TrescOkna`, which makes a tile for each format and for each editing program found; the model
 * says which of them can be had and why not. A click closes the window first and then calls the
 * matching action. `zapiszEksport` is the other half: it asks for a file or folder, works out the
 * target and waits for the model to export.
 */
#include "interface/edytor/okno_eksportu.h"

#include <QDir>
#include <QFileInfo>
#include <QPainter>
#include <map>

#include "interface/kontrolki/napisy.h"
#include "interface/kontrolki/pliki.h"
#include "interface/kontrolki/tafla.h"
#include "interface/kontrolki/uklad.h"
#include "interface/malarze/szklo.h"
#include "interface/stan/l10n.h"
#include "wspolne/formaty.h"

namespace muravel::interfejs {
namespace {

// The headings, by FormatEksportu::Grupa.
constexpr const char* grupy[] = {"VIDEO", "AUDIO", "TIMELINE"};

QString qt(std::string_view tekst) { return QString::fromUtf8(tekst); }

// An unknown depth counts as 24 bits, and others are rounded up to a usual one: 20 becomes 24, and
// anything above 24 becomes 32.
QString opisWav(const Nagranie::Media& media) {
  const int bity = !media.bityProbki         ? 24
                   : *media.bityProbki <= 16 ? 16
                   : *media.bityProbki <= 24 ? 24
                                             : 32;
  return QString("%1-bit %2").arg(bity).arg(qt(nazwa_kanalow(media.kanaly)));
}

// Title over subtitle. What can't be had is dimmed, and tells why.
class KafelEksportu : public Kontrolka {
 public:
  struct Opis {
    QString tytul, podtytul;
    QColor akcent;
    std::function<void()> klik;  // none: it can't be chosen
    QString dymek;
    bool wybrany = false;
    bool pelny = false;  // filled with its accent
    QSize rozmiar{86, 62};
  };
  // The size is read here alone; a later `ustaw` doesn't change it. A width of 0 leaves the width
  // to the layout.
  explicit KafelEksportu(Opis opis) {
    setFixedHeight(opis.rozmiar.height());
    if (opis.rozmiar.width() > 0) setFixedWidth(opis.rozmiar.width());
    ustaw(std::move(opis));
  }
  // Exchanges the whole description in place, so a tile can change between available and blocked
  // without being made anew. Whether it is enabled follows from `klik` alone.
  void ustaw(Opis opis) {
    opis_ = std::move(opis);
    setToolTip(opis_.dymek);
    setAccessibleName(opis_.tytul + " " + opis_.podtytul);
    aktywna(opis_.klik != nullptr);
    update();
  }
  void kliknij() override { zawolaj(opis_.klik); }

 protected:
  void paintEvent(QPaintEvent*) override {
    QPainter p(this);
    p.setRenderHint(QPainter::Antialiasing);
    const double krycie = isEnabled() ? 1 : 0.4;
    malujPlyte(p, rect(), 14, wypelnienie(krycie));
    if (opis_.wybrany) {
      p.setPen(QPen(opis_.akcent, 1.4));
      p.setBrush(Qt::NoBrush);
      p.drawRoundedRect(QRectF(rect()).adjusted(0.7, 0.7, -0.7, -0.7), 13.3, 13.3);
    } else {
      malujRant(p, rect(), 14, krycie);
    }
    // The title is cut to 6 px from the sides, while the subtitle may use 2 px more on each side.
    const double w = width() - 12;
    Tekst(opis_.tytul, Typo::strong(kryjaca(Barwy::tekst, krycie)), {w, 1})
        .maluj(p, {6, height() / 2.0 - 18, w, 18}, Qt::AlignCenter);
    // White on a filled tile, the accent on others that can be chosen, quiet otherwise. Then the
    // size shrinks in proportion: in a tile of 86 px there are 78 for the text, so one of 104 px
    // is set at three quarters of its size.
    StylTekstu styl = Typo::murv(11, opis_.pelny   ? QColor(Qt::white)
                                     : isEnabled() ? opis_.akcent
                                                   : kryjaca(Barwy::tekstCichy, 0.5));
    // Names of programs are shown whole.
    styl.rozmiar *= std::min(1.0, (w + 4) / Tekst(opis_.podtytul, styl).szerokosc());
    Tekst(opis_.podtytul, styl, {.wiersze = 1})
        .maluj(p, {4, height() / 2.0 + 2, w + 4, 16}, Qt::AlignCenter);
    if (widacFokus()) malujFokus(p, rect(), 14);
  }

 private:
  QColor wypelnienie(double krycie) const {
    const double jasnosc = wcisnieta() ? 0.12 : podKursorem() ? 0.07 : 0;
    // A chosen tile keeps its fill under the pointer and when pressed; the lightening reaches the
    // other two kinds.
    if (opis_.wybrany) return kryjaca(opis_.akcent, 0.2);
    if (opis_.pelny) return mieszanka(opis_.akcent, Qt::white, jasnosc);
    // The accent of the subtitle can be read on black at best.
    return nalozona(biel(jasnosc), czern(0.5 * krycie));
  }

  Opis opis_;
};

Napis* uwaga(const QString& tekst, QColor kolor) {
  return new Napis({.tekst = tekst, .styl = Typo::small(kolor), .wiersze = 0});
}

// Two tiles of equal width, of which the model's current choice is marked. The model is held by
// reference and has to outlive them; `odNowa` is copied into each click, since the parameter is
// gone by then.
void przelacznikSposobu(QVBoxLayout& pion, ModelEdytora& model, QColor akcent,
                        std::function<void()> odNowa) {
  const auto klipow = model.nagranie.projekt().info.klipy.size();
  pion.addWidget(new Napis(T("{0} clips on the timeline", {QString::number(klipow)}).toUpper(),
                           Typo::murv(11, Barwy::tekstCichy, 700)));
  auto* const rzad = new QHBoxLayout;
  rzad->setSpacing(8);
  const auto sposob = [&](const QString& tytul, const QString& opis, bool osobno) {
    rzad->addWidget(new KafelEksportu({.tytul = tytul,
                                       .podtytul = opis,
                                       .akcent = akcent,
                                       .klik =
                                           [&model, osobno, odNowa] {
                                             // The choice has to be stored before the rebuild,
                                             // which reads it to decide what tile is marked.
                                             model.eksport.osobnePliki = osobno;
                                             odNowa();
                                           },
                                       .wybrany = model.eksport.osobnePliki == osobno,
                                       .rozmiar = {0, 56}}),
                    1);
  };
  sposob(T("one file"), T("the entire narrative in timeline order"), false);
  sposob(T("separate files"), T("one file per clip, each at its own quality"), true);
  pion.addLayout(rzad);
}

// The content, made anew when the way to write several clips changes.
class TrescOkna : public QWidget {
 public:
  TrescOkna(ModelEdytora& model, Tryb tryb, AkcjeEksportu akcje)
      : model_(model), tryb_(tryb), akcent_(akcentLit(tryb)), akcje_(std::move(akcje)) {
    setFixedWidth(512);
    // The layout must exist before `zbuduj`, which swaps its single item.
    uklad(this);
    zbuduj();
    // News from the programs refreshes their tiles in place. The rest of the window stays as it
    // is, so nothing jumps under the pointer.
    Most::wspolny().zmiany.sluchaj(zycie_, [this] {
      for (const auto& [program, kafel] : wysylka_) kafel->ustaw(opisWysylki(program));
    });
  }

 private:
  // Puts together the new content in full and exchanges it for the old at the end. It runs once
  // from the constructor, and again from a click on one of the tiles it made, which are then part
  // of the old content.
  void zbuduj() {
    auto* const srodek = new QWidget;
    auto* const pion = uklad(srodek, 12);
    pion->addWidget(naglowekOkna(T("Export"), akcje_.zamknij));
    const bool wieleKlipow = model_.nagranie.projekt().info.klipy.size() > 1;
    if (wieleKlipow) przelacznikSposobu(*pion, model_, akcent_, [this] { zbuduj(); });
    // A clip without a path is looked up by its name. This is a warning for each missing file and
    // blocks no tile.
    for (const KlipInfo& klip : model_.nagranie.projekt().info.klipy)
      if (const QFileInfo plik(qt(klip.sciezka.value_or(klip.nazwa))); !plik.exists())
        pion->addWidget(uwaga(T("“{0}” is not there any more: it was moved or deleted, or its "
                                "drive is not connected.",
                                {plik.fileName()}),
                              Barwy::ostrzezenie));
    if (model_.eksport.odsluchOdcinaSciezki())
      pion->addWidget(
          uwaga(T("Only the tracks you can hear (solo / unmuted) will be exported, just like in "
                  "playback. XML timelines keep all tracks of the source file."),
                Barwy::ostrzezenie));
    pion->addWidget(
        uwaga(wieleKlipow ? T("Output quality matches the highest-quality clip in the project to "
                              "minimize data loss.")
                          : T("Output quality matches your source material to minimize data loss."),
              Barwy::tekstCichy));
    constexpr int wRzedzie = 5;
    QHBoxLayout* rzad = nullptr;
    std::optional<FormatEksportu::Grupa> grupa;
    // A new row begins with each group and after five tiles. `grupa` is empty at first, so the
    // first format makes a row before `rzad` is used. Seven formats of one group give a heading, a
    // row of five and a row of two. Formats of a group have to stand together in the table, or its
    // heading would come twice.
    for (const FormatEksportu& format : formaty_eksportu) {
      if (grupa != format.grupa || rzad->count() == wRzedzie) {
        if (rzad) rzad->addStretch(1);
        // The exchange returns the group before this one: if it is the same, the row was merely
        // full and needs no heading.
        if (std::exchange(grupa, format.grupa) != format.grupa)
          pion->addWidget(new Napis(T(grupy[format.grupa]), Typo::murv(11, akcent_, 700)));
        pion->addLayout(rzad = new QHBoxLayout);
        rzad->setSpacing(8);
      }
      rzad->addWidget(kafel(format));
    }
    // These go on in the row of the last format, so the table must not be empty and has to end
    // with the timelines. On a rebuild the new tile takes the old one's place in `wysylka_`, for
    // the listener to reach it.
    for (const ProgramMostu program : programyMostu)  // both are timelines
      if (Most::wspolny().istniejeTu(program))
        rzad->addWidget(wysylka_[program] = new KafelEksportu(opisWysylki(program)));
    rzad->addStretch(1);
    // Null on the first build. The old content may hold the tile whose click is still running,
    // hence `deleteLater`; the layout item belongs to nobody once taken and is deleted here.
    if (QLayoutItem* const stary = layout()->takeAt(0)) {
      stary->widget()->deleteLater();
      delete stary;
    }
    layout()->addWidget(srodek);
  }

  // A format that the model lists as unavailable gets no click, and the reason as its tooltip. An
  // empty subtitle in the table is filled with the depth and channels of the recording.
  KafelEksportu* kafel(const FormatEksportu& format) {
    const auto& niedostepne = model_.eksport.niedostepne();
    const auto powod = niedostepne.find(std::string(format.rodzaj));
    const bool mozna = powod == niedostepne.end();
    return new KafelEksportu(
        {.tytul = qt(format.tytul),
         .podtytul =
             format.podtytul.empty() ? opisWav(model_.nagranie.media()) : qt(format.podtytul),
         .akcent = akcent_,
         .klik = mozna ? std::function([this, rodzaj = std::string(format.rodzaj)] {
           const AkcjeEksportu akcje = akcje_;  // closing takes this window away
           // Closing comes first, so the question where to save doesn't appear behind this window.
           akcje.zamknij();
           akcje.zapisz(rodzaj);
         })
                       : nullptr,
         .dymek = mozna ? QString() : powod->second});
  }

  // Called for the first build and again on each change of the programs, so it asks for the state
  // anew. Blocked: dimmed, with the reason as tooltip. Otherwise the tile is filled, and its
  // tooltip names the open project, or the program if no project name is known.
  KafelEksportu::Opis opisWysylki(ProgramMostu program) {
    const QString nazwa = nazwaProgramu(program);
    const auto powod = model_.eksport.mostZablokowany(program);
    if (powod) return {.tytul = nazwa, .podtytul = T("send"), .akcent = akcent_, .dymek = *powod};
    const QString projekt = Most::wspolny().nazwaProjektu(program).value_or(nazwa);
    return {.tytul = nazwa,
            .podtytul = T("send"),
            .akcent = akcent(tryb_),
            .klik =
                [this, program] {
                  const AkcjeEksportu akcje = akcje_;
                  akcje.zamknij();
                  akcje.wyslij(program);
                },
            .dymek = T("new timeline in {0}", {projekt}),
            .pelny = true};
  }

  ModelEdytora& model_;
  const Tryb tryb_;
  const QColor akcent_;
  AkcjeEksportu akcje_;
  std::map<ProgramMostu, KafelEksportu*> wysylka_;  // the tiles that send
  Zycie zycie_;
};

}  // namespace

// `akcje` is copied and not moved: the same call also reads `akcje.zamknij`, and the order in
// which arguments are evaluated isn't fixed.
QWidget* oknoEksportu(QWidget& gdzie, ModelEdytora& model, Tryb tryb, AkcjeEksportu akcje) {
  return new Tafla(new TrescOkna(model, tryb, akcje), akcje.zamknij, {24, 22, 24, 22}, &gdzie);
}

// A kind that isn't in the table counts as a film and gets "mov".
std::string rozszerzenieEksportu(std::string_view rodzaj) {
  const FormatEksportu* format = format_eksportu(rodzaj);
  return std::string(format ? format->rozszerzenie : "mov");
}

namespace {

// The files of single clips begin with the name of the whole. One that no file there begins with
// yet, so that an earlier export stays as it is.
QString wolnaNazwa(const QDir& folder, const QString& nazwa) {
  // Hidden and system files count too, since they could be overwritten just as well.
  const QStringList zajete = folder.entryList(QDir::AllEntries | QDir::Hidden | QDir::System);
  const auto zajeta = [&](const QString& poczatek) {
    return std::ranges::any_of(zajete, [&](const QString& plik) {
      // With "film_1.mov" there, "Film" is taken and "Film 2" comes next. "Filmy_1.mov" doesn't
      // count, because the underscore has to follow the name.
      return plik.startsWith(poczatek + "_", Qt::CaseInsensitive);
    });
  };
  QString wolna = nazwa;
  for (int nr = 2; zajeta(wolna); ++nr) wolna = QString("%1 %2").arg(nazwa).arg(nr);
  return wolna;
}

}  // namespace

// `rodzaj` is taken by value because the coroutine goes on after the caller's string may be gone.
// The references have to stay valid until it ends.
QCoro::Task<> zapiszEksport(Zycie& zycie, QWidget* okno, ModelEdytora& model, std::string rodzaj) {
  const QString rozszerzenie = QString::fromStdString(rozszerzenieEksportu(rodzaj));
  const QString nazwa = QString::fromStdString(model.eksport.domyslnaNazwa());
  // The setting may still be on from a project with several clips, so a single clip is checked
  // for. It is read once, before the question, so that question and target agree even if it
  // changes meanwhile.
  const bool osobno = model.eksport.osobnePliki && model.nagranie.projekt().info.klipy.size() > 1;
  PytanieOPliki pytanie{
      .co = osobno ? PytanieOPliki::Co::folder : PytanieOPliki::Co::nowy,
      .tytul =
          osobno ? T("Choose a folder. Each clip will be saved as a separate file.") : T("Export"),
      .opisRozszerzen = rozszerzenie.toUpper(),
      .rozszerzenia = {rozszerzenie},
      .nazwa = nazwa + "." + rozszerzenie};
  if (osobno) pytanie.rozszerzenia.clear();
  const std::vector<std::string> wybrane = co_await wybierzPliki(zycie, okno, std::move(pytanie));
  // Nothing was chosen: leave without exporting.
  if (wybrane.empty()) co_return;
  std::filesystem::path cel = wybrane.front();
  if (osobno) {
    const QDir folder(QString::fromStdString(wybrane.front()));
    // The answer was a folder, so the name that the clips' files share is added: "Film.mov", or
    // "Film 2.mov" if that beginning is taken.
    cel /= (wolnaNazwa(folder, nazwa) + "." + rozszerzenie).toStdString();
  }
  co_await model.eksport.eksportuj(rodzaj, cel);
}

}  // namespace muravel::interfejs
