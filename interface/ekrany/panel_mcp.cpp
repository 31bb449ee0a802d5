/*
 * Lists the AI assistants found on this computer with a button to connect or disconnect each, and
 * below them a configuration to copy for other apps. The panel owns one PodlaczenieAgentow, and
 * the rows borrow it to ask for a client's state and to change it. After a change a row asks for
 * the state again, so what it shows comes from what was found and not from what was requested.
 */
#include <QClipboard>
#include <QGuiApplication>
#include <array>

#include "interface/ekrany/panele_ustawien.h"
#include "interface/kontrolki/do_kopiowania.h"
#include "interface/kontrolki/przyciski.h"
#include "interface/kontrolki/szklo.h"
#include "interface/kontrolki/uklad.h"
#include "interface/mcp/podlaczenie.h"
#include "interface/stan/l10n.h"

namespace muravel::interfejs {
namespace {

// An assistant on this computer, and whether it knows the program.
class WierszKlienta : public QWidget {
 public:
  // Ends with odswiez, so zainstalowany can be asked right after construction; PanelMcp depends on
  // that to drop rows.
  WierszKlienta(const PodlaczenieAgentow& podlaczenie, KlientMcp klient)
      : podlaczenie_(podlaczenie), klient_(klient) {
    auto* const rzad = uklad<QHBoxLayout>(this, 12);
    auto* const napisy = new QVBoxLayout;
    napisy->setSpacing(2);
    napisy->addWidget(new Napis(nazwaKlienta(), Typo::strong()));
    napisy->addWidget(opis_ = notka());
    rzad->addLayout(napisy, 1);
    rzad->addWidget(przycisk_ = new MurvButton({.rozmiar = 26}));
    odswiez();
  }

  bool zainstalowany() const { return stan_.rodzaj != StanKlienta::brakKlienta; }

 private:
  QString nazwaKlienta() const { return nazwa(klient_); }

  // An error of the last change goes before the state, both in text and in colour.
  void odswiez() {
    stan_ = podlaczenie_.stan(klient_);
    opis_->ustawTekst(blad_.isEmpty() ? opis() : blad_);
    opis_->ustawKolor(!blad_.isEmpty()                             ? Barwy::alarm
                      : stan_.rodzaj == StanKlienta::podlaczony    ? Barwy::zielony
                      : stan_.rodzaj == StanKlienta::niepodlaczony ? Barwy::tekstCichy
                                                                   : Barwy::ostrzezenie);
    const bool podlaczony = stan_.rodzaj == StanKlienta::podlaczony;
    // Disconnecting is possible from anywhere. Connecting and updating are held back while the
    // program lies among temporary files, where it may not stay.
    const bool mozna = podlaczony || !podlaczenie_.miejsceTymczasowe();
    przycisk_->setVisible(stan_.rodzaj != StanKlienta::nieczytelny);
    przycisk_->zmien([&](auto& o) {
      o.tresc = {podlaczony                                 ? T("Disconnect")
                 : stan_.rodzaj == StanKlienta::innaSciezka ? T("Update")
                                                            : T("Connect")};
      // The labels repeat from row to row, so the name also carries the client.
      o.nazwa = nazwaKlienta() + ": " + std::get<QString>(o.tresc.front().co);
      // The direction is fixed at refresh: a connected client gets zmien(false), and the others,
      // including one that shows Update, get zmien(true).
      o.klik = mozna ? std::function([this, podlaczony] { zmien(!podlaczony); }) : nullptr;
    });
  }

  QString opis() const {
    switch (stan_.rodzaj) {
      case StanKlienta::niepodlaczony:
        return zmieniony_ ? T("Disconnected") : T("Not connected");
      case StanKlienta::podlaczony:
        return zmieniony_ ? T("Connected. Restart {0} to load Muravel.", {nazwaKlienta()})
                          : T("Connected");
      case StanKlienta::innaSciezka:
        return T("Connected to another copy of Muravel");
      default:
        return QString::fromStdString(stan_.tekst);
    }
  }

  // zmieniony_ is set only once the call has succeeded and then stays set, which adds the advice
  // to restart. A failure keeps its text in blad_ until a later change succeeds.
  void zmien(bool podlacz) {
    try {
      podlacz ? podlaczenie_.podlacz(klient_) : podlaczenie_.odlacz(klient_);
      blad_.clear();
      zmieniony_ = true;
    } catch (const std::exception& blad) {
      blad_ = tekstBleduRdzenia(blad);
    }
    odswiez();
  }

  const PodlaczenieAgentow& podlaczenie_;
  KlientMcp klient_;
  StanKlienta stan_;
  QString blad_;  // of the last change
  bool zmieniony_ = false;
  Napis* opis_;
  MurvButton* przycisk_;
};

class PanelMcp : public QWidget {
 public:
  PanelMcp() {
    auto* const pion = uklad(this, 10);
    pion->addWidget(naglowekSekcji(T("AI assistants")));
    pion->addWidget(
        notka(T("Connect Muravel to an AI assistant and it can cut your recordings "
                "when you ask, for example “cut interview.mp4”.")));
    pion->addSpacing(4);
    const bool tymczasowe = podlaczenie_.miejsceTymczasowe();
    if (tymczasowe)
      pion->addWidget(notka(T("This copy of Muravel lies among temporary files. Move it where it "
                              "can stay, then connect it."),
                            Barwy::ostrzezenie));
    bool sa = false;
    for (const KlientMcp klient : klienciMcp) {
      // The unique_ptr destroys a row that is skipped; release hands a kept one over to the
      // layout's parent widget.
      auto wiersz = std::make_unique<WierszKlienta>(podlaczenie_, klient);
      if (!wiersz->zainstalowany()) continue;
      // exchange gives false for the first row shown, so lines fall only between rows: three rows
      // get two lines, however many clients were skipped.
      if (std::exchange(sa, true)) pion->addWidget(kreska());
      pion->addWidget(wiersz.release());
    }
    if (!sa) pion->addWidget(notka(T("No supported assistants found on this computer.")));
    pion->addSpacing(14);

    const QString konfiguracja = QString::fromStdString(podlaczenie_.konfiguracjaJSON());
    pion->addWidget(naglowekSekcji(T("Other apps")));
    pion->addWidget(notka(T("Any app that supports MCP accepts this configuration.")));
    auto* const pole = new Szklo({.promien = 12, .wypelnienie = biel(0.04)});
    auto* const srodek = uklad(pole);
    srodek->setContentsMargins(12, 10, 12, 10);
    srodek->addWidget(new TekstDoKopiowania(konfiguracja, Typo::code()));
    pion->addWidget(pole);
    auto* const kopiuj = new MurvButton({.tresc = {T("Copy Configuration")}, .rozmiar = 26});
    // In a temporary place the configuration is still shown, but the button gets no action.
    if (!tymczasowe)
      kopiuj->zmien([&](auto& o) {
        // Both captures are copies, as the click comes long after the constructor has returned.
        o.klik = [kopiuj, konfiguracja] {
          QGuiApplication::clipboard()->setText(konfiguracja);
          kopiuj->zmien([](auto& po) { po.tresc = {T("Copied")}; });
        };
      });
    pion->addWidget(kopiuj, 0, Qt::AlignLeft);
    pion->addStretch(1);
  }

 private:
  PodlaczenieAgentow podlaczenie_;
};

}  // namespace

QWidget* panelMcp() { return new PanelMcp; }

}  // namespace muravel::interfejs
