/*
 * Lays out one row for an earlier job: its pages, the day it was printed and a link to print it
 * again. The signal carries no job, so whoever listens must know which row sent it.
 */
#include "features/reader/print/PrintHistoryItemViewController.h"

#include "core/Colors.h"
#include "praxion/PrintAllowance.h"
#include "ui/buttons/LinkButton.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

#include <QBoxLayout>

PrintHistoryItemViewController::PrintHistoryItemViewController(const PrintJob& job, QWidget* parent)
    : QWidget(parent)
{
    const QString pages = job.pageCount == 1 ? tr("Page %1").arg(job.firstPage)
                                             : tr("Pages %1–%2").arg(job.firstPage, job.lastPage);
    auto* range = new BasicLabel(pages);
    range->setMaxLines(1);
    auto* again = new LinkButton(tr("Print again"));
    // With several rows in the list, the link's text alone would not tell a screen reader's user
    // which job is meant.
    again->setAccessibleName(tr("Print again: %1").arg(pages));
    connect(again, &BasicButton::pressed, this, &PrintHistoryItemViewController::printAgainPressed);

    setFixedHeight(Metrics::controlHeight);
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins({});
    row->setSpacing(Spacing::medium);
    row->addWidget(range, 1);
    // Converted to local time before the date is taken: a job from 23:30 UTC belongs to the next
    // day two hours further east.
    row->addWidget(new BasicLabel(locale().toString(job.printedAt.toLocalTime().date(), QLocale::ShortFormat),
                                  Fonts::system(13), Colors::PaletteLightText));
    row->addWidget(again);
}
