#pragma once

#include <QCoreApplication>

class CommandTable;
class PreferencesCoordinator;

/// The menu commands that change how a title is displayed.
class DisplayCommands
{
    Q_DECLARE_TR_FUNCTIONS(DisplayCommands)

public:
    static void offerSizes(CommandTable& commands, PreferencesCoordinator& preferences);
    static void offerLayouts(CommandTable& commands, PreferencesCoordinator& preferences);
};
