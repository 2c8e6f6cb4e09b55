#include "features/reader/display/ReaderPreferencesViewController.h"

#include "core/Colors.h"
#include "ui/views/BasicScrollView.h"

namespace {

constexpr int sheetWidth = 384;

/// Asks for all the height that its pane needs, and scrolls when a low window leaves it less.
class ScrollingPane : public BasicScrollView
{
public:
    explicit ScrollingPane(QWidget* pane)
    {
        setAcceptsFirst(false);
        setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        setDocumentView(pane);
    }

    QSize sizeHint() const override
    {
        const int height = widget()->heightForWidth(sheetWidth);
        return {sheetWidth, height < 0 ? widget()->sizeHint().height() : height};
    }
};

} // namespace

ReaderPreferencesViewController::ReaderPreferencesViewController(
    const std::map<PreferencesTab::Id, PreferencesTab>& tabs, PreferencesTab::Id selected, QWidget* parent)
    : TabbedViewController(parent)
{
    setBackgroundColor(Colors::clear);
    setMinimumWidth(sheetWidth);
    setSpreadsTabs(false);

    QList<Tab> shown;
    for (const auto& [id, tab] : tabs)
        shown << Tab{
            .title = tab.title, .icon = tab.icon, .viewController = new ScrollingPane(tab.makeView())};
    updateTabTitles(shown);
    if (const auto found = tabs.find(selected); found != tabs.end() && found != tabs.begin())
        selectTab(int(std::distance(tabs.begin(), found)) + 1);

    int number = 0;
    for (const auto& [id, tab] : tabs) {
        if (++number != selectedTab() && tab.isNew())
            markAsNew(number, tab.markSeen);
    }
}
