/*
 * Decides which panel stands at the details side and records the choice in the title's saved
 * state. `setTrailingVC()` is the usual way to a change: `changePanel()` switches the state at
 * once, then the split view is awaited and the result is announced. If the split view closes the
 * panel itself, only the state follows. Panels have to be registered with `addPanel()` before they
 * can open, and their views are made when first needed.
 */
#include "features/reader/panels/BookPanelsCoordinator.h"

#include "core/Log.h"
#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/panels/SplitviewViewController.h"
#include "platform/Announcements.h"

using enum TrailingPanelType;

namespace {

// Each type returns from the switch, so a new one needs a case here before it can be opened.
const char* logLineFor(TrailingPanelType type)
{
    switch (type) {
    case search:
        return "opening search panel";
    case workbook:
        return "opening workbook panel";
    case mentiva:
        return "opening Mentiva panel";
    case none:
        return "Trailing vc set to none";
    }
    Q_UNREACHABLE();
}

} // namespace

BookPanelsCoordinator::BookPanelsCoordinator(ReaderViewModel& reader, SplitviewViewController& splitView)
    : m_reader(reader), m_splitView(splitView), m_bookState(reader.bookViewModel->bookid)
{
    splitView.indexPanelVisible.subscribe(this, [this](std::optional<bool> isVisible) {
        // An index panel that is waiting for room has not been closed by choice, so its state is
        // not saved. Neither is a visibility that has no value yet.
        if (isVisible && !m_splitView.indexPanelAwaitsRoom())
            m_bookState.setShowTOCOnOpen(*isVisible);
    });
    // The split view closes a panel by itself when there is no room for it.
    splitView.detailsPanelVisible.dropFirst().subscribe(this, [this](bool isVisible) {
        // The split view has already closed the panel, so only the state has to change. The first
        // value is dropped above, because a side that starts closed would otherwise overwrite the
        // saved panel with `none`.
        if (!isVisible)
            changePanel(none);
    });
    reader.requestCloseFeatureRelay.subscribe(this, [this] { setTrailingVC(none, {}); });
}

void BookPanelsCoordinator::addPanel(TrailingPanelType type, TrailingPanel panel)
{
    m_panels[type] = std::move(panel);
    emit panelAdded(type);
    // The panel that was open last time comes back as soon as it is registered, without a slide.
    if (m_bookState.getOpenPanel() == type)
        setTrailingVC(type, {.animate = false});
}

void BookPanelsCoordinator::removePanels()
{
    // The map is emptied before the views are deleted, so that nothing called during the deletion
    // finds them there.
    for (const auto& [type, view] : std::exchange(m_views, {}))
        delete view;
    m_panels.clear();
}

// The type must be registered. The view is made on the first call, and made again if it was
// destroyed elsewhere, since the `QPointer` is then null. It stays hidden until the split view
// shows it.
QWidget* BookPanelsCoordinator::viewOf(TrailingPanelType type)
{
    QPointer<QWidget>& view = m_views[type];
    if (!view) {
        view = m_panels.at(type).makeView();
        view->setParent(&m_splitView);
        view->hide();
    }
    return view;
}

Job<> BookPanelsCoordinator::setTrailingVC(TrailingPanelType type, Transition transition)
{
    // Asking for a type that is not registered closes the open panel, and `none` is saved.
    if (!m_panels.contains(type))
        type = none;
    // This has to be read before `changePanel()` overwrites it; it keeps "Closed Panel" from being
    // announced when none was open.
    const bool hadPanel = trailingPanelType.value() != none;
    logMessage(logLineFor(type));
    changePanel(type);

    QString opened;
    if (type != none) {
        const TrailingPanel& panel = m_panels.at(type);
        opened = panel.title;
        co_await m_splitView.showDetailsPanel(viewOf(type), panel.title, transition.animate);
    } else if (transition.showGutterAfter && m_splitView.hasGutter()) {
        opened = tr("Margin");
        co_await m_splitView.showGutter(transition.shouldFocusDisclosureButton);
    } else {
        co_await m_splitView.showDetailsPanel(nullptr, {}, transition.animate);
    }

    if (trailingPanelType.value() != type || !m_splitView.isVisible())
        co_return; // overtaken meanwhile, or in a tab behind
    if (!opened.isEmpty())
        announceForAccessibility(tr("Opening the %1 Panel").arg(opened));
    else if (hadPanel)
        announceForAccessibility(tr("Closed Panel"));
}

void BookPanelsCoordinator::changePanel(TrailingPanelType type)
{
    // The choice is saved even when the panel stays the same.
    m_bookState.setOpenPanel(type);
    const TrailingPanelType former = trailingPanelType.value();
    if (former == type)
        return;

    // The former type may be `none` or have been removed, and then there is nobody to tell. The
    // order matters: the old panel leaves, the new type is published, and the view exists before
    // `willShow()` is called.
    if (m_panels.contains(former))
        m_panels.at(former).didLeave();
    trailingPanelType.set(type);
    if (type != none) {
        viewOf(type);
        m_panels.at(type).willShow();
    }
}

void BookPanelsCoordinator::toggleTrailingPanel(TrailingPanelType type)
{
    // Asking for the panel that is already open closes it.
    setTrailingVC(trailingPanelType.value() == type ? none : type, {});
}

void BookPanelsCoordinator::toggleContents()
{
    m_splitView.setIndexPanelVisible(!m_splitView.isIndexPanelVisible());
}

bool BookPanelsCoordinator::isAnyPanelOpen() const
{
    return m_splitView.isIndexPanelVisible() || m_splitView.detailsPanelVisible.value();
}

void BookPanelsCoordinator::closePanels()
{
    if (trailingPanelType.value() != none)
        setTrailingVC(none, {});
    // The call is a toggle, so without this check it would open a gutter that is closed.
    if (m_splitView.gutterExpanded.value())
        m_splitView.toggleGutterExpanded(m_splitView.center());
    if (m_splitView.isIndexPanelVisible())
        m_splitView.setIndexPanelVisible(false);
}

void BookPanelsCoordinator::onOpenBook(const OpenBookRequest& request)
{
    // A search opens its panel by itself, and leaves the keyboard to the page.
    if (request.searchQuery)
        emit searchRequested(*request.searchQuery);
    else if (request.link && !request.link->getSearchTerms().isEmpty())
        emit searchRequested(request.link->getSearchTerms());
    // The comparison comes after the search request, which may have opened the panel already. Only
    // closing is animated; a panel that opens with the title is simply there.
    if (request.panelType && request.panelType != trailingPanelType.value())
        setTrailingVC(*request.panelType, {.animate = request.panelType == none});

    // A link takes precedence: if it does not resolve, the request's own location is not tried.
    const auto location =
        request.link ? m_reader.bookViewModel->book->resolve(*request.link) : request.location;
    if (location) {
        m_reader.navigationProtocol.setFocus();
        m_reader.navigation.navigate(*location);
    } else if (request.link && !request.link->target().pageLabel.isEmpty()) {
        // The labels come a little after the title.
        m_reader.navigation.stops.filter([](const ScrubberStops& pages) { return pages.count() > 0; })
            .first()
            .subscribe(this, [this, label = request.link->target().pageLabel] {
                // This runs once, for the first stops that hold any pages. The label was copied
                // into the handler, because the request may be gone by then.
                m_reader.navigation.goToPage(label);
            });
    }
}
