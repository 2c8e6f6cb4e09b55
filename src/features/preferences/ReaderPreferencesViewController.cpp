/*
 * Builds the reader's preferences as a tabbed view with a single Display tab, whose content
 * depends on the view being read.
 */
#include "features/preferences/ReaderPreferencesViewController.h"

#include "core/Colors.h"
#include "features/preferences/ContentControlsViewController.h"
#include "features/preferences/PreferencesCoordinator.h"
#include "features/preferences/ReaderOptionsViewController.h"
#include "praxion/ViewerBookViewController.h"

namespace {

constexpr int sheetWidth = 376;

QWidget* makeDisplayView(PreferencesCoordinator& preferences)
{
    // Content controls take the place of the general reader options where the view has them. The
    // choice is made once, during construction, so a later change does not swap the content.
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
    // A lower bound, not a fixed width: wider content can still stretch the sheet.
    setMinimumWidth(sheetWidth);
    setSpreadsTabs(false);
    updateTabTitles(
        {{.title = tr("Display"), .icon = "iconAA", .viewController = makeDisplayView(preferences)}});
}
