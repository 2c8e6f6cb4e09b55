#pragma once

#include "core/Colors.h"
#include "platform/Scheduler.h"
#include "platform/Subscription.h"

#include <QPointer>
#include <QWidget>

/// The outer edge of a focus ring, relative to its widget.
struct FocusRingShape
{
    /// As a radius, makes a pill or a circle.
    static constexpr qreal round = 1e6;

    qreal radius = 8;
    QMargins outset = {};

    /// Narrowed to a centred square of the widget's height.
    bool square = false;
};

/// Shows that a widget has the focus, while full keyboard access is on. The widget owns it; it draws
/// on an overlay of the window, so it can lie outside the widget and over its children.
class FocusRing : public QObject
{
    Q_OBJECT

public:
    /// The widget's ring, made on first use. That call is all that a widget needs to show its focus.
    static FocusRing& of(QWidget* widget);
    ~FocusRing() override;

    void setShape(const FocusRingShape& shape);
    void setColor(DynamicColor color) { m_color = color; }
    void setEnabled(bool enabled);

    /// From this call on, the ring no longer follows the widget's own focus.
    void setFocused(bool focused);

    bool isShown() const;

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    class Overlay;

    explicit FocusRing(QWidget* widget);
    void refresh();
    void show();
    void hide();
    void place();

    QWidget* m_widget;
    QPointer<QWidget> m_overlay;
    QList<QPointer<QWidget>> m_ancestors;
    Subscription m_keyboardAccess;
    FocusRingShape m_shape;
    DynamicColor m_color = Colors::focusRing;
    bool m_enabled = true;
    bool m_focused = false;
    bool m_followsFocus = true;
};

/// Shows or removes a ring just inside `widget` by hand, as a row does for a control in it.
void applyBasicFocusRing(QWidget* widget, bool on, qreal cornerRadius = 8);
