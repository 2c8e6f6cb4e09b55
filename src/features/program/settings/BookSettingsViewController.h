#pragma once

#include "features/program/settings/SettingsPane.h"

class ReaderHost;

/// The settings of one open title: the sections that the features of its reader give it. Owned by the
/// Settings window, which deletes it as that reader closes.
class BookSettingsViewController : public SettingsPane
{
    Q_OBJECT

public:
    explicit BookSettingsViewController(const ReaderHost& host, QWidget* parent = nullptr);

signals:
    void favoriteToggled();
};
