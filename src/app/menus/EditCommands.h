#pragma once

#include "features/common/CommandTable.h"

/// The Edit menu of one window. It acts by pressing the command's keys on the control that has the
/// focus, which thereby needs to know nothing of the menu. A member of the window.
class EditCommands
{
public:
    EditCommands(QWidget* window, std::function<QWidget*()> focusedControl);

    static bool includes(Command command);

private:
    bool isPossible(Command command) const;
    void pressKeysOf(Command command);

    const std::function<QWidget*()> m_focusedControl;
    CommandTable m_commands;
    bool m_isPressingKeys = false;
};
