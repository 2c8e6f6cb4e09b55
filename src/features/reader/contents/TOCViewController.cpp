/*
 * Stacks the header, the expand bar, the outline and a notice in one column, with the last two
 * hidden until loading settles which of them is shown. The first table of contents to arrive
 * becomes a tree model for the outline. The reader's place is kept here as well as passed on, so a
 * place set before the entries arrive is marked when they do. Choices in the outline and presses
 * on the title both leave through the same signal.
 */
#include "features/reader/contents/TOCViewController.h"

#include "core/Colors.h"
#include "features/reader/contents/TOCHeaderView.h"
#include "features/reader/contents/TOCOutlineView.h"
#include "features/reader/contents/TOCTreeModel.h"
#include "features/reader/model/TableOfContentsViewModel.h"
#include "features/study/common/ExpandCollapseBar.h"
#include "platform/ScreenReader.h"
#include "ui/buttons/BasicButton.h"
#include "ui/support/DelayedFocus.h"
#include "ui/support/Fonts.h"
#include "ui/support/KeyboardAccess.h"
#include "ui/support/Spacing.h"
#include "ui/support/TabOrder.h"
#include "ui/text/BasicLabel.h"
#include "ui/views/Divider.h"

#include <QBoxLayout>

namespace {

/// In a lower panel the list needs all of it.
constexpr int roomyHeight = 320;

QVBoxLayout* makeColumn(QWidget* view)
{
    auto* column = new QVBoxLayout(view);
    column->setContentsMargins({});
    column->setSpacing(0);
    return column;
}

} // namespace

TOCViewController::TOCViewController(const BookViewModelPtr& book, QWidget* parent)
    : BasicView(parent), m_header(new TOCHeaderView(book, this)),
      m_outline(new TOCOutlineView(book->book, this)), m_buttonBar(new ExpandCollapseBar(*m_outline, this)),
      m_noTOCLabel(new BasicLabel(tr("The Table of Contents is unavailable for this book"), Fonts::system(13),
                                  Colors::PaletteNormalText, this))
{
    setBackgroundColor(Colors::PaletteTOCBackground);
    m_noTOCLabel->setAlignment(Qt::AlignCenter);
    m_noTOCLabel->setWordWrap(true);
    m_noTOCLabel->setMargin(Spacing::large);
    m_noTOCLabel->setToolTip(m_noTOCLabel->text());

    m_buttonBar->stackUnder(m_outline); // so that it is read first
    arrangeTabOrder({m_header, m_buttonBar, m_outline});

    QVBoxLayout* column = makeColumn(this);
    column->addWidget(m_header, 0, Qt::AlignTop); // as high as the title needs, and no higher
    column->addWidget(new Divider);
    column->addWidget(m_buttonBar);
    column->addWidget(m_outline, 1);
    column->addWidget(m_noTOCLabel, 1);
    // Takes the spare height while the list and the notice are both hidden. Once one is shown, its
    // factor of 1 outweighs the stretch's 0.
    column->addStretch();
    m_outline->hide();
    m_noTOCLabel->hide();

    connect(m_header->optionsButton(), &BasicButton::pressed, this,
            [this] { tocMenuCoordinator.showOptionsMenu(m_header->optionsButton()); });
    connect(m_outline, &TOCOutlineView::locationChosen, this, &TOCViewController::locationChosen);

    const TableOfContentsViewModel& contents = *book->tableOfContentsViewModel();
    // Covers loading that ends without a root. Should a root with entries still come,
    // loadTOCData() hides the notice again.
    contents.isLoading.subscribe(this, [this, &contents](bool isLoading) {
        if (!isLoading && !contents.rootItem.value())
            m_noTOCLabel->show();
    });
    contents.rootItem.filter([](const auto& root) { return root.has_value(); })
        .first()
        .subscribe(this, [this](const auto& root) { loadTOCData(*root); });
}

void TOCViewController::setLocation(const LXBookLocation& location)
{
    // The exchange stores the new place and yields the old one, which is empty only if no place
    // was known before. Later moves therefore leave collapsed chapters as the reader has them.
    const bool isFirst = std::exchange(m_location, location).isEmpty();
    m_outline->markCurrentPage(location, isFirst);
}

void TOCViewController::revealCurrentPage()
{
    m_outline->markCurrentPage(m_location, true);
    // Needed even after marking, which does not scroll when the mark stays on the same entry.
    m_outline->scrollToCurrentPage();
}

void TOCViewController::resizeEvent(QResizeEvent*)
{
    // At a height of 320 the header is shown; at 319 it gives way to the list.
    m_header->setVisible(height() >= roomyHeight);
    m_buttonBar->setHasRoom(height() >= roomyHeight);
}

void TOCViewController::loadTOCData(const TableOfContentsItemViewModel& root)
{
    // Parented to the outline because the rows refer to its nodes. It must not go before them.
    auto* contents = new TOCTreeModel(root, m_outline);
    // Done before the check for an empty list, so a title whose sole entry is the withheld one
    // still has a pressable header above the notice.
    if (const auto location = contents->titleLocation()) {
        m_header->makeTitlePressable();
        connect(m_header, &TOCHeaderView::titlePressed, this,
                [this, location] { emit locationChosen(*location); });
        // For anyone else the focus stays in the page, where the arrow keys turn it or read it out.
        if (isFullKeyboardAccessEnabled() && !ScreenReader::shared().isRunning.value())
            focusAfter(coverFocusDelay, m_header->cover());
    }
    m_noTOCLabel->setVisible(contents->rowCount() == 0);
    if (contents->rowCount() == 0)
        return;

    m_outline->setContents(contents);
    // The outline is still hidden here, so it puts the scroll off until its show event.
    revealCurrentPage();
    m_outline->show();
}
