#pragma once

#include "ui/containers/PreferencesPane.h"

class MentivaCoordinator;

/// A title's two switches, for the questions and for their nudges, which follow changes made elsewhere.
/// `setNudges` is told what the student has made of the second.
QWidget* makeMentivaSwitches(MentivaCoordinator& coordinator, std::function<void(bool)> setNudges);

/// The Mentiva tab of "Reader Preferences".
class MentivaPreferencesViewController : public PreferencesPane
{
    Q_OBJECT

public:
    explicit MentivaPreferencesViewController(MentivaCoordinator& coordinator, QWidget* parent = nullptr);
};

/// The same tab for a title whose publisher forbids questions.
class MentivaNotAvailablePreferencesViewController : public PreferencesPane
{
    Q_OBJECT

public:
    explicit MentivaNotAvailablePreferencesViewController(QWidget* parent = nullptr);
};
