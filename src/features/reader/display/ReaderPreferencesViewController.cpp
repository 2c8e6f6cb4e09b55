#include "features/reader/display/ReaderPreferencesViewController.h"

#include "core/Colors.h"
#include "features/reader/display/ContentControlsViewController.h"
#include "features/reader/display/PreferencesCoordinator.h"
#include "features/reader/display/ReaderOptionsViewController.h"
#include "praxion/ViewerBookViewController.h"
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

QWidget* makeDisplayView(PreferencesCoordinator& preferences)
{
    if (preferences.view().contentControls())
        return new ContentControlsViewController(preferences);
    return new ReaderOptionsViewController(preferences);
}

} // namespace

ReaderPreferencesViewController::ReaderPreferencesViewController(PreferencesCoordinator& preferences,
                                                                 QWidget* parent)
    : TabbedViewController(parent)
{
    setBackgroundColor(Colors::clear);
    setMinimumWidth(sheetWidth);
    setSpreadsTabs(false);
    updateTabTitles({{.title = tr("Display"),
                      .icon = "iconAA",
                      .viewController = new ScrollingPane(makeDisplayView(preferences))}});
}
