#pragma once

#include "core/Colors.h"
#include "platform/Timer.h"

#include <QComboBox>

class KeyCapture;

/// The pop-up menu button. Return and Space open it on release, and the Escape that closes its menu
/// goes no further, so that a popover around it stays open.
class BasicPopupButton : public QComboBox
{
    Q_OBJECT

public:
    explicit BasicPopupButton(QWidget* parent = nullptr);

    void setBackgroundColor(DynamicColor color);

    /// Of the square behind the arrows.
    void setFillColor(DynamicColor color);

    /// Stays true for a moment after the menu has closed.
    bool menuIsOpen() const { return m_menuIsOpen; }

    void showPopup() override;
    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;

protected:
    bool event(QEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;

private:
    int listWidth() const;
    void setMenuIsOpen(bool open);

    KeyCapture* m_keys;
    Timer m_closing;
    DynamicColor m_backgroundColor = Colors::PaletteDefaultBackground;
    DynamicColor m_fillColor = Colors::PaletteBrandPrimary;
    bool m_menuIsOpen = false;
    bool m_escapeIsHeld = false;
};
