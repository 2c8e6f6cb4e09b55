#pragma once

#include "features/reader/margin/MarginButton.h"
#include "features/reader/margin/MarginLayout.h"
#include "platform/Timer.h"

#include <QAbstractScrollArea>

#include <map>

class BasicLabel;
class BasicView;
class ViewerBookViewController;

/// The column beside the page: a button at the line of each point, and beside it a card while the margin is
/// expanded. It scrolls in step with the page. What the points stand for is up to their sources. Owned by the
/// margin's coordinator.
class GutterViewController : public QAbstractScrollArea
{
    Q_OBJECT

public:
    static constexpr int buttonLeading = 22;
    static constexpr int noteLeading = 15;
    static constexpr int noteTrailing = 21;
    /// Room for the split view's toggle, which floats over the margin.
    static constexpr int headroom = 60;
    /// How long a revealed card is kept in sight, while the page finds its new layout.
    static constexpr std::chrono::milliseconds revealSpan{2000};

    enum class PoiType { note, mentiva };

    struct Key
    {
        PoiType type = PoiType::note;
        qint32 id = 0;

        auto operator<=>(const Key&) const = default;
    };

    struct Point
    {
        qint32 id = 0;
        /// In the content's coordinates.
        double y = 0;
        qint32 page = 0;
    };

    /// What is made lives for as long as its point. A card is not made until the margin is expanded.
    struct Source
    {
        std::function<MarginButton*(qint32 id)> makeButton;
        std::function<QWidget*(qint32 id)> makeCard;
    };

    GutterViewController(ViewerBookViewController& page, const QString& emptyText);
    ~GutterViewController() override;

    /// The points whose buttons are in sight, from the top down. Sent only when they change.
    Published<QList<Key>> visiblePoints;

    void setSource(PoiType type, Source source) { m_sources[type] = std::move(source); }

    /// Of two that collide, the earlier keeps its line, and a note before a question.
    void setPoints(PoiType type, const QList<Point>& points);

    /// They take effect with the points that lie on them.
    void setPages(QList<LXContentPoiPageBoundary> pages);

    /// No button is put higher than this.
    void setHeadroom(int height);

    /// A point that is now this far below the top of the view.
    Point pointAt(qint32 id, int top) const;

    bool isExpanded() const { return m_isExpanded; }
    void setExpanded(bool expanded);

    /// There is one vertical scroll bar: the margin's, or else the page's.
    void setOwnsScrollBar(bool owns);

    /// Null if there is none.
    MarginButton* button(Key key) const;
    QWidget* card(Key key) const;

    /// Mirrors a box of the leading edge, which is all that shows of a collapsed margin, if need be.
    QRect fromLeadingEdge(const QRect& box) const;

    void layoutMargin();

    /// Scrolls the margin, and the page with it, until the point's button and card are in sight.
    void reveal(Key key);
    void stopRevealing();

signals:
    /// What is being revealed does not fit below what floats over the margin.
    void roomWanted();

protected:
    bool viewportEvent(QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void scrollContentsBy(int dx, int dy) override;

private:
    struct Entry
    {
        Point point;
        MarginButton* button = nullptr;
        QWidget* card = nullptr;
        /// Of the button and, while it shows, the card, in the margin's coordinates.
        int top = 0;
        int height = 0;
    };

    void remove(const Entry& entry);
    void makeCard(Key key, Entry& entry);
    void placeEntries();
    QList<int> topsBelowToggle() const;
    QList<int> topsBelowBand() const;
    int noteWidth() const;
    void orderTabStops();
    void followFocus(QWidget* former, QWidget* focused);
    void scrollToRevealed();
    void followPage(double y);
    void reportVisiblePoints();

    ViewerBookViewController& m_page;
    LXContentPointOfInterestSet& m_points;
    BasicLabel* m_nullLabel;
    BasicView* m_topBand; ///< Cards scroll away under it, or the toggle would cover their words.
    std::map<PoiType, Source> m_sources;
    std::map<Key, Entry> m_entries;
    /// As the sources gave them, and from the top down.
    std::map<PoiType, QList<Key>> m_givenOrder;
    QList<Key> m_positionOrder;

    MarginLayout::Content m_content;
    MarginLayout m_layout;
    int m_headroom = headroom;
    bool m_isExpanded = false;

    /// Where the page is, or has been asked to go.
    double m_contentScroll = 0;
    std::optional<double> m_sentScrollHeight;

    qsizetype m_viewCount = 0;
    Timer m_tabOrdering;

    std::optional<Key> m_revealed;
    Timer m_revealEnd;
    Timer m_revealAgain;
};
