#pragma once

#include <QAccessibleWidget>

class QLineEdit;

/// Describes a `BasicTextField` to screen readers. Qt's own description gives every character an empty run of
/// attributes, and Orca, which speaks a line run by run, then drops the last one: page 20 is read as "2".
class AccessibleTextField : public QAccessibleWidget,
                            public QAccessibleTextInterface,
                            public QAccessibleEditableTextInterface
{
public:
    /// For `QAccessible::installFactory`.
    static QAccessibleInterface* make(const QString& className, QObject* object);

    void* interface_cast(QAccessible::InterfaceType type) override;
    QAccessible::State state() const override;
    QString text(QAccessible::Text kind) const override;
    void setText(QAccessible::Text kind, const QString& text) override;

    QString text(int start, int end) const override;
    int characterCount() const override;
    QString attributes(int offset, int* start, int* end) const override;
    QRect characterRect(int offset) const override;
    int offsetAtPoint(const QPoint& point) const override;
    void scrollToSubstring(int start, int end) override;

    int cursorPosition() const override;
    void setCursorPosition(int position) override;
    int selectionCount() const override;
    void selection(int index, int* start, int* end) const override;
    void addSelection(int start, int end) override;
    void setSelection(int index, int start, int end) override;
    void removeSelection(int index) override;

    void deleteText(int start, int end) override;
    void insertText(int offset, const QString& text) override;
    void replaceText(int start, int end, const QString& text) override;

private:
    explicit AccessibleTextField(QLineEdit* field);
    QLineEdit& field() const;
};
