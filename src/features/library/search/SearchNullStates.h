#pragma once

// What the library's search page shows where there are no results.

#include "features/library/model/LibraryActions.h"
#include "features/study/common/EmptyPage.h"
#include "features/study/searchresults/ResultsContainerViewController.h"

class AttributedText;
class BasicLabel;

/// A picture and a heading, which also names the page, over some centred lines.
class SearchNullState : public EmptyPage
{
    Q_OBJECT

signals:
    /// What the page offers was asked for.
    void buttonPressed();

protected:
    SearchNullState(const QString& picture, const QString& heading);

    BasicLabel* addLine(const AttributedText& text, int size);

    /// From now on a click on the texts or the background sends `buttonPressed`.
    void makePressable();
};

/// Before any search.
class NoSearchNullViewController : public SearchNullState
{
    Q_OBJECT

public:
    NoSearchNullViewController();
};

/// Nothing matched anywhere. Offers the store, if the brand has one.
class NoSearchResultsNullViewController : public SearchNullState
{
    Q_OBJECT

public:
    NoSearchResultsNullViewController(const QString& query, const LibraryActions::Switches& switches);

    /// With the query in bold.
    static AttributedText storeSentence(const QString& query);
};

/// Stands in the tab that found nothing, and offers the other.
class PartialSearchResultsNullViewController : public SearchNullState
{
    Q_OBJECT

public:
    PartialSearchResultsNullViewController(ResultsTabs tab, const QString& query);
};

class SearchFailedNullViewController : public SearchNullState
{
    Q_OBJECT

public:
    SearchFailedNullViewController();
};
