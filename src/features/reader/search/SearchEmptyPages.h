#pragma once

#include "features/study/common/EmptyPage.h"

/// What the search panel shows before a search: what it can do.
class SearchNullScreenViewController : public EmptyPage
{
    Q_OBJECT

public:
    SearchNullScreenViewController();
};

/// What it shows when a search found nothing of any kind.
class SearchNoResultsViewController : public EmptyPage
{
    Q_OBJECT

public:
    explicit SearchNoResultsViewController(const QString& term);

signals:
    void librarySearchWanted();
};

/// What one tab of the results shows when only others have hits.
class NoSearchResultsViewController : public EmptyPage
{
    Q_OBJECT

public:
    /// The last two may be empty.
    explicit NoSearchResultsViewController(const QString& header, const QString& remark = {},
                                           const QString& studyTip = {});
};
