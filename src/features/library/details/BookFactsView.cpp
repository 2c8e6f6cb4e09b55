/*
 * Lays out facts about a title in a two-column grid and gathers the same facts into one accessible
 * name. The constructor adds what the book itself knows, and callers may then append identifiers
 * or lines of their own. Each addition goes below the former ones, so the order of calls is the
 * order on screen and in speech.
 */
#include "features/library/details/BookFactsView.h"

#include "core/Colors.h"
#include "praxion/Book.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

#include <QGridLayout>

namespace {

constexpr int buttonSide = 24;

// Any other kind gives an empty name, and addKnownRow then leaves the Format row out.
QString formatName(LXContentKindEnum kind)
{
    return kind == LXContentKindEnum::Epub ? "ePub" : kind == LXContentKindEnum::Pdf ? "PDF" : "";
}

} // namespace

BookFactsView::BookFactsView(const Book& book, int maxLines, QWidget* parent)
    : BasicView(parent), m_grid(new QGridLayout(this)), m_maxLines(maxLines)
{
    setAcceptsFirst(true);
    setAccessibleRole(this, QAccessible::ListItem);
    m_grid->setContentsMargins(QMargins() + Spacing::large);
    m_grid->setSpacing(Spacing::medium);
    m_grid->setColumnStretch(1, 1);

    // Without metadata the first three rows are missing, but the format can still be shown.
    if (const MetadataPtr metadata = book.metadata()) {
        addKnownRow(tr("Author(s)"), metadata->getAuthor());
        addKnownRow(tr("Publisher"), metadata->getPublisher());
        addKnownRow(tr("Copyright"), metadata->getPublicationDate());
    }
    addKnownRow(tr("Format"), formatName(book.contentKind()));
}

BasicLabel* BookFactsView::addIdentifiers(const QString& bookId, QWidget* copyButton)
{
    addRow(tr("LXBID"), bookId);
    // The address is left empty for the caller to set through the returned label.
    return addRow(tr("URL"), {}, copyButton);
}

void BookFactsView::addLine(const QList<QWidget*>& views)
{
    auto* line = new QHBoxLayout;
    line->setSpacing(Spacing::small);
    for (QWidget* view : views) {
        line->addWidget(view, 0, Qt::AlignVCenter);
        if (const auto* label = qobject_cast<BasicLabel*>(view))
            addToSpokenFacts(label->text());
    }
    line->addStretch();
    // One row high and two columns wide, so the line does not widen the column of headers.
    m_grid->addLayout(line, m_grid->rowCount(), 0, 1, 2);
}

void BookFactsView::addKnownRow(const QString& header, const QString& value)
{
    if (!value.isEmpty())
        addRow(header, value);
}

BasicLabel* BookFactsView::addRow(const QString& header, const QString& value, QWidget* button)
{
    auto* headerLabel = new BasicLabel(header, Fonts::bold(14), Colors::PaletteBrightText);
    auto* valueLabel = new BasicLabel(value, Fonts::system(14), Colors::PaletteBrightText);
    valueLabel->setMaxLines(m_maxLines);
    for (BasicLabel* label : {headerLabel, valueLabel})
        label->setAlignment(Qt::AlignLeading | Qt::AlignTop);

    auto* cell = new QHBoxLayout;
    cell->setSpacing(Spacing::small);
    cell->addWidget(valueLabel, 1);
    if (button) {
        // The first line of text is level with the button's middle.
        button->setFixedSize(buttonSide, buttonSide);
        for (BasicLabel* label : {headerLabel, valueLabel})
            label->setContentsMargins(0, (buttonSide - label->fontMetrics().height()) / 2, 0, 0);
        cell->addWidget(button, 0, Qt::AlignTop);
    }

    // A value that is filled in later, such as the address, is not part of the spoken facts.
    if (!value.isEmpty())
        addToSpokenFacts(header + ": " + value);

    // Read once, before anything is added: placing the header raises the count, and a second
    // reading would put the value one row lower.
    const int row = m_grid->rowCount();
    m_grid->addWidget(headerLabel, row, 0);
    m_grid->addLayout(cell, row, 1);
    return valueLabel;
}

void BookFactsView::addToSpokenFacts(const QString& fact)
{
    // Facts are joined into sentences, as in "Publisher: X. Format: PDF".
    setAccessibleName(accessibleName().isEmpty() ? fact : accessibleName() + ". " + fact);
}
