/*
 * Gathers the highlights, page boundaries, notes and questions of the current layout and publishes
 * them together as one value. New layouts, highlights, enrichments and statuses lead to reload(),
 * which builds that value afresh from the renderer's layout and the stored collections. Scrolling
 * runs apart from this and both ways: setScrollPos() hands offsets to the renderer, and
 * followViewport() reports movements of the page but keeps back those that merely answer such a
 * request.
 */
#include "praxion/LXContentPointOfInterestSet.h"

#include "praxion/view/Renderer.h"

LXContentPointOfInterestSet::LXContentPointOfInterestSet(Renderer* renderer,
                                                         const Stream<LXHighlightCollection>& highlights)
    : m_renderer(renderer)
{
    connect(renderer, &Renderer::contentLayoutChanged, this, &LXContentPointOfInterestSet::reload);
    connect(renderer, &Renderer::viewportChanged, this, &LXContentPointOfInterestSet::followViewport);
    highlights.subscribe(this, [this](const LXHighlightCollection& collection) {
        m_highlights = collection;
        reload();
    });
}

Stream<double> LXContentPointOfInterestSet::scrolled() const
{
    // The stream may be kept longer than this object, hence the guarded pointer. A new subscriber
    // hears the current offset at once and needn't wait for the next scroll.
    return Stream<double>([self = QPointer(this)](const Subscription& subscription, const auto& handler) {
        if (!self)
            return;
        self->m_scrolls.attach(subscription, handler);
        handler(self->m_offset);
    });
}

void LXContentPointOfInterestSet::setScrollPos(double y)
{
    // Noted before the renderer is asked, so that an answer given within the call is already known
    // as an echo.
    m_requestedOffsets.append(y);
    m_renderer->scrollTo(y);
}

void LXContentPointOfInterestSet::setScrollHeight(double height)
{
    m_renderer->setScrollHeight(height);
}

void LXContentPointOfInterestSet::setMentivaEnrichmentCollection(
    const LXMentivaEnrichmentCollection& enrichments)
{
    // Ends here only if there was nothing before and is nothing now. Going from three enrichments
    // to none still has to take the anchors off the page.
    if (std::exchange(m_enrichments, enrichments).count() == 0 && enrichments.count() == 0)
        return;
    QList<QuestionAnchor> anchors;
    for (const auto& enrichment : enrichments.all())
        anchors.append({enrichment.token, enrichment.place});
    m_renderer->setQuestionAnchors(anchors);
    reload();
}

void LXContentPointOfInterestSet::setMentivaEnrichmentStatusCollection(
    const LXMentivaEnrichmentStatusCollection& statuses)
{
    if (std::exchange(m_statuses, statuses) != statuses)
        reload();
}

QList<LXContentPoiMentiva> LXContentPointOfInterestSet::questionPoints() const
{
    using enum LXContentPoiMentiva::Type;
    QList<LXContentPoiMentiva> points;
    // The layout may name a question that has no stored enrichment, which is then left out. One
    // without a status counts as incomplete, and a subtype other than "summative" as formative.
    for (const auto& [token, y, pageIndex] : m_renderer->contentLayout().questions) {
        if (const auto* enrichment = m_enrichments.find(token))
            points.append({y, token, m_statuses.getState(token).value_or(MentivaEnrichmentState::Incomplete),
                           enrichment->subType == "summative" ? Summative : Formative,
                           enrichment->contentsCount, pageIndex});
    }
    // Points at the same height are ordered by token, so that their order doesn't depend on that
    // of the layout.
    std::ranges::sort(points, {},
                      [](const auto& point) { return std::pair(point.yLocationBottom, point.enrichment); });
    return points;
}

void LXContentPointOfInterestSet::reload()
{
    const ContentLayout layout = m_renderer->contentLayout();
    const QList<LXHighlightToken> noted =
        m_highlights.filterByKind(LXHighlightKindEnum::WithNote, m_highlights.tokens());

    LXContentPointsOfInterest points{
        .highlights = m_highlights, .pageBoundaries = layout.pages, .questions = questionPoints()};
    for (const auto& [token, y, pageIndex] : layout.notes) {
        // The renderer hears of a deleted note a moment later than we do.
        if (noted.contains(token) || token == highlightAwaitingNote.value())
            points.notes.append({y, token, m_highlights.getHexColor(token),
                                 m_highlights.getDarkHexColor(token), m_highlights.isSubscribed(token),
                                 pageIndex});
    }
    std::ranges::sort(points.notes, {},
                      [](const auto& note) { return std::pair(note.yLocation, note.highlight); });

    m_height.set(layout.height);
    m_points.set(std::move(points));
}

void LXContentPointOfInterestSet::followViewport()
{
    const double y = m_renderer->viewport().offset.y();
    // Only the vertical offset counts, so a change of size or a sideways move ends here.
    if (std::exchange(m_offset, y) == y)
        return;

    // An echo would come late, and pull a margin that is still being dragged back to where it was.
    const auto echo =
        std::ranges::find_if(m_requestedOffsets, [y](double asked) { return std::abs(asked - y) < 1; });
    const bool isEcho = echo != m_requestedOffsets.end();
    // The matched request goes together with the older ones. With 100, 200 and 300 asked for and
    // 200 reported, only 300 is still awaited. Without a match the whole list goes, as the page
    // has moved by itself.
    m_requestedOffsets.erase(m_requestedOffsets.begin(), isEcho ? echo + 1 : echo);
    if (!isEcho)
        m_scrolls.send(y);
}
