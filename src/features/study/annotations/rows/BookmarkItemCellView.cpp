/*
 * Builds a bookmark's row from an icon, the chapter title and the page label, and names the whole
 * row for screen readers. A bookmark without a page label would be hard to tell from others in its
 * chapter, so showWords fetches the text at its place and adds it once it arrives. Until then the
 * row is already usable under its title. BookmarkItemCellView adds a delete button to the finished
 * row.
 */
#include "features/study/annotations/rows/BookmarkItemCellView.h"

#include "core/Colors.h"
#include "platform/Text.h"
#include "ui/buttons/BasicButton.h"
#include "ui/images/TintedImageView.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/MirroredMargins.h"
#include "ui/support/PlainText.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

#include <QBoxLayout>

namespace {

constexpr int widestPageLabel = 64;

} // namespace

BookmarkRow::BookmarkRow(const BookmarkViewModel& bookmark)
{
    const QString title = bookmark.chapterTitle();
    const QString pageLabel = bookmark.pageLabel();
    // Left empty without a label, so that joinNonEmpty gives "Page 12, Cells" or just "Cells" and
    // no stray "Page".
    const QString pageName = pageLabel.isEmpty() ? QString() : tr("Page %1").arg(pageLabel);
    // Qualified, as an override in a subclass could not be reached from this constructor anyway.
    BookmarkRow::nameAfter(joinNonEmpty({pageName, title}, ", "));
    // Comes after nameAfter, since the tooltip repeats the name set there.
    setPlainToolTip(this, accessibleName());

    auto* icon =
        new TintedImageView("IconsPL Refreshbookmark", Metrics::iconSize, Colors::PaletteBrandPrimary);
    // Lets a click on the icon reach the row beneath.
    icon->setAttribute(Qt::WA_TransparentForMouseEvents);

    auto* chapter = new BasicLabel(title, Fonts::system(13), Colors::PaletteBrighterText);
    chapter->setMaxLines(2);
    m_words = new BasicLabel({}, Fonts::system(11), Colors::PaletteLightText);
    m_words->setMaxLines(1);
    // Hidden until there are words to show, so that the title is centred alone between the two
    // stretches.
    m_words->hide();
    auto* texts = new QVBoxLayout;
    texts->setSpacing(0);
    texts->addStretch();
    texts->addWidget(chapter);
    texts->addWidget(m_words);
    texts->addStretch();

    auto* page = new BasicLabel(pageLabel, Fonts::system(11), Colors::PaletteLightText);
    page->setMaxLines(1);
    // A long label is held to this width, which leaves the rest of the row to the title.
    page->setMaximumWidth(widestPageLabel);
    page->setToolTip(pageName);

    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(mirroredMargins(Spacing::medium, Spacing::small, Spacing::small, Spacing::small));
    row->setSpacing(Spacing::small);
    row->addWidget(icon);
    row->addLayout(texts, 1);
    row->addWidget(page);
    // A strut sets a least height for the row, so that one-line rows are as tall as a control.
    row->addStrut(Metrics::controlHeight);

    for (QWidget* said : QWidgetList{icon, chapter, m_words, page})
        setAccessibilityHidden(said); // the row's name has them
    setItemsResponders({this});
    if (pageLabel.isEmpty())
        showWords(bookmark);
}

void BookmarkRow::nameAfter(const QString& place)
{
    setNames(tr("Go to %1").arg(place), tr("Currently on %1").arg(place));
}

/// A chapter may have several bookmarks, and other chapters its title.
Job<> BookmarkRow::showWords(BookmarkViewModel bookmark)
{
    // The bookmark is a parameter by value: the coroutine keeps its copy across co_await, when the
    // reference given to the constructor may no longer be valid.
    const QString title = bookmark.chapterTitle();
    QString words = co_await bookmark.book->getWordsAt(bookmark.location);
    // Words at the start of a chapter often repeat its heading. With the title "Cells", "Cells The
    // unit of life" becomes "The unit of life".
    if (words.startsWith(title))
        words = words.mid(title.size()).trimmed();
    // If nothing is left, the second line stays hidden and the row keeps its first name.
    if (words.isEmpty())
        co_return;
    m_words->setText(words);
    m_words->show();
    // Replaces the first name, here with "Cells: The unit of life", and the tooltip then has to be
    // set again to match.
    nameAfter(joinNonEmpty({title, words}, ": "));
    setPlainToolTip(this, accessibleName());
}

BookmarkItemCellView::BookmarkItemCellView(const BookmarkViewModel& bookmark) : BookmarkRow(bookmark)
{
    const QString title = bookmark.chapterTitle();
    // Names the chapter where there is one, so that the delete buttons of different rows can be
    // told apart.
    BasicButton* deleteButton = BasicButton::withImage(
        "IconsEditingdelete", title.isEmpty() ? tr("Delete bookmark") : tr("Delete %1 bookmark").arg(title));
    connect(deleteButton, &BasicButton::pressed, this, &BookmarkItemCellView::deleteWanted);
    // layout() is the horizontal row that BookmarkRow's constructor has already made; the button
    // goes at its end, after the page label.
    layout()->addWidget(deleteButton);
    setRevealedControl(deleteButton);
    // Replaces the base's list, which held just the row, so that the keyboard reaches the button
    // too.
    setItemsResponders({this, deleteButton});
}
