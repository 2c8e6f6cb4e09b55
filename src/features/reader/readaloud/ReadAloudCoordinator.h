#pragma once

#include "features/common/Command.h"
#include "features/reader/readaloud/AIVoicesOnboarding.h"
#include "platform/Timer.h"
#include "praxion/LXBookLocation.h"

class FloatingWindow;
class NowPlaying;
class ReadAloudViewModel;
class TTSControlViewController;
struct NetworkWarning;

/// Where reading aloud begins and ends for one reader. The program has one player at most: opening it for a
/// title stops the title that had it. Owned by the reader's screen.
class ReadAloudCoordinator : public QObject
{
    Q_OBJECT

public:
    explicit ReadAloudCoordinator(ReaderHost& host);
    ~ReadAloudCoordinator() override;

    /// Made on first use, and then kept.
    ReadAloudViewModel& readAloudViewModel();

    /// Silent, unless it is given a place to speak from.
    void showReadAloudPlayer(const std::optional<LXBookLocation>& location = {});
    void closeReadAloudPlayer();

private:
    void openPlayer();
    void playOrPause();
    bool handOver();
    QWidget* viewInFront() const;
    void forwardReaderCommands();
    void forward(const QList<Command>& commands, bool takesKeyboard);
    void turnOffReadAloud();
    bool offersAIVoices();
    void introduceAIVoices();
    void ask(const std::optional<NetworkWarning>& warning);
    QWidget* viewForQuestions() const;

    static inline QPointer<ReadAloudCoordinator> s_served;

    ReaderHost& m_host;
    std::unique_ptr<ReadAloudViewModel> m_model;
    AIVoicesOnboarding m_onboarding;
    /// The question that is up goes with this.
    std::unique_ptr<QObject> m_question;

    // While the player is open.
    QPointer<FloatingWindow> m_window;
    QPointer<TTSControlViewController> m_player;
    std::unique_ptr<NowPlaying> m_nowPlaying;
    Timer m_switchOn;
    /// Its title was in front as the voice last fell silent or began.
    bool m_hasStoppedInSight = true;
};
