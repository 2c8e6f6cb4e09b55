/*
 * Makes one configured swatch per highlighter and fills a grid with them row by row. A swatch's
 * place in m_swatches therefore gives its cell, and followArrows relies on that to find the
 * neighbour for an arrow key. The size is fixed at the end of the constructor, so whoever places
 * the view can read its width straight away.
 */
#include "features/study/annotations/filter/FilterOverflowViewController.h"

#include "features/study/annotations/filter/FilterSwatch.h"
#include "ui/support/Spacing.h"

#include <QGridLayout>
#include <QScrollBar>

namespace {

constexpr int columns = 6;
constexpr int visibleRows = 3;
constexpr int gap = 10;

} // namespace

FilterOverflowViewController::FilterOverflowViewController(const QList<LXHighlighter>& highlighters,
                                                           const std::optional<LXHighlighter>& selected)
{
    auto* content = new QWidget;
    auto* grid = new QGridLayout(content);
    grid->setContentsMargins(Spacing::small, Spacing::small, Spacing::small, Spacing::small);
    grid->setSpacing(gap);
    for (const LXHighlighter& highlighter : highlighters) {
        const int index = int(m_swatches.size());
        m_swatches << new FilterSwatch;
        m_swatches.last()->configure(highlighter, highlighter == selected);
        followArrows(index);
        grid->addWidget(m_swatches.last(), index / columns, index % columns);
    }

    setAccessibleName(tr("Highlighters"));
    setAcceptsFirst(false);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setDocumentView(content);

    QSize size = grid->sizeHint();
    // Takes the rows beyond the third off the height and adds the scroll bar to the width. Twenty
    // highlighters make four rows, so the view is one row, or 46, lower than its content.
    if (const int hiddenRows = grid->rowCount() - visibleRows; hiddenRows > 0)
        size += {verticalScrollBar()->sizeHint().width(), -hiddenRows * (FilterSwatch::side + gap)};
    setFixedSize(size);
}

void FilterOverflowViewController::followArrows(int index)
{
    FilterSwatch* swatch = m_swatches[index];
    swatch->setOverrideArrowHandling(true);
    const auto stepOn = [&](auto key, int step) {
        connect(swatch, key, this, [this, to = index + step] {
            // value gives null for a place outside the list, and then the focus stays put. A step
            // of one can cross rows: from 5 to 6 is the start of the next row.
            if (FilterSwatch* neighbour = m_swatches.value(to))
                neighbour->setFocus(Qt::TabFocusReason);
        });
    };
    stepOn(&BasicButton::upArrowPressed, -columns);
    stepOn(&BasicButton::downArrowPressed, columns);
    stepOn(&BasicButton::leftArrowPressed, isRightToLeft() ? 1 : -1);
    stepOn(&BasicButton::rightArrowPressed, isRightToLeft() ? -1 : 1);
}
