/*
 * Paints a suggested title as a button whose height depends on its width. The width left for text
 * decides how the title wraps, and the wrapped title then decides the row's height, where the
 * author goes and where the download's state sits. Size hint, painting and resizing all measure
 * through the same helpers, so they agree as long as none of them works out a position of its own.
 */
#include "features/library/search/LibraryMatchViewController.h"

#include "features/covers/CoverThumbnail.h"
#include "features/library/downloads/DownloadProgressImageView.h"
#include "ui/support/Accessibility.h"
#include "ui/support/TextBlock.h"

namespace {

constexpr QSize coverSize{35, 45};
constexpr int leastHeight = 55;
constexpr int lineHeight = 18;
constexpr int mostTitleLines = 2;
constexpr int textIndent = Spacing::medium + coverSize.width() + Spacing::medium;

/// Leaves room for the download's state after the last word.
int textWidth(int rowWidth)
{
    return rowWidth - textIndent - Spacing::small - Metrics::iconSize - Spacing::medium;
}

} // namespace

LibraryMatchViewController::LibraryMatchViewController(TypeAheadResults result) : m_result(std::move(result))
{
    // The result must hold a book: std::get throws for a result of another type.
    const BookViewModelPtr& book = std::get<BookViewModelPtr>(m_result.resultType);
    book->setActive(true);
    setHeightFollowsWidth(true);

    m_cover = new CoverThumbnail(book, this);
    m_cover->setFixedSize(coverSize);
    auto* ring = new DownloadProgressImageView(this);
    ring->configure(book);
    m_downloadState = ring;
    for (QWidget* picture : {m_cover, m_downloadState}) {
        // Clicks on the pictures fall through to the row, so the whole of it acts as one button.
        picture->setAttribute(Qt::WA_TransparentForMouseEvents);
        setAccessibilityHidden(picture);
    }

    setAccessibleDescription(m_result.bottomLine.text());
    book->downloadState.subscribe(this, [this, book] {
        setToolTip(actionText(*book));
        setAccessibleName(toolTip());
    });
}

QString LibraryMatchViewController::actionText(const BookViewModel& book)
{
    // A state that is not known yet counts as in the cloud. A title that is no e-book gets the
    // access code text whatever its state.
    const DownloadState state = book.downloadState.value().value_or(DownloadState::bookInCloud);
    const QString text = !book.isEBook() ? tr("Show Access Code Instructions for \"%1\"")
                         : state == DownloadState::bookInCloud ? tr("Download book \"%1\"")
                         : state.canBeCancelled()              ? tr("Cancel download of book \"%1\"")
                                                               : tr("Open book \"%1\"");
    return text.arg(book.book->title());
}

QSize LibraryMatchViewController::sizeHint() const
{
    constexpr int usualWidth = 480;
    return {usualWidth, heightForWidth(usualWidth)};
}

int LibraryMatchViewController::heightForWidth(int width) const
{
    return std::max(leastHeight, titleBlock(width).height() + authorHeight() + 2 * Spacing::small);
}

TextBlock LibraryMatchViewController::titleBlock(int width) const
{
    return {m_result.topLine, font(), textWidth(width), mostTitleLines};
}

QRect LibraryMatchViewController::titleBox(const TextBlock& title) const
{
    // Centres title and author as one block. In a row 55 high, a title of 17 over an author of 18
    // starts at (55 - 17 - 18) / 2 = 10.
    return {textIndent, (height() - title.height() - authorHeight()) / 2, textWidth(width()), title.height()};
}

int LibraryMatchViewController::authorHeight() const
{
    return m_result.bottomLine.isEmpty() ? 0 : lineHeight;
}

void LibraryMatchViewController::paintContent(QPainter& painter)
{
    const TextBlock title = titleBlock(width());
    const QRect box = titleBox(title);
    title.draw(painter, mirrored(box), currentTextColor());
    // QRect::bottom() is the last row inside the box, hence the + 1: a title at 10 with height 17
    // ends at 26, and the author starts at 27.
    TextBlock(m_result.bottomLine, font(), box.width(), 1)
        .draw(painter, mirrored({box.left(), box.bottom() + 1, box.width(), lineHeight}), currentTextColor());
}

void LibraryMatchViewController::resizeEvent(QResizeEvent*)
{
    m_cover->setGeometry(mirrored({QPoint(Spacing::medium, (height() - coverSize.height()) / 2), coverSize}));

    const TextBlock title = titleBlock(width());
    // The icon follows the last line of the title, not its widest one. A title without lines puts
    // it at the start of the text.
    const int lastWordEnd = title.lineCount() > 0 ? title.lineWidth(title.lineCount() - 1) : 0;
    m_downloadState->setGeometry(
        mirrored({textIndent + lastWordEnd + Spacing::small, titleBox(title).bottom() - Metrics::iconSize,
                  Metrics::iconSize, Metrics::iconSize}));
}
