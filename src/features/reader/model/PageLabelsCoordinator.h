#pragma once

#include "features/reader/model/PageLabel.h"
#include "platform/Job.h"
#include "platform/Published.h"
#include "praxion/Book.h"

class BookViewModel;

/// A title's page labels, merged with those that its table of contents carries. It loads and follows both
/// by itself. Owned by the reader's view model.
class PageLabelsCoordinator : public QObject
{
public:
    explicit PageLabelsCoordinator(BookViewModel& book);

    /// In reading order. A label repeats for each entry of the contents that begins inside its page.
    Published<QList<PageLabel>> pageLabels;

private:
    Job<> loadPageLabels();
    void updatePageLabels();

    const BookPtr m_book;
    QList<PageLabel> m_pageLabelsFromLoad;
    QList<PageLabel> m_tocLabels;
};
