/*
 * A sheet for choosing which pages to print within the publisher's allowance, by typing two page
 * labels or by repeating an earlier job. typedRange() alone decides whether the fields make a
 * printable range. validate() shows its answer in the verdict, the gauge and the print button
 * after each change, and submit() asks it again before closing the sheet and emitting
 * rangeChosen(). Earlier jobs take the same path, by filling in the fields first.
 */
#include "features/reader/print/PercentBasedPrintViewController.h"

#include "core/Colors.h"
#include "features/reader/model/PageLabel.h"
#include "features/reader/print/PrintHistoryItemViewController.h"
#include "platform/Announcements.h"
#include "ui/buttons/BasicButton.h"
#include "ui/sheets/Sheet.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicTextField.h"
#include "ui/text/HeaderTextField.h"
#include "ui/views/BasicScrollView.h"
#include "ui/views/PercentHalfCircleView.h"

#include <QBoxLayout>

namespace {

constexpr int sheetWidth = 440;
constexpr int tallestHistory = 128;

QString pagesText(int count)
{
    return count == 1 ? PercentBasedPrintViewController::tr("1 page")
                      : PercentBasedPrintViewController::tr("%1 pages").arg(count);
}

} // namespace

PercentBasedPrintViewController::PercentBasedPrintViewController(const LXPageLabelCollection& pages,
                                                                 PrintAllowance allowance,
                                                                 const QString& currentPage)
    : m_pages(pages.tokens()), m_allowance(std::move(allowance)), m_gauge(new PercentHalfCircleView),
      m_from(new BasicTextField), m_to(new BasicTextField), m_verdict(new BasicLabel),
      m_print(new BasicButton(tr("Print…"), BasicButton::Look::Primary))
{
    // One label for each page, in the same order: typedRange() finds an index in the labels and
    // uses it in `m_pages`, so the two lists must stay parallel.
    for (const LXPageLabelToken page : m_pages)
        m_labels << pages.getPageLabel(page);

    auto* cancel = new BasicButton(tr("Cancel"), BasicButton::Look::Bordered);
    auto* buttons = new QHBoxLayout;
    buttons->setSpacing(Spacing::small);
    buttons->addStretch();
    buttons->addWidget(cancel);
    buttons->addWidget(m_print);
    m_verdict->setMaxLines(1);

    setFixedWidth(sheetWidth);
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(Spacing::large, Spacing::large, Spacing::large, Spacing::large);
    column->setSpacing(Spacing::medium);
    column->addWidget(makeAllowanceView());
    column->addLayout(makeRangeRow());
    column->addWidget(m_verdict);
    if (!m_allowance.history.isEmpty())
        column->addWidget(makeHistoryView());
    column->addLayout(buttons);
    setFocusProxy(m_from);

    connect(cancel, &BasicButton::pressed, this, [this] { endSheet(this); });
    connect(m_print, &BasicButton::pressed, this, &PercentBasedPrintViewController::submit);

    // A cover may come before the first page that has a label.
    const QString page = currentPage.isEmpty() ? m_labels.value(0) : currentPage;
    // In a title without labels both fields stay empty, and the verdict asks for the pages. This
    // first call also sets the button and the gauge.
    setRange(page, page);
}

QWidget* PercentBasedPrintViewController::makeAllowanceView()
{
    // No value means no limit. Where there is one, the limit is read without a test, so
    // remaining() may have a value only if a limit is set.
    const auto remaining = m_allowance.remaining();
    auto* heading = new HeaderTextField(remaining ? tr("%1 left to print").arg(pagesText(*remaining))
                                                  : tr("No print limit"));
    heading->setFont(Fonts::semibold(16));
    auto* detail =
        new BasicLabel(remaining ? tr("The publisher allows %1.").arg(pagesText(*m_allowance.limit))
                                 : tr("The publisher lets you print all of this title."),
                       Fonts::system(13), Colors::PaletteLightText);
    detail->setMaxLines(2);
    m_gauge->setColors(Colors::PaletteBrandPrimary, Colors::separator);

    auto* texts = new QVBoxLayout;
    texts->setSpacing(Spacing::tiny);
    texts->addStretch();
    texts->addWidget(heading);
    texts->addWidget(detail);
    texts->addStretch();

    auto* view = new QWidget;
    auto* row = new QHBoxLayout(view);
    row->setContentsMargins(0, 0, 0, Spacing::small);
    row->setSpacing(Spacing::large);
    row->addWidget(m_gauge);
    row->addLayout(texts, 1);
    // Done once the row has given the gauge a parent, as a widget shown without one opens as a
    // window of its own.
    m_gauge->setVisible(remaining.has_value());
    return view;
}

QLayout* PercentBasedPrintViewController::makeRangeRow()
{
    auto* row = new QHBoxLayout;
    row->setSpacing(Spacing::small);
    for (const auto& [field, name] : {std::pair(m_from, tr("From page")), std::pair(m_to, tr("To page"))}) {
        field->setAccessibleName(name);
        field->setOverrideEnterHandling(true);
        connect(field, &QLineEdit::textChanged, this, &PercentBasedPrintViewController::validate);
        connect(field, &BasicTextField::textEnterPressed, this, &PercentBasedPrintViewController::submit);
        // The row is empty for the first field, so the extra gap falls only between the two pairs.
        if (row->count() > 0)
            row->addSpacing(Spacing::small);
        row->addWidget(new BasicLabel(name));
        row->addWidget(field, 1);
    }
    return row;
}

QWidget* PercentBasedPrintViewController::makeHistoryView()
{
    auto* rows = new QWidget;
    auto* list = new QVBoxLayout(rows);
    list->setContentsMargins({});
    list->setSpacing(0);
    for (const PrintJob& job : m_allowance.history) {
        auto* row = new PrintHistoryItemViewController(job);
        // The job is copied into the handler. Repeating it gives no right to print: submit()
        // checks it against what is left now, and if it is refused, its range stays in the fields
        // with the reason below.
        connect(row, &PrintHistoryItemViewController::printAgainPressed, this, [this, job] {
            setRange(job.firstPage, job.lastPage);
            submit();
        });
        list->addWidget(row);
    }
    auto* scroller = new BasicScrollView;
    scroller->setDocumentView(rows);
    // As tall as its rows up to the limit: rows of 90 in all get 90, while rows of 200 get 128 and
    // scroll.
    scroller->setFixedHeight(std::min(tallestHistory, rows->sizeHint().height()));

    auto* heading = new HeaderTextField(tr("Printed before"));
    heading->setFont(Fonts::semibold(13));

    auto* view = new QWidget;
    auto* column = new QVBoxLayout(view);
    column->setContentsMargins({});
    column->setSpacing(Spacing::tiny);
    column->addWidget(heading);
    column->addWidget(scroller);
    return view;
}

void PercentBasedPrintViewController::setRange(const QString& from, const QString& to)
{
    m_from->setText(from);
    m_to->setText(to);
    // Needed although a change of text validates too: setting a text that is already there, such
    // as an empty one at the start, emits nothing.
    validate();
}

// Gives either the range or the sentence that says what is wrong with it. The tests build on each
// other, so their order matters: the lookups further down rely on both labels having been found.
std::variant<PrintRange, QString> PercentBasedPrintViewController::typedRange() const
{
    const QString from = m_from->text().trimmed(), to = m_to->text().trimmed();
    if (from.isEmpty() || to.isEmpty())
        return tr("Enter the first and the last page.");
    for (const QString& label : {from, to}) {
        if (!labelMeantBy(label, m_labels))
            return tr("Page %1 doesn't exist in this title.").arg(label);
    }
    const qsizetype first = indexOfPage(m_labels, from);
    // Searched from the first page onwards, because labels can repeat. With labels 1, 2, 1, 2 and
    // `first` at index 1, a typed 1 is found at index 2 and not at 0. Nothing from there on gives
    // -1.
    const qsizetype last = m_labels.indexOf(*labelMeantBy(to, m_labels), first);
    if (last < 0)
        return tr("Page %1 comes before page %2.").arg(to, from);

    const PrintRange range{m_pages[first], m_pages[last]};
    // Counts on allows() refusing only where there is a limit, since remaining() is read below
    // without a test.
    if (!m_allowance.allows(range.pageCount()))
        return tr("That is %1, and you have %2 left.")
            .arg(pagesText(range.pageCount()))
            .arg(*m_allowance.remaining());
    return range;
}

void PercentBasedPrintViewController::validate()
{
    const auto typed = typedRange();
    const auto* range = std::get_if<PrintRange>(&typed);
    m_print->setEnabled(range != nullptr);
    m_verdict->setTextColor(range ? Colors::PaletteLightText : Colors::PaletteRedError);
    m_verdict->setText(range ? tr("%1 will be printed.").arg(pagesText(range->pageCount()))
                             : std::get<QString>(typed));

    // With a limit of 50, 10 pages used and 5 chosen give 20 and 10 percent. max() keeps a limit
    // of 0 from dividing by zero, and without a limit the gauge is hidden, so the 1 is never seen.
    const auto percent = [this](int pages) {
        return qRound(100.0 * pages / std::max(1, m_allowance.limit.value_or(1)));
    };
    m_gauge->setProgress(percent(m_allowance.used), percent(range ? range->pageCount() : 0), 100);
}

void PercentBasedPrintViewController::submit()
{
    // Enter in a field leads here even while the button is disabled, so the range is checked
    // again.
    const auto typed = typedRange();
    if (const auto* range = std::get_if<PrintRange>(&typed)) {
        // The range lives in the local `typed`, so it outlasts the closing of the sheet. The sheet
        // itself must still exist for the signal.
        endSheet(this, SheetResponse::Confirm);
        emit rangeChosen(*range);
    } else {
        // The verdict is up to date, as every change of text has gone through validate().
        announceForAccessibility(m_verdict->text());
    }
}
