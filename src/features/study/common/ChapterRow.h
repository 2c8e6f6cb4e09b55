#pragma once

#include "ui/lists/BasicOutlineView.h"
#include "ui/lists/BasicTableCellView.h"

class BasicLabel;
class DisclosureButton;

/// The row that heads a chapter's entries in an outline, which owns it. A press anywhere on it expands or
/// collapses them.
class ChapterRow : public BasicTableCellView, public BasicOutlineChapterProtocol
{
    Q_OBJECT

public:
    ChapterRow(BasicOutlineView& outline, const QString& title);

    void setTitle(const QString& title);

    /// Shows "1 result" or "12 results" at the trailing edge.
    void setResultCount(int count);

    void setDisclosureExpanded(bool expanded) override;

private:
    void toggle();
    void describe();

    BasicOutlineView& m_outline;
    DisclosureButton* m_disclosure;
    BasicLabel* m_title;
    BasicLabel* m_count;
    bool m_isExpanded = false;
};
