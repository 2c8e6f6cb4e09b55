/*
 * Puts a small card over a reader's page to tell the student of an access code. showIfNeeded first
 * removes the reader's earlier card, then consults the title's resource kinds and its stored flag
 * before it builds, places and announces a new one. The card watches the reader view's events so
 * that it keeps to its corner and stays above a page that arrives later. The close button and
 * Escape both end in closePressed, which stores the tick box and disposes of the card.
 */
#include "features/library/redeem/IncludesAccessCodeViewController.h"

#include "clients/LocationsClient.h"
#include "core/Colors.h"
#include "features/common/Browser.h"
#include "features/covers/CoverThumbnail.h"
#include "platform/Announcements.h"
#include "state/BookState.h"
#include "ui/buttons/CheckmarkButton.h"
#include "ui/buttons/LinkButton.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/MirroredMargins.h"
#include "ui/text/HeaderTextField.h"

#include <QBoxLayout>
#include <QKeyEvent>
#include <QStyle>

namespace {

// The widest the card gets. In a narrower reader it shrinks to the space within the margins.
constexpr int cardWidth = 400;
constexpr int cardRadius = 10;

} // namespace

void IncludesAccessCodeViewController::showIfNeeded(const BookViewModelPtr& book, QWidget* readerView)
{
    // Comes before the checks, so that a card left from an earlier opening goes even if this title
    // needs none. When there is no such card, findChild gives null, which delete ignores.
    delete readerView->findChild<IncludesAccessCodeViewController*>();
    if (!book->resourceKinds().contains(ResourceKind::AccessCode)
        || BookState(book->bookid).hasSeenIncludesAccessTip())
        return;
    auto* card = new IncludesAccessCodeViewController(book, readerView);
    card->moveToCorner();
    card->show();
    // Nothing here moves the focus to the card, so its name is announced instead.
    announceForAccessibility(card->accessibleName());
}

IncludesAccessCodeViewController::IncludesAccessCodeViewController(const BookViewModelPtr& book,
                                                                   QWidget* readerView)
    : BasicView(readerView), m_bookId(book->bookid),
      m_dontShowAgain(new CheckmarkButton(tr("Don't show this again")))
{
    setSurface({Colors::PaletteDefaultBackground, Colors::separator, 1, cardRadius});
    setShadow({.color = Colors::PaletteDropShadowStyle25Percent, .offset = {0, 2}, .radius = 16});
    // The heading below and the announcement in showIfNeeded read this name back through
    // accessibleName(), so it has to be set before the heading is made.
    setAccessibleRole(this, QAccessible::Pane, tr("Includes Access Code"));

    auto* cover = new CoverThumbnail(book);
    setAccessibilityHidden(cover);

    auto* heading = new HeaderTextField(accessibleName());
    heading->setFont(Fonts::bold(13));
    auto* explanation = new BasicLabel(tr("Visit the publisher or third party website online to redeem your "
                                          "access code and start using your materials."));
    explanation->setWordWrap(true);

    auto* findCode = new LinkButton(tr("How to Find My Access Code"));
    findCode->setToolTip(findCode->title());
    findCode->setHorizontalPadding(0);
    m_dontShowAgain->setToolTip(m_dontShowAgain->title());
    auto* closeButton = BasicButton::withImage("x_medium_icon", tr("Close"));

    auto* texts = new QVBoxLayout;
    texts->setSpacing(Spacing::tiny);
    texts->addWidget(heading);
    texts->addWidget(explanation);
    texts->addWidget(findCode, 0, Qt::AlignLeading);
    texts->addWidget(m_dontShowAgain, 0, Qt::AlignLeading);

    auto* content = new QHBoxLayout;
    content->setContentsMargins(mirroredMargins(Spacing::small, Spacing::small, 0, Spacing::small));
    content->setSpacing(Spacing::medium);
    content->addWidget(cover, 0, Qt::AlignTop);
    content->addLayout(texts, 1);

    // The close button sits outside the content's own margins, and so nearer to the card's edge
    // than the texts.
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(QMargins() + Spacing::small);
    row->setSpacing(0);
    row->addLayout(content, 1);
    row->addWidget(closeButton, 0, Qt::AlignTop);

    connect(findCode, &BasicButton::pressed, this,
            [] { openInBrowser(dependency<LocationsClient>().getAccessCodeInstructionsUrl()); });
    connect(closeButton, &BasicButton::pressed, this, &IncludesAccessCodeViewController::closePressed);
    // Brings the view's resizes and new children to eventFilter. Qt drops the filter by itself
    // when the card is destroyed.
    readerView->installEventFilter(this);
}

// Fits the card into the view less its margins: an area 900 wide gives a card of 400, an area 300
// wide one of 300. The height is asked for after the width is settled, because the explanation
// wraps. alignedRect mirrors the trailing side, so in a right-to-left layout the card stands at
// the left.
void IncludesAccessCodeViewController::moveToCorner()
{
    const QRect area = parentWidget()->rect().marginsRemoved(QMargins() + Spacing::medium);
    const int width = std::min(cardWidth, area.width());
    setGeometry(QStyle::alignedRect(layoutDirection(), Qt::AlignBottom | Qt::AlignTrailing,
                                    {width, heightForWidth(width)}, area));
}

// Writes the tick box as it stands, so closing the card without a tick stores false and the next
// opening shows it again.
void IncludesAccessCodeViewController::closePressed()
{
    BookState(m_bookId).setHasSeenIncludesAccessTip(m_dontShowAgain->isOn());
    // Has to precede hide(), since Qt takes the focus from a widget that is being hidden and this
    // test would then find it elsewhere.
    if (isAncestorOf(window()->focusWidget()))
        parentWidget()->setFocus();
    hide();
    // Not a plain delete: this runs inside a signal of the close button or a key event of the
    // card, and both objects must survive until that returns.
    deleteLater();
}

// Only looks on. Returning false lets the reader view handle each event as usual.
bool IncludesAccessCodeViewController::eventFilter(QObject*, QEvent* event)
{
    if (event->type() == QEvent::Resize)
        moveToCorner();
    else if (event->type() == QEvent::ChildPolished)
        raise(); // the page may arrive after the card
    return false;
}

// Escape arrives here when the card or a control inside it has the focus and leaves the key
// unhandled.
void IncludesAccessCodeViewController::keyPressEvent(QKeyEvent* event)
{
    if (event->matches(QKeySequence::Cancel))
        closePressed();
    else
        BasicView::keyPressEvent(event);
}
