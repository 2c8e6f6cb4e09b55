#pragma once

#include "ui/lists/BasicTableView.h"

class FlashcardPanelCoordinator;

/// What the lists of decks and of cards share: at most one of their rows is an editor, which takes the
/// keyboard when it appears and hands it back to the row that it leaves behind.
class FlashcardListView : public BasicTableView
{
    Q_OBJECT

protected:
    /// No uuid is like it.
    static constexpr QLatin1String editorKey{"editor"};

    FlashcardListView(FlashcardPanelCoordinator& coordinator, const QString& name);

    /// Runs `updateRows`, which may open or close the editor or take rows away. `editedUuid` names what the
    /// editor is then for: empty for something new, none without an editor.
    void keepingFocus(const std::optional<QString>& editedUuid, const std::function<void()>& updateRows);

private:
    QWidget* editor() const;
    void enterEditor();
    void revealInEditor(const QWidget* control);

    std::optional<QString> m_editedUuid;
};
