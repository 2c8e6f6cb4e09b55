/*
 * Registers the help commands in a table, each with an action, and some with a function that gives
 * their present state. Addresses are looked up when a command is chosen, and titles and visibility
 * when the state is asked for.
 */
#include "app/menus/HelpCommands.h"

#include "core/AppConfiguration.h"
#include "features/common/Browser.h"
#include "features/common/CommandTable.h"
#include "features/program/about/AboutViewController.h"

#include <QCoreApplication>

namespace {

class Help
{
    Q_DECLARE_TR_FUNCTIONS(Help)
};

// A row that only shows text: it is disabled, so it can't be chosen.
CommandState label(const QString& text)
{
    return {.title = text, .enabled = false};
}

} // namespace

// The entries keep references to `windows` and `config`, so both must outlive their use in the
// table.
void offerHelpCommands(CommandTable& commands, WindowManaging& windows, const AppConfiguration& config)
{
    commands.add(Command::SupportArticles, [] {
        openInBrowser(dependency<LocationsClient>().getSupportUrl(), "showHelp locations is nil");
    });
    commands.add(
        Command::EmailSupport,
        [] {
            openInBrowser(dependency<LocationsClient>().getContactSupportUrl(),
                          "showEmailSupportInBrowser locations is nil");
        },
        [&config] { return CommandState::shownIf(config.helpEnableSupportEmail); });
    commands.add(Command::AccessibilityCommitment,
                 [] { openInBrowser(dependency<LocationsClient>().getAccessibilityStatementUrl()); });

    // The action is empty because the state is always disabled.
    commands.add(Command::MainVersion, {},
                 [] { return label(Help::tr("Version %1").arg(QCoreApplication::applicationVersion())); });
    commands.add(Command::PraxionVersion, {},
                 [&config] { return label(Help::tr("Praxion Version %1").arg(config.getPrxVersion())); });
    commands.add(
        Command::ShowAbout, [&windows, &config] { showAbout(windows, config); },
        [&config] { return CommandState{.title = Help::tr("About %1").arg(config.brand)}; });
}
