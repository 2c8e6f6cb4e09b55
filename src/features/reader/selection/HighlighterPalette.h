#pragma once

#include "praxion/LXHighlighter.h"

#include <QWidget>

#include <optional>

class BasicButton;
class BasicLabel;

/// The selection menu's colours, under the name of the one that is current or pointed at, and the button for
/// a new one. Arrow keys move among them; more than three rows scroll.
class HighlighterPalette : public QWidget
{
    Q_OBJECT

public:
    /// `selected` is that of the highlight that the menu is about: it comes first, and offers to delete.
    HighlighterPalette(QList<LXHighlighter> highlighters, const std::optional<LXHighlighter>& active,
                       const std::optional<LXHighlighter>& selected);

signals:
    void highlighterChosen(const LXHighlighter& highlighter);
    void newHighlighterWanted();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void addButton(BasicButton* button, const QString& label);
    void layOut();
    bool moveFocus(qsizetype from, int key);

    const QString m_currentLabel;
    BasicLabel* m_colorLabel;
    QList<BasicButton*> m_buttons;
};
