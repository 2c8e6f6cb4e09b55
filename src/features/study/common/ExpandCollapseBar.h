#pragma once

#include <QWidget>

class BasicButton;
class BasicOutlineView;

/// "Expand" and "Collapse" for all the chapters of an outline. Each is enabled while it has something to do,
/// and the bar is hidden while there is no chapter.
class ExpandCollapseBar : public QWidget
{
    Q_OBJECT

public:
    /// Follows the outline by itself, and must not outlive it.
    explicit ExpandCollapseBar(BasicOutlineView& outline, QWidget* parent = nullptr);

    /// Without room, which it has at first, the bar stays hidden.
    void setHasRoom(bool hasRoom);

private:
    void setAllExpanded(bool expanded);
    void refresh();

    BasicOutlineView& m_outline;
    BasicButton* m_expand;
    BasicButton* m_collapse;
    int m_rowCount = 0;
    bool m_hasRoom = true;
};
