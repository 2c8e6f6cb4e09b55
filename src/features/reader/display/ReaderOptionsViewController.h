#pragma once

#include "ui/containers/PreferencesPane.h"

class PreferencesCoordinator;

/// The Display tab for fixed pages: fit or zoom, scrolling or paginated, single or double page, as far as
/// the title allows. Owned by the sheet.
class ReaderOptionsViewController : public PreferencesPane
{
    Q_OBJECT

public:
    explicit ReaderOptionsViewController(PreferencesCoordinator& preferences, QWidget* parent = nullptr);

private:
    void addReaderView();
    QWidget* makeScrollingChoices();
    QWidget* makeFacingChoices();
    void addNotice();

    PreferencesCoordinator& m_preferences;
};
