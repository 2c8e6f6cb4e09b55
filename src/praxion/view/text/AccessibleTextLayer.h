#pragma once

#include <QAccessibleWidget>

class TextLayer;

/// What a screen reader sees of a `TextLayer`. Owned by Qt.
class AccessibleTextLayer : public QAccessibleWidget, public QAccessibleTextInterface
{
public:
    /// For `QAccessible::installFactory`.
    static QAccessibleInterface* make(const QString& className, QObject* object);

    QString text(QAccessible::Text kind) const override;
    QAccessible::State state() const override;
    void* interface_cast(QAccessible::InterfaceType type) override;

    int characterCount() const override;
    QString text(int start, int end) const override;
    QString textAtOffset(int offset, QAccessible::TextBoundaryType type, int* start, int* end) const override;
    QString textBeforeOffset(int offset, QAccessible::TextBoundaryType type, int* start,
                             int* end) const override;
    QString textAfterOffset(int offset, QAccessible::TextBoundaryType type, int* start,
                            int* end) const override;
    QString attributes(int offset, int* start, int* end) const override;

    int cursorPosition() const override;
    void setCursorPosition(int position) override;
    int selectionCount() const override;
    void selection(int index, int* start, int* end) const override;
    void setSelection(int index, int start, int end) override;
    void addSelection(int start, int end) override { setSelection(0, start, end); }
    void removeSelection(int) override { setCursorPosition(cursorPosition()); }

    /// Only the caret's place is known. The other lines are told as if they stood above and below it, each as
    /// tall, so that a screen reader that reviews the screen meets them one by one.
    QRect characterRect(int offset) const override;
    int offsetAtPoint(const QPoint&) const override { return cursorPosition(); }
    void scrollToSubstring(int, int) override {}

private:
    using QAccessibleWidget::QAccessibleWidget;

    TextLayer& layer() const;
};
