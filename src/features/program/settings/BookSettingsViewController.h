#pragma once

#include "features/program/settings/SettingsPane.h"
#include "state/BookViewModel.h"

class MentivaCoordinator;
class PreferencesCoordinator;
class ReadAloudViewModel;

/// The settings of one open title, as far as they apply to it. It owns none of them, and follows changes
/// made in the reader. Owned by the Settings window, which deletes it as that reader closes.
class BookSettingsViewController : public SettingsPane
{
    Q_OBJECT

public:
    BookSettingsViewController(const BookViewModel& book, PreferencesCoordinator& preferences,
                               ReadAloudViewModel& readAloud, QWidget* parent = nullptr);

    /// Adds a last section, which shows while the title has practice questions.
    void addMentiva(MentivaCoordinator& mentiva);

signals:
    void favoriteToggled();

private:
    void addFavorite(const BookViewModel& book);
    void addFastHighlight();
    void addPageLayout();
    void addSizes();
    void addContentControls();
    void addReadAloud(ReadAloudViewModel& model);

    PreferencesCoordinator& m_preferences;
};
