/*
 * Shows one content widget in a pane and keeps it at least as wide as its open width. Changes of
 * content, width, button or size lead to place(), which computes the frames left to right and
 * mirrors them for right-to-left layouts.
 */
#include "features/reader/panels/SidePane.h"

#include "core/Colors.h"

#include <QStyle>

namespace {

constexpr int cornerButtonTop = 17;
/// On the axis of the margin's buttons, while that is collapsed.
constexpr int cornerButtonInset = 25;

} // namespace

SidePane::SidePane(PanelSide side, QWidget* parent) : BasicView(parent), m_side(side)
{
    setBackgroundColor(Colors::PaletteTOCBackground);
}

void SidePane::setContent(QWidget* content)
{
    if (content == m_content)
        return;
    if (m_content)
        m_content->hide();
    m_content = content;
    if (!content)
        return;
    if (content->parentWidget() != this)
        content->setParent(this);
    place();
    // Keeps the corner button above the content, which a newly added child would otherwise cover.
    content->lower();
    content->show();
}

void SidePane::setContentWidth(int width)
{
    m_contentWidth = width;
    place();
}

void SidePane::setCornerButton(QWidget* button)
{
    m_cornerButton = button;
    button->setParent(this);
    place();
}

void SidePane::resizeEvent(QResizeEvent*)
{
    place();
}

void SidePane::place()
{
    const auto mirrored = [this](const QRect& frame) {
        return QStyle::visualRect(layoutDirection(), rect(), frame);
    };
    // A pane of 85 with a content width of 300 puts index content at x = 85 - 300 = -215 and
    // details content at 0, and the pane clips the rest.
    const int contentWidth = std::max(m_contentWidth, width());
    if (m_content) {
        const int x = m_side == PanelSide::index ? width() - contentWidth : 0;
        m_content->setGeometry(mirrored({x, 0, contentWidth, height()}));
    }
    if (m_cornerButton) {
        const QPoint corner(width() - cornerButtonInset - m_cornerButton->width(), cornerButtonTop);
        m_cornerButton->setGeometry(mirrored({corner, m_cornerButton->size()}));
    }
}
