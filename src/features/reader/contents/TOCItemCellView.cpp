/*
 * Builds one row of the contents tree: an indent, a disclosure button if the entry has children,
 * the title with its page, and a line that marks the current page. The row changes nothing in the
 * tree itself. It emits chosen or toggleRequested, and its look is set from outside through
 * setCurrent and setDisclosureExpanded. In rows with children, the arrow keys move between the two
 * buttons and work the disclosure button.
 */
#include "features/reader/contents/TOCItemCellView.h"

#include "core/Colors.h"
#include "features/reader/contents/TOCButton.h"
#include "features/reader/contents/TOCTreeModel.h"
#include "ui/buttons/DisclosureButton.h"
#include "ui/support/Accessibility.h"
#include "ui/support/DelayedFocus.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"

#include <QHBoxLayout>
#include <QKeyEvent>
#include <QPainter>
#include <QStyle>

namespace {

// Indexed by level - 1, so levels run from 1 to deepestLevel. Level 2 takes indents[1] and starts
// 16 further in than level 1.
constexpr int indents[TOCTreeModel::deepestLevel] = {0, 16, 32, 46, 64};
constexpr int disclosureWidth = 26;
constexpr int currentLineWidth = 4;
constexpr auto hoverTint = Colors::PaletteHoverBackgroundColor.withAlpha(0.1);

} // namespace

TOCItemCellView::TOCItemCellView(const TOCViewModel& node, QString pageLabel, QWidget* parent)
    : BasicTableCellView(parent), m_title(node.entry.title()), m_pageLabel(std::move(pageLabel)),
      m_titleButton(new TOCButton(this)), m_currentPageLine(new BasicView(this))
{
    setBackgroundColor(Colors::clear);
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins({});
    row->setSpacing(0);
    row->addSpacing(Spacing::medium + indents[node.level - 1]);
    if (node.children.empty()) {
        // Fills the place of the missing button, so that titles of entries without children are
        // indented too.
        row->addSpacing(disclosureWidth);
        setItemsResponders({m_titleButton});
    } else {
        makeDisclosureButton();
        row->addWidget(m_disclosureButton);
        // In reading order, disclosure button first.
        setItemsResponders({m_disclosureButton, m_titleButton});
    }
    row->addSpacing(Spacing::small);
    row->addWidget(m_titleButton, 1);
    row->addSpacing(Spacing::medium);

    m_titleButton->setTitle(m_title);
    m_titleButton->setToolTip(m_pageLabel.isEmpty() ? tr("Go to: %1").arg(m_title)
                                                    : tr("Go to Page %1, %2").arg(m_pageLabel, m_title));
    m_titleButton->setTextColor(Colors::PaletteBrightText);
    m_titleButton->setMouseOverBackgroundColor(Colors::clear);

    m_currentPageLine->setBackgroundColor(Colors::ThemeColor7A);
    m_currentPageLine->setToolTip(tr("Current Page"));
    setAccessibleRole(m_currentPageLine, QAccessible::StaticText, tr("Current Page"));
    // Also gives the title button its font and page label, which nothing above has set.
    setCurrent(false);

    connect(m_titleButton, &BasicButton::pressed, this, &TOCItemCellView::chosen);
    // The row around the button can be pressed as well and does the same as the title.
    connect(this, &BasicView::pressed, this, &TOCItemCellView::chosen);
    connect(this, &BasicView::enteredTrackingArea, this, [this] { setBackgroundColor(hoverTint); });
    connect(this, &BasicView::leftTrackingArea, this, [this] { setBackgroundColor(Colors::clear); });
}

void TOCItemCellView::makeDisclosureButton()
{
    m_disclosureButton = new DisclosureButton(this);
    m_disclosureButton->stackUnder(m_titleButton); // so that it is read first
    setDisclosureExpanded(false);
    // Asks for the change and leaves the expanding to whoever listens. Focus returns to the button
    // after a delay, once the listener has had time to change the rows.
    connect(m_disclosureButton, &BasicButton::pressed, this, [this] {
        emit toggleRequested();
        focusAfter(refocusDelay, m_disclosureButton);
    });
}

// Sets everything that marks the row, so calling it with false undoes it all. The line is purely
// visual, so the button's description repeats its name for screen readers.
void TOCItemCellView::setCurrent(bool current)
{
    const auto fontOf = current ? Fonts::bold : Fonts::system;
    m_titleButton->setFont(fontOf(14));
    m_titleButton->setPageLabel(AttributedText(m_pageLabel, {.font = fontOf(12)}));
    m_titleButton->setAccessibleDescription(current ? m_currentPageLine->accessibleName() : QString());
    m_currentPageLine->setVisible(current);
}

// Changes the hint and the name, not the button's state. The row must have children, or there is
// no button to change.
void TOCItemCellView::setDisclosureExpanded(bool expanded)
{
    const QString hint =
        expanded ? tr("%1, Expanded, click to collapse") : tr("%1, Collapsed, click to expand");
    m_disclosureButton->setToolTip(hint.arg(m_title));
    m_disclosureButton->setAccessibleName(tr("Chapter contents - %1").arg(m_title));
}

void TOCItemCellView::keyPressEvent(QKeyEvent* event)
{
    // Rows without children have nothing to step into or out of. Modified keys are left to the
    // base class, except for the keypad flag, which macOS also sets on plain arrow keys.
    if (!m_disclosureButton || event->modifiers() & ~Qt::KeypadModifier)
        return BasicTableCellView::keyPressEvent(event);

    // The arrow that points in the reading direction steps in, so left and right swap in a
    // right-to-left layout.
    if (event->key() == (isRightToLeft() ? Qt::Key_Left : Qt::Key_Right))
        stepIn();
    else if (event->key() == (isRightToLeft() ? Qt::Key_Right : Qt::Key_Left))
        stepOut();
    else if (event->key() == Qt::Key_Down && m_disclosureButton->hasFocus())
        focusResponder(m_titleButton);
    else
        BasicTableCellView::keyPressEvent(event);
}

// Takes two presses from a closed disclosure button: the first clicks it open, the next moves to
// the title. On the title of a closed entry it does nothing, and the key goes no further.
void TOCItemCellView::stepIn()
{
    if (m_disclosureButton->isOn())
        focusResponder(m_titleButton);
    else if (m_disclosureButton->hasFocus())
        m_disclosureButton->click();
}

// The reverse of stepIn: from the title back to the disclosure button, then a click to close it.
// If it is already closed, nothing happens.
void TOCItemCellView::stepOut()
{
    if (!m_disclosureButton->hasFocus())
        focusResponder(m_disclosureButton);
    else if (m_disclosureButton->isOn())
        m_disclosureButton->click();
}

void TOCItemCellView::paintEvent(QPaintEvent* event)
{
    BasicTableCellView::paintEvent(event);
    // Drawn after the base class so that the row's background does not cover it, along the bottom
    // pixel and inset on both sides.
    QPainter(this).fillRect(Spacing::medium, height() - 1, width() - 2 * Spacing::medium, 1,
                            Colors::separator);
}

void TOCItemCellView::resizeEvent(QResizeEvent*)
{
    // The line is not in the layout, so it is placed by hand whenever the size changes. visualRect
    // mirrors it for right-to-left: in a row 300 wide it moves from x = 0 to x = 296.
    m_currentPageLine->setGeometry(
        QStyle::visualRect(layoutDirection(), rect(), {0, 0, currentLineWidth, height()}));
}
