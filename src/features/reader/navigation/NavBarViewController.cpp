/*
 * Puts the bar's controls in a row and joins them to the reader's model. State comes in by the
 * subscriptions made in `followReader()`: page labels, place and limits from the `PageTurner`, and
 * the way back, errors and repair notices from the reader. Moves go out by the public methods,
 * which the buttons and the arrow keys share and which pass the work on. After a move made with a
 * page button or the page field, the focus returns to that control or to the page.
 */
#include "features/reader/navigation/NavBarViewController.h"

#include "core/Colors.h"
#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/navigation/BookmarkToggle.h"
#include "features/reader/navigation/NavBarSlider.h"
#include "features/reader/navigation/PageLabelField.h"
#include "features/reader/navigation/PageTurner.h"
#include "ui/popups/TipBar.h"
#include "ui/support/Accessibility.h"
#include "ui/support/DelayedFocus.h"
#include "ui/support/Fonts.h"
#include "ui/support/KeyboardAccess.h"
#include "ui/support/Spacing.h"

#include <QHBoxLayout>
#include <QKeyEvent>
#include <QPainter>

namespace {

constexpr int barHeight = 48;
// Only used with full keyboard access; otherwise the page gets the focus at once.
constexpr auto refocusDelay = 1s;

// The button has no parent yet. The row made in `layOut()` takes it over.
BasicButton* makeBackButton()
{
    auto* button = new BasicButton(NavBarViewController::tr("Back to Page"), BasicButton::Look::Link);
    button->setFont(Fonts::medium(12));
    button->setImage("iconprevious-arrow", 14);
    button->setMouseOverTextColor(Colors::PaletteBrandSecondary);
    button->setToolTip(NavBarViewController::tr("Back to previous page") + " (Ctrl+J)");
    // The description repeats the tip, so that a screen reader tells of the shortcut too.
    button->setAccessibleDescription(button->toolTip());

    // It comes as the slider is let go, and must not push the knob from under the pointer.
    QSizePolicy policy = button->sizePolicy();
    policy.setRetainSizeWhenHidden(true);
    button->setSizePolicy(policy);
    return button;
}

/// The first page label or entry of the contents may come well after it.
LXBookLocation startOf(const ReaderViewModel& reader)
{
    return {reader.bookViewModel->bookid, formats::Cfi()};
}

} // namespace

// Only the `PageTurner` is a child of the bar from the start. The controls are made without a
// parent and get one when `layOut()` adds them to the row, so that step comes before those that
// use them.
NavBarViewController::NavBarViewController(ReaderViewModel& reader, QWidget* parent)
    : BasicView(parent), m_reader(reader), m_pages(new PageTurner(reader, this)),
      m_bookmarkButton(new BookmarkToggle(reader)), m_backButton(makeBackButton()),
      m_slider(new NavBarSlider(reader)), m_previousButton(BasicButton::withImage({}, tr("Previous Page"))),
      m_pageField(new PageLabelField), m_nextButton(BasicButton::withImage({}, tr("Next Page")))
{
    setAccessibleRole(this, QAccessible::Pane, tr("Navigation bar"));
    setBackgroundColor(Colors::PaletteAllOnes);
    layOut();
    pointButtons();
    // A side-loaded title shows no bookmark button, but `addBookmark()` is still passed on to it.
    m_bookmarkButton->setHidden(reader.bookViewModel->book->isSideLoaded());
    followReader();
    bindControls();
}

void NavBarViewController::layOut()
{
    setFixedHeight(barHeight);
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(Spacing::medium, 0, Spacing::medium, 0);
    row->setSpacing(Spacing::tiny);
    row->addWidget(m_bookmarkButton);
    row->addWidget(m_backButton);
    // The slider alone has a stretch factor, so it takes the width that the other controls leave
    // and gives it up when a card appears.
    row->addWidget(m_slider, 1);
    row->addWidget(m_previousButton);
    row->addWidget(m_pageField);
    row->addWidget(m_nextButton);
}

// The images are chosen by name and do not turn with the layout. From left to right "previous"
// gets `chevron_left_large`, from right to left it gets `chevron_right_list`, and "next" gets the
// other one. `changeEvent()` therefore calls this again when the direction changes.
void NavBarViewController::pointButtons()
{
    const QString left = "chevron_left_large";
    const QString right = "chevron_right_list";
    m_previousButton->setImage(isRightToLeft() ? right : left, Metrics::iconSize);
    m_nextButton->setImage(isRightToLeft() ? left : right, Metrics::iconSize);
    for (BasicButton* button : {m_previousButton, m_nextButton})
        button->setImageColor(Colors::PaletteLinkText);
}

void NavBarViewController::followReader()
{
    m_pages->pages.subscribe(this, [this](const auto& pages) { m_pageField->setPageLabels(pages); });
    m_pages->place.subscribe(this, [this](const PageTurner::Place& place) {
        m_pageField->setCurrentLabel(place.pageLabel);
        m_slider->setLocationText(place.pageLabel, place.chapterTitle);
    });
    m_pages->limitsChanged.subscribe(this, [this] { updatePageButtons(); });
    // `limitsChanged` carries no value, so the first state of the buttons is asked for here.
    updatePageButtons();

    m_reader.backToPageViewModel.shouldShowBackToPageButton.subscribe(
        this, [this](bool isShown) { m_backButton->setVisible(isShown); });
    // An error from the navigation also puts the current label back in the field, so that a label
    // which could not be reached does not stay there.
    m_reader.navigation.errorMessages.subscribe(this, [this](const QString& message) {
        m_pageField->revert();
        m_cornerMessage.show(this, tr("Error"), message);
    });
    m_reader.bookReaderDelegate.repairedPageShown.subscribe(this, [this] { tellOfRepair(); });
}

// Unlike an error, which shows at once, this notice waits for its moment. Both use the same corner
// message.
Job<> NavBarViewController::tellOfRepair()
{
    co_await untilTipIsWelcome(this);
    m_cornerMessage.show(this, {}, tr("This page has an XML error and was repaired."));
}

void NavBarViewController::bindControls()
{
    connect(m_previousButton, &BasicButton::pressed, this, [this] {
        goToPreviousPage();
        returnFocusTo(m_previousButton);
    });
    connect(m_nextButton, &BasicButton::pressed, this, [this] {
        goToNextPage();
        returnFocusTo(m_nextButton);
    });
    connect(m_pageField, &PageLabelField::pageLabelEntered, this, [this](const QString& label) {
        // The old message is closed before the jump, not after it, because the jump may bring a
        // new error into the same corner message.
        m_cornerMessage.closePopup();
        if (m_reader.navigation.goToPage(label)) // or another is to be typed
            returnFocusTo(m_pageField);
    });
    connect(m_backButton, &BasicButton::pressed, this, &NavBarViewController::backToPreviousPage);
}

/// After a move, who works by keys goes on from the control that made it, and anyone else from the page.
void NavBarViewController::returnFocusTo(QWidget* control)
{
    // The delayed focus goes to the control itself, so that the same key can be pressed again for
    // the next move.
    if (isFullKeyboardAccessEnabled())
        focusAfter(refocusDelay, control);
    else
        m_reader.navigationProtocol.setFocus();
}

// The focus has to move before `setEnabled()`: Qt takes the focus from a widget as it is disabled,
// and `hasFocus()` would then be false.
void NavBarViewController::updatePageButtons()
{
    // At the end of the title, Qt would pass the focus from the button out of the bar.
    if (m_nextButton->hasFocus() && !canGoToNextPage())
        m_slider->setFocus();
    m_previousButton->setEnabled(canGoToPreviousPage());
    m_nextButton->setEnabled(canGoToNextPage());
}

// `forcePageTurn` makes a difference only where the `PageTurner` would step by page label.
void NavBarViewController::goToNextPage(bool forcePageTurn)
{
    m_pages->goToNextPage(forcePageTurn);
}

void NavBarViewController::goToPreviousPage()
{
    m_pages->goToPreviousPage();
}

bool NavBarViewController::canGoToNextPage() const
{
    return m_pages->hasNextPage();
}

bool NavBarViewController::canGoToPreviousPage() const
{
    return m_pages->hasPreviousPage();
}

void NavBarViewController::backToPreviousPage()
{
    m_reader.backToPageViewModel.backToPreviousPage();
}

bool NavBarViewController::canGoBackToPreviousPage() const
{
    // This asks the flag and not the button, whose visibility also depends on whether the bar
    // itself is shown.
    return m_reader.backToPageViewModel.shouldShowBackToPageButton.value();
}

void NavBarViewController::goHome()
{
    // Unlike a step by page label, this leaves the navigation history alone.
    m_reader.navigation.navigate(startOf(m_reader));
}

bool NavBarViewController::canGoHome() const
{
    // The destination counts, and it must compare as later than the start; at the start itself the
    // answer is no.
    return m_reader.navigation.navigationDestination() > startOf(m_reader);
}

void NavBarViewController::addBookmark()
{
    m_bookmarkButton->addBookmark();
}

void NavBarViewController::setWorkbookButton(QWidget* button)
{
    m_bookmarkButton->setWorkbookButton(button);
}

void NavBarViewController::addCard(QWidget* card)
{
    // The cast relies on the row that `layOut()` installed. The slider is at index 2, so a card
    // goes to index 3, before the "previous" button. A second card would also go to 3 and push the
    // first one to the right.
    auto* row = static_cast<QHBoxLayout*>(layout());
    row->insertWidget(row->indexOf(m_slider) + 1, card);
}

void NavBarViewController::paintEvent(QPaintEvent* event)
{
    // The base class paints first, so that the background does not cover the line along the top
    // edge.
    BasicView::paintEvent(event);
    QPainter(this).fillRect(0, 0, width(), 1, Colors::separator.resolved());
}

/// A button that was pressed by key keeps the focus, and the arrows should go on turning pages.
void NavBarViewController::keyPressEvent(QKeyEvent* event)
{
    // From left to right, Left gives true against false and goes back, and Right gives false
    // against false and goes on. From right to left both turn round. Other keys go to the base
    // class. The focus is not moved here, so the button keeps it for the next arrow.
    const bool isLeft = event->matches(QKeySequence::MoveToPreviousChar);
    if (!isLeft && !event->matches(QKeySequence::MoveToNextChar))
        BasicView::keyPressEvent(event);
    else if (isLeft == isRightToLeft())
        goToNextPage();
    else
        goToPreviousPage();
}

void NavBarViewController::changeEvent(QEvent* event)
{
    BasicView::changeEvent(event);
    if (event->type() == QEvent::LayoutDirectionChange)
        pointButtons();
}
