/*
 * Shows the content matches as a table under a heading with their number. The table is told how to
 * identify a match and how to make its row, and then gets the list. Each row's signals are passed
 * on with the match they belong to, so a listener needs to know nothing of rows.
 */
#include "features/library/search/LibraryContentResultsViewController.h"

#include "core/Colors.h"
#include "features/library/search/LibraryContentMatchItem.h"
#include "features/library/search/ResultsHeading.h"
#include "ui/lists/BasicTableView.h"
#include "ui/support/Spacing.h"

#include <QBoxLayout>

LibraryContentResultsViewController::LibraryContentResultsViewController(const ContentMatches& contentMatches,
                                                                         const QString& query,
                                                                         LibraryActions& library)
{
    using Match = BookContentSearchResultsViewModel;
    // Serves both as the visible heading and as the table's accessible name.
    const QString heading = tr("Content results in downloaded Titles");

    auto* table = new BasicTableView;
    table->setAccessibleName(heading);
    table->setBackgroundColor(Colors::PaletteTOCBackground);
    // The first function gives the identity of a match, its book id, and the second makes its row.
    // The table keeps them after this constructor has returned, so the query is captured as a
    // copy. The library is captured by reference and has to outlive the table.
    table->configure<Match>([](const Match& match) { return match.bookViewModel->bookid; },
                            [this, query, &library](int, const Match& match) {
                                auto* row = new LibraryContentMatchItem(match, query, library);
                                // Each slot holds its own copy of the match and so doesn't depend
                                // on the list passed in.
                                connect(row, &LibraryContentMatchItem::firstHitWanted, this,
                                        [this, match] { emit firstHitWanted(match); });
                                connect(
                                    row, &LibraryContentMatchItem::allHitsWanted, this,
                                    [this, match](QWidget* opener) { emit allHitsWanted(match, opener); });
                                return row;
                            });
    // Comes after configure, which supplies the functions that rows are made with.
    table->updateContent(contentMatches);

    QBoxLayout* header = makeResultsHeading(heading, contentMatches.size());
    header->setContentsMargins(Spacing::large, Spacing::large, Spacing::large, Spacing::medium);
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addLayout(header);
    // The stretch gives the table all the height that the heading leaves.
    column->addWidget(table, 1);
}
