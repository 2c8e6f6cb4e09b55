#pragma once

#include "platform/Published.h"
#include "praxion/LXHighlightCollection.h"
#include "praxion/LXMentivaManifest.h"

class Renderer;

/// A highlight that has a note.
struct LXContentPoiNote
{
    double yLocation = 0;
    LXHighlightToken highlight;
    QString lightColor;
    QString darkColor;
    bool isSubscribed = false;
    /// The `pageIndex` of one of the boundaries.
    qint32 startingPage = 0;
};

/// The end of a passage that has practice questions.
struct LXContentPoiMentiva
{
    enum class Type { Summative = 0, Formative = 1 };

    double yLocationBottom = 0;
    LXMentivaEnrichmentToken enrichment;
    MentivaEnrichmentState status = MentivaEnrichmentState::Incomplete;
    Type type = Type::Formative;
    qint32 contentsCount = 0;
    /// The `pageIndex` of one of the boundaries.
    qint32 startingPage = 0;
};

/// A page of what scrolls. A reflowable chapter is a single page; facing pages share their extent.
struct LXContentPoiPageBoundary
{
    qint32 pageIndex = 0;
    double yLocation = 0;
    double height = 0;
    /// Nothing lies below it.
    bool bottomPage = false;
};

struct LXContentPointsOfInterest
{
    /// From top to bottom.
    QList<LXContentPoiNote> notes;
    LXHighlightCollection highlights;
    QList<LXContentPoiPageBoundary> pageBoundaries;
    /// From top to bottom.
    QList<LXContentPoiMentiva> questions;
};

/// What a margin beside the page needs in order to line up and scroll with it. Owned by the reader
/// view. Every y is in the view's pixels, down from the top of what scrolls. Each stream gives its
/// current value to a new subscriber.
class LXContentPointOfInterestSet : public QObject
{
public:
    /// Which of the two shows that a highlight has a note.
    enum class RenderingStyle { PageAndMargin = 0, MarginOnly = 1 };

    LXContentPointOfInterestSet(Renderer* renderer, const Stream<LXHighlightCollection>& highlights);

    /// After each change of the notes, the questions, the layout or the loaded pages.
    Stream<LXContentPointsOfInterest> reloaded() const { return m_points; }
    /// The y at the top of the view.
    Stream<double> scrolled() const;
    /// The height of the content itself, whatever `setScrollHeight` adds.
    Stream<double> heightChanged() const { return m_height.removeDuplicates(); }

    /// Where the page is now, whoever scrolled it.
    double scrollPos() const { return m_offset; }
    /// Scrolls the page as if the reader had. Does not come back through `scrolled`, unless the page
    /// could not go that far.
    void setScrollPos(double y);
    /// Lets the page scroll at least as far as content of this height would.
    void setScrollHeight(double height);

    /// Each of these gets a point while its passage is among what scrolls.
    void setMentivaEnrichmentCollection(const LXMentivaEnrichmentCollection& enrichments);
    void setMentivaEnrichmentStatusCollection(const LXMentivaEnrichmentStatusCollection& statuses);

    /// Counts as having a note, so that the editor of its first one can stay at its line.
    Published<std::optional<LXHighlightToken>> highlightAwaitingNote;

private:
    void reload();
    QList<LXContentPoiMentiva> questionPoints() const;
    void followViewport();

    Renderer* m_renderer;
    LXHighlightCollection m_highlights;
    LXMentivaEnrichmentCollection m_enrichments;
    LXMentivaEnrichmentStatusCollection m_statuses;
    /// Offsets that the margin asked for, and that the renderer has yet to reach.
    QList<double> m_requestedOffsets;
    double m_offset = 0;
    EventStream<double> m_scrolls;
    Published<LXContentPointsOfInterest> m_points;
    Published<double> m_height;
};
