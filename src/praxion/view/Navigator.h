#pragma once

#include "platform/Timer.h"
#include "praxion/view/ReaderContext.h"

/// Moves the renderer about, and tells the delegate of each move in the promised order. Keeps the
/// history and the title's last location. Owned by the reader view.
class Navigator : public QObject
{
    Q_OBJECT

public:
    explicit Navigator(ReaderContext& context);
    ~Navigator() override;

    /// Loads the first page: the one asked for meanwhile, or else where the reader left off.
    void start();
    /// Refuses every move from now on.
    void stop();
    bool isStopped() const { return m_phase == Phase::Stopped; }

    LXNavigation go(const LXBookLocation& target, LXNavigation::Cause cause);
    /// The caret or the voice has taken the reader to `place`, which the page shows or is about to.
    void followReader(const formats::Cfi& place);
    void turnPage(Direction direction);
    bool hasPage(Direction direction) const;
    /// A page is on its way, so the viewport is still that of the one being left.
    bool isLoading() const { return m_isLoading || m_turn.isActive(); }
    /// The page will soon show another place than it does.
    bool isJumping() const { return m_destination.has_value(); }
    /// Of the move that was last asked for.
    int lastTicket() const { return m_lastId; }

    const LXBookLocation& location() const { return m_location; }
    /// Where a jump under way is going, or else the location.
    LXBookLocation destination() const { return m_destination.value_or(m_location); }
    void saveLocation();

    const QList<LXBookLocation>& backList() const { return m_back; }
    const QList<LXBookLocation>& forwardList() const { return m_forward; }
    void clearHistory();

    bool clearsHistoryOnPageTurn = false;
    bool clearsHistoryOnScroll = false;
    /// The page then scrolls only to show something in passing, and the reader is still where they were.
    bool keepsPlaceOnScroll = false;

signals:
    /// Just before the delegate hears of it.
    void aboutToReportMove();
    /// Just after.
    void moved(const LXNavigation& move);

private:
    LXNavigation newMove(LXNavigation::Cause cause);
    void recordJump(const LXBookLocation& target);
    void dropIdleJump();
    void beginLoading(const formats::Cfi& place);
    void arrive(const formats::Cfi& place, int ticket, const QString& error);
    void followScroll(const formats::Cfi& place);
    void setLocation(const formats::Cfi& place);
    void saveLastLocation();
    void reportEnds();

    ReaderContext& m_context;
    enum class Phase { Waiting, Reading, Stopped } m_phase = Phase::Waiting;
    LXBookLocation m_location;
    std::optional<LXBookLocation> m_destination; ///< Of the last move, while that is a jump under way.
    LXBookLocation m_firstTarget;
    /// The causes of the moves that have not yet arrived, by id.
    std::map<int, LXNavigation::Cause> m_moves;
    int m_lastId = 0;
    bool m_isLoading = false;
    std::optional<bool> m_reportedAtStart;
    std::optional<std::tuple<bool, bool, bool, bool>> m_reportedAtEnd;
    QList<LXBookLocation> m_back;
    QList<LXBookLocation> m_forward;
    struct Departure
    {
        Viewport viewport;
        QList<LXBookLocation> back;
        QList<LXBookLocation> forward;
    };
    std::optional<Departure> m_departure; ///< Of a jump under way that may turn out to stay within the view.
    Timer m_longLoad;
    Timer m_turn; ///< runs until the renderer has answered the last page turn
    Timer m_save;
};
