#include "features/reader/window/BookMenuViewController.h"

#include "features/reader/display/PreferencesCoordinator.h"
#include "features/reader/help/HelpAndOnboardingCoordinator.h"
#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/navigation/BookNavBarCoordinator.h"
#include "features/reader/navigation/NavBarViewController.h"
#include "features/reader/panels/BookPanelsCoordinator.h"
#include "features/reader/panels/SplitviewViewController.h"
#include "features/reader/print/PrintCoordinator.h"

namespace {

template <class Part>
CommandTable::State enabledIf(const Part* part, bool (Part::*test)() const)
{
    return [=] { return CommandState::enabledIf((part->*test)()); };
}

} // namespace

BookMenuViewController::BookMenuViewController(ReaderViewModel& reader, LibraryActions& library,
                                               QWidget* view)
    : m_reader(reader), m_view(view), m_commands(view),
      m_titleCommands(library, view, [&reader] { return reader.bookViewModel; })
{
    ContentSettings& settings = reader.settings;
    m_commands.add(
        Command::ToggleFastHighlights,
        [&settings] { settings.applyFastHighlighting(!settings.savedFastHighlighting()); },
        [this, &settings] {
            return CommandState{.enabled = isLicensed(), .checked = settings.savedFastHighlighting()};
        });
}

void BookMenuViewController::offerNavigation(BookNavBarCoordinator& navigation)
{
    using Bar = NavBarViewController;
    Bar* bar = navigation.navBarVC();

    m_commands.add(
        Command::PreviousPage, [bar] { bar->goToPreviousPage(); }, enabledIf(bar, &Bar::canGoToPreviousPage));
    m_commands.add(
        Command::NextPage, [bar] { bar->goToNextPage(); }, enabledIf(bar, &Bar::canGoToNextPage));
    m_commands.add(
        Command::BackToPreviousPage, [bar] { bar->backToPreviousPage(); },
        enabledIf(bar, &Bar::canGoBackToPreviousPage));
    m_commands.add(
        Command::BookHome, [bar] { bar->goHome(); }, enabledIf(bar, &Bar::canGoHome));
    m_commands.add(
        Command::GoToPage, [&navigation] { navigation.showGoToPage(); },
        [this] { return CommandState::enabledIf(m_reader.bookViewModel->book->containsPageLabels()); });
    m_commands.add(
        Command::CreateBookmark,
        [this, bar] {
            m_reader.navigationProtocol.clearTextSelection();
            bar->addBookmark();
        },
        enabledIf(this, &BookMenuViewController::isLicensed));
}

void BookMenuViewController::offerPanels(BookPanelsCoordinator& panels,
                                         const SplitviewViewController& splitView)
{
    m_commands.add(
        Command::ShowTOC, [&panels] { panels.toggleContents(); },
        [&splitView] {
            return CommandState{splitView.isIndexPanelVisible() ? tr("Close table of contents panel")
                                                                : tr("Show table of contents panel")};
        });
    m_commands.add(
        Command::ClosePanels, [&panels] { panels.closePanels(); },
        enabledIf(&panels, &BookPanelsCoordinator::isAnyPanelOpen));
}

void BookMenuViewController::offerSizes(PreferencesCoordinator& preferences)
{
    using Step = PreferencesCoordinator::Step;
    const auto offer = [&](Command command, Step step, const QString& title) {
        m_commands.add(
            command, [&preferences, step] { preferences.stepSize(step); },
            [&preferences, step, title] {
                return CommandState{title, preferences.canStepSize(step)};
            });
    };
    const bool isText = m_reader.navigationProtocol.canResizeText();
    offer(Command::IncreaseTextSizeOrZoom, Step::Larger,
          isText ? tr("Increase text size") : tr("Make page larger"));
    offer(Command::DecreaseTextSizeOrZoom, Step::Smaller,
          isText ? tr("Decrease text size") : tr("Make page smaller"));
}

void BookMenuViewController::offerPreferences(PreferencesCoordinator& preferences, QWidget* pageArea)
{
    using PageSize = PreferencesCoordinator::PageSize;
    const auto switchState = [](bool isOffered, bool isOn) {
        return CommandState{.enabled = isOffered, .visible = isOffered, .checked = isOffered && isOn};
    };
    const ViewerBookViewController& view = preferences.view();

    m_commands.add(Command::ShowReaderPreferences,
                   [&preferences, pageArea] { preferences.showReaderPreferences(pageArea); });
    m_commands.add(
        Command::ToggleFitWidth, [&preferences] { preferences.togglePageSize(PageSize::FitWidth); },
        [=, &view] { return switchState(view.canFitToWidth(), view.isFitToWidth()); });
    m_commands.add(
        Command::ToggleFitHeight, [&preferences] { preferences.togglePageSize(PageSize::FitHeight); },
        [=, &view] { return switchState(view.canFitToHeight(), view.isFitToHeight()); });
    m_commands.add(
        Command::ToggleContinuousScrolling, [&preferences] { preferences.toggleContinuousScroll(); },
        [=, &view] { return switchState(view.canSetContinuousScroll(), view.continuousScroll()); });
    m_commands.add(
        Command::ToggleDoublePage, [&preferences] { preferences.toggleFacingPages(); },
        [&preferences] {
            const std::optional<bool> isFacing = preferences.facingPagesState();
            return CommandState{.enabled = isFacing.has_value(), .checked = isFacing == true};
        });
}

void BookMenuViewController::offerPrinting(PrintCoordinator& printing)
{
    m_commands.add(
        Command::PrintBook, [this, &printing] { printing.showPrintPage(m_view); },
        enabledIf(&printing, &PrintCoordinator::canPrint));
}

void BookMenuViewController::offerHelp(HelpAndOnboardingCoordinator& help)
{
    m_commands.add(Command::ShowHelp, [&help] { help.showHelp(); });
}

bool BookMenuViewController::isLicensed() const
{
    return !m_reader.bookViewModel->book->isSideLoaded();
}
