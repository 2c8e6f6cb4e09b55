/*
 * Builds three tabbed panes over one shared read-aloud model and keeps the whole at a fixed width,
 * with a height made of the tab row plus what the selected pane needs at that width. The height is
 * fitted again after a change of tab and after a layout request, so a pane whose content grows or
 * shrinks resizes the container too.
 */
#include "features/reader/readaloud/ReadAloudPreferencesViewController.h"

#include "core/Colors.h"
#include "features/reader/readaloud/ContentSettingsViewController.h"
#include "features/reader/readaloud/SpeedViewController.h"
#include "features/reader/readaloud/VoiceViewController.h"
#include "ui/containers/TabButton.h"

#include <QEvent>

namespace {

constexpr int windowWidth = 424;

} // namespace

ReadAloudPreferencesViewController::ReadAloudPreferencesViewController(ReadAloudViewModel& model,
                                                                       QWidget* parent)
    : TabbedViewController(parent),
      m_tabs{{.title = tr("Speed"), .viewController = new SpeedViewController(model)},
             {.title = tr("Voice"), .viewController = new VoiceViewController(model)},
             {.title = tr("Content Settings"), .viewController = new ContentSettingsViewController(model)}}
{
    setBackgroundColor(Colors::PaletteDefaultBackground);
    setFixedWidth(windowWidth);
    setSpreadsTabs(false);
    connect(this, &TabbedViewController::tabChanged, this, &ReadAloudPreferencesViewController::fitToPane);
    updateTabTitles(m_tabs);
}

bool ReadAloudPreferencesViewController::event(QEvent* event)
{
    // Qt posts this when a child's layout has become invalid, which a tab change alone would not
    // reveal.
    if (event->type() == QEvent::LayoutRequest)
        fitToPane();
    return TabbedViewController::event(event);
}

void ReadAloudPreferencesViewController::fitToPane()
{
    // Tabs count from 1 and the list from 0, so tab 3 is found at index 2.
    const QWidget* pane = m_tabs.at(selectedTab() - 1).viewController;
    setFixedHeight(tabButton(1)->height() + pane->heightForWidth(windowWidth));
}
