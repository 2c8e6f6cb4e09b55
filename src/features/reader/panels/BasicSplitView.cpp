/*
 * Computes a `Frame` from the wanted widths and places the page, panes and dividers by it.
 * `m_widths` is the goal and `m_frame` is what is on screen, so they differ during a slide.
 * `resizePanels()` is the one way to new widths: it cancels a running slide, then slides or goes
 * straight to `settle()`. A divider moved by the user gets there through `choose()`, which also
 * emits the signal. Positions are reckoned from left to right, and only `place()` mirrors them.
 */
#include "features/reader/panels/BasicSplitView.h"

#include "core/Colors.h"
#include "features/reader/panels/PanelSizer.h"
#include "features/reader/panels/SidePane.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Animate.h"
#include "ui/support/TabOrder.h"

#include <QApplication>
#include <QStyle>

namespace {

constexpr PanelSide bothSides[] = {PanelSide::index, PanelSide::details};

} // namespace

// `makeSide()` runs before `m_center`, `m_widths` and `m_frame` are constructed, so it may use
// them in its handlers but not directly.
BasicSplitView::BasicSplitView(QWidget* parent)
    : BasicView(parent), m_index(makeSide(PanelSide::index)), m_details(makeSide(PanelSide::details))
{
    setBackgroundColor(Colors::PaletteTOCBackground);
    settle();

    // Contents add controls at any time, and the order matters only once the focus is on the move.
    connect(qApp, &QApplication::focusChanged, this, [this] {
        if (isVisible())
            callSoon(this, [this] { orderTabStops(); });
    });
}

BasicSplitView::Side BasicSplitView::makeSide(PanelSide side)
{
    const Side made{new SidePane(side, this), new PanelSizer(this)};
    connect(made.sizer, &PanelSizer::dragStarted, this, [this] { m_widthsBeforeDrag = m_widths; });
    // The offset counts from the start of the drag, so it is added to the width of that time. From
    // 300, offsets of 20 and then 50 ask for 320 and 350, not 370.
    connect(made.sizer, &PanelSizer::dragged, this, [this, side](int offset) {
        choose(m_widths.dragged(side, m_widthsBeforeDrag.of(side) + growthFor(side, offset), width()));
    });
    connect(made.sizer, &PanelSizer::stepped, this, [this, side](int offset) {
        if (const auto next = m_widths.stepped(side, growthFor(side, offset), width()))
            choose(*next);
        else
            QApplication::beep();
    });
    return made;
}

void BasicSplitView::presentCenter(QWidget* content)
{
    if (content == m_center)
        return;
    if (m_center)
        m_center->hide();
    m_center = content;
    content->setParent(this);
    // The page lies below the panes and dividers, which glide over it during a slide.
    content->lower();
    // New content takes its place in the present frame, even if that is halfway through a slide.
    showFrame(m_frame, m_frame.gap(width()));
    content->show();
    orderTabStops();
}

Job<> BasicSplitView::settled()
{
    // `m_settled` exists only from the start of a slide until `settle()`, so otherwise this ends
    // at once.
    if (m_settled)
        co_await m_settled->job();
}

void BasicSplitView::setPanelTitle(PanelSide side, const QString& title)
{
    setAccessibleRole(&pane(side), QAccessible::Pane, tr("%1 Panel").arg(title));
    parts(side).sizer->setAccessibleName(title);
}

void BasicSplitView::resizePanels(PanelWidths widths, bool animated)
{
    // A slide still running would go on placing frames on its way to the old goal.
    m_sliding.cancel();
    m_widths = widths;
    for (const PanelSide side : bothSides) {
        // A side that closes is left out, so its content is not laid out anew while it disappears.
        if (widths.isOpen(side))
            pane(side).setContentWidth(widths.of(side));
    }
    if (animated && isVisible() && m_frame != targetFrame())
        slide();
    else
        settle();
}

void BasicSplitView::orderTabStops()
{
    arrangeTabOrder({m_index.pane, m_index.sizer, m_center, m_details.sizer, m_details.pane});
}

/// How much wider a side gets when its divider moves `offset` to the right.
int BasicSplitView::growthFor(PanelSide side, int offset) const
{
    // From left to right, an offset of 10 widens the index side by 10 and narrows the details side
    // by 10. From right to left it is the reverse.
    return (side == PanelSide::index) == isLeftToRight() ? offset : -offset;
}

void BasicSplitView::choose(PanelWidths widths)
{
    // A drag that changes nothing, as at a limit, emits no signal.
    if (widths == m_widths)
        return;
    resizePanels(widths, false);
    emit widthsChosen();
}

BasicSplitView::Frame BasicSplitView::Frame::towards(const Frame& target, double progress) const
{
    const auto between = [&](int Frame::*part) {
        return qRound(std::lerp(this->*part, target.*part, progress));
    };
    return {between(&Frame::indexPane), between(&Frame::detailsPane), between(&Frame::leadingInset),
            between(&Frame::trailingInset)};
}

BasicSplitView::Frame BasicSplitView::targetFrame() const
{
    const auto taken = [this](PanelSide side) {
        return m_widths.isOpen(side) || m_keepsStrips ? m_widths.of(side) : 0;
    };
    const auto inset = [&](PanelSide side) {
        return taken(side) > 0 ? taken(side) + PanelWidths::dividerThickness : 0;
    };
    // The closed index side has no width of its own even with strips, though its inset still keeps
    // the room free.
    return {.indexPane = m_widths.isOpen(PanelSide::index) ? m_widths.index : 0,
            .detailsPane = taken(PanelSide::details),
            .leadingInset = inset(PanelSide::index),
            .trailingInset = inset(PanelSide::details)};
}

Job<> BasicSplitView::slide()
{
    // A slide that takes over from another keeps the same deferred, so whoever waits for the first
    // is released when the last one ends.
    if (!m_settled)
        m_settled.emplace();
    m_index.sizer->hide();
    m_details.sizer->hide();

    // The page keeps one width and glides under the panes, so that its text reflows only once.
    const Frame from = m_frame;
    const Frame to = targetFrame();
    // The wider of the two gaps is used. If the gap shrinks from 1000 to 700, the page stays 1000
    // wide throughout, and `settle()` then gives it 700.
    const int centerWidth = std::max(from.gap(width()), to.gap(width()));
    m_sliding = animate(this, resizeDuration, QEasingCurve::Linear,
                        [=, this](double progress) { showFrame(from.towards(to, progress), centerWidth); });
    co_await m_sliding;
    settle();
}

void BasicSplitView::showFrame(const Frame& frame, int centerWidth)
{
    m_frame = frame;
    // A page wider than the gap is centred on it. With an inset of 300, a gap of 700 and a page of
    // 1000 it starts at 150, partly under the pane.
    if (m_center)
        place(m_center, frame.leadingInset + (frame.gap(width()) - centerWidth) / 2, centerWidth);
    place(m_index.pane, 0, frame.indexPane);
    place(m_details.pane, width() - frame.detailsPane, frame.detailsPane);

    for (SidePane* side : {m_index.pane, m_details.pane}) {
        const bool shown = side->width() > 0;
        // The focus is moved before the pane is hidden, as Qt would otherwise choose the next
        // widget for it.
        if (!shown && m_center && side->isAncestorOf(window()->focusWidget()))
            m_center->setFocus();
        side->setVisible(shown);
    }
}

void BasicSplitView::settle()
{
    const Frame target = targetFrame();
    showFrame(target, target.gap(width()));
    for (const PanelSide side : bothSides)
        placeSizer(side);
    // The deferred is taken out before it is resolved, so that a slide started by a waiting job
    // gets a new one.
    if (const auto waiting = std::exchange(m_settled, std::nullopt))
        waiting->resolve();
}

void BasicSplitView::placeSizer(PanelSide side)
{
    constexpr int line = PanelWidths::dividerThickness;
    const int inset = side == PanelSide::index ? m_frame.leadingInset : m_frame.trailingInset;
    // The inset includes the line. An index pane of 300 puts the line at 300, right after the
    // pane; a details pane of 200 in a width of 1000 puts it so that it ends at 800.
    const int x = side == PanelSide::index ? inset - line : width() - inset;

    PanelSizer* sizer = parts(side).sizer;
    // The divider is wider than its line by a margin on both sides, which makes it easier to grab
    // and overlaps the pane and the page.
    place(sizer, x - PanelSizer::grabMargin, line + 2 * PanelSizer::grabMargin);
    sizer->setMovable(m_widths.sizability(side, width()) != SplitterSizability::none);
    sizer->setVisible(inset > 0);
    setAccessibleValue(sizer, QString::number(m_widths.of(side)));
}

void BasicSplitView::place(QWidget* widget, int x, int span) const
{
    // From right to left, a span of 300 at 0 in a width of 1000 comes to stand at 700.
    widget->setGeometry(QStyle::visualRect(layoutDirection(), rect(), {x, 0, span, height()}));
}
