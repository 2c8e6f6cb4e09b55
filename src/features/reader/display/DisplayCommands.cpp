/*
 * Registers the menu commands for size and page layout. Each command gets two functions: one that
 * acts through the preferences coordinator, and one that works out the command's state from the
 * preferences or the view when called. Both kinds hold references, so the coordinator and its view
 * must outlive the commands.
 */
#include "features/reader/display/DisplayCommands.h"

#include "features/common/CommandTable.h"
#include "features/reader/display/PreferencesCoordinator.h"
#include "praxion/ViewerBookViewController.h"

void DisplayCommands::offerSizes(CommandTable& commands, PreferencesCoordinator& preferences)
{
    using Step = PreferencesCoordinator::Step;
    // The step and the title are copied into the inner functions, which are kept after this call
    // has returned.
    const auto offer = [&](Command command, Step step, const QString& title) {
        commands.add(
            command, [&preferences, step] { preferences.stepSize(step); },
            [&preferences, step, title] {
                return CommandState{title, preferences.canStepSize(step)};
            });
    };
    // Read once, so the titles stay as they are here, while whether a step is possible is asked
    // afresh with each state.
    const bool isText = preferences.view().canResizeText();
    offer(Command::IncreaseTextSizeOrZoom, Step::Larger,
          isText ? tr("Increase text size") : tr("Make page larger"));
    offer(Command::DecreaseTextSizeOrZoom, Step::Smaller,
          isText ? tr("Decrease text size") : tr("Make page smaller"));
}

void DisplayCommands::offerLayouts(CommandTable& commands, PreferencesCoordinator& preferences)
{
    using PageSize = PreferencesCoordinator::PageSize;
    // A layout that the view does not offer is hidden, disabled and unchecked, even if its flag is
    // still on.
    const auto switchState = [](bool isOffered, bool isOn) {
        return CommandState{.enabled = isOffered, .visible = isOffered, .checked = isOffered && isOn};
    };
    const ViewerBookViewController& view = preferences.view();

    commands.add(
        Command::ToggleFitWidth, [&preferences] { preferences.togglePageSize(PageSize::FitWidth); },
        [=, &view] { return switchState(view.canFitToWidth(), view.isFitToWidth()); });
    commands.add(
        Command::ToggleFitHeight, [&preferences] { preferences.togglePageSize(PageSize::FitHeight); },
        [=, &view] { return switchState(view.canFitToHeight(), view.isFitToHeight()); });
    commands.add(
        Command::ToggleContinuousScrolling, [&preferences] { preferences.toggleContinuousScroll(); },
        [=, &view] { return switchState(view.canSetContinuousScroll(), view.continuousScroll()); });
    commands.add(
        Command::ToggleDoublePage, [&preferences] { preferences.toggleFacingPages(); },
        [&preferences] {
            // An empty state disables and unchecks the command. Visibility is not set here, unlike
            // for the three commands above, so it keeps its default.
            const std::optional<bool> isFacing = preferences.facingPagesState();
            return CommandState{.enabled = isFacing.has_value(), .checked = isFacing == true};
        });
}
