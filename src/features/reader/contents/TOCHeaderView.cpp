/*
 * Lays out the cover, title, author and options button in a row, and fetches the cover picture
 * separately. The texts come from the book on construction and are not updated later. The title's
 * font size depends on its width, so it is chosen again on resizing. Cover and title do nothing
 * when pressed until makeTitlePressable has been called, after which both emit titlePressed.
 */
#include "features/reader/contents/TOCHeaderView.h"

#include "core/Colors.h"
#include "features/covers/CoverPicture.h"
#include "ui/buttons/BasicButton.h"
#include "ui/images/BasicImageView.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/PlainText.h"
#include "ui/support/TextBlock.h"
#include "ui/text/BasicLabel.h"

#include <QBoxLayout>

namespace {

constexpr QSize coverSize{72, 96};
constexpr int titleLines = 4;
constexpr int titleSize = 18;
constexpr int longTitleSize = 15;

} // namespace

TOCHeaderView::TOCHeaderView(BookViewModelPtr book, QWidget* parent)
    : QWidget(parent), m_cover(new BasicImageView(this)), m_title(new BasicLabel(this)),
      m_optionsButton(BasicButton::withImage("3-dot_menu", tr("More book options"), this))
{
    const MetadataPtr metadata = book->book->metadata();
    const QString title = book->book->title();

    m_cover->setFixedSize(coverSize);
    m_cover->setCornerRadius(Metrics::panelRadius);
    setAccessibleRole(m_cover, QAccessible::Graphic, tr("Book cover for %1").arg(title));

    m_title->setText(title);
    m_title->setFont(Fonts::system(titleSize));
    m_title->setTextColor(Colors::PaletteBrightText);
    m_title->setMaxLines(titleLines);
    // The label shows at most four lines, so the tooltip carries the whole title.
    setPlainToolTip(m_title, title);

    // The book may have no metadata yet, in which case the author is empty and its label hidden.
    auto* author = new BasicLabel(metadata ? metadata->getAuthor() : QString(), Fonts::system(14),
                                  Colors::PaletteBrightText, this);
    author->stackUnder(m_optionsButton); // so that it is read first
    author->setMaxLines(1);
    author->setHidden(author->text().isEmpty()); // or it would take a line from the title
    setPlainToolTip(author, author->text());

    m_optionsButton->setImageColor(Colors::PaletteBrightText);
    // The commands that cite and link are disabled for side-loaded books too.
    m_optionsButton->setVisible(!book->book->isSideLoaded());

    auto* texts = new QVBoxLayout;
    texts->setSpacing(Spacing::tiny);
    texts->addSpacing(Spacing::tiny);
    texts->addWidget(m_title);
    texts->addWidget(author);
    // Takes up the spare height, so that title and author stay together at the top.
    texts->addStretch();

    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(Spacing::medium, Spacing::large, Spacing::medium, Spacing::large);
    row->setSpacing(Spacing::medium);
    row->addWidget(m_cover, 0, Qt::AlignTop);
    // The texts alone stretch, while cover and button keep their widths.
    row->addLayout(texts, 1);
    row->addWidget(m_optionsButton, 0, Qt::AlignTop);

    // The book is moved from here, so nothing after this line may use it.
    loadCover(std::move(book));
}

// To be called once: a second call would connect the signals again, and one press would then emit
// titlePressed twice.
void TOCHeaderView::makeTitlePressable()
{
    m_title->makePressable();
    m_cover->setAcceptsFirst(true);
    for (QWidget* button : QWidgetList{m_cover, m_title}) {
        // Replaces the cover's role of a graphic, so that a screen reader announces something to
        // press.
        setAccessibleRole(button, QAccessible::Button);
        button->setCursor(Qt::PointingHandCursor);
    }
    connect(m_cover, &BasicView::pressed, this, &TOCHeaderView::titlePressed);
    connect(m_title, &BasicLabel::pressed, this, &TOCHeaderView::titlePressed);
}

QWidget* TOCHeaderView::cover() const
{
    return m_cover;
}

void TOCHeaderView::resizeEvent(QResizeEvent*)
{
    // Measured at the larger size, whatever the present font. Measuring with the present one would
    // let a title that fits at 15 go back to 18 and overflow again. A title that needs five lines
    // at 18 is set at 15, and one that needs four stays at 18.
    const bool isLong =
        TextBlock(m_title->text(), Fonts::system(titleSize), m_title->width()).lineCount() > titleLines;
    m_title->setFont(Fonts::system(isLong ? longTitleSize : titleSize));
}

Job<> TOCHeaderView::loadCover(BookViewModelPtr book)
{
    // The rest of the header is already in place while this waits, and the cover's fixed size
    // keeps the layout from moving when the picture comes.
    m_cover->setImage(co_await loadCoverPicture(this, book, coverSize));
}
