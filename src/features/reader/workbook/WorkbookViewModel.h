#pragma once

#include "features/reader/workbook/WorkbookAnnotationsViewModel_V2.h"
#include "platform/Timer.h"

class BookmarksViewModel;
class ReaderViewModel;

/// The models behind one reader's workbook, and the moves that its rows ask for. Owned by the workbook's
/// coordinator.
class WorkbookViewModel : public QObject
{
    Q_OBJECT

public:
    /// How long a move that is never reported counts as pending.
    static constexpr std::chrono::seconds longestPageLoad{3};

    explicit WorkbookViewModel(ReaderViewModel& reader);

    WorkbookAnnotationsViewModel_V2 annotations;
    const BookmarksViewModel& bookmarks;

    /// Where a row last took the reader, until the reader is taken elsewhere. Rows of that place are marked.
    Published<std::optional<LXBookLocation>> currentPage;

    /// True while the reader is on its way there.
    Published<bool> pageLoadPending;

    void goTo(const LXBookLocation& location);
    void clearCurrentPage() { currentPage.set(std::nullopt); }

private:
    void moveEnded(int move);

    ReaderViewModel& m_reader;
    int m_ownMove = 0;
    int m_lastEndedMove = 0;
    Timer m_loadTimeout;
};
