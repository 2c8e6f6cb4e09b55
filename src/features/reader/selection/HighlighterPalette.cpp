/*
 * Shows the highlighters as round buttons in a grid, under a label that names the one being
 * pointed at or focused. The constructor sorts the highlighters, makes a button for each, adds one
 * for a new highlighter and then calls layOut, which needs the complete list m_buttons. Presses
 * leave as highlighterChosen or newHighlighterWanted; what they do to a highlight is up to the
 * receiver. Arrow keys are caught by an event filter on the buttons and moved through the same
 * list, so its order is both the order on screen and that of the keys.
 */
#include "features/reader/selection/HighlighterPalette.h"

#include "features/study/annotations/highlighters/HighlighterButton.h"
#include "features/study/annotations/highlighters/HighlighterColors.h"
#include "ui/buttons/ButtonCells.h"
#include "ui/support/Fonts.h"
#include "ui/support/Icons.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"
#include "ui/views/BasicScrollView.h"

#include <QGridLayout>
#include <QKeyEvent>
#include <QScrollBar>

namespace {

constexpr int buttonDiameter = 40;
constexpr int swatchInset = 2;
constexpr int deleteMarkInset = 12;
constexpr int buttonGap = Spacing::small;
constexpr int columnCount = 5;
constexpr int mostVisibleRows = 3;

/// On a swatch, which is light in both appearances.
constexpr QRgb deleteMarkColor = 0x343538;

// Length of a row or column with gaps only between the buttons: five take 5 × 40 and four gaps.
constexpr int lengthOf(int buttons)
{
    return buttons * buttonDiameter + (buttons - 1) * buttonGap;
}

class HighlightButton : public HighlighterButton
{
public:
    // `deletes` marks the button of the highlight's present colour, where a press removes the
    // highlight.
    HighlightButton(const LXHighlighter& shown, bool isCurrent, bool deletes)
        : m_swatch(Swatch::of(shown)), m_deletes(deletes)
    {
        highlighter = shown;
        m_swatch.isSelected = isCurrent;
        m_swatch.isShared &= !deletes; // there is room for one mark
        setAccessibleName(shown.getLabel());
    }

protected:
    void paintContent(QPainter& painter) override
    {
        m_swatch.paint(painter, rect().marginsRemoved(QMargins() + swatchInset));
        if (m_deletes)
            paintIcon(painter, rect().marginsRemoved(QMargins() + deleteMarkInset), "x_medium_icon",
                      QColor(deleteMarkColor));
    }

private:
    Swatch m_swatch;
    const bool m_deletes;
};

} // namespace

HighlighterPalette::HighlighterPalette(QList<LXHighlighter> highlighters,
                                       const std::optional<LXHighlighter>& active,
                                       const std::optional<LXHighlighter>& selected)
    : m_currentLabel(selected ? selected->getLabel()
                     : active ? active->getLabel()
                              : QString()),
      m_colorLabel(new BasicLabel(m_currentLabel, Fonts::medium(13), Colors::PaletteNormalText))
{
    // The selected one goes last and so ends up in front. With A, B, C, D, active C and selected
    // D, the list becomes C, A, B, D and then D, C, A, B. Removing before prepending avoids
    // duplicates, also when both are the same, and one that was not in the list is added.
    for (const auto& first : {active, selected}) {
        if (first) {
            highlighters.removeAll(*first);
            highlighters.prepend(*first);
        }
    }
    for (const LXHighlighter& each : std::as_const(highlighters)) {
        // The ring marks the highlight's own colour, or the active one if there is no highlight.
        // An empty optional equals no highlighter, so without a highlight no button deletes.
        auto* button = new HighlightButton(each, each == (selected ? selected : active), each == selected);
        button->setToolTip(each == selected ? tr("Delete highlight")
                           : selected       ? tr("Change to %1 highlight").arg(each.getLabel())
                                            : tr("Create %1 highlight").arg(each.getLabel()));
        connect(button, &BasicButton::pressed, this, [this, each] { emit highlighterChosen(each); });
        addButton(button, each.getLabel());
    }
    auto* add = BasicButton::withImage("add", tr("Add New Highlighter"));
    connect(add, &BasicButton::pressed, this, &HighlighterPalette::newHighlighterWanted);
    // Added last, after the highlighters, and before layOut, which places just the buttons that
    // are in the list by then.
    addButton(add, tr("My Highlighters"));
    layOut();
}

void HighlighterPalette::addButton(BasicButton* button, const QString& label)
{
    button->setFixedSize(buttonDiameter, buttonDiameter);
    button->setCornerRadius(buttonDiameter / 2.0);
    button->setFocusRingShape(ButtonCells::CircularFocusInsetButtonCell);
    button->installEventFilter(this);
    m_buttons.append(button);

    // When pointer or focus leaves, the label returns to the current highlighter's name, which is
    // empty if there is none.
    const auto showLabel = [this, label](bool isMeant) {
        m_colorLabel->setText(isMeant ? label : m_currentLabel);
    };
    connect(button, &BasicButton::enteredTrackingArea, m_colorLabel, [=] { showLabel(true); });
    connect(button, &BasicButton::leftTrackingArea, m_colorLabel, [=] { showLabel(false); });
    connect(button, &BasicButton::focusChange, m_colorLabel, showLabel);
}

void HighlighterPalette::layOut()
{
    auto* buttons = new QWidget;
    auto* grid = new QGridLayout(buttons);
    grid->setContentsMargins({});
    grid->setSpacing(buttonGap);
    grid->setAlignment(Qt::AlignLeading | Qt::AlignTop);
    // Fills row by row: the button with index 7 goes to row 1, column 2.
    for (int i = 0; i < m_buttons.size(); ++i)
        grid->addWidget(m_buttons[i], i / columnCount, i % columnCount);

    auto* area = new BasicScrollView;
    area->setAccessibleName(tr("Highlighters"));
    area->setAcceptsFirst(false);
    area->setDocumentView(buttons);
    // Fifteen buttons fill three rows and need no bar; a sixteenth starts a fourth row. The bar's
    // width is then added to the area, so that it doesn't cover the fifth column.
    const bool scrolls = grid->rowCount() > mostVisibleRows;
    area->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    area->setVerticalScrollBarPolicy(scrolls ? Qt::ScrollBarAlwaysOn : Qt::ScrollBarAlwaysOff);
    area->setFixedSize(lengthOf(columnCount) + (scrolls ? area->verticalScrollBar()->sizeHint().width() : 0),
                       lengthOf(std::min(grid->rowCount(), mostVisibleRows)));

    m_colorLabel->setMaxLines(1);
    // A fixed width keeps the menu from changing size as names of different length come and go.
    m_colorLabel->setFixedWidth(lengthOf(columnCount));
    m_colorLabel->setContentsMargins(Spacing::tiny, 0, Spacing::tiny, 0);

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(Spacing::small, Spacing::small, Spacing::small, Spacing::tiny);
    column->setSpacing(Spacing::small);
    column->addWidget(m_colorLabel);
    column->addWidget(area);
}

/// Before the scroll view, which would take the arrows for itself.
bool HighlighterPalette::eventFilter(QObject* watched, QEvent* event)
{
    // The type is tested first, as the cast holds only for key events. Returning true stops the
    // key here; false lets the button have it.
    return event->type() == QEvent::KeyPress
           && moveFocus(m_buttons.indexOf(watched), static_cast<QKeyEvent*>(event)->key());
}

/// Up from the first row and down from the last lead on to the menu's rows.
bool HighlighterPalette::moveFocus(qsizetype from, int key)
{
    const qsizetype last = m_buttons.size() - 1;
    qsizetype to = 0;
    if (key == Qt::Key_Left || key == Qt::Key_Right) {
        // Adding `last` modulo the count is one step back. With 12 buttons, left from 0 gives 11 %
        // 12 = 11, and right from 11 gives 12 % 12 = 0. In a right-to-left layout the two keys
        // swap.
        to = (from + ((key == Qt::Key_Right) != isRightToLeft() ? 1 : last)) % m_buttons.size();
    } else if (key == Qt::Key_Up && from >= columnCount) {
        to = from - columnCount;
    } else if (key == Qt::Key_Down && from / columnCount < last / columnCount) {
        // A shorter last row is reached at its end. With 12 buttons, down from 8 would be 13 and
        // becomes 11.
        to = std::min(from + columnCount, last);
    } else if (key == Qt::Key_Up || key == Qt::Key_Down) {
        const bool isDown = key == Qt::Key_Down;
        QWidget* next = m_buttons[from];
        // Follows the tab order past the palette's own widgets, disabled ones and those that Tab
        // skips. The chain is a ring, so if nothing fits, the walk ends at the button where it
        // began and the focus stays there.
        do
            next = isDown ? next->nextInFocusChain() : next->previousInFocusChain();
        while (next != m_buttons[from]
               && (isAncestorOf(next) || !next->isEnabled() || !(next->focusPolicy() & Qt::TabFocus)));
        next->setFocus(Qt::TabFocusReason);
        return true;
    } else {
        // Other keys are left to the button, so it can still be pressed from the keyboard.
        return false;
    }
    m_buttons[to]->setFocus(Qt::TabFocusReason);
    return true;
}
