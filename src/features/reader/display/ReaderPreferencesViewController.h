#pragma once

#include "features/reader/panels/ReaderHost.h"
#include "ui/containers/TabbedViewController.h"

/// The content of the "Reader Preferences" sheet, made for one showing.
class ReaderPreferencesViewController : public TabbedViewController
{
    Q_OBJECT

public:
    ReaderPreferencesViewController(const std::map<PreferencesTab::Id, PreferencesTab>& tabs,
                                    PreferencesTab::Id selected, QWidget* parent = nullptr);
};
