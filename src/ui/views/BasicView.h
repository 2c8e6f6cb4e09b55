#pragma once

#include "ui/support/KeyCapture.h"
#include "ui/support/Surface.h"

#include <QWidget>

class CountedClick;
class HoverTracker;

/// The general-purpose view: panels, cards and rows derive from it. It is transparent until given
/// colours, and reports clicks, hover, focus and chosen keys as signals. A left click on it never
/// reaches its parent.
///
/// To make it a control: `setAcceptsFirst(true)`, `setAccessibleRole(view, QAccessible::Button, name)`
/// and connect to `pressed`.
class BasicView : public QWidget
{
    Q_OBJECT

public:
    explicit BasicView(QWidget* parent = nullptr);

    const Surface& surface() const { return m_surface; }
    void setSurface(const Surface& surface);
    DynamicColor backgroundColor() const { return m_surface.background; }
    void setBackgroundColor(DynamicColor color);
    void setBorder(DynamicColor color, qreal width = 1);
    void setCornerRadius(qreal radius);
    void setShadow(const Shadow& shadow) { shadow.applyTo(this); }

    /// Whether it takes the keyboard focus. Off at first.
    void setAcceptsFirst(bool accepts);

    /// Whether it shows the focus ring when it has the focus. On at first.
    void setUseBasicFocusMe(bool shows);

    /// These keys then do nothing but send their signals.
    void setOverrideTabHandling(bool on) { m_keys->setCaptured(KeyCapture::Tab, on); }
    void setOverrideArrowHandling(bool on) { m_keys->setCaptured(KeyCapture::Arrows, on); }
    void setOverrideEscapeHandling(bool on) { m_keys->setCaptured(KeyCapture::Escape, on); }

    bool isHovered() const;
    CountedClick& countedClick() const { return *m_click; }

public slots:
    void takeAction() { emit pressed(); }

signals:
    /// A counted click, or Return or Space released.
    void pressed();
    void focusChange(bool focused);
    void enteredTrackingArea();
    void leftTrackingArea();
    void didChangeEffectiveAppearance();

    /// Sent for each repeat of a held key and once more on release.
    void equalPressed();
    void minusPressed();
    void leftArrowPressed(bool repeating);
    void rightArrowPressed(bool repeating);
    void upArrowPressed(bool repeating);
    void downArrowPressed(bool repeating);

    /// Sent on release.
    void escapePressed();
    void tabPressed();
    void backTabPressed();

protected:
    void paintEvent(QPaintEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void changeEvent(QEvent* event) override;
    void connectNotify(const QMetaMethod& signal) override;

private:
    void sendKey(Qt::Key key, bool repeating);

    Surface m_surface;
    CountedClick* m_click;
    HoverTracker* m_hover;
    KeyCapture* m_keys;
    bool m_wasDark = isDarkAppearance();
};
