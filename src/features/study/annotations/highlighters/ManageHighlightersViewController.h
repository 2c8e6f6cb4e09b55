#pragma once

#include "platform/Stream.h"
#include "praxion/LXHighlighter.h"
#include "ui/containers/PreferencesPane.h"

class BasicButton;
class HighlightersCoordinator;
class ManageHighlighterItemViewController;

/// The Highlighters tab of "Reader Preferences": the "Fast Highlight" switch, and the student's own
/// highlighters by name. Made for one showing.
class ManageHighlightersViewController : public PreferencesPane
{
    Q_OBJECT

public:
    /// The open title's setting.
    struct FastHighlighting
    {
        Stream<bool> isOn;
        std::function<void(bool)> set;
    };

    ManageHighlightersViewController(HighlightersCoordinator& coordinator,
                                     const std::optional<FastHighlighting>& fastHighlighting,
                                     QWidget* parent = nullptr);

private:
    using Row = ManageHighlighterItemViewController;

    void addSwitch(const FastHighlighting& fastHighlighting);
    void addList();
    void addNewButton();
    void showHighlighters(QList<LXHighlighter> highlighters);
    void rebuildRows();
    Row* makeRow(const LXHighlighter& highlighter);

    HighlightersCoordinator& m_coordinator;
    QList<LXHighlighter> m_highlighters;
    QList<Row*> m_rows;
    QVBoxLayout* m_rowColumn = nullptr;
    BasicButton* m_addNewButton = nullptr;
};
