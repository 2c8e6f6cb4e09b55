#pragma once

#include "features/reader/model/TableOfContentsItemViewModel.h"
#include "platform/Job.h"
#include "praxion/Book.h"
#include "state/RxViewModel.h"

/// A title's table of contents, for the reader. The title's view model makes it on first use, in
/// `tableOfContentsViewModel`, and it starts to load at once.
class TableOfContentsViewModel : public RxViewModel
{
    Q_OBJECT

public:
    explicit TableOfContentsViewModel(BookPtr book);

    /// Turns false after the other two are published; if the root is still none, the load has failed.
    Published<bool> isLoading;
    Published<std::optional<TableOfContentsItemViewModel>> rootItem;
    /// The entries of any depth, in reading order.
    Published<QList<TableOfContentsItemViewModel>> flattenedItems;

    /// Loads again if the last load failed, or the title has been downloaded anew since.
    void refresh();

private:
    Job<> load();

    const BookPtr m_book;
    std::weak_ptr<TitleContent> m_loadedContent;
    LatestJob<> m_load;
};
