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
        grid->addWidget(m_swatches.last(), index / columns, index % columns);
    }

    setAccessibleName(tr("Highlighters"));
    setAcceptsFirst(false);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setDocumentView(content);

    QSize size = grid->sizeHint();
    if (const int hiddenRows = grid->rowCount() - visibleRows; hiddenRows > 0)
        size += {verticalScrollBar()->sizeHint().width(), -hiddenRows * (FilterSwatch::side + gap)};
    setFixedSize(size);
}
