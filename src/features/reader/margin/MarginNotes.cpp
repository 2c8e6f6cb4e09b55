/*
 * Keeps the margin's notes in step with what the page reports, and runs the one editor among them.
 * Each report replaces m_reported and leads to reload, which hands the gutter its points; the
 * gutter gets buttons and cards from the two factories set in the constructor. A click on a card
 * or a call of openNote leads to edit, which fills m_open, and the card's editingEnded leads to
 * endEditing, which empties it. A note that the page has not reported yet is held in m_new, so
 * that reload can still give it a point.
 */
#include "features/reader/margin/MarginNotes.h"

#include "core/HexColor.h"
#include "features/reader/margin/GutterTextViewController.h"
#include "features/reader/model/ReaderViewModel.h"
#include "praxion/ViewerBookViewController.h"
#include "ui/support/Accessibility.h"

MarginNotes::MarginNotes(ReaderHost& host, GutterViewController& gutter)
    : m_host(host), m_gutter(gutter), m_feed(host.reader.navigationProtocol.contentPointOfInterestSet())
{
    gutter.setSource(GutterViewController::PoiType::note,
                     {.makeButton = [this](qint32 id) { return makeButton({id}); },
                      .makeCard = [this](qint32 id) { return makeCard({id}); }});
    m_feed.reloaded().subscribe(this, [this](const LXContentPointsOfInterest& points) {
        m_reported = points;
        m_gutter.setPages(points.pageBoundaries);
        reload();
    });
    host.splitView.gutterExpanded.subscribe(this, [this] {
        for (const LXContentPoiNote& note : std::as_const(m_reported.notes))
            updateButton(*m_gutter.button(keyOf(note.highlight)), note.highlight);
    });
}

GutterViewController::Key MarginNotes::keyOf(LXHighlightToken token)
{
    return {GutterViewController::PoiType::note, token.id};
}

GutterTextViewController* MarginNotes::cardOf(LXHighlightToken token) const
{
    // The cast holds because makeCard, the factory for this type of point, makes no other kind of
    // card. A null card stays null, so callers that can't count on one have to check.
    return static_cast<GutterTextViewController*>(m_gutter.card(keyOf(token)));
}

HighlightItem MarginNotes::itemOf(LXHighlightToken token) const
{
    return {m_host.reader.bookViewModel->book, token};
}

bool MarginNotes::isReported(LXHighlightToken token) const
{
    return std::ranges::count(m_reported.notes, token, &LXContentPoiNote::highlight) > 0;
}

void MarginNotes::reload()
{
    QList<GutterViewController::Point> points;
    for (const LXContentPoiNote& note : std::as_const(m_reported.notes))
        points.append({note.highlight.id, note.yLocation, note.startingPage});
    // A new note needs no point of its own once the page reports it. It is also dropped if no
    // editor is open and it has no text, as after a cancelled first try.
    if (m_new && (isReported(m_new->token) || (!m_open && !itemOf(m_new->token).hasNoteText())))
        m_new.reset();
    if (const auto& kept = m_open ? m_open : m_new; kept && !isReported(kept->token))
        points.prepend(m_gutter.pointAt(kept->token.id, kept->top));

    // Brings up to date what exists already. A point without a button is passed over here, as
    // makeButton fills in the face and the texts itself.
    for (const GutterViewController::Point& point : std::as_const(points)) {
        const LXHighlightToken token{point.id};
        if (MarginButton* button = m_gutter.button(keyOf(token)))
            updateButton(*button, token);
        if (GutterTextViewController* card = cardOf(token))
            card->refreshNote();
    }
    m_gutter.setPoints(GutterViewController::PoiType::note, points);
}

MarginButton* MarginNotes::makeButton(LXHighlightToken token)
{
    auto* button = new MarginButton;
    updateButton(*button, token);
    connect(button, &BasicButton::pressed, this, [this, button, token] {
        // Has to come before the toggle, while the place in view is still the one to keep.
        holdOnPage(token);
        m_host.splitView.toggleGutterExpanded(button);
        m_gutter.reveal(keyOf(token));
    });
    return button;
}

void MarginNotes::updateButton(MarginButton& button, LXHighlightToken token) const
{
    // Text and colours come from the last report, so a button shows a change only after the next
    // one.
    const LXHighlightCollection& highlights = m_reported.highlights;
    const QString note = highlights.getNoteText(token);
    const bool isExpanded = m_host.splitView.gutterExpanded.value();
    const QString hint =
        isExpanded ? tr("%1, Expanded, click to collapse") : tr("%1, Collapsed, click to expand");

    button.setFace(MarginButton::noteFace(colorFromHex(highlights.getDarkHexColor(token)),
                                          highlights.isSubscribed(token)));
    button.setAccessibleName(note.isEmpty() ? tr("New note") : note);
    button.setToolTip(hint.arg(tr("Margin notes")));
    setAccessibleExpanded(&button, isExpanded);
}

QWidget* MarginNotes::makeCard(LXHighlightToken token)
{
    auto* card = new GutterTextViewController(itemOf(token));
    connect(card, &BasicView::pressed, this, [this, card, token] {
        // A click counts after a wait, in which the card may have begun to slide out of view.
        if (card->highlightItem.isMine() && card->isVisible() && m_host.splitView.gutterExpanded.value())
            edit({token, card->y()});
    });
    connect(card, &GutterTextViewController::resized, this, [this, token] {
        // The layout comes first, so that reveal works with the card's new place and height.
        m_gutter.layoutMargin();
        m_gutter.reveal(keyOf(token));
    });
    connect(card, &GutterTextViewController::editingEnded, this, &MarginNotes::endEditing);
    return card;
}

void MarginNotes::openNote(LXHighlightToken token, int top, NoteAction action)
{
    const HighlightItem item = itemOf(token);
    if (item.isDeleted())
        return;
    holdOnPage(token);
    if (action != NoteAction::View && item.isMine()) {
        edit({token, top, action == NoteAction::AddToNewHighlight});
        // After edit, m_open may still be the former note, if that could not be stored. The new
        // line is begun only if the requested note got the editor.
        if (m_open->token == token)
            cardOf(token)->beginLine();
    } else if (MarginButton* button = m_gutter.button(keyOf(token))) {
        button->setFocus();
        m_gutter.reveal(keyOf(token));
    }
}

/// The margin's slide reflows the text, and pages keep only the reader's place in view.
void MarginNotes::holdOnPage(LXHighlightToken token)
{
    ReaderViewModel& reader = m_host.reader;
    const auto location = itemOf(token).location();
    // Needed only where text reflows into pages, and possible only if the highlight has a
    // location.
    if (location && reader.navigationProtocol.isBookReflowable() && reader.settings.isPaginated.value())
        reader.navigationProtocol.hold(*location);
}

void MarginNotes::edit(OpenNote note)
{
    // If the open note cannot be stored, it is the one that needs the student's attention.
    if (!m_open || (m_open->token != note.token && saveOpenNote())) {
        // Set after saveOpenNote has returned, since endEditing takes its note out of m_open. The
        // steps below rely on it: reload adds a point for an unreported note, without which there
        // would be no card to begin editing in.
        m_open = note;
        if (!isReported(note.token))
            m_new = note;
        isWriting.set(true);
        m_feed.highlightAwaitingNote.set(note.token);
        reload();
    }
    cardOf(m_open->token)->beginEditing();
}

bool MarginNotes::saveOpenNote()
{
    GutterTextViewController* card = m_open ? cardOf(m_open->token) : nullptr;
    // True also if nothing is open or the open note has no card, so it means that nothing stands
    // in the way of another note.
    return !card || card->saveNote();
}

void MarginNotes::returnToOpenNote()
{
    if (!m_open) // another try has stored it meanwhile
        return;
    holdOnPage(m_open->token);
    cardOf(m_open->token)->beginEditing();
}

void MarginNotes::endEditing(NoteEditor::Outcome outcome)
{
    // There must be an open note, or value() throws. Emptying m_open now lets the reload below
    // treat the note as closed.
    const OpenNote note = std::exchange(m_open, std::nullopt).value();
    const HighlightItem item = itemOf(note.token);
    // Takes back a highlight that was made just for this note: opened with AddToNewHighlight,
    // cancelled, and still without text. With any other action the highlight stays, even if its
    // note is empty.
    if (outcome == NoteEditor::Outcome::cancelled && note.deleteIfNoNote && !item.hasNoteText())
        m_host.highlighters.deleteHighlight(item.collection, item.token,
                                            HighlightersCoordinator::Confirm::Never);

    m_feed.highlightAwaitingNote.set(std::nullopt);
    // A note left without text loses its point at once, without waiting for the page's next
    // report.
    m_reported.notes.removeIf([&item](const LXContentPoiNote& point) {
        return point.highlight == item.token && item.collection.getNoteText(item.token).isEmpty();
    });
    m_gutter.stopRevealing(); // the student may have saved by turning the page
    reload();
    // Comes last, so that those who follow it find the margin already rebuilt.
    isWriting.set(false);
}
