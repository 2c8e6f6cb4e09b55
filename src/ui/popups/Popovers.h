#pragma once

#include "ui/popups/Popup.h"

enum class PopoversStyle {
    Transient,  ///< Takes the keyboard, and closes at a click elsewhere.
    AppDefined, ///< Leaves the focus where it is, and stays until it is closed.
};

struct PopoverOptions
{
    QString title; ///< Names the popover, which is announced unless it takes the focus.
    PopoversStyle style = PopoversStyle::Transient;
    QWidget* sourceView = nullptr; ///< Without one, the tinted button.
    Qt::Edge preferredEdge =
        Qt::BottomEdge; ///< The side of the source; the opposite one if there is no room.
    PopupTint tint;
};

/// A popup with an arrow that points at its source view.
class Popovers : public Popup
{
    Q_OBJECT

public:
    /// Takes `content`.
    Popovers(QWidget* content, const PopoverOptions& options);

    /// Points at `rect` in the source view, or at all of it. A popover that is open moves there.
    void show(std::optional<QRect> rect = std::nullopt);

protected:
    QRect frameOnScreen(QSize size) override;
    QPainterPath outline() const override;

private:
    void setEdge(Qt::Edge edge);
    QRect target() const;

    const Qt::Edge m_preferredEdge;
    Qt::Edge m_edge;
    std::optional<QRect> m_rect;
};
