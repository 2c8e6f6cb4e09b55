/*
 * Shows a strip of tiles above one pane at a time. The tab list and the tile layout get each tab
 * at the same index, so both keep one order, and `select` shows one page and hides the others.
 * Title tabs come and go with their readers between two fixed tabs. Each resize of the content
 * leads to `fitOnScreen`, which moves the window to where its tallest pane would fit.
 */
#include "features/program/settings/SettingsViewController.h"

#include "core/Colors.h"
#include "features/covers/CoverPicture.h"
#include "features/program/settings/SettingsPane.h"
#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/panels/ReaderHost.h"
#include "ui/buttons/SmallImageAndTextButton.h"
#include "ui/containers/ScrollingPane.h"
#include "ui/sheets/ScreenFitting.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/views/BasicScrollView.h"

#include <QBoxLayout>
#include <QEvent>
#include <QScrollBar>

namespace {

constexpr int windowWidth = 544;
constexpr QSize tileSize(96, 80);
// The tile's 80 plus the margin that `makeStrip` puts above and below it.
constexpr int stripHeight = tileSize.height() + 2 * Spacing::small;
constexpr int windowFrameHeight = 48;

// The book pointer is taken by value, so it lives in the coroutine's frame while the picture
// loads; a reference could dangle by then.
Job<> showCover(BasicButton* tile, BookViewModelPtr book)
{
    tile->setIcon(co_await loadCoverPicture(tile, book, tile->iconSize()));
}

} // namespace

SettingsViewController::SettingsViewController(SettingsPane* general, SettingsPane* developer,
                                               QWidget* parent)
    : BasicView(parent), m_tiles(new QHBoxLayout)
{
    setBackgroundColor(Colors::PaletteDefaultBackground);
    setFixedWidth(windowWidth);

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addWidget(makeStrip());

    insertTab(0, general, tr("General"))->setImage("settings_icon");
    insertTab(1, developer, tr("Developer Options"))->setImage("developer_icon");
    // `insertTab` leaves its page hidden, so no pane shows until this call.
    select(m_tabs.first().tile);
}

QWidget* SettingsViewController::makeStrip()
{
    m_tiles->setContentsMargins(QMargins() + Spacing::small);
    m_tiles->setSpacing(Spacing::small);
    m_tiles->setAlignment(Qt::AlignHCenter | Qt::AlignTop);
    auto* tiles = new QWidget;
    tiles->setLayout(m_tiles);
    setAccessibleRole(tiles, QAccessible::PageTabList, tr("Settings tabs"));

    auto* strip = new BasicScrollView;
    strip->setDocumentView(tiles);
    strip->setAcceptsFirst(false);
    strip->setBackgroundColor(Colors::PaletteAllOnes);
    strip->setHorizontalScrollBarPolicy(Qt::ScrollBarAsNeeded);
    strip->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    strip->setFixedHeight(stripHeight);

    const QScrollBar* bar = strip->horizontalScrollBar();
    // The second argument is the maximum of the scroll range, above 0 only when the tiles are
    // wider than the strip. The strip then grows by the bar's height, so that the bar takes no
    // room from the tiles.
    connect(bar, &QScrollBar::rangeChanged, strip, [strip, bar](int, int overflow) {
        strip->setFixedHeight(stripHeight + (overflow > 0 ? bar->sizeHint().height() : 0));
    });
    return strip;
}

void SettingsViewController::addTitleTab(SettingsPane* pane, const ReaderHost& reader)
{
    const BookViewModelPtr book = reader.reader.bookViewModel;
    // A new title lands just before the last tab: with the two fixed tabs alone the index is 2 - 1
    // = 1, with one title already there it is 3 - 1 = 2.
    showCover(insertTab(int(m_tabs.size()) - 1, pane, book->book->title(), &reader), book);
    connect(&reader, &ReaderHost::aboutToClose, this, [this, &reader] { removeTabOf(reader); });
    // Selecting the current tile again gives the new tile its unselected state and keeps it from
    // being a tab stop. The current pane is already shown, so `select` returns before it moves the
    // focus.
    select(m_selected);
    if (!isActiveWindow()) // or the window would move from under the pointer
        fitOnScreen();
}

bool SettingsViewController::hasTabOf(const ReaderHost& reader) const
{
    // The fixed tabs carry a null reader, so they match no host.
    return std::ranges::count(m_tabs, &reader, &Tab::reader) > 0;
}

BasicButton* SettingsViewController::insertTab(int index, SettingsPane* pane, const QString& title,
                                               const ReaderHost* reader)
{
    auto* tile = new SmallImageAndTextButton(title);
    tile->setFixedSize(tileSize);
    tile->setFont(Fonts::system(12));
    tile->setToolTip(pane->heading());
    tile->setOverrideArrowHandling(true);
    setAccessibleRole(tile, QAccessible::PageTab, pane->heading());

    // In a right-to-left layout the next tab lies to the left, so the arrows swap their steps.
    const int forward = isRightToLeft() ? -1 : 1;
    connect(tile, &BasicButton::pressed, this, [=, this] { select(tile); });
    connect(tile, &BasicButton::rightArrowPressed, this, [=, this] { selectNeighbour(tile, forward); });
    connect(tile, &BasicButton::leftArrowPressed, this, [=, this] { selectNeighbour(tile, -forward); });

    auto* page = new ScrollingPane(pane, windowWidth);
    // Keeps the window within the screen: with 1000 available and a strip of, say, 100, a page
    // gets at most 1000 - 100 - 48 = 852.
    page->setMaximumHeight(mainScreenRect(this).height() - stripHeight - windowFrameHeight);
    m_tabs.insert(index, {tile, page, reader});
    m_tiles->insertWidget(index, tile);
    // Hidden before it joins the layout, so that it claims no height there.
    page->hide();
    layout()->addWidget(page);
    return tile;
}

void SettingsViewController::removeTabOf(const ReaderHost& reader)
{
    // The host must have a tab, as `takeAt` needs a valid index; `addTitleTab` connects the signal
    // only after inserting one.
    const Tab tab = m_tabs.takeAt(std::ranges::find(m_tabs, &reader, &Tab::reader) - m_tabs.begin());
    // The first tab has no reader and so isn't removed here, which leaves a tab to fall back on.
    if (tab.tile == m_selected)
        select(m_tabs.first().tile);
    delete tab.tile;
    delete tab.pane;
}

/// Tab stops only at the selected tile, so that it leads from there into the pane.
void SettingsViewController::select(const BasicButton* tile)
{
    m_selected = tile;
    for (const Tab& tab : std::as_const(m_tabs)) {
        tab.tile->setSelected(tab.tile == tile);
        tab.tile->setAcceptsFirst(tab.tile == tile);
    }
    // The tile must belong to a tab in the list, as the search result is dereferenced.
    const Tab& selected = *std::ranges::find(m_tabs, tile, &Tab::tile);
    // `isHidden` reflects the pane's own state, so the test also holds while the window is off
    // screen, where `isVisible` would be false for every pane.
    if (!selected.pane->isHidden())
        return;
    // Done before the panes are hidden, since Qt passes the focus on from a widget that gets
    // hidden.
    selected.tile->setFocus();

    // Hidden first, or the window would grow to hold two panes.
    for (const Tab& tab : std::as_const(m_tabs))
        tab.pane->hide();
    selected.pane->show();
}

void SettingsViewController::selectNeighbour(const BasicButton* tile, int step)
{
    const auto index = std::ranges::find(m_tabs, tile, &Tab::tile) - m_tabs.begin();
    // Adding the size keeps the sum from going negative: with 3 tabs, a step of -1 from index 0
    // gives (0 - 1 + 3) % 3 = 2, the last tab.
    BasicButton* neighbour = m_tabs[(index + step + m_tabs.size()) % m_tabs.size()].tile;
    neighbour->setFocus(Qt::TabFocusReason);
    select(neighbour);
}

bool SettingsViewController::event(QEvent* event)
{
    // Qt passes this event on to the visible widgets inside a window, so the content sees it
    // without watching the window.
    if (event->type() == QEvent::WindowActivate)
        emit activated();
    return BasicView::event(event);
}

void SettingsViewController::resizeEvent(QResizeEvent*)
{
    fitOnScreen();
}

/// Where the tallest pane fits too, so that the window stays put as one is selected. Without that pane it
/// goes back to where the student had it.
void SettingsViewController::fitOnScreen()
{
    if (!isVisible())
        return;
    int tallest = 0;
    // A pane counts for no more than its page may take: a hint of 900 under a maximum of 852
    // counts as 852.
    for (const Tab& tab : std::as_const(m_tabs))
        tallest = std::max(tallest, std::min(tab.pane->sizeHint().height(), tab.pane->maximumHeight()));

    const QRect frame = window()->frameGeometry();
    // A position other than the one last set here means that the window was moved from elsewhere,
    // so that place becomes the one to return to.
    if (frame.topLeft() != m_fittedPlace)
        m_chosenPlace = frame.topLeft();
    const int border = frame.height() - window()->height();
    // The room is reserved, not taken: with a frame of 500, a border of 30, a strip of 100 and a
    // tallest pane of 600, it is max(500, 730) = 730 high, while the window keeps its size.
    const QSize room(frame.width(), std::max(frame.height(), border + stripHeight + tallest));
    // A window that has yet to get its border is placed without regard to it.
    const QRect screen = mainScreenRect(this).adjusted(0, border > 0 ? 0 : windowFrameHeight, 0, 0);
    m_fittedPlace = fitRectOnMainScreen({m_chosenPlace, room}, screen).topLeft();
    if (m_fittedPlace != frame.topLeft())
        window()->move(m_fittedPlace);
}
