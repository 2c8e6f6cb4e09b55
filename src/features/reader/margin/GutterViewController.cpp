/*
 * Keeps a margin of buttons and cards beside the page and scrolls the two together. Points come in
 * through setPoints(), and layoutMargin() turns them into a top for each entry, which
 * placeEntries() then adjusts to what floats over the margin. Scrolling runs both ways:
 * followPage() moves the bar to where the page is, and scrollContentsBy() passes the student's
 * scrolling on to the page. m_contentScroll holds the place agreed on, in the page's coordinates,
 * and comparing the bar with it stops the two from answering each other. m_positionOrder lists the
 * keys of m_entries from top to bottom for placing, tabbing and reporting.
 */
#include "features/reader/margin/GutterViewController.h"

#include "core/Colors.h"
#include "features/reader/margin/CardShadow.h"
#include "features/reader/panels/MarginCard.h"
#include "praxion/ViewerBookViewController.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Discard.h"
#include "ui/support/Fonts.h"
#include "ui/support/KeyboardAccess.h"
#include "ui/support/Spacing.h"
#include "ui/support/TabOrder.h"
#include "ui/text/BasicLabel.h"

#include <QApplication>
#include <QPaintEvent>
#include <QPainter>
#include <QScrollBar>
#include <QStyle>

#include <set>

namespace {

constexpr int lineStep = 40;
constexpr int revealInset = 10;
constexpr int cardLeading =
    GutterViewController::buttonLeading + MarginButton::side + GutterViewController::noteLeading;

/// The page reports where it has scrolled to a moment after its new layout.
constexpr auto settlingTime = 100ms;

// Qt counts a widget as its own ancestor here, so this is true for the view itself as well as for
// what lies in it. A null on either side gives false.
bool holds(const QWidget* view, const QWidget* widget)
{
    return view && view->isAncestorOf(widget);
}

} // namespace

GutterViewController::GutterViewController(ViewerBookViewController& page, const QString& emptyText)
    : m_page(page), m_points(page.contentPointOfInterestSet()),
      m_nullLabel(new BasicLabel(emptyText, Fonts::system(13), Colors::PaletteNormalText, viewport())),
      m_topBand(new BasicView(this))
{
    // Qt's own description of a scroll area leaves out what floats over it, as the help card does.
    setAccessibleRole(this, QAccessible::Grouping, tr("Margin notes Scroll Area"));
    setFrameShape(NoFrame);
    setFocusPolicy(Qt::NoFocus);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    verticalScrollBar()->setSingleStep(lineStep);
    viewport()->setAttribute(Qt::WA_OpaquePaintEvent);
    viewport()->setAutoFillBackground(false);

    m_nullLabel->setAlignment(Qt::AlignCenter);
    m_nullLabel->setWordWrap(true);
    m_nullLabel->hide();
    m_topBand->setBackgroundColor(Colors::PaletteTOCBackground);

    // New points follow each new height.
    m_points.heightChanged().subscribe(this, [this](double height) { m_content.height = height; });
    m_points.scrolled().subscribe(this, [this](double y) { followPage(y); });
    // Emitted for the student's actions on the bar but not for setValue(), so the margin's own
    // moves do not end a reveal.
    connect(verticalScrollBar(), &QScrollBar::actionTriggered, this, [this] {
        stopRevealing();
        m_page.beginScrolling();
    });
    connect(qApp, &QApplication::focusChanged, this, &GutterViewController::followFocus);
}

/// The focus may yet move as the cards go.
GutterViewController::~GutterViewController()
{
    disconnect(qApp, nullptr, this, nullptr);
}

void GutterViewController::setPoints(PoiType type, const QList<Point>& points)
{
    const QList<Key> former = std::exchange(m_givenOrder[type], {});
    // Every former key counts as stale until it is given again. With 1 and 2 there before and 2,
    // 3, 3 given now, 1 stays stale and the new order is 2, 3: the second 3 finds a button but no
    // key to erase, and is passed over.
    std::set<Key> stale(former.begin(), former.end());
    for (const Point& point : points) {
        const Key key{type, point.id};
        Entry& entry = m_entries[key];
        entry.point = point;
        if (!entry.button) {
            entry.button = m_sources.at(type).makeButton(point.id);
            entry.button->setParent(viewport());
        } else if (!stale.erase(key)) {
            continue; // given twice
        }
        m_givenOrder[type].append(key);
    }

    // Beside a page that does not scroll, the margin scrolls alone. The next page begins at its top.
    if (m_content.height <= height() && !stale.empty() && std::ssize(stale) == former.size())
        m_contentScroll = m_points.scrollPos();

    // Removal takes two steps. The entries leave the map and the order first, so that the new
    // layout and whatever the moving focus sets off no longer find them; their widgets are
    // discarded last.
    QList<Entry> gone;
    for (const Key key : stale) {
        gone.append(m_entries.extract(key).mapped());
        m_positionOrder.removeOne(key);
    }
    layoutMargin();
    for (const Entry& entry : std::as_const(gone))
        remove(entry);
}

void GutterViewController::remove(const Entry& entry)
{
    if (const QWidget* focused = window()->focusWidget();
        focused == entry.button || holds(entry.card, focused))
        m_page.setFocus();
    discard(entry.button);
    discard(entry.card);
}

GutterViewController::Point GutterViewController::pointAt(qint32 id, int top) const
{
    const double y = m_contentScroll + top;
    // Assumes the pages in order from the top and takes the first that ends below y. With pages of
    // 800 at 0 and 800, y = 850 falls to the second, as does 800 itself. The bottom page takes
    // everything further down, and without pages the index is 0.
    const auto page = std::ranges::find_if(m_content.pages, [y](const LXContentPoiPageBoundary& boundary) {
        return boundary.bottomPage || y < boundary.yLocation + boundary.height;
    });
    return {id, y, page == m_content.pages.end() ? 0 : page->pageIndex};
}

void GutterViewController::setExpanded(bool expanded)
{
    if (std::exchange(m_isExpanded, expanded) == expanded)
        return;
    if (!expanded) {
        // A card that is about to hide hands its focus to its own button, which stays visible.
        const auto left = std::ranges::find_if(
            m_entries, [this](const auto& each) { return holds(each.second.card, window()->focusWidget()); });
        if (left != m_entries.end())
            left->second.button->setFocus(); // which may take the entry away
    }
    layoutMargin();
}

void GutterViewController::setPages(QList<LXContentPoiPageBoundary> pages)
{
    m_content.pages = std::move(pages);
    m_sentScrollHeight.reset(); // pages that were loaded anew have not been told
}

void GutterViewController::setHeadroom(int height)
{
    if (std::exchange(m_headroom, height) != height)
        layoutMargin();
}

void GutterViewController::setOwnsScrollBar(bool owns)
{
    setVerticalScrollBarPolicy(owns ? Qt::ScrollBarAsNeeded : Qt::ScrollBarAlwaysOff);
    m_page.setScrollBarVisibility(owns, false);
}

MarginButton* GutterViewController::button(Key key) const
{
    const auto entry = m_entries.find(key);
    return entry == m_entries.end() ? nullptr : entry->second.button;
}

QWidget* GutterViewController::card(Key key) const
{
    const auto entry = m_entries.find(key);
    return entry == m_entries.end() ? nullptr : entry->second.card;
}

QRect GutterViewController::fromLeadingEdge(const QRect& box) const
{
    // Mirrors the box for right-to-left: in a margin 300 wide, a box 24 wide at 10 goes to 300 -
    // 10 - 24 = 266.
    return QStyle::visualRect(layoutDirection(), rect(), box);
}

int GutterViewController::noteWidth() const
{
    return width() - cardLeading - noteTrailing;
}

void GutterViewController::layoutMargin()
{
    // The items follow the order of these keys, so top i belongs to key i. The keys may be sorted
    // only once the tops have been handed back.
    QList<Key> keys = m_givenOrder[PoiType::note] + m_givenOrder[PoiType::mentiva];
    QList<MarginLayout::Item> items;
    for (const Key key : std::as_const(keys)) {
        Entry& entry = m_entries.at(key);
        if (m_isExpanded && !entry.card)
            makeCard(key, entry);
        entry.height = MarginButton::side;
        if (m_isExpanded && entry.card) {
            // A negative answer means that the card's height does not depend on its width, so its
            // size hint decides.
            const int fitted = entry.card->heightForWidth(noteWidth());
            entry.card->resize(noteWidth(), fitted < 0 ? entry.card->sizeHint().height() : fitted);
            entry.height = std::max(entry.height, entry.card->height());
        }
        items.append({entry.point.y, entry.point.page, entry.height});
    }

    m_layout = MarginLayout(items, m_content, height(), m_headroom);
    for (qsizetype i = 0; i < keys.size(); ++i)
        m_entries.at(keys[i]).top = m_layout.tops()[i];
    std::ranges::sort(keys, {}, [this](Key key) { return m_entries.at(key).top; });
    // Ordering hundreds of stops is too slow to be done at every key that is typed into a card.
    const qsizetype viewCount = viewport()->findChildren<QWidget*>().size();
    if (keys != m_positionOrder || viewCount != m_viewCount)
        m_tabOrdering.start(0ms, [this] { orderTabStops(); });
    m_positionOrder = keys;
    m_viewCount = viewCount;

    // The page may scroll past its content's end; the margin goes there only when it does.
    const double farthest = m_layout.marginToContentY(m_layout.height() - height());
    // With the scroll at 900 and the farthest place at 700, the margin goes back to 700; if the
    // page itself stands at 800, it goes to 800.
    followPage(std::min(m_contentScroll, std::max(farthest, m_points.scrollPos())));
    // Needed even after followPage(), because the tops can change without the bar moving.
    placeEntries();

    const bool isLoaded = !m_content.pages.isEmpty();
    m_nullLabel->setVisible(m_isExpanded && isLoaded && m_entries.empty());
    m_topBand->setGeometry(0, 0, width(), headroom);
    m_topBand->setVisible(m_isExpanded);
    viewport()->update();
    if (m_revealed)
        m_revealAgain.start(settlingTime, [this] { scrollToRevealed(); });

    // Last, since a page may answer at once with a new layout.
    const double scrollHeight = m_layout.adjustedContentHeight();
    // The new value is stored before it is sent, so a layout that comes back with the same height
    // sends nothing and the exchange ends.
    if (std::exchange(m_sentScrollHeight, scrollHeight) != scrollHeight)
        m_points.setScrollHeight(scrollHeight);
}

void GutterViewController::makeCard(Key key, Entry& entry)
{
    entry.card = m_sources.at(key.type).makeCard(key.id);
    if (!entry.card)
        return;
    entry.card->setParent(viewport());
    if (const auto* card = qobject_cast<MarginCard*>(entry.card)) {
        for (const auto hover : {&BasicView::enteredTrackingArea, &BasicView::leftTrackingArea})
            connect(card, hover, this,
                    [this, card] { viewport()->update(card->geometry() + CardShadow::reach); });
    }
}

void GutterViewController::placeEntries()
{
    const auto put = [this](QWidget* view, int x, int y, bool isShown) {
        // The place is worked out across the whole margin, but a view moves within the viewport,
        // which a scroll bar at the left pushes along.
        view->move(fromLeadingEdge({{x, y}, view->size()}).topLeft() - QPoint(viewport()->x(), 0));
        view->setVisible(isShown);
    };
    const bool isTopCovered = !m_isExpanded || m_headroom > headroom;
    const QList<int> tops = isTopCovered ? topsBelowToggle() : topsBelowBand();
    for (qsizetype i = 0; i < tops.size(); ++i) {
        const Entry& entry = m_entries.at(m_positionOrder[i]);
        const int y = tops[i];
        put(entry.button, buttonLeading, y, true);
        if (entry.card)
            put(entry.card, cardLeading, y, m_isExpanded);
    }
    m_nullLabel->setGeometry(viewport()->rect().adjusted(Spacing::huge, m_headroom, -Spacing::huge, 0));
}

/// The toggle floats over the collapsed margin, and the help card over the expanded one. What would scroll
/// under them waits below, until its own place has left the view.
QList<int> GutterViewController::topsBelowToggle() const
{
    QList<int> tops;
    int firstFree = m_headroom;
    for (const Key key : m_positionOrder) {
        const Entry& entry = m_entries.at(key);
        int y = entry.top - verticalScrollBar()->value();
        // An entry of height 24 with its top at 10 and a headroom of 60 waits at 60 while scrolled
        // by 33, since 1 of it would still show. At 34 it goes to its own place out of view and
        // frees the room.
        if (y + entry.height > 0) {
            y = std::max(y, firstFree);
            firstFree = y + entry.height + MarginLayout::padding;
        }
        tops << y;
    }
    return tops;
}

/// A card goes under the band only after its line has left the view. Until then it moves those below it, but
/// none of them out of the view.
QList<int> GutterViewController::topsBelowBand() const
{
    const auto ownTop = [this](Key key) { return m_entries.at(key).top - verticalScrollBar()->value(); };
    QList<int> tops;
    int firstFree = std::numeric_limits<int>::min();
    for (const Key key : m_positionOrder) {
        const int y = ownTop(key);
        // With a band of 40 and a button side of 24, an own top of 30 or -20 gives 40, and -50
        // gives 14, so the card slides under the band once its top is more than 24 above the view.
        tops << std::max({y, std::min(headroom, y + headroom + MarginButton::side), firstFree});
        firstFree = tops.last() + m_entries.at(key).height + MarginLayout::padding;
    }
    int limit = std::numeric_limits<int>::max();
    for (qsizetype i = tops.size() - 1; i >= 0; --i) {
        const Key key = m_positionOrder[i];
        const int ownHeight = m_entries.at(key).height;
        // Going up from the last card, this takes back what was pushed too far. In a view 600
        // high, a card 100 high with its own top at 480 that was pushed to 540 returns to 500, and
        // the one above must end before it. A card whose own top is below 500 is not pulled up to
        // there.
        tops[i] = std::min({tops[i], std::max(height() - ownHeight, ownTop(key)), limit - ownHeight});
        limit = tops[i] - MarginLayout::padding;
    }
    return tops;
}

void GutterViewController::orderTabStops()
{
    QWidgetList stops{m_nullLabel};
    for (const Key key : std::as_const(m_positionOrder)) {
        const Entry& entry = m_entries.at(key);
        stops << entry.button;
        if (entry.card)
            stops << entry.card;
    }
    arrangeTabOrder(stops);
}

void GutterViewController::followFocus(QWidget* former, QWidget* focused)
{
    // Coming back from another window is no reason to scroll.
    if (!former || !focused)
        return;
    const auto entry = std::ranges::find_if(m_entries, [focused](const auto& each) {
        return each.second.button == focused || holds(each.second.card, focused);
    });
    if (entry == m_entries.end())
        stopRevealing();
    else if (isFullKeyboardAccessEnabled()) // under the pointer, it would move away in mid-click
        reveal(entry->first);
}

void GutterViewController::reveal(Key key)
{
    m_revealed = key;
    // For this span, each layoutMargin() scrolls to the entry again, since a changing layout could
    // carry it off.
    m_revealEnd.start(revealSpan, [this] { stopRevealing(); });
    scrollToRevealed();
}

void GutterViewController::stopRevealing()
{
    m_revealed.reset();
    m_revealAgain.stop();
}

void GutterViewController::scrollToRevealed()
{
    if (!m_revealed || !m_entries.contains(*m_revealed))
        return;
    const Entry& entry = m_entries.at(*m_revealed);
    if (m_headroom > headroom && m_headroom + entry.height > height())
        emit roomWanted();
    QScrollBar* bar = verticalScrollBar();
    const int bottom = entry.top + entry.height;
    const bool isBelowBand = entry.top >= bar->value() + headroom;
    if (isBelowBand && bottom <= bar->value() + height())
        return;
    const bool fits = entry.height + revealInset <= height() - headroom;
    // An entry below the view comes to rest 10 above its lower edge: top 900 and height 100 in a
    // view of 600 give 1000 - 600 + 10 = 410. One that is too tall, or lies further up, gets its
    // top right under the band.
    bar->setValue(isBelowBand && fits ? bottom - height() + revealInset : entry.top - headroom);
}

void GutterViewController::followPage(double y)
{
    // Set before the bar moves, so that scrollContentsBy() finds the two in agreement and does not
    // send the page its own position back.
    m_contentScroll = y;
    const int position = qRound(m_layout.contentToMarginY(y));
    const int maximum = std::max(m_layout.height() - height(), position);

    // In this order the bar stops nowhere else on its way, which would be taken for the student's doing.
    QScrollBar* bar = verticalScrollBar();
    bar->setMaximum(std::max(maximum, bar->maximum()));
    bar->setValue(position);
    bar->setMaximum(maximum);
    bar->setPageStep(std::max(height() - lineStep, lineStep));
    reportVisiblePoints();
}

void GutterViewController::scrollContentsBy(int, int dy)
{
    // This shifts the children along with the pixels; placeEntries() then corrects those that are
    // held away from their own place.
    viewport()->scroll(0, dy);
    placeEntries();
    const int position = verticalScrollBar()->value();
    if (position == qRound(m_layout.contentToMarginY(m_contentScroll)))
        return;
    m_contentScroll = m_layout.marginToContentY(position);
    m_points.setScrollPos(m_contentScroll);
    reportVisiblePoints();
}

void GutterViewController::reportVisiblePoints()
{
    const int top = verticalScrollBar()->value();
    QList<Key> visible;
    std::ranges::copy_if(m_positionOrder, std::back_inserter(visible), [&](Key key) {
        const int y = m_entries.at(key).top - top;
        return y + MarginButton::side > 0 && y < height();
    });
    if (visible != visiblePoints.value())
        visiblePoints.set(visible);
}

bool GutterViewController::viewportEvent(QEvent* event)
{
    // A card whose size hint changes makes Qt post this to the viewport, which has no layout of
    // its own to answer it.
    if (event->type() != QEvent::LayoutRequest)
        return QAbstractScrollArea::viewportEvent(event);
    layoutMargin();
    return true;
}

/// A key that would scroll but finds nothing to scroll here is meant for the page, which may be turned by it.
/// One that is pressed within a card, as on a button of its editor, is not.
void GutterViewController::keyPressEvent(QKeyEvent* event)
{
    // Compared afterwards to see whether the key scrolled anything. The focus test lets through a
    // button or a card itself, which are direct children of the viewport.
    const int position = verticalScrollBar()->value();
    QAbstractScrollArea::keyPressEvent(event);
    if (!event->isAccepted() || verticalScrollBar()->value() != position
        || !viewport()->children().contains(window()->focusWidget()))
        return;
    m_page.setFocus();
    if (QWidget* page = m_page.focusWidget())
        QCoreApplication::sendEvent(page, event);
}

void GutterViewController::resizeEvent(QResizeEvent*)
{
    layoutMargin();
}

/// Qt does not move the children of a hidden view as it scrolls.
void GutterViewController::showEvent(QShowEvent*)
{
    layoutMargin();
}

void GutterViewController::paintEvent(QPaintEvent* event)
{
    QPainter painter(viewport());
    painter.fillRect(event->rect(), QColor(Colors::PaletteTOCBackground));
    for (const auto& [key, entry] : m_entries) {
        if (!m_isExpanded || !entry.card
            || !event->rect().intersects(entry.card->geometry() + CardShadow::reach))
            continue;
        const auto* card = qobject_cast<MarginCard*>(entry.card);
        // Painted on the viewport, shadows lie beneath the child widgets, so the shadow of one
        // card does not darken its neighbour.
        CardShadow::paint(painter, entry.card->geometry(),
                          card && card->liftsUnderPointer && card->isHovered());
    }
}
