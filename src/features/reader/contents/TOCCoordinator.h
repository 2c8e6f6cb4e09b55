#pragma once

#include "features/common/CommandTable.h"
#include "platform/Published.h"
#include "praxion/LXBookLocation.h"

class ReaderViewModel;
class SplitviewViewController;
class TOCViewController;
struct TableOfContentsItemViewModel;

/// Runs one reader's table of contents: puts the panel into the split view, keeps its mark on the reader's
/// place, and offers the contents submenu and the citation and link sheets. Owned by the reader's panels
/// coordinator, which destroys it before the view model.
class TOCCoordinator : public QObject
{
    Q_OBJECT

public:
    /// How long scrolling leaves the mark on an entry that was picked.
    static constexpr std::chrono::milliseconds pickGracePeriod{1000};

    struct CitationOptions
    {
        QString appTitleAndVersion;
        bool showABNTCitation = false;
    };

    TOCCoordinator(ReaderViewModel& reader, SplitviewViewController& splitView, CitationOptions citation,
                   QObject* parent = nullptr);

    /// None until the reader has reported one.
    Published<std::optional<LXBookLocation>> lastLocation;

    void showCitation();
    void showCopyLink();

private:
    void installPanel(SplitviewViewController& splitView);
    void followReader();
    void offerCommands();
    void goTo(const LXBookLocation& location);
    std::vector<MenuEntry> menuEntriesUnder(const TableOfContentsItemViewModel& parent);
    MenuEntry menuEntryFor(const TableOfContentsItemViewModel& entry);

    ReaderViewModel& m_reader;
    const CitationOptions m_citation;
    TOCViewController* m_panel;
    CommandTable m_commands;
    Timer m_recentPick;
};
