#include "interface/stan/l10n.h"

#include <QLocale>
#include <QRegularExpression>
#include <unordered_map>

#include "interface/podstawy/bledy.h"
#include "wspolne/tekst.h"
#include "wspolne/teksty_bledow.h"

namespace muravel::interfejs {
namespace {

Jezyk jezykSystemu() {
  return QLocale::system().name().startsWith("pl", Qt::CaseInsensitive) ? Jezyk::polski
                                                                        : Jezyk::angielski;
}

Jezyk& wybrany() {
  static Jezyk jezyk = jezykSystemu();
  return jezyk;
}

// Where English shows something else than the source text.
const char* poAngielsku(std::string_view tekst) {
  static constexpr std::pair<std::string_view, const char*> inne[] = {
      {"{0} clips joined · {1} cuts", "{0} clips joined, {1} cuts"},
      {"{0} files · one per clip", "{0} files, one per clip"},
      {"saved {0} · {1}{2}", "saved {0}, {1}{2}"},
      {"{0} · suggested removal · Esc cancels", "{0}, suggested removal, Esc cancels"},
      {"silence only · {0}", "silence only, {0}"},
      {"{0}×{1} · {2} fps · preview decoding resolution; lower values reduce CPU usage",
       "{0}×{1}, {2} fps, preview decoding resolution; lower values reduce CPU usage"},
      {"⌫  {0} · delete · Esc", "⌫  {0}, delete, Esc"},
      {" · confidence {0}%", ", confidence {0}%"},
      {" · manual cut", ", manual cut"},
      {" · trimmed recording edge", ", trimmed recording edge"},
      {"removed {0}{1} · click and press ⌫ to restore",
       "removed {0}{1}, click and press ⌫ to restore"},
      {"inserted pause {0} · click and press ⌫ to remove",
       "inserted pause {0}, click and press ⌫ to remove"},
      {"{0} of material without speech remains · click and press ⌫ to remove",
       "{0} of material without speech remains, click and press ⌫ to remove"},
      {"uploading training material · {0} projects", "uploading training material, {0} projects"},
      {"opens this sheet · Esc closes", "opens this sheet, Esc closes"},
      {"{0} clips as one narrative, in the order above (many)",
       "{0} clips as one narrative, in the order above"},
      {"{0} files recorded at the same time, matched by sound (many)",
       "{0} files recorded at the same time, matched by sound"},
  };
  const auto znaleziony =
      std::ranges::find(inne, tekst, [](const auto& para) { return para.first; });
  return znaleziony == std::end(inne) ? nullptr : znaleziony->second;
}

// In one pass: what an argument says is never taken for a placeholder.
QString wypelniony(const QString& szablon, const QStringList& argumenty) {
  static const QRegularExpression miejsce("\\{(\\d+)\\}");
  QString wynik;
  qsizetype skopiowane = 0;
  for (auto miejsca = miejsce.globalMatch(szablon); miejsca.hasNext();) {
    const auto trafienie = miejsca.next();
    bool liczba = false;
    const int numer = trafienie.capturedView(1).toInt(&liczba);
    if (!liczba || numer >= argumenty.size()) continue;
    wynik += QStringView(szablon).sliced(skopiowane, trafienie.capturedStart() - skopiowane);
    wynik += argumenty[numer];
    skopiowane = trafienie.capturedEnd();
  }
  wynik += QStringView(szablon).sliced(skopiowane);
  return wynik;
}

// "Cannot open “{0}”." as a pattern that finds what stands in place of {0}.
QRegularExpression wzorzec(const char* szablon) {
  QString wzor = QRegularExpression::escape(QString::fromUtf8(szablon));
  wzor.replace(QRegularExpression("\\\\\\{\\d\\\\\\}"), "(.*?)");
  return QRegularExpression(QRegularExpression::anchoredPattern("(?:analiza: )?" + wzor),
                            QRegularExpression::DotMatchesEverythingOption);
}

// What the core says of a failure, and what the user reads: some of it is Polish.
const std::vector<std::pair<const char*, const char*>>& bledyRdzenia() {
  static const auto wszystkie = [] {
    std::vector<std::pair<const char*, const char*>> wynik;
    for (const char* szablon : teksty_bledow::wszystkie) wynik.emplace_back(szablon, szablon);
    wynik.insert(
        wynik.end(),
        {{"brak urządzenia wyjścia dźwięku",
          "There is no sound output: connect headphones or speakers and play again."},
         {"nie ma projektu {0}", "This project is not there any more."},
         {"Ten projekt nie ma zapisanej analizy. Wrzuć materiał jeszcze raz.",
          "This project has no saved analysis. Drop its recording again."},
         {"„{0}” nie jest już dostępny. Plik został przeniesiony, usunięty albo leży na odpiętym "
          "dysku.",
          "“{0}” is not there any more: it was moved or deleted, or its drive is not connected."},
         {"„{0}” leży na miejscu, ale system nie pozwala go czytać.",
          "“{0}” is there, but the system does not allow reading it."},
         {"„{0}” leży na miejscu, ale nie da się go otworzyć: {1}",
          "“{0}” is there, but cannot be opened.\nReason: {1}"},
         {"biblioteka: zły JSON: {0}", "The files of this project are damaged.\nReason: {0}"},
         {"biblioteka: {0}", "The projects folder cannot be used.\nReason: {0}"},
         {"zapis: {0}", "The sound could not be written.\nReason: {0}"}});
    return wynik;
  }();
  return wszystkie;
}

}  // namespace

Jezyk jezyk() { return wybrany(); }

void ustawJezyk(std::string_view wartosc) {
  wybrany() = wartosc == "pl" ? Jezyk::polski : wartosc == "en" ? Jezyk::angielski : jezykSystemu();
}

QString T(std::string_view tekst, const QStringList& argumenty) {
  const char* inny = jezyk() == Jezyk::polski ? poPolsku(tekst) : poAngielsku(tekst);
  const QString szablon = inny ? QString::fromUtf8(inny) : QString::fromUtf8(tekst);
  return argumenty.isEmpty() ? szablon : wypelniony(szablon, argumenty);
}

QStringList tekstyQt(const std::vector<std::string>& teksty) {
  QStringList wynik;
  for (const std::string& tekst : teksty) wynik += QString::fromStdString(tekst);
  return wynik;
}

QString tekstBleduRdzenia(const std::exception& blad) {
  const auto* do_pokazania = dynamic_cast<const BladDoPokazania*>(&blad);
  std::string_view tekst = do_pokazania ? std::string_view(do_pokazania->tekst()) : blad.what();
  tekst = tekst.substr(0, tekst.find("\nStack backtrace:"));
  return tlumaczBladRdzenia(przyciety(tekst));
}

QString tlumaczBladRdzenia(std::string_view tekst) {
  const QString calosc = QString::fromUtf8(tekst);
  for (const auto& [rdzen, szablon] : bledyRdzenia()) {
    const auto trafienie = wzorzec(rdzen).match(calosc);
    if (!trafienie.hasMatch()) continue;
    QStringList argumenty = trafienie.capturedTexts().sliced(1);
    // What a text ends with is the reason, in the words of the system or of FFmpeg.
    if (std::string_view(rdzen).ends_with('}'))
      argumenty.back() = T(argumenty.back().toStdString());
    return T(szablon, argumenty);
  }
  return T(tekst);
}

QString etapPoLudzku(std::string_view etap) {
  const auto reszta = [&](std::string_view poczatek) {
    return QString::fromUtf8(etap.substr(poczatek.size())).remove(u'…');
  };
  if (etap.starts_with("extracting track "))
    return T("extracting track {0}", {reszta("extracting track ")});
  if (etap.starts_with("extracting ")) return T("extracting {0}", {reszta("extracting ")});
  if (etap.starts_with("placing ") && etap != "placing tracks on the timeline…")
    return T("placing {0}…", {reszta("placing ")});

  static const std::unordered_map<std::string_view, const char*> etapyRdzenia = {
      {"wczytywanie dźwięku", "loading audio"},
      {"przygotowanie modelu mowy", "preparing the speech model"},
      {"transkrypcja", "transcribing"},
      {"cechy akustyczne", "listening"},
      {"liczenie cięć", "finding cuts"},
      {"szczyty fali", "drawing the waveform"},
      {"gotowe", "done"},
  };
  const auto znany = etapyRdzenia.find(etap);
  return T(znany == etapyRdzenia.end() ? etap : znany->second);
}

}  // namespace muravel::interfejs
