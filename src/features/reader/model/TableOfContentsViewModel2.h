#pragma once

#include "features/reader/model/TOCTreeDataHandler.h"
#include "platform/Job.h"
#include "platform/Published.h"
#include "praxion/Book.h"
#include "state/FlattenedTOC.h"

enum class TOCState { loading, hasValidTOC, invalidTOC, error };

/// A title's table of contents, for lists that group by it. The title's view model makes it on first use,
/// in `tableOfContentsViewModel2`, and it starts to load at once.
class TableOfContentsViewModel2 : public QObject
{
    Q_OBJECT

public:
    explicit TableOfContentsViewModel2(BookPtr book);

    Published<TOCState> state{TOCState::loading};
    /// The visible rows, in the order of display.
    Published<QList<TOCItemViewModel>> items;
    /// None until a load has succeeded.
    Published<std::optional<FlattenedTOC>> flattenedTOC;

    /// Callers share one load. It is repeated only after a failure, or for a new download of the title.
    Job<> loadTableOfContents();

private:
    Job<> load();

    const BookPtr m_book;
    std::weak_ptr<TitleContent> m_loadedContent;
    LatestJob<> m_load;
};
