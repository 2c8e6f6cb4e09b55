/*
 * Builds the heading over a list of results and puts their number into words, which the
 * coordinator also uses for its announcement.
 */
#include "features/library/search/ResultsHeading.h"

#include "core/Colors.h"
#include "features/library/shelves/PageHeading.h"
#include "features/library/shelves/cards/CardCoverView.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/HeaderTextField.h"

#include <QBoxLayout>

QString resultCountText(qsizetype count)
{
    // Just 1 takes the singular, so 0 gives "0 results". %L1 groups the digits as the locale does.
    return count == 1 ? QCoreApplication::translate("LibrarySearch", "1 result")
                      : QCoreApplication::translate("LibrarySearch", "%L1 results").arg(count);
}

QBoxLayout* makeResultsHeading(const QString& title, qsizetype count)
{
    HeaderTextField* heading = makePageHeading(title);
    heading->setFont(Fonts::semibold(24));

    auto* texts = new QVBoxLayout;
    texts->setSpacing(Spacing::tiny);
    texts->addWidget(heading);
    texts->addWidget(new BasicLabel(resultCountText(count), Fonts::system(14), Colors::PaletteBrightText), 0,
                     Qt::AlignLeading);

    // It lines up with the covers, not with the cards around them.
    auto* row = new QHBoxLayout;
    row->setContentsMargins(CardCoverView::inset.left(), 0, CardCoverView::inset.right(), Spacing::small);
    row->setSpacing(Spacing::small);
    // The stretch gives the texts all spare width, which pushes later additions to the end. The
    // row has no parent yet, so the caller must add it to a layout.
    row->addLayout(texts, 1);
    return row;
}
