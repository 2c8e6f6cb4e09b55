#pragma once

#include "features/library/model/TitleCommands.h"

class BookNavBarCoordinator;
class BookPanelsCoordinator;
class HelpAndOnboardingCoordinator;
class PreferencesCoordinator;
class PrintCoordinator;
class ReaderViewModel;
class SplitviewViewController;

/// What the menu bar offers while a reader is the current tab. Owned by the reader's screen, which hands it
/// the parts that answer, and keeps them for longer than this.
class BookMenuViewController
{
    Q_DECLARE_TR_FUNCTIONS(BookMenuViewController)

public:
    BookMenuViewController(ReaderViewModel& reader, LibraryActions& library, QWidget* view);

    void offerNavigation(BookNavBarCoordinator& navigation);
    void offerPanels(BookPanelsCoordinator& panels, const SplitviewViewController& splitView);
    void offerSizes(PreferencesCoordinator& preferences);
    void offerPreferences(PreferencesCoordinator& preferences, QWidget* pageArea);
    void offerPrinting(PrintCoordinator& printing);
    void offerHelp(HelpAndOnboardingCoordinator& help);

private:
    bool isLicensed() const;

    ReaderViewModel& m_reader;
    QWidget* m_view;
    CommandTable m_commands;
    TitleCommands m_titleCommands;
};
