/*
 * Stacks the reader view, a busy indicator and two page buttons, and decides when those buttons
 * are offered. Events from the reader set two flags, for the top and the bottom of the page, and
 * each change of them or of the pagination setting leads to `refreshButtons`. Buttons and arrow
 * keys both turn the page through the navigation bar's controller. The layout holds only the view
 * and the indicator, so the buttons are placed by hand at each resize.
 */
#include "features/reader/window/BookContainerViewController.h"

#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/navigation/NavBarViewController.h"
#include "features/reader/window/PageEndButton.h"
#include "platform/Appearance.h"
#include "ui/containers/ProgressIndicatorViewController.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Spacing.h"

#include <QGridLayout>
#include <QKeyEvent>

namespace {

/// From the container's edge to the middle of a page button.
constexpr int buttonInset = Spacing::large;

/// Around a page that keeps its own colours.
constexpr auto surroundColor = DynamicColor::opaque(0xE3E6EA, 0x141618);

void colorSurroundings(LXAppearance& appearance)
{
    appearance.setColor(QColor(0xf4ed75), LXAppearance::Key::SearchTerm);
    appearance.setColor(surroundColor, LXAppearance::Key::FixedLayoutSurround);
    appearance.setColor(surroundColor, LXAppearance::Key::PdfSurround);
}

} // namespace

BookContainerViewController::BookContainerViewController(ReaderViewModel& reader,
                                                         NavBarViewController& navBar, QWidget* parent)
    : BasicView(parent), m_reader(reader), m_navBar(navBar), m_loads(reader, this),
      m_backButton(new PageEndButton(tr("Previous"), "chevron_up_small", tr("Previous Page"), this)),
      m_forwardButton(new PageEndButton(tr("Next"), "chevron_down_small", tr("Next Page"), this))
{
    setAccessibleRole(this, QAccessible::Pane, reader.bookViewModel->book->title());
    layOut();
    bindPageButtons();
    // The surround has one value for light and one for dark, so the colours are handed to the page
    // anew when `dark` changes.
    Appearance::shared().dark.subscribe(
        this, [this] { colorSurroundings(m_reader.navigationProtocol.appearance()); });
    reader.settings.contentMode.subscribe(this,
                                          [this](LXBookContentModeEnum mode) { applyContentMode(mode); });
}

void BookContainerViewController::layOut()
{
    QWidget* page = &m_reader.navigationProtocol;
    auto* busyIndicator = new ProgressIndicatorViewController;
    m_loads.isSlow.subscribe(this, [busyIndicator](bool isSlow) { busyIndicator->showProgress(isSlow); });

    auto* layers = new QGridLayout(this);
    layers->setContentsMargins({});
    layers->addWidget(page, 0, 0);
    layers->addWidget(busyIndicator, 0, 0, Qt::AlignCenter);
    // The page buttons became children in the constructor's initializers, before the layout took
    // the page in. Without this the page would lie on top and hide them.
    page->lower();
    // Focus given to the container goes to the page. Arrow keys that the page ignores then come up
    // to `keyPressEvent`.
    setFocusProxy(page);
}

void BookContainerViewController::bindPageButtons()
{
    connect(m_backButton, &BasicButton::pressed, this, [this] { m_navBar.goToPreviousPage(); });
    connect(m_forwardButton, &BasicButton::pressed, this, [this] { m_navBar.goToNextPage(true); });

    const BookReaderDelegate& events = m_reader.bookReaderDelegate;
    events.didStartLoadingPage.subscribe(this, [this] {
        // The flags still describe the page that is being left. Clearing them withdraws both
        // buttons until the new page reports where it stands.
        m_pageIsAtTop = m_pageIsAtBottom = false;
        refreshButtons();
    });
    events.didScrollToStartSubject.subscribe(this, [this](bool atStart) {
        m_pageIsAtTop = atStart;
        refreshButtons();
    });
    events.didScrollToEndSubject.subscribe(this, [this](const BookReaderDelegate::ContentEnd& end) {
        // Content shorter than the page counts as being at its bottom, so the way forward is
        // offered without any scrolling.
        m_pageIsAtBottom = end.atEnd || end.contentIsShorterThanPage;
        refreshButtons();
    });
    m_reader.settings.isPaginated.subscribe(this, [this] { refreshButtons(); });
}

// Both buttons need reflowable text that scrolls; a fixed layout or paginated text gets neither.
// In a first chapter that fits on the page both flags may be true, but `hasPreviousPage` is false,
// so only the forward button can appear.
void BookContainerViewController::refreshButtons()
{
    const ViewerBookViewController& view = m_reader.navigationProtocol;
    const bool isScrolledText = view.isBookReflowable() && !m_reader.settings.isPaginated.value();
    m_backButton->setOffered(isScrolledText && m_pageIsAtTop && view.hasPreviousPage());
    m_forwardButton->setOffered(isScrolledText && m_pageIsAtBottom && view.hasNextPage());
}

void BookContainerViewController::applyContentMode(LXBookContentModeEnum mode)
{
    setBackgroundColor(pageColor(mode));
    for (PageEndButton* button : {m_backButton, m_forwardButton})
        button->setOnNightPage(mode == LXBookContentModeEnum::Night);
}

void BookContainerViewController::keyPressEvent(QKeyEvent* event)
{
    // On macOS arrow keys carry the keypad modifier, so it is masked out before the test. With
    // Shift, Ctrl or the like held down, the key goes to the base class instead.
    const bool isPlain = (event->modifiers() & ~Qt::KeypadModifier) == Qt::NoModifier;
    if (isPlain && event->key() == Qt::Key_Right)
        m_navBar.goToNextPage();
    else if (isPlain && event->key() == Qt::Key_Left)
        m_navBar.goToPreviousPage();
    else
        BasicView::keyPressEvent(event);
}

void BookContainerViewController::resizeEvent(QResizeEvent*)
{
    // Both centres lie `buttonInset` from their edge: with an inset of 20 and a height of 600,
    // they are at 20 and 580.
    m_backButton->setCenter({rect().center().x(), buttonInset});
    m_forwardButton->setCenter({rect().center().x(), height() - buttonInset});
}
