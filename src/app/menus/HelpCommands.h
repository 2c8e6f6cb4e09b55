#pragma once

class AppConfiguration;
class CommandTable;
class WindowManaging;

/// Adds the support pages, the versions and the About window, none of which needs an account.
void offerHelpCommands(CommandTable& commands, WindowManaging& windows, const AppConfiguration& config);
