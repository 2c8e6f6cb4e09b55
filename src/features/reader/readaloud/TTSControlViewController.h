#pragma once

#include "features/common/CommandTable.h"
#include "platform/Job.h"
#include "ui/views/BasicView.h"

class BasicButton;
class FloatingWindow;
class ReadAloudViewModel;

/// The read-aloud player: the content of its floating window, made for one title. While it lives it answers
/// the "Read Aloud" menu in every tab.
class TTSControlViewController : public BasicView
{
    Q_OBJECT

public:
    explicit TTSControlViewController(ReadAloudViewModel& model, QWidget* parent = nullptr);

    void focusPlayPauseButton();

signals:
    // Another title may be in front by now.
    void playOrPauseWanted();
    void readFromHereWanted();

private:
    QWidget* makeControls();
    QWidget* makeRecenterBar();
    void bindButtons();
    void bindViewModel();
    void offerCommands();

    void updatePlayPauseButton(bool isReading);
    void showRecenterControls(bool show);
    void showReadAloudSettings();
    void setControlsEnabled(bool enabled);

    ReadAloudViewModel& m_model;
    BasicButton* m_speedButton;
    BasicButton* m_skipBackButton;
    BasicButton* m_playPauseButton;
    BasicButton* m_skipForwardButton;
    BasicButton* m_settingsButton;
    BasicButton* m_closeButton;
    BasicButton* m_recenterButton;
    BasicButton* m_readFromHereButton;
    QWidget* m_recenterBar;
    LatestJob<> m_recenterAnimation;
    QPointer<FloatingWindow> m_settings;
    CommandTable m_commands;
};
