#pragma once

#include "ui/support/Surface.h"

#include <QPlainTextEdit>

class KeyCapture;

/// An editor of several lines of plain text, with a centred placeholder while it is empty. What is still
/// being composed with an input method is in `toPlainText()`, and `textChanged` follows it.
class TextViewWithPlaceholder : public QPlainTextEdit
{
    Q_OBJECT

public:
    explicit TextViewWithPlaceholder(QWidget* parent = nullptr);

    QString toPlainText() const;

    /// Also names the editor to screen readers, unless it has a name.
    void setPlaceholderString(const QString& text);

    /// Replaces the text, which may be longer than one that can be pasted.
    void setText(const QString& text);

    /// At first that of a text field.
    void setSurface(const Surface& surface);

    /// Tab and Shift+Tab then insert nothing: they are reported, and move the focus on.
    void setOverrideTabHandling(bool overrides);

signals:
    void tabPressed();
    void backTabPressed();
    void focusChange(bool focused);

protected:
    bool event(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

    /// A text that is dragged out stays here as well.
    void mouseMoveEvent(QMouseEvent* event) override;

    /// Leaves out control characters, as some documents have them, which would be drawn as boxes. Refuses,
    /// with a message, what would make the text longer than `TextBlock::longestText`.
    void insertFromMimeData(const QMimeData* source) override;

private:
    void leaveByTab(Qt::Key key);

    KeyCapture* m_keys;
    Surface m_surface;
    QString m_placeholder;
};
