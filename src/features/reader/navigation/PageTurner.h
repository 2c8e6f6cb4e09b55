#pragma once

#include "features/reader/model/PageLabel.h"
#include "platform/Published.h"

class ReaderViewModel;

/// Knows which page the reader is on, and what "next" and "previous" mean there: a page label where the text
/// scrolls, and otherwise a page of the reader view. Owned by the navigation bar.
class PageTurner : public QObject
{
public:
    struct Place
    {
        /// Empty in a title without page labels.
        QString pageLabel;
        QString chapterTitle;
    };

    PageTurner(ReaderViewModel& reader, QObject* parent);

    /// Where each page begins, and where one runs on into a new chapter. Empty without page labels.
    Published<QList<PageLabel>> pages;
    Published<Place> place;

    /// The answers of `hasNextPage` and `hasPreviousPage` may have changed.
    EventStream<> limitsChanged;

    void goToNextPage(bool forcePageTurn);
    void goToPreviousPage();
    bool hasNextPage() const;
    bool hasPreviousPage() const;

private:
    void followReader();
    void updatePlace();
    /// -1 before the first.
    qsizetype indexOfPage(const LXBookLocation& location) const;
    /// The start of the page that lies `step` pages on, if the reader is to step by labels.
    std::optional<LXBookLocation> neighbour(int step) const;
    void jump(const LXBookLocation& location);

    ReaderViewModel& m_reader;
    bool m_pageIsAtBottom = false;
    /// While it runs, scrolling does not change the place.
    Timer m_settling;
};
