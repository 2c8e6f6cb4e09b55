/*
 * Builds one row of the highlighter list from a wide title button, a delete button and a divider
 * underneath. The constructor sets up what stays the same and turns the two presses into signals;
 * the owner decides what they do. Name, swatch and tooltips are filled in by configure, so the
 * owner calls it once before the row is seen and again after each change.
 */
#include "features/study/annotations/highlighters/ManageHighlighterItemViewController.h"

#include "core/Colors.h"
#include "features/study/annotations/highlighters/HighlighterColors.h"
#include "ui/buttons/ButtonWithImageSpace.h"
#include "ui/buttons/LinkButton.h"
#include "ui/support/Spacing.h"
#include "ui/views/Divider.h"

#include <QBoxLayout>

namespace {

constexpr int swatchSide = 28;
constexpr int swatchSpacing = 10;

} // namespace

ManageHighlighterItemViewController::ManageHighlighterItemViewController(LXHighlighter shown, QWidget* parent)
    : QWidget(parent), highlighter(std::move(shown)), m_titleButton(new ButtonWithImageSpace(this)),
      m_deleteButton(new LinkButton(tr("Delete"), this))
{
    m_titleButton->setCentered(false);
    m_titleButton->setHorizontalPadding(0);
    m_titleButton->setImageSpacing(swatchSpacing);
    m_titleButton->setIconSize({swatchSide, swatchSide});
    m_titleButton->setTextColor(Colors::PaletteBrightText);
    // A clear background and an unchanged text colour keep the title looking the same under the
    // mouse.
    m_titleButton->setMouseOverBackgroundColor(Colors::clear);
    m_titleButton->setMouseOverTextColor(Colors::PaletteBrightText);
    connect(m_titleButton, &BasicButton::pressed, this, &ManageHighlighterItemViewController::editWanted);

    QFont underlined = m_deleteButton->font();
    underlined.setUnderline(true);
    m_deleteButton->setFont(underlined);
    connect(m_deleteButton, &BasicButton::pressed, this, &ManageHighlighterItemViewController::removalWanted);

    auto* row = new QHBoxLayout;
    row->setSpacing(Spacing::small);
    // The title takes all the spare width, which keeps "Delete" at the far end and makes the space
    // after a short name clickable too.
    row->addWidget(m_titleButton, 1);
    row->addWidget(m_deleteButton);

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addLayout(row, 1);
    column->addWidget(new Divider);
    // The list's height is worked out in multiples of rowHeight, so a row must not grow with its
    // content.
    setFixedHeight(rowHeight);
    // Focus given to the row lands on its title button. The list relies on this when it focuses a
    // row as a whole.
    setFocusProxy(m_titleButton);
}

void ManageHighlighterItemViewController::configure(bool canDelete)
{
    // The same text serves as tooltip and accessible name, so that a screen reader tells the rows'
    // otherwise equal "Delete" buttons apart.
    const auto describe = [this](BasicButton* button, const QString& format) {
        button->setToolTip(format.arg(describeHighlighter(highlighter)));
        button->setAccessibleName(button->toolTip());
    };
    m_titleButton->setTitle(highlighter.getLabel());
    m_titleButton->setIcon(highlighterSwatchImage(highlighter, swatchSide));
    describe(m_titleButton, tr("%1, activate to manage"));
    // The owner passes false when this is the last highlighter in the list.
    m_deleteButton->setEnabled(canDelete);
    describe(m_deleteButton, tr("Delete %1"));
}
