/*
 * Builds a row of cards that scrolls by pages under a heading, whose line also holds two arrow
 * buttons. The arrows drive the flow layout, and each time the layout reports a new arrangement,
 * updateScrollButtons() reads from it whether there is a page before or after. That answer,
 * together with the pointer, the keyboard setting and the screen reader, decides which arrows are
 * enabled and shown. The cards themselves come from the owner, by way of cards().
 */
#include "features/library/search/Swimlane.h"

#include "features/library/search/ResultsHeading.h"
#include "features/library/shelves/cards/BookCardViewItem.h"
#include "platform/ScreenReader.h"
#include "ui/buttons/BasicButton.h"
#include "ui/lists/LXCollectionView.h"
#include "ui/lists/PagedItemsFlowLayout.h"
#include "ui/support/KeyboardAccess.h"

#include <QBoxLayout>
#include <QEvent>

namespace {

BasicButton* makeArrow(QWidget* parent)
{
    // The image is provisional: nameArrows() sets the one that suits the reading direction.
    BasicButton* arrow = BasicButton::withImage("arrow_l", {}, parent);
    QSizePolicy policy = arrow->sizePolicy();
    // A hidden arrow keeps its room, so the heading and the other arrow stay put while arrows come
    // and go.
    policy.setRetainSizeWhenHidden(true);
    arrow->setSizePolicy(policy);
    return arrow;
}

} // namespace

// The layout is declared before the collection view in the header, and has to be, since the view
// is built on it.
Swimlane::Swimlane(const QString& heading, qsizetype count)
    : m_layout(new PagedItemsFlowLayout(
        {.itemSize = BookCardViewItem::cardSize, .minimumLineSpacing = 12, .sectionInset = {}})),
      m_previous(makeArrow(this)), m_next(makeArrow(this)), m_cards(new LXCollectionView(m_layout, this))
{
    m_cards->setAccessibleName(heading);
    m_cards->setBackgroundColor(Colors::PaletteTOCBackground);
    nameArrows();

    QBoxLayout* header = makeResultsHeading(heading, count);
    header->addWidget(m_previous, 0, Qt::AlignBottom);
    header->addWidget(m_next, 0, Qt::AlignBottom);
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addLayout(header);
    column->addWidget(m_cards);

    connect(m_previous, &BasicButton::pressed, m_layout, &PagedItemsFlowLayout::scrollToPreviousPage);
    connect(m_next, &BasicButton::pressed, m_layout, &PagedItemsFlowLayout::scrollToNextPage);
    connect(m_layout, &CollectionFlowLayout::didLayout, this, &Swimlane::updateScrollButtons);
    connect(this, &BasicView::enteredTrackingArea, this, &Swimlane::updateScrollButtons);
    connect(this, &BasicView::leftTrackingArea, this, &Swimlane::updateScrollButtons);
    KeyboardAccess::shared().enabled.subscribe(this, [this] { updateScrollButtons(); });
    ScreenReader::shared().isRunning.subscribe(this, [this] { updateScrollButtons(); });
}

void Swimlane::nameArrows()
{
    // The header mirrors with the reading direction, so picture and words follow the side while
    // the action stays with the member. From right to left, m_next stands on the left: it gets
    // "arrow_l" and "Scroll left", yet still goes to the next page.
    const auto [left, right] =
        isRightToLeft() ? std::pair(m_next, m_previous) : std::pair(m_previous, m_next);
    left->setImage("arrow_l");
    left->setToolTip(tr("Scroll left"));
    right->setImage("arrow_r");
    right->setToolTip(tr("Scroll right"));
    for (BasicButton* arrow : {left, right})
        arrow->setAccessibleName(arrow->toolTip());
}

void Swimlane::updateScrollButtons()
{
    const bool showsArrows = isHovered() || isFullKeyboardAccessEnabled();
    const auto offer = [showsArrows](BasicButton* arrow, bool canScroll) {
        arrow->setEnabled(canScroll);
        // With a screen reader, an arrow at its end stays visible but disabled.
        arrow->setVisible((canScroll && showsArrows) || ScreenReader::shared().isRunning.value());
    };

    // An arrow that has reached its end hands the focus to the other before it goes.
    const bool canGoBack = m_layout->hasPreviousPage();
    const bool canGoOn = m_layout->hasNextPage();
    // If m_next has the focus and the last page is reached, canGoOn is false and canGoBack true,
    // so m_previous inherits. If everything fits on one page, neither can scroll and there is no
    // heir.
    BasicButton* const heir = m_next->hasFocus() && !canGoOn && canGoBack       ? m_previous
                              : m_previous->hasFocus() && !canGoBack && canGoOn ? m_next
                                                                                : nullptr;
    if (heir) {
        // Qt gives no focus to a disabled widget, so the heir is enabled first. The old arrow is
        // disabled only afterwards, or Qt would choose the next focus itself.
        offer(heir, true);
        heir->setFocus();
    }
    offer(m_previous, canGoBack);
    offer(m_next, canGoOn);
}

void Swimlane::changeEvent(QEvent* event)
{
    if (event->type() == QEvent::LayoutDirectionChange)
        nameArrows();
    BasicView::changeEvent(event);
}
