#pragma once

#include "ui/containers/TabbedViewController.h"

class PreferencesCoordinator;

/// The content of the "Reader Preferences" sheet, made for one showing. Its Display tab is the one that
/// suits the title: for reflowable text, or for fixed pages.
class ReaderPreferencesViewController : public TabbedViewController
{
    Q_OBJECT

public:
    explicit ReaderPreferencesViewController(PreferencesCoordinator& preferences, QWidget* parent = nullptr);
};
