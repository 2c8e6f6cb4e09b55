#pragma once

#include "features/reader/contents/TOCCoordinator.h"
#include "features/reader/display/PreferencesCoordinator.h"
#include "features/reader/help/HelpAndOnboardingCoordinator.h"
#include "features/reader/navigation/BookNavBarCoordinator.h"
#include "features/reader/panels/BookPanelsCoordinator.h"
#include "features/reader/panels/BookToolbar.h"
#include "features/reader/panels/BookToolbarCoordinator.h"
#include "features/reader/panels/SplitviewViewController.h"
#include "features/reader/print/PrintCoordinator.h"
#include "features/reader/window/BookContainerViewController.h"
#include "features/reader/window/BookMenuViewController.h"
#include "features/reader/window/HighlightCreations.h"

/// An open title on screen: the toolbar, the page between its panels, and the navigation bar. This is where
/// the reader's features are made and introduced to each other. Owned by the reader's coordinator.
class ReaderScreen : public QWidget
{
    Q_OBJECT

public:
    /// Takes the model's reader view.
    ReaderScreen(const ReaderEnvironment& environment, ReaderViewModel& reader, QWidget* parent);

    BookPanelsCoordinator& panels() { return m_panels; }
    void focusPage() { m_container.setFocus(); }
    PreferencesCoordinator& preferences() { return m_preferences; }

protected:
    void showEvent(QShowEvent* event) override;

private:
    void layOut();
    void bindToolbar();
    void offerCommands();
    void setUpHelp();

    // Each may use those above it, and so goes before them.
    PreferencesCoordinator m_preferences;
    HighlightCreations m_highlightCreations;
    BookToolbar m_toolbar;
    SplitviewViewController m_splitView;
    BookNavBarCoordinator m_navigation;
    BookContainerViewController m_container;
    BookPanelsCoordinator m_panels;
    TOCCoordinator m_contents;
    PrintCoordinator m_printing;
    HelpAndOnboardingCoordinator m_help;
    BookToolbarCoordinator m_toolbarCoordinator;
    BookMenuViewController m_menu;
    bool m_hasBeenShown = false;
};
