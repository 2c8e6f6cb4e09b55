#pragma once

#include "platform/Published.h"
#include "ui/views/BasicView.h"

#include <QPointer>

/// The base of every row of a list or outline, which owns it. A subclass draws itself from
/// `isSelected` and names its controls, through which the list then moves the focus.
class BasicTableCellView : public BasicView
{
    Q_OBJECT

public:
    explicit BasicTableCellView(QWidget* parent = nullptr);

    /// Set by the list.
    Published<bool> isSelected;

    /// Shows the row's item after a change, in place. False, as here, has the list make a new view instead,
    /// though not before editing has ended.
    virtual bool refresh(const QModelIndex&) { return false; }

    /// While this holds, the list keeps the view: out of sight, folded away, and through every reload. Here,
    /// while a field that takes text is shown.
    virtual bool isEditing() const;

    /// The item of a row that is being edited has left the model: the last moment to store the text.
    virtual void finishEditing() {}

    /// The row's controls in focus order. Hidden and disabled ones are passed over.
    void setItemsResponders(const QList<QWidget*>& controls);
    std::optional<int> currentResponder() const { return m_current; }
    void clearCurrentResponder() { m_current.reset(); }

    /// Each answers false when there is no such control, and leaves the focus where it is.
    bool focusFirstResponder();
    bool focusResponder(QWidget* control);
    bool focusResponderAt(int index) { return focusFrom(index, 1); }
    bool focusCurrentResponder();
    bool focusNextResponder(bool skipFirst = false);
    bool focusPreviousResponder();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    bool focusFrom(int index, int step);

    QList<QPointer<QWidget>> m_controls;
    std::optional<int> m_current;
};
