#pragma once

#include "features/reader/panels/MoreOptionsMenuCoordinator.h"
#include "features/reader/window/ReaderEnvironment.h"
#include "state/BookState.h"

class BookPanelsCoordinator;
class BookToolbar;
class HelpAndOnboardingCoordinator;
class PreferencesCoordinator;
class PrintCoordinator;
class SplitviewViewController;
class TintedImageButton;

/// Makes the toolbar's buttons open their panels and popups, and show which are open. Owned by the reader's
/// screen.
class BookToolbarCoordinator : public QObject
{
    Q_OBJECT

public:
    BookToolbarCoordinator(BookToolbar& toolbar, const ReaderEnvironment& environment);

    void bindPanels(BookPanelsCoordinator& panels, const SplitviewViewController& splitView);
    void bindPreferences(PreferencesCoordinator& preferences, QWidget* pageArea);
    void bindMoreOptionsMenu(PrintCoordinator& printing, HelpAndOnboardingCoordinator& help);

private:
    void bindPanelButton(TintedImageButton* button, TrailingPanelType type, BookPanelsCoordinator& panels);

    BookToolbar& m_toolbar;
    const ReaderEnvironment m_environment;
    MoreOptionsMenuCoordinator m_moreOptions;
};
