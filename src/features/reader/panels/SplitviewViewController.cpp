/*
 * Decides which sides of the split view are open, how wide they are and what the trailing one
 * holds. Operations first change the published flags and the details state, then call fit(), which
 * turns them into widths and closes one side if both don't fit. wantedWidths() combines the flags
 * with the remembered open widths, so a side comes back at the width it had. Widths reported by
 * widthsChosen go through rememberWidths() and reach the book state with a delay.
 */
#include "features/reader/panels/SplitviewViewController.h"

#include "core/Colors.h"
#include "features/reader/panels/SidePane.h"
#include "platform/Announcements.h"
#include "ui/buttons/DisclosureButton.h"
#include "ui/support/DelayedFocus.h"

// The expanded flag is read from the parameter before that is moved into m_bookState, and the
// widths are read from the member afterwards. This holds because members are initialized in the
// order of their declaration, so the header's order matters.
SplitviewViewController::SplitviewViewController(BookState bookState, QWidget* parent)
    : BasicSplitView(parent), gutterExpanded(bookState.gutterExpanded()), m_bookState(std::move(bookState)),
      m_gutterDisclosureButton(new DisclosureButton),
      m_openWidths{PanelWidths::restored(m_bookState.tocWidth()),
                   PanelWidths::restored(m_bookState.panelWidth())},
      m_savedWidths(m_openWidths)
{
    m_gutterDisclosureButton->setLargeDisclosure(Colors::PaletteAllOnes);
    m_gutterDisclosureButton->setAccessibleName(tr("Margin notes toggle"));
    pane(PanelSide::details).setCornerButton(m_gutterDisclosureButton);
    pane(PanelSide::details).setContentWidth(m_openWidths.details);
    updateGutterDisclosureButton();

    connect(m_gutterDisclosureButton, &BasicButton::pressed, this, [this] { toggleGutterExpanded(); });
    connect(this, &BasicSplitView::widthsChosen, this, &SplitviewViewController::rememberWidths);
}

SplitviewViewController::~SplitviewViewController()
{
    savePanelWidths();
}

void SplitviewViewController::setIndexPanel(QWidget* panel, const QString& title, bool visible)
{
    m_indexPanelTitle = title;
    m_indexAwaitsRoom = false;
    setPanelTitle(PanelSide::index, title);
    pane(PanelSide::index).setContent(panel);

    // A details panel that is open already has the first claim to the room.
    indexPanelVisible.set(visible);
    fit(PanelSide::details, false);
    orderTabStops();
}

Job<> SplitviewViewController::setIndexPanelVisible(bool visible, bool animated)
{
    m_indexAwaitsRoom = false;
    // Without content a request to open leaves the side closed, and the comparison after the wait
    // then skips the announcement.
    indexPanelVisible.set(visible && pane(PanelSide::index).content());
    fit(PanelSide::index, animated);
    co_await settled();
    orderTabStops();
    // The side may have given way or been switched again by now, so the message goes out only if
    // the requested state holds.
    if (visible == isIndexPanelVisible())
        announceForAccessibility(visible ? tr("Opening the %1 Panel").arg(m_indexPanelTitle)
                                         : tr("Closed Panel"));
}

Job<> SplitviewViewController::showDetailsPanel(QWidget* panel, QString title, bool animated)
{
    if (panel) {
        m_detailsPanel = panel;
        m_gutterVisible = false;
        setPanelTitle(PanelSide::details, title);
    } else {
        uncoverGutter();
    }
    co_await showDetailsSide(animated);
}

void SplitviewViewController::attachGutter(QWidget* gutter)
{
    m_gutter = gutter;
    gutter->setParent(&pane(PanelSide::details));
    gutter->hide();
    setKeepsStrips(true);

    // A panel that was open when the title was last read is about to come back.
    if (!m_detailsPanel && m_bookState.getOpenPanel() == TrailingPanelType::none)
        uncoverGutter();
    showDetailsSide(false);
}

Job<> SplitviewViewController::showGutter(bool focus)
{
    if (!hasGutter())
        co_return;
    setGutterExpanded(true);
    co_await showDetailsPanel(nullptr);
    if (focus)
        focusAfter(disclosureFocusDelay, m_gutterDisclosureButton);
}

Job<> SplitviewViewController::toggleGutterExpanded(QPointer<QWidget> control)
{
    if (!gutterVisible())
        co_return;
    setGutterExpanded(!gutterExpanded.value());
    co_await showDetailsSide(true);
    if (!gutterExpanded.value())
        focusAfter(disclosureFocusDelay, control ? control.data() : m_gutterDisclosureButton);
}

void SplitviewViewController::savePanelWidths()
{
    m_saveTimer.stop();
    if (m_openWidths.index != m_savedWidths.index)
        m_bookState.setTocWidth(m_openWidths.index);
    if (m_openWidths.details != m_savedWidths.details)
        m_bookState.setPanelWidth(m_openWidths.details);
    m_savedWidths = m_openWidths;
}

void SplitviewViewController::resizeEvent(QResizeEvent*)
{
    fitWindow();
}

void SplitviewViewController::showEvent(QShowEvent*)
{
    fitWindow();
    orderTabStops();
}

/// A window is small for a moment while it opens, and nobody closes the contents by making it narrow.
void SplitviewViewController::fitWindow()
{
    // An open index is marked before fitting, so if it has to close now, a later resize can open
    // it again. The mark survives further narrow sizes until fit() finds room.
    m_indexAwaitsRoom = m_indexAwaitsRoom || isIndexPanelVisible();
    fit(PanelSide::details, false);
}

PanelWidths SplitviewViewController::wantedWidths() const
{
    return {isIndexPanelVisible() ? m_openWidths.index : PanelWidths::closedWidth,
            detailsPanelVisible.value() ? m_openWidths.details : PanelWidths::closedWidth};
}

/// Lays out what is meant to be open. If there is no room for both sides, `priority` stays open.
void SplitviewViewController::fit(PanelSide priority, bool animated)
{
    if (!isVisible())
        return resizePanels(wantedWidths(), false);

    // Tests the layout as if the index were open at its remembered width, beside whatever the
    // details side wants. The mark is cleared on success even if the index never closed, so when a
    // details panel opened later pushes the index out, it stays closed until asked for.
    if (m_indexAwaitsRoom && wantedWidths().with(PanelSide::index, m_openWidths.index).fitted(width())) {
        m_indexAwaitsRoom = false;
        if (!isIndexPanelVisible())
            indexPanelVisible.set(true);
    }
    if (!wantedWidths().fitted(width()))
        giveWay(priority == PanelSide::index ? PanelSide::details : PanelSide::index);
    resizePanels(wantedWidths().fitted(width()).value_or(PanelWidths{}), animated);
}

void SplitviewViewController::giveWay(PanelSide side)
{
    if (!wantedWidths().isOpen(side))
        return;
    if (side == PanelSide::index)
        return indexPanelVisible.set(false);
    // Giving way drops a details panel and also collapses the margin, or the uncovered margin
    // would claim the same width. The state is changed directly, not through showDetailsSide(),
    // because fit() is the caller and sets the widths next.
    setGutterExpanded(false);
    uncoverGutter();
    installDetailsContent();
    updateDetailsVisible();
}

void SplitviewViewController::rememberWidths()
{
    // A closed side is skipped, or its 85 would replace the width to open to. A running timer is
    // left alone, so steady dragging does not keep pushing the save back.
    for (const PanelSide side : {PanelSide::index, PanelSide::details}) {
        if (widths().isOpen(side))
            m_openWidths = m_openWidths.with(side, widths().of(side));
    }
    if (m_openWidths != m_savedWidths && !m_saveTimer.isActive())
        m_saveTimer.start(saveInterval, [this] { savePanelWidths(); });
}

void SplitviewViewController::setGutterExpanded(bool expanded)
{
    if (expanded == gutterExpanded.value())
        return;
    m_bookState.setGutterExpanded(expanded);
    gutterExpanded.set(expanded);
    updateGutterDisclosureButton();
}

void SplitviewViewController::uncoverGutter()
{
    m_detailsPanel = nullptr;
    m_gutterVisible = hasGutter();
    if (m_gutterVisible)
        setPanelTitle(PanelSide::details, tr("Margin notes"));
}

void SplitviewViewController::updateDetailsVisible()
{
    // A collapsed margin counts as closed: no panel and gutterExpanded false give false, though
    // its strip stays in view.
    const bool visible = m_detailsPanel || (gutterVisible() && gutterExpanded.value());
    if (visible != detailsPanelVisible.value())
        detailsPanelVisible.set(visible);
}

Job<> SplitviewViewController::showDetailsSide(bool animated)
{
    updateDetailsVisible();
    // A panel that closes stays in view while it slides out.
    if (detailsPanelVisible.value())
        installDetailsContent();
    fit(PanelSide::details, animated);
    co_await settled();
    // Installs again once the panes rest, this time also for a closed side. It reads the current
    // state, so a call overtaken by a newer one installs the newer content.
    installDetailsContent();
    orderTabStops();
}

void SplitviewViewController::installDetailsContent()
{
    QWidget* content = gutterVisible() ? m_gutter : m_detailsPanel;
    QWidget& side = pane(PanelSide::details);
    // Qt would pass the focus of a panel that goes to whatever comes next in the bar below.
    if (content && content->isHidden() && center() && side.isAncestorOf(window()->focusWidget()))
        (gutterVisible() ? center() : &side)->setFocus();
    pane(PanelSide::details).setContent(content);
    updateGutterDisclosureButton();
}

void SplitviewViewController::updateGutterDisclosureButton()
{
    const bool expanded = gutterExpanded.value();
    const QString hint =
        expanded ? tr("%1, Expanded, click to collapse") : tr("%1, Collapsed, click to expand");
    m_gutterDisclosureButton->setToolTip(hint.arg(tr("Margin notes")));
    m_gutterDisclosureButton->setChecked(expanded);
    m_gutterDisclosureButton->setVisible(gutterVisible());
}
