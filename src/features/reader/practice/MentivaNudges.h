#pragma once

#include "features/reader/panels/MarginQuestions.h"
#include "platform/Job.h"
#include "platform/Timer.h"
#include "praxion/LXMentivaManifest.h"

#include <QSet>

class MentivaNudgeViewController;
class MentivaViewModel;

/// Decides when a nudge offers the questions in sight, and when it goes. Nothing is made before the first
/// is due. Owned by the `MentivaCoordinator`.
class MentivaNudges : public QObject
{
    Q_OBJECT

public:
    /// `page` is the reader view, which gets the focus back from a nudge that goes.
    MentivaNudges(const MentivaViewModel& model, MarginQuestions& margin, QWidget& page);
    ~MentivaNudges() override;

    /// The first of the points in sight that has not been closed gets a nudge, once it has stayed the first
    /// for a while. Without one, the nudge goes.
    void scheduleNudge();
    void hideNudge();

    /// No more nudges for it until the title is opened again.
    void markNudgeClosed(LXMentivaEnrichmentToken token);

signals:
    void openWanted(LXMentivaEnrichmentToken token);

private:
    void showPendingNudge();
    void makeView();
    void openShown();
    Job<> showTooltip();

    const MentivaViewModel& m_model;
    MarginQuestions& m_margin;
    QWidget& m_page;
    QSet<qint32> m_alreadyClosedNudges;
    std::optional<qint32> m_pending;
    std::optional<qint32> m_shown;
    Timer m_showNudgeTimer;
    LatestJob<> m_tooltipWait;
    QPointer<MentivaNudgeViewController> m_view;
    QPointer<QWidget> m_tooltip;
};
