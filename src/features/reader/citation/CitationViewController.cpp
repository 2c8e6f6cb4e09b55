/*
 * Gathers what is known of a book from the service's metadata and from the book's own file, and
 * shows it as a citation that can be switched between styles. The file is read first, the two
 * sources are merged into one CitedBook, and then the sheet is built around a copy of it. A change
 * of style formats that copy anew and replaces both the text and the HTML that the base class will
 * copy.
 */
#include "features/reader/citation/CitationViewController.h"

#include "features/common/Notifications.h"
#include "features/reader/model/PageLabel.h"
#include "formats/Metadata.h"
#include "praxion/PraxionError.h"
#include "ui/buttons/BasicPopupButton.h"
#include "ui/sheets/SheetTitlebarViewController.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

#include <QBoxLayout>

namespace {

/// The service gives a title and its authors as they are listed; the file also says how to cite them.
CitedBook citedBook(const LXBookMetadata& metadata, const formats::Metadata& own)
{
    // The file's word that these are editors counts only if its author list equals the service's,
    // names and order alike. Otherwise it could be speaking of other people.
    CitedBook cited{.authors = metadata.getAuthors(),
                    .title = metadata.getTitleNoEdition(),
                    .edition = metadata.getEditionNumber(),
                    .publisher = metadata.getPublisher(),
                    .date = metadata.getPublicationDate(),
                    .sortNames = own.sortNames,
                    .isEdited = own.isEdited && metadata.getAuthors() == own.authors};
    // The service's date wins, and the file's merely fills a gap.
    if (cited.date.isEmpty())
        cited.date = own.date;
    // The titles must match before the subtitle is added. With “Dune” in both and the subtitle “A
    // Novel”, the result is “Dune: A Novel”. Had the service listed “Dune: A Novel” itself, the
    // titles would differ and nothing would be added twice.
    if (!own.subtitle.isEmpty() && metadata.getTitle() == own.title)
        cited.title += ": " + own.subtitle;
    return cited;
}

// A PraxionError and a file without metadata both end as empty metadata, so the sheet still opens
// with what the service gave.
Task<formats::Metadata> fileMetadata(BookPtr book)
try {
    co_return (co_await book->getFileMetadata()).value_or(formats::Metadata());
} catch (const PraxionError&) {
    co_return {};
}

} // namespace

Job<> CitationViewController::show(QWidget* parent, BookViewModelPtr book, LXBookLocation location,
                                   QString appTitleAndVersion, bool showABNTCitation)
{
    const formats::Metadata own = co_await fileMetadata(book->book);
    CitedBook cited = citedBook(*book->book->metadata(), own);
    cited.page = printedPageLabel(*book->book, location);
    cited.reader = appTitleAndVersion;
    SheetTitlebarViewController::show(parent, new CitationViewController(book, cited, showABNTCitation),
                                      tr("Citation"));
}

CitationViewController::CitationViewController(BookViewModelPtr book, const CitedBook& cited,
                                               bool showABNTCitation)
    : m_book(std::move(book))
{
    auto* styles = new BasicPopupButton;
    styles->setAccessibleName(tr("Citation style"));
    styles->addItems({"MLA", "APA", "Chicago", "Harvard"}); // in the order of CitationStyle
    if (showABNTCitation)
        styles->addItem("ABNT");

    auto* header = new QWidget;
    auto* row = new QHBoxLayout(header);
    row->setContentsMargins({});
    row->setSpacing(Spacing::small);
    row->addWidget(new BasicLabel(tr("Style:")));
    row->addWidget(styles);
    row->addStretch();
    layOut(header, tr("Copy Citation"));

    // The index is cast straight to the enum, 0 being Mla and 4 Abnt. ABNT comes last, so leaving
    // it out shifts no other style. The book is captured by copy because the lambda outlives the
    // constructor's argument.
    const auto showStyle = [this, cited](int style) {
        const Citation citation = Citation::of(cited, CitationStyle(style));
        QFont italic = textFont();
        italic.setItalic(true);
        setText(
            AttributedText(citation.before).append(citation.title, {.font = italic}).append(citation.after),
            citation.html());
    };
    connect(styles, &QComboBox::currentIndexChanged, this, showStyle);
    // The first item was selected before the signal was connected, so the first citation has to be
    // shown by hand.
    showStyle(styles->currentIndex());
}

void CitationViewController::didCopy(const QString& citation)
{
    showNotification(MyNotificationCategories::bookTextMsg, tr("Copy Citation"),
                     tr("Copied citation “%1” to clipboard").arg(citation), m_book);
}
