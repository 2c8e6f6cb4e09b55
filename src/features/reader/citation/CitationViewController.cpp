#include "features/reader/citation/CitationViewController.h"

#include "features/common/Notifications.h"
#include "features/reader/model/PageLabel.h"
#include "ui/buttons/BasicPopupButton.h"
#include "ui/sheets/SheetTitlebarViewController.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

#include <QBoxLayout>

void CitationViewController::show(QWidget* parent, const BookViewModelPtr& book,
                                  const std::optional<LXBookLocation>& location,
                                  const QString& appTitleAndVersion, bool showABNTCitation)
{
    const MetadataPtr metadata = book->book->metadata();
    const CitedBook cited{.authors = metadata->getAuthors(),
                          .title = metadata->getTitleNoEdition(),
                          .edition = metadata->getEditionNumber(),
                          .publisher = metadata->getPublisher(),
                          .date = metadata->getPublicationDate(),
                          .page = printedPageLabel(*book->book, location),
                          .reader = appTitleAndVersion};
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

    const auto showStyle = [this, cited](int style) {
        const Citation citation = Citation::of(cited, CitationStyle(style));
        QFont italic = textFont();
        italic.setItalic(true);
        setText(
            AttributedText(citation.before).append(citation.title, {.font = italic}).append(citation.after),
            citation.html());
    };
    connect(styles, &QComboBox::currentIndexChanged, this, showStyle);
    showStyle(styles->currentIndex());
}

void CitationViewController::didCopy(const QString& citation)
{
    showNotification(MyNotificationCategories::bookTextMsg, tr("Copy Citation"),
                     tr("Copied citation “%1” to clipboard").arg(citation), m_book);
}
