/*
 * Turns the host's map of tabs into a tabbed view, making every tab's content at once inside a
 * scrolling pane, then picks the wanted tab and marks the others that are new. The map's order
 * decides the tab numbers.
 */
#include "features/reader/display/ReaderPreferencesViewController.h"

#include "core/Colors.h"
#include "ui/containers/ScrollingPane.h"
#include "ui/containers/TabButton.h"

namespace {

constexpr int sheetWidth = 384;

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
        shown << Tab{.title = tab.title,
                     .icon = tab.icon,
                     .viewController = new ScrollingPane(tab.makeView(), sheetWidth)};
    updateTabTitles(shown);
    // Tab numbers start at 1, so the third entry, at distance 2, is tab 3. The first entry and an
    // unknown id need no call.
    if (const auto found = tabs.find(selected); found != tabs.end() && found != tabs.begin())
        selectTab(int(std::distance(tabs.begin(), found)) + 1);
    setFocusProxy(tabButton(selectedTab()));

    int number = 0;
    for (const auto& [id, tab] : tabs) {
        // The count comes first in the condition, so it advances for each tab. The tab on show is
        // not marked.
        if (++number != selectedTab() && tab.isNew())
            markAsNew(number, tab.markSeen);
    }
}
