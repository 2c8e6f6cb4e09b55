#pragma once

#include "features/reader/search/SearchTypeAheadButton.h"

struct TypeAheadResults;

/// A suggestion under the search field that is a place in the open title.
class WorkbookMatchViewController : public SearchTypeAheadButton
{
    Q_OBJECT

public:
    explicit WorkbookMatchViewController(const TypeAheadResults& result);
};
