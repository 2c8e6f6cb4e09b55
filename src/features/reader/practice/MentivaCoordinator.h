#pragma once

#include "features/reader/practice/MentivaNudges.h"
#include "features/reader/practice/MentivaViewModel.h"
#include "state/BookState.h"

class MentivaPanelViewController;
class PanelFrame;
class ReaderHost;
struct LXContentPoiMentiva;

/// Runs a reader's practice questions: their points in the margin, the panel, the nudges, the switches and
/// what is said of them once. Nothing is asked of the service before the first page is there, and nothing
/// is made for a title without questions. Owned by the reader's screen.
class MentivaCoordinator : public QObject
{
    Q_OBJECT

public:
    explicit MentivaCoordinator(ReaderHost& host);
    ~MentivaCoordinator() override;

    const MentivaViewModel& viewModel() const { return m_model; }

    /// On those questions, or else on the progress list. Nothing happens while questions are off.
    void openPanel(std::optional<LXMentivaEnrichmentToken> token);
    void closePanel();

    // The title's two switches. Each is stored under the key that sounds like the other's.
    bool showsQuestions() const { return m_bookState.showMentivaNudgeForEachQuestion(); }
    bool showsNudges() const { return m_bookState.showMentivaInReader(); }

    void toggleMentivaQuestions();
    /// Sets the nudge switch, and takes a nudge away at once.
    void setShowInReader(bool showsNudges);
    /// Flips the nudge switch. A nudge stays until the page is moved.
    void setShowInReaderFromSettings();

signals:
    void switchesChanged();

private:
    bool isEnabled() const { return m_model.hasMentiva.value() && showsQuestions(); }
    bool isPanelOpen() const;

    void bindViewModel();
    void bindMargin();
    void offerCommand();
    void plugIn();
    void addPreferencesTab();
    void applyAvailability();
    void takePoints(const QList<LXContentPoiMentiva>& points);
    void showPoints();
    void scheduleNudge();

    QWidget* makePanel();
    void panelWillShow();
    void panelDidLeave();
    void showRequestedPage();
    void gotoLocation(const QString& cfi);

    void showGutterCard();
    void removeGutterCard();
    void gutterCardClosed();
    Job<> showPowerFeatureTip();
    Job<> showUnavailableTip();

    ReaderHost& m_host;
    BookState m_bookState;
    MentivaViewModel m_model;
    MentivaNudges m_nudges;
    bool m_isPluggedIn = false;
    QList<LXContentPoiMentiva> m_points;

    /// What the panel is to show next; none for the progress list.
    std::optional<LXMentivaEnrichmentToken> m_requested;
    QPointer<PanelFrame> m_frame;
    QPointer<MentivaPanelViewController> m_panel;

    LatestJob<> m_tipWait;
    QPointer<QWidget> m_tip;
};
