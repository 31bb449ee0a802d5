/*
 * Shows text in a given style that can be selected and copied but not edited, sized to its
 * content. The constructor takes away the frame, margin, scroll bars and background of the text
 * edit, so that it looks like a label, and then fills it through ustawTekst. Both size queries
 * that depend on the text go through rozmiar, which lays out a copy of the document.
 */
#include "interface/kontrolki/do_kopiowania.h"

#include <QContextMenuEvent>

#include "interface/kontrolki/menu.h"
#include "interface/stan/l10n.h"

namespace muravel::interfejs {

TekstDoKopiowania::TekstDoKopiowania(const QString& tekst, const StylTekstu& styl,
                                     Qt::Alignment wyrownanie)
    : styl_(styl), wyrownanie_(wyrownanie) {
  setTextInteractionFlags(Qt::TextSelectableByMouse | Qt::TextSelectableByKeyboard);
  setFocusPolicy(Qt::ClickFocus);
  setFrameShape(QFrame::NoFrame);
  setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
  setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
  setWordWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
  setFont(styl.czcionka());
  document()->setDocumentMargin(0);
  viewport()->setAutoFillBackground(false);
  QSizePolicy zasady(QSizePolicy::Preferred, QSizePolicy::Preferred);
  zasady.setHeightForWidth(true);
  setSizePolicy(zasady);
  ustawTekst(tekst);
}

// Alignment, line height and colour are set again with the text, since they live in the document's
// formats. The line height is fixed in whole pixels: a size of 13 with a factor of 1.25 gives
// 16.25, so 16.
void TekstDoKopiowania::ustawTekst(const QString& tekst) {
  clear();
  QTextBlockFormat akapit;
  akapit.setAlignment(wyrownanie_);
  akapit.setLineHeight(qRound(styl_.rozmiar * styl_.interlinia), QTextBlockFormat::FixedHeight);
  QTextCharFormat litery;
  litery.setForeground(styl_.kolor);
  QTextCursor kursor(document());
  kursor.setBlockFormat(akapit);
  kursor.insertText(tekst, litery);
  setAccessibleName(tekst);
  updateGeometry();
}

// Measures a clone, because setting a text width on the shown document would change its layout
// while a const size query runs.
QSizeF TekstDoKopiowania::rozmiar(double szerokosc) const {
  const std::unique_ptr<QTextDocument> kopia(document()->clone());
  kopia->setDefaultTextOption(document()->defaultTextOption());
  kopia->setTextWidth(szerokosc);
  return {kopia->idealWidth(), kopia->size().height()};
}

QSize TekstDoKopiowania::sizeHint() const {
  const QSizeF caly = rozmiar(-1);
  return {qCeil(caly.width()), qCeil(caly.height())};
}

QSize TekstDoKopiowania::minimumSizeHint() const {
  return {60, qRound(styl_.rozmiar * styl_.interlinia)};
}

int TekstDoKopiowania::heightForWidth(int szerokosc) const {
  // Rounded up, so that a height of 32.2 becomes 33 and the last line isn't cut.
  return qCeil(rozmiar(szerokosc).height());
}

void TekstDoKopiowania::contextMenuEvent(QContextMenuEvent* zdarzenie) {
  // Without a selection Copy gets no callback, which the menu shows as an entry that can't be
  // chosen.
  const bool zaznaczone = textCursor().hasSelection();
  Menu::pokazPrzy(*this, zdarzenie->pos(),
                  {{T("Copy"), zaznaczone ? std::function([this] { copy(); }) : nullptr},
                   {T("Select all"), [this] { selectAll(); }}});
}

}  // namespace muravel::interfejs
