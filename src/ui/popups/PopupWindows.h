#pragma once

#include "platform/Timer.h"
#include "ui/popups/Popup.h"

enum class PopupWindowStyle {
    NoTitleBar,   ///< A menu: takes the keyboard, and closes at a click elsewhere.
    CornerPanel,  ///< Stays in the window's top trailing corner, clear of its controls, and takes no focus.
    PassingPanel, ///< The same in the bottom corner, where it covers no panel that stays.
};

struct PopupOptions
{
    QString title; ///< Names the popup, and is announced when it opens.
    PopupWindowStyle style = PopupWindowStyle::NoTitleBar;
    QWidget* sourceView = nullptr; ///< Without one, the tinted button or else the active window.
    PopupTint tint;
    QSize size; ///< Without one, the content's layout decides.
};

/// A popup menu or panel. It is kept on the screen wherever it is asked to open:
///
///     m_popup = new PopupWindows(rows, {.title = tr("Options"), .tint = {.button = button}});
///     m_popup->showBelowSource();
class PopupWindows : public Popup
{
    Q_OBJECT

public:
    /// Takes `content`.
    PopupWindows(QWidget* content, const PopupOptions& options);

    /// With its top left corner at `origin` on the screen. Without one: a corner panel in its corner,
    /// any other centred near the top.
    void show(std::optional<QPoint> origin = std::nullopt);

    /// Under the source view with their trailing edges in line, or above it if there is no room.
    void showBelowSource();

    /// Opens a submenu at `origin`, in place of any other. False if it had to go to the left of this popup.
    bool openChildWindow(QWidget* content, QWidget* initialFocus, QPoint origin);
    PopupWindows* childWin() const { return m_child && m_child->isOpen() ? m_child.data() : nullptr; }

signals:
    /// A reader has come to the front of the window, under this corner panel.
    void readerCame();

protected:
    QRect frameOnScreen(QSize size) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void present();
    QRect frameBelowSource(QSize size) const;
    bool isInCorner() const;
    QRect frameInCorner(QSize size) const;
    void giveWayToControls();
    QList<PopupWindows*> openPopupsOfItsStyle() const;

    const PopupWindowStyle m_style;
    const QSize m_size;
    std::optional<QPoint> m_origin;
    bool m_isBelowSource = false;
    QPointer<PopupWindows> m_child;
    Timer m_lookAround;
};
