#pragma once

#include "praxion/LXHighlighter.h"

#include <QWidget>

class BasicButton;
class ButtonWithImageSpace;

/// A row of "My Highlighters": the swatch and the name, which open the highlighter, and "Delete".
class ManageHighlighterItemViewController : public QWidget
{
    Q_OBJECT

public:
    static constexpr int rowHeight = 46;

    explicit ManageHighlighterItemViewController(LXHighlighter highlighter, QWidget* parent = nullptr);

    const LXHighlighter highlighter;

    /// Shows the highlighter as it is now.
    void configure(bool canDelete);

signals:
    void editWanted();
    void removalWanted();

private:
    ButtonWithImageSpace* m_titleButton;
    BasicButton* m_deleteButton;
};
