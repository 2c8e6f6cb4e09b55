/*
 * Puts a card with a heading and a Close button around a widget it is given. The header shrinks
 * when the frame is low, which is worked out anew at each resize. Close only emits closeWanted, so
 * taking the panel away is up to the listener.
 */
#include "features/study/common/PanelFrame.h"

#include "core/Colors.h"
#include "ui/buttons/BasicButton.h"
#include "ui/support/DelayedFocus.h"
#include "ui/support/Fonts.h"
#include "ui/support/MirroredMargins.h"
#include "ui/support/Spacing.h"
#include "ui/support/TabOrder.h"
#include "ui/text/HeaderTextField.h"

#include <QBoxLayout>

namespace {

constexpr auto focusDelay = 1s;
constexpr int lowFrame = 350;

} // namespace

PanelFrame::PanelFrame(const QString& title, QWidget* content, QWidget* parent)
    : BasicView(parent), m_heading(new HeaderTextField(title)), m_header(new QHBoxLayout),
      m_closeButton(BasicButton::withImage("x", tr("Close %1 Panel").arg(title)))
{
    setBackgroundColor(Colors::PaletteTOCBackground);

    m_heading->setTextColor(Colors::PaletteBrightText);
    m_heading->setMaxLines(1);
    m_header->addWidget(m_heading, 1);
    m_header->addWidget(m_closeButton);

    // An outline, since a shadow would have the whole card drawn anew for each step of a scroll.
    auto* card = new BasicView;
    card->setSurface({Colors::PaletteAllOnes, Colors::separator, 1, Metrics::panelRadius});
    auto* column = new QVBoxLayout(card);
    column->setContentsMargins(1, 1, 1, Metrics::panelRadius); // square content stays clear of the corners
    column->setSpacing(0);
    column->addLayout(m_header);
    // The stretch gives the content all the height that the header leaves.
    column->addWidget(content, 1);

    auto* frame = new QVBoxLayout(this);
    // Adding a number to empty margins sets all four sides to it.
    frame->setContentsMargins(QMargins() + Spacing::small);
    frame->addWidget(card);

    arrangeTabOrder({m_closeButton, content});
    connect(m_closeButton, &BasicButton::pressed, this, &PanelFrame::closeWanted);
}

/// In a low window the room is for the content.
void PanelFrame::resizeEvent(QResizeEvent*)
{
    // At a height of 349 the title is set in 17 and the header loses its bottom margin, while at
    // 350 it has 26.
    const bool isLow = height() < lowFrame;
    m_heading->setFont(Fonts::bold(isLow ? 17 : 26));
    m_header->setContentsMargins(mirroredMargins(Spacing::medium, isLow ? Spacing::tiny : Spacing::medium,
                                                 Spacing::small, isLow ? 0 : Spacing::small));
}

void PanelFrame::takeFocus()
{
    focusOpenedAfter(focusDelay, m_closeButton);
    // Asked for after the focus on Close and with the same delay, since a listener may move the
    // focus on into an editor, and Close must not take it back.
    moveFocusAfter(focusDelay, this, [this] { emit entered(); });
}
