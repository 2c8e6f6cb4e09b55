#pragma once

#include "platform/Timer.h"
#include "ui/support/Surface.h"

#include <QLineEdit>

/// A rounded field for one line of input. Text that is only read is a `BasicLabel`.
///
/// What is still being composed with an input method counts as typed: it is in `text()`, and the signals of
/// an edit follow it.
class BasicTextField : public QLineEdit
{
    Q_OBJECT

public:
    explicit BasicTextField(QWidget* parent = nullptr);

    QString text() const;

    void setBackgroundColor(DynamicColor color);
    void setBorder(DynamicColor color, qreal width = 1);
    void setCornerRadius(qreal radius);
    void setAcceptsFirst(bool accepts);

    /// These keys then do nothing but send `textEnterPressed` and `editCanceled`.
    void setOverrideEnterHandling(bool on) { m_overridesEnter = on; }
    void setOverrideEscapeHandling(bool on) { m_overridesEscape = on; }

    QSize sizeHint() const override;

signals:
    /// The user changed the text, or ended an edit. Hides the base class's signal, which `setText` sends too.
    void textChanged();
    void textEnterPressed();
    void editCanceled();
    void focusChange(bool focused);
    /// A click, after it has placed the cursor.
    void pressed();

protected:
    bool event(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void inputMethodEvent(QInputMethodEvent* event) override;

private:
    void reportComposing();

    Surface m_surface;
    bool m_overridesEnter = false;
    bool m_overridesEscape = false;
    bool m_isEditing = false;
    bool m_isSecondClick = false;
    QString m_composed;
    Timer m_clearing;
};
