/*
 * Decides which nudge is offered for the passages in view, and when. `scheduleNudge` picks the
 * first visible id that has not been closed and lets it rest for two seconds; `showPendingNudge`
 * then looks it up and slides in the card, which is made on first use. `m_pending` holds the id
 * that is waiting and `m_shown` the one on screen. `hideNudge` clears both, together with the
 * timer and the tooltip.
 */
#include "features/reader/practice/MentivaNudges.h"

#include "features/reader/practice/MentivaNudgeViewController.h"
#include "state/UserState.h"
#include "ui/popups/TipBar.h"

namespace {

constexpr auto restBeforeNudge = 2s;
constexpr auto tooltipDelay = 1s;

} // namespace

MentivaNudges::MentivaNudges(const MentivaViewModel& model, MarginQuestions& margin, QWidget& page)
    : m_model(model), m_margin(margin), m_page(page)
{}

MentivaNudges::~MentivaNudges()
{
    delete m_view;
}

void MentivaNudges::scheduleNudge()
{
    const QList<qint32>& visible = m_margin.visible.value();
    const auto candidate =
        std::ranges::find_if(visible, [this](qint32 id) { return !m_alreadyClosedNudges.contains(id); });
    if (candidate == visible.end())
        return hideNudge();

    // The wanted nudge is already on screen, so a wait for a different one is dropped.
    if (*candidate == m_shown) {
        m_pending.reset();
        m_showNudgeTimer.stop();
    } else if (std::exchange(m_pending, *candidate) != *candidate) {
        // Reached only when the waiting id changes. With 7 pending, another call for 7 lets the
        // timer run on, while 9 replaces it and starts the two seconds again.
        m_showNudgeTimer.start(restBeforeNudge, [this] { showPendingNudge(); });
    }
}

void MentivaNudges::showPendingNudge()
{
    const QList<MarginQuestion> points = m_margin.points.value();
    // Taking the id empties `m_pending`, so the same id can be scheduled again later. The points
    // may have changed during the wait; an id that is gone shows nothing.
    const auto point =
        std::ranges::find(points, std::exchange(m_pending, std::nullopt).value_or(0), &MarginQuestion::id);
    if (point == points.end())
        return;

    if (!m_view)
        makeView();
    m_shown = point->id;
    m_view->configure(*point, m_model, m_margin.claimAnnouncement());
    m_view->setOpen(true);
    // A tooltip wait already under way is left to finish, so a change of nudge neither restarts
    // nor doubles it.
    if (!UserState().hasSeenMentivaTooltip() && !m_tooltipWait.isRunning())
        m_tooltipWait = showTooltip();
}

void MentivaNudges::makeView()
{
    m_view = new MentivaNudgeViewController(m_page);
    // Sent before the card is first filled and opened, so a receiver can place it before it slides
    // in.
    emit m_margin.nudgeMade(m_view);
    connect(m_view, &MentivaNudgeViewController::openWanted, this, &MentivaNudges::openShown);
    connect(m_view, &MentivaNudgeViewController::closeWanted, this, [this] {
        if (m_shown)
            markNudgeClosed({*m_shown});
    });
}

void MentivaNudges::openShown()
{
    if (m_shown)
        emit openWanted({*m_shown});
}

Job<> MentivaNudges::showTooltip()
{
    co_await delay(tooltipDelay);
    co_await untilTipIsWelcome(m_view);
    if (UserState().hasSeenMentivaTooltip())
        co_return; // another reader was first

    const QString text =
        m_view->isRightToLeft() ? tr(
            "Answer Mentiva questions while you read by clicking on the popup nudge (below) or the icon in "
            "your margin (left)!")
                                : tr("Answer Mentiva questions while you read by clicking on the popup nudge "
                                     "(below) or the icon in "
                                     "your margin (right)!");
    m_tooltip = TipBar::nearest(m_view)->showTip({.title = tr("POWER FEATURE"),
                                                  .text = text,
                                                  .choices = {{tr("Try it Out!"), [this] { openShown(); }}}});
    // Stored only once the tip is up. If `hideNudge` cancels the wait before that, the tooltip is
    // still due with a later nudge.
    UserState().setHasSeenMentivaTooltip(true);
}

void MentivaNudges::hideNudge()
{
    m_pending.reset();
    m_showNudgeTimer.stop();
    m_tooltipWait.cancel();
    if (m_tooltip)
        m_tooltip->close();
    // `m_shown` is emptied as it is tested, so a repeated call does not start another closing
    // slide.
    if (std::exchange(m_shown, std::nullopt) && m_view)
        m_view->setOpen(false);
}

void MentivaNudges::markNudgeClosed(LXMentivaEnrichmentToken token)
{
    // Recorded even when another nudge, or none, is on screen; in that case nothing is hidden, and
    // `scheduleNudge` passes this id over from now on.
    m_alreadyClosedNudges.insert(token.id);
    if (m_shown == token.id)
        hideNudge();
}
