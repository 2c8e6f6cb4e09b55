#pragma once

#include "praxion/LXHighlighter.h"
#include "ui/views/BasicScrollView.h"

class FilterSwatch;

/// The highlighters that have no room on the filter bar, six to a row, scrolling after three rows. The
/// content of a popup, made for one showing.
class FilterOverflowViewController : public BasicScrollView
{
    Q_OBJECT

public:
    FilterOverflowViewController(const QList<LXHighlighter>& highlighters,
                                 const std::optional<LXHighlighter>& selected);

    const QList<FilterSwatch*>& swatches() const { return m_swatches; }

private:
    void followArrows(int index);

    QList<FilterSwatch*> m_swatches;
};
