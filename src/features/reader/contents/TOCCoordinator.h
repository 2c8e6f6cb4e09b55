#pragma once

#include "features/common/CommandTable.h"
#include "platform/Published.h"
#include "praxion/LXBookLocation.h"

class ReaderHost;
class ReaderViewModel;
class SplitviewViewController;
class TOCViewController;
struct TableOfContentsItemViewModel;

/// Runs one reader's table of contents: puts the panel into the split view, keeps its mark on the reader's
/// place, and offers the contents submenu. Owned by the reader's screen.
class TOCCoordinator : public QObject
{
    Q_OBJECT

public:
    /// How long scrolling leaves the mark on an entry that was picked.
    static constexpr std::chrono::milliseconds pickGracePeriod{1000};

    explicit TOCCoordinator(ReaderHost& host);

    /// None until the reader has reported one.
    Published<std::optional<LXBookLocation>> lastLocation;

private:
    void installPanel(SplitviewViewController& splitView);
    void followReader();
    void offerCommands();
    void goTo(const LXBookLocation& location);
    std::vector<MenuEntry> menuEntriesUnder(const TableOfContentsItemViewModel& parent);
    MenuEntry menuEntryFor(const TableOfContentsItemViewModel& entry);

    ReaderHost& m_host;
    ReaderViewModel& m_reader;
    TOCViewController* m_panel;
    Timer m_recentPick;
};
