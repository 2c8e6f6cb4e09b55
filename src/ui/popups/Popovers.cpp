#include "ui/popups/Popovers.h"

#include "ui/buttons/BasicButton.h"
#include "ui/sheets/PanelShape.h"
#include "ui/sheets/ScreenFitting.h"
#include "ui/support/Spacing.h"

namespace {

constexpr int arrowLength = 8;

bool isAboveOrBelow(Qt::Edge edge)
{
    return edge == Qt::TopEdge || edge == Qt::BottomEdge;
}

Qt::Edge opposite(Qt::Edge edge)
{
    if (isAboveOrBelow(edge))
        return edge == Qt::TopEdge ? Qt::BottomEdge : Qt::TopEdge;
    return edge == Qt::LeftEdge ? Qt::RightEdge : Qt::LeftEdge;
}

/// The room that the arrow takes in a popover at `edge` of its source.
QMargins arrowMargins(Qt::Edge edge)
{
    return QMargins(edge == Qt::RightEdge, edge == Qt::BottomEdge, edge == Qt::LeftEdge, edge == Qt::TopEdge)
           * arrowLength;
}

int roomAt(Qt::Edge edge, const QRect& target, const QRect& bounds)
{
    if (isAboveOrBelow(edge))
        return edge == Qt::TopEdge ? target.top() - bounds.top() : bounds.bottom() - target.bottom();
    return edge == Qt::LeftEdge ? target.left() - bounds.left() : bounds.right() - target.right();
}

} // namespace

Popovers::Popovers(QWidget* content, const PopoverOptions& options)
    : Popup(options.style == PopoversStyle::Transient ? Kind::Transient : Kind::Overlay, content,
            options.sourceView ? options.sourceView : options.tint.button, options.title, options.tint),
      m_preferredEdge(options.preferredEdge)
{
    setEdge(m_preferredEdge);
}

void Popovers::show(std::optional<QRect> rect)
{
    m_rect = rect;
    open(tr("%1 popup opened"));
}

void Popovers::setEdge(Qt::Edge edge)
{
    m_edge = edge;
    setContentsMargins(arrowMargins(edge) + Spacing::tiny);
}

QRect Popovers::target() const
{
    const QRect rect = m_rect.value_or(sourceView()->rect());
    return {sourceView()->mapToGlobal(rect.topLeft()), rect.size()};
}

QRect Popovers::frameOnScreen(QSize size)
{
    const QRect source = target();
    const int room = roomAt(m_preferredEdge, source, bounds());
    const int needed = isAboveOrBelow(m_preferredEdge) ? size.height() : size.width();
    const bool flips = room < needed && roomAt(opposite(m_preferredEdge), source, bounds()) > room;
    setEdge(flips ? opposite(m_preferredEdge) : m_preferredEdge);

    QRect frame(QPoint(), size);
    frame.moveCenter(source.center());
    switch (m_edge) {
    case Qt::TopEdge:
        frame.moveBottom(source.top() - 1);
        break;
    case Qt::BottomEdge:
        frame.moveTop(source.bottom() + 1);
        break;
    case Qt::LeftEdge:
        frame.moveRight(source.left() - 1);
        break;
    case Qt::RightEdge:
        frame.moveLeft(source.right() + 1);
        break;
    }
    // A compositor doesn't tell where the window is, and moves what leaves the screen far from its button.
    if (isAboveOrBelow(m_edge) && isPlacedByCompositor())
        frame.moveLeft(fitRectOnMainScreen(frame, sourceView()->window()->geometry()).left());
    return frame;
}

QPainterPath Popovers::outline() const
{
    const QRectF body = rect().marginsRemoved(arrowMargins(m_edge));
    const QPainterPath panel = roundedOutline(body, Metrics::panelRadius);
    if (!sourceView())
        return panel;

    // The arrow is half of a diamond that sits on the panel's edge, clear of its corners.
    const QPointF aim = mapFromGlobal(QRectF(target()).center());
    const auto within = [](double value, double low, double high) {
        constexpr int clearance = Metrics::panelRadius + arrowLength;
        return std::max(low + clearance, std::min(value, high - clearance));
    };
    const QPointF base = isAboveOrBelow(m_edge)
                             ? QPointF(within(aim.x(), body.left(), body.right()),
                                       m_edge == Qt::BottomEdge ? body.top() + 0.5 : body.bottom() - 0.5)
                             : QPointF(m_edge == Qt::RightEdge ? body.left() + 0.5 : body.right() - 0.5,
                                       within(aim.y(), body.top(), body.bottom()));
    QPainterPath arrow;
    arrow.addPolygon(QPolygonF({{0, -1}, {1, 0}, {0, 1}, {-1, 0}, {0, -1}}));
    return panel.united(QTransform::fromScale(arrowLength, arrowLength).map(arrow).translated(base));
}
