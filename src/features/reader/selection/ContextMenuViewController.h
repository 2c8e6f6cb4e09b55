#pragma once

#include "features/reader/selection/SelectionActions.h"
#include "ui/containers/NoScrollStackViewController.h"

class BasicButton;

/// The rows of the selection menu, for one showing. Owned by its popup.
class ContextMenuViewController : public NoScrollStackViewController
{
    Q_OBJECT

public:
    ContextMenuViewController(ReaderHost& host, const MenuSubject& subject);

signals:
    /// Something was chosen: the menu is to close now, and leave the selection for the action.
    void aboutToAct();

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    using Action = void (SelectionActions::*)() const;

    void addSharedBy(const HighlightItem& highlight);
    void addColors();
    void addNoteRow();
    void addTextRows();
    void addFlashcardRow();
    void addLine();
    BasicButton* addRow(const QString& title, const QString& toolTip, Action action);
    bool canCopy() const;
    bool isToHighlight(const QKeyEvent& key) const;

    template <class... Parameters>
    void act(void (SelectionActions::*action)(const Parameters&...) const, const Parameters&... arguments);

    ReaderHost& m_host;
    const MenuSubject m_subject;
    const SelectionActions m_actions;
};
