/*
 * Checks the bar that filters annotations by clicking its swatches and buttons and comparing three
 * results: the summary on screen, the last announcement and the highlights that the model lets
 * through. The bar and the tests share one filter model, which a click changes through the bar and
 * listed() reads back. The bar is already in the window of the base fixture when a test begins.
 */
#include "features/study/annotations/filter/AnnotationsFilterViewModel.h"
#include "features/study/annotations/filter/FilterSwatch.h"
#include "features/study/annotations/filter/FiltersViewController.h"
#include "features/study/annotations/highlighters/support/HighlightersFixture.h"

using testing::ElementsAre;

namespace {

class FilterBarTest : public HighlightersFixture
{
protected:
    FilterBarTest() { show(bar.get()); }

    static QString swatch(const QString& label) { return "Show only the “" + label + "” highlights"; }
    QList<LXHighlightToken> listed() const { return model.apply(book->highlights()).tokens(); }

    static QStringList swatchesIn(const QWidget* view)
    {
        QStringList labels;
        for (const FilterSwatch* each : view->findChildren<FilterSwatch*>()) {
            // A popup can belong to the view's object tree and still be a window of its own; its
            // swatches are not counted as being on the view.
            if (each->isVisible() && each->window() == view->window())
                labels << each->highlighter->getLabel();
        }
        return labels;
    }

    AnnotationsFilterViewModel model;
    // The window becomes the bar's parent in show(), yet the bar is deleted only once: members of
    // this class go before the window of the base, and a deleted widget leaves its parent.
    const std::unique_ptr<QWidget> bar = std::make_unique<FiltersViewController>(model, coordinator);
};

} // namespace

TEST_F(FilterBarTest, OneFilterIsOnAtATime)
{
    const auto green = highlight(named("Groovy Green"), "note");
    const auto yellow = highlight(named("Mellow Yellow"));
    const auto expect = [&](const QString& summary, const QString& announcement,
                            QList<LXHighlightToken> tokens) {
        EXPECT_TRUE(isShowing(summary)) << summary.toStdString();
        EXPECT_EQ(announced.values.last(), announcement);
        EXPECT_EQ(listed(), tokens);
        // The two highlights are both listed without a filter, and each filter used here leaves
        // one, so a size of 1 means that a filter is on.
        EXPECT_EQ(isShowing("Clear all filters"), tokens.size() == 1);
    };
    const auto expectAll = [&] {
        expect("Filter by highlighter", "Showing all highlights", {green, yellow});
    };
    EXPECT_TRUE(announced.values.isEmpty()) << "nothing has changed yet";

    click(swatch("Mellow Yellow"));
    expect("Filter by: Mellow Yellow", "Showing only the “Mellow Yellow” highlights", {yellow});
    click("Show only highlights with notes");
    expect("Filter by: Highlights with notes", "Showing only highlights with notes", {green});
    EXPECT_FALSE(findNamed<FilterSwatch>(swatch("Mellow Yellow"))->isOn());
    click("Show highlights with and without notes");
    expectAll();

    // The second click on the same swatch takes the filter off again.
    click(swatch("Groovy Green"));
    click(swatch("Groovy Green"));
    expectAll();
    click(swatch("Groovy Green"));
    click("Clear all filters");
    expectAll();
}

TEST_F(FilterBarTest, TheSummaryFollowsThePointerAndTheFilteredHighlighter)
{
    click(swatch("Mellow Yellow"));
    hover(findNamed(swatch("Groovy Green")));
    EXPECT_TRUE(isShowing("Groovy Green"));
    hover(findNamed(swatch("Groovy Green")), false);
    named("Mellow Yellow").setLabel("Exam");
    EXPECT_TRUE(isShowing("Filter by: Exam"));

    // The filter goes with its highlighter; if it stayed, it would ask for one that no longer
    // exists.
    named("Exam").remove();
    EXPECT_TRUE(isShowing("Filter by highlighter"));
    EXPECT_FALSE(model.filter.value());
}

TEST_F(FilterBarTest, EveryHighlighterIsOnTheBarOrInItsOverflow)
{
    add("A");
    add("B");
    EXPECT_FALSE(isShowing("Show more highlighters"));
    // Groovy Green, Mellow Yellow, A and B fit at this width. The fifth highlighter sends one of
    // them to the overflow.
    add("C");
    EXPECT_THAT(swatchesIn(bar.get()), ElementsAre("Groovy Green", "A", "B", "C"));
    click("Show more highlighters");
    EXPECT_THAT(swatchesIn(findNamed("More highlighters Menu")), ElementsAre("Mellow Yellow"));
    click(swatch("Mellow Yellow"));
    EXPECT_FALSE(isShowing("More highlighters Menu"));
    EXPECT_TRUE(isShowing("Filter by: Mellow Yellow"));

    // At its least width the bar has room for no swatch, so all five move to the menu.
    window.resize(bar->minimumWidth(), window.height());
    drainEvents();
    EXPECT_THAT(swatchesIn(bar.get()), ElementsAre());
    click("Show more highlighters");
    EXPECT_EQ(swatchesIn(findNamed("More highlighters Menu")).size(), 5);
    EXPECT_TRUE(findNamed<FilterSwatch>(swatch("Mellow Yellow"))->isOn());

    pressKey(Qt::Key_Down);
    pressKey(Qt::Key_Right);
    EXPECT_EQ(focusedName(), swatch("A"));
    EXPECT_TRUE(isShowing("A")) << "as under the pointer";
}
