/*
 * Opens a book in a window for the tests and builds the small titles they read. The constructor
 * creates the view and the model and returns once stops and page labels have loaded; showFirstPage
 * then has to come before other moves. Moves run through one function that waits for the arrival.
 */
#include "features/reader/model/support/OpenTitle.h"

#include "support/Waiting.h"
#include "ui/support/Driving.h"

#include <QVBoxLayout>

namespace {

const QString tallText = QString("<p>The water rises and falls.</p>").repeated(30);

QString tallPages(const QStringList& labels)
{
    QString body;
    for (const QString& label : labels) {
        body += EpubBuilder::pageBreak(label) + tallText;
        // The section starts after page 2's text and is followed by more, so it begins inside the
        // page.
        if (label == "2")
            body += EpubBuilder::section("neap", "Neap Tides") + tallText;
    }
    return body;
}

// The default argument is evaluated at the call, so a failure names the place that waited.
void require(const std::function<bool()>& condition, const QString& what,
             const std::source_location& where = std::source_location::current())
{
    if (!waitUntil(condition))
        throw WaitedInVain(what, where);
}

} // namespace

// The layout makes the view a child of this widget, which deletes it. Members go before the base
// class deletes its children, so the model is destroyed before the view it refers to.
OpenTitle::OpenTitle(const BookPtr& book)
    : view(*await(ViewerBookViewController::create(book)).release()),
      model(std::make_shared<BookViewModel>(book), view)
{
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addWidget(&view, 1);
    resize(900, 500);
    require(
        [this] {
            return model.navigation.stops.value().count() > 0
                   && !model.pageLabelsCoordinator.pageLabels.value().isEmpty();
        },
        "the pages to load");
}

void OpenTitle::showFirstPage()
{
    move([this] { showAndActivate(*this); });
}

void OpenTitle::move(const std::function<void()>& action, const std::source_location& where)
{
    bool hasMoved = false;
    const QObject listener;
    // Subscribed before the action runs, so a move that ends at once is not missed.
    model.bookReaderDelegate.didEndMove.subscribe(&listener, [&] { hasMoved = true; });
    action();
    // Both parts are needed: the locations can already agree before the move starts, and an ended
    // move may not be the one that was asked for.
    require([&] { return hasMoved && model.navigation.navigationDestination() == view.currentLocation(); },
            "the reader to move", where);
}

void OpenTitle::goToPage(const QString& label)
{
    move([&] { model.navigation.goToPage(label); });
}

QString OpenTitle::pageLabel() const
{
    return view.book()->pageLabel(view.currentLocation());
}

EpubBuilder tallPagedTitle()
{
    return EpubBuilder("Tides")
        .chapter("Preface", tallPages({"i", "ii"}))
        .chapter("Tides & <b>Waves</b>", tallPages({"1", "2", "3", "4", "5"}))
        .chapter("Appendix", tallPages({"A-1", "A-2"}));
}

EpubBuilder unlabelledTitle()
{
    return EpubBuilder("Essays").chapter("One", tallText).chapter("Two", tallText).chapter("Three", tallText);
}

// Label 1 occurs on the cover and again in the chapter, so a label alone does not identify a page
// here.
EpubBuilder titleWithNumberedCover()
{
    return EpubBuilder("Essay")
        .chapter("Cover", tallPages({"1"}))
        .chapter("Preface", tallPages({"i"}))
        .chapter("One", tallPages({"1", "2"}));
}
