#pragma once

#include "features/study/searchresults/HitRow.h"

struct SearchHitViewModel;

/// A hit in a title's text: two lines around the term, and the page.
class ContentMatchItemCellView : public HitRow
{
    Q_OBJECT

public:
    explicit ContentMatchItemCellView(const SearchHitViewModel& hit);
};
