/*
 * Connects the contents panel, the reader and the contents submenu. A pick in the panel or the
 * menu goes through goTo, which starts a short timer and navigates. Finished navigation and
 * scrolling come back from the reader as locations, which update lastLocation and the panel's
 * mark, except that scrolling is ignored while the timer runs. The submenu is built from the
 * table's root item when it is asked for, since the table may load later.
 */
#include "features/reader/contents/TOCCoordinator.h"

#include "features/reader/contents/TOCViewController.h"
#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/model/TableOfContentsViewModel.h"
#include "features/reader/panels/ReaderHost.h"
#include "platform/ScreenReader.h"
#include "ui/buttons/TintedImageButton.h"

TOCCoordinator::TOCCoordinator(ReaderHost& host)
    : m_host(host), m_reader(host.reader), m_panel(new TOCViewController(m_reader.bookViewModel))
{
    installPanel(host.splitView);
    host.callouts << FeatureCallout{host.toolbar.toggleTOCButton, tr("Table of Contents"),
                                    tr("Go to a chapter, or cite and link to this page.")};
    followReader();
    offerCommands();
    m_reader.bookViewModel->updateOnlineURL();
}

void TOCCoordinator::installPanel(SplitviewViewController& splitView)
{
    connect(m_panel, &TOCViewController::locationChosen, this, &TOCCoordinator::goTo);
    // The panel's menu goes through the command table, so it runs the same commands as those
    // registered for the sheets elsewhere.
    connect(&m_panel->tocMenuCoordinator, &TOCMenuCoordinator::citationChosen, this,
            [this] { CommandTable::perform(Command::ShowCitations, &m_host.screen); });
    connect(&m_panel->tocMenuCoordinator, &TOCMenuCoordinator::copyLinkChosen, this,
            [this] { CommandTable::perform(Command::ShowCopyURL, &m_host.screen); });

    // Before the entries have loaded, so that the page is laid out for its width only once.
    splitView.setIndexPanel(m_panel, tr("Table of Contents"),
                            BookState(m_reader.bookViewModel->bookid).showTOCOnOpen());
    // Brings the current page into view when the panel appears. A visibility that is not yet known
    // counts as hidden.
    splitView.indexPanelVisible.removeDuplicates().subscribe(m_panel,
                                                             [panel = m_panel](std::optional<bool> visible) {
                                                                 if (visible.value_or(false))
                                                                     panel->revealCurrentPage();
                                                             });
}

void TOCCoordinator::followReader()
{
    const BookReaderDelegate& events = m_reader.bookReaderDelegate;
    // The two stay in step because both are set here and nowhere else in this class.
    const auto follow = [this](const LXBookLocation& location) {
        lastLocation.set(location);
        m_panel->setLocation(location);
    };
    // A move may end while a later one is under way. Like the page field, the panel goes by the later.
    events.didNavigateSubject.subscribe(this, [=, this](const std::optional<LXBookLocation>& arrival) {
        // The arrival only tells that a move has ended; the place is taken from the navigation's
        // destination.
        if (arrival)
            follow(m_reader.navigation.navigationDestination());
    });
    events.didScrollSubject.subscribe(this, [=, this](const std::optional<LXBookLocation>& location) {
        // Scrolling that follows a pick could report a place under a neighbouring entry and pull
        // the mark off the one just chosen. Scrolls are therefore dropped for the 1000 ms of
        // pickGracePeriod.
        if (location && !m_recentPick.isActive())
            follow(*location);
    });
}

void TOCCoordinator::offerCommands()
{
    // Held by reference in both callbacks below, so the table's view model has to outlive the
    // commands. Until the root is set, the submenu is empty and disabled.
    const auto& root = m_reader.bookViewModel->tableOfContentsViewModel()->rootItem;
    m_host.commands.addSubmenu(
        Command::TableOfContents,
        [this, &root] { return root.value() ? menuEntriesUnder(*root.value()) : std::vector<MenuEntry>(); },
        [&root] { return CommandState::enabledIf(root.value() && root.value()->hasChildren()); });
}

void TOCCoordinator::goTo(const LXBookLocation& location)
{
    // Started before navigating, so that a scroll reported during the call is already ignored. The
    // callback is empty because only isActive matters, and another pick starts the timer again.
    m_recentPick.start(pickGracePeriod, [] {});
    m_reader.navigation.navigate(location);
    // Who can see the page has it at once; who listens must be taken there.
    if (ScreenReader::shared().isRunning.value())
        m_reader.navigationProtocol.setFocus();
}

// Gives one level of rows; deeper levels wait in the children callbacks.
std::vector<MenuEntry> TOCCoordinator::menuEntriesUnder(const TableOfContentsItemViewModel& parent)
{
    std::vector<MenuEntry> rows;
    for (const auto& entry : parent.children())
        rows.push_back(menuEntryFor(entry));
    return rows;
}

MenuEntry TOCCoordinator::menuEntryFor(const TableOfContentsItemViewModel& entry)
{
    // The reader may close under an open menu, as when its title is withdrawn.
    const QPointer self(this);
    // Copies the entry, so the row does not depend on the tree staying as it is. An entry without
    // a location does nothing when chosen.
    const auto go = [self, entry] {
        if (const auto location = entry.bookLocation(); location && self)
            self->goTo(*location);
    };
    if (!entry.hasChildren())
        return {.title = entry.title(), .perform = go};

    // An entry with children opens a submenu and has no action of its own, so the submenu starts
    // with a row that goes to the entry itself. A chapter with two sections gives four rows: “Go
    // to”, a separator and the sections.
    const auto children = [self, entry, go] {
        auto rows = self ? self->menuEntriesUnder(entry) : std::vector<MenuEntry>();
        rows.insert(rows.begin(),
                    {{.title = tr("Go to: %1").arg(entry.title()), .perform = go}, MenuEntry::separator()});
        return rows;
    };
    return {.title = entry.title(), .children = children};
}
