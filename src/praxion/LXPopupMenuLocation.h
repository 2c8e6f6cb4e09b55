#pragma once

#include <QPointer>
#include <QRect>
#include <QWidget>

#include <memory>

/// Implemented by whoever shows a menu at an `LXPopupMenuLocation`, so that it can follow the page.
class LXMenuInteractionDelegate
{
public:
    virtual ~LXMenuInteractionDelegate() = default;

    /// The page has begun to scroll; one of the other two follows.
    virtual void hideMenuForInteraction() = 0;
    virtual void showMenuWithUpdatedTargetRect(const QRect& rect) = 0;
    virtual void dismissMenu() = 0;
};

/// Where the menu for a selection, a highlight or an image belongs. A handle: copies share one menu.
class LXPopupMenuLocation
{
public:
    LXPopupMenuLocation(QWidget* view, const QRect& targetRect);

    /// Null once the reader view has gone.
    QWidget* view() const { return m_state->view; }
    /// In the coordinates of `view`.
    QRect targetRect() const { return m_state->targetRect; }
    /// False while the page scrolls, and once the menu is dismissed.
    bool menuIsVisible() const { return m_state->isVisible; }

    /// `delegate` is called for as long as `owner` lives.
    void setDelegate(const QObject* owner, LXMenuInteractionDelegate* delegate) const;
    /// To be called whenever the menu closes for good.
    void popupWasDismissed() const;

    bool operator==(const LXPopupMenuLocation&) const = default;

private:
    friend class PageInteraction;

    /// Whether somebody shows a menu there, or is about to.
    bool isInUse() const { return m_state->isVisible && m_state->owner; }
    void hideForInteraction() const;
    void showMovedBy(const QPoint& distance) const;
    void dismiss() const;

    struct State
    {
        QPointer<QWidget> view;
        QRect targetRect;
        bool isVisible = true;
        bool isDismissed = false;
        QPointer<const QObject> owner;
        LXMenuInteractionDelegate* delegate = nullptr;
    };
    std::shared_ptr<State> m_state;
};
