/*
 * Lays out its children edge to edge, so the background shows in the gaps between them and
 * wherever they are see-through.
 */
#include "ui/views/ColorStackView.h"

#include "core/Colors.h"
#include "ui/support/Spacing.h"

ColorStackView::ColorStackView(QBoxLayout::Direction direction, QWidget* parent)
    : BasicView(parent), m_stack(new QBoxLayout(direction, this))
{
    setBackgroundColor(Colors::PaletteDefaultBackground);
    m_stack->setContentsMargins({});
    m_stack->setSpacing(Spacing::small);
}
