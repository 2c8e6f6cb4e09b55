/*
 * Holds a transcript with an anchor and a caret in it, and tells assistive technology when they
 * change. Moves within a text go through `put`, which clears what depended on the old position and
 * sends one accessibility event; the public movers then add `moved`, while `adoptSelection`
 * doesn't. A selection that crosses a section's edge keeps its other end in `m_farEnd`, as offsets
 * count within one transcript. `setTranscript` changes the text silently, and `introduce` has the
 * new text announced afterwards.
 */
#include "praxion/view/text/TextLayer.h"

#include "praxion/view/text/AccessibleTextLayer.h"

TextLayer::TextLayer(QWidget* parent) : QWidget(parent)
{
    QAccessible::installFactory(AccessibleTextLayer::make);
    setAttribute(Qt::WA_TransparentForMouseEvents);
    setFocusPolicy(Qt::StrongFocus);
}

void TextLayer::setTranscript(std::shared_ptr<const Transcript> transcript, int caret)
{
    m_transcript = std::move(transcript);
    m_anchor = m_caret = std::clamp(caret, 0, m_transcript->size());
    m_isReadThrough = false;
    m_hasGoneOn = true;
    m_joinedLines = {};
    m_farEnd.reset();
    m_all.reset();
}

void TextLayer::introduce(const QString& name)
{
    m_name = name;
    m_hasGoneOn = false;
    m_awaitsIntroduction = false;
    if (!QAccessible::isActive())
        return;
    // A screen reader ignores the focus coming to where it is, and remembers the old text's caret and name.
    QAccessible::deleteAccessibleInterface(
        QAccessible::uniqueId(QAccessible::queryAccessibleInterface(this)));
    if (hasFocus()) {
        QAccessibleEvent event(this, QAccessible::Focus);
        QAccessible::updateAccessibility(&event);
    }
}

void TextLayer::joinLines(Transcript::Extent extent)
{
    // An extent's end is exclusive, so the character before it decides which line is the last. For
    // an empty extent such as {10, 10} that would be 9, so its start is used instead.
    const int last = std::max(extent.start, extent.end - 1);
    m_joinedLines = {m_transcript->unitAt(extent.start, Transcript::Unit::Line).start,
                     m_transcript->unitAt(last, Transcript::Unit::Line).end};
}

Transcript::Extent TextLayer::unitAt(int offset, Transcript::Unit unit) const
{
    const bool isJoined = unit == Transcript::Unit::Line && m_joinedLines.contains(offset);
    return isJoined ? m_joinedLines : m_transcript->unitAt(offset, unit);
}

std::optional<formats::CfiRange> TextLayer::selectedRange() const
{
    if (m_all)
        return m_all;
    if (!m_farEnd)
        return hasSelection() ? std::optional(m_transcript->rangeOf(selection())) : std::nullopt;
    // The far end comes first if its section does, and the caret then closes the range; otherwise
    // the caret opens it.
    return m_farEnd->spineIndex() < m_transcript->section()
               ? formats::CfiRange{*m_farEnd, m_transcript->rangeEndAt(m_caret)}
               : formats::CfiRange{m_transcript->rangeStartAt(m_caret), *m_farEnd};
}

void TextLayer::select(int anchor, int caret)
{
    // The far end is compared too: dropping it changes what is selected even where both offsets
    // stay the same.
    const std::tuple before(m_anchor, m_caret, m_farEnd);
    adoptSelection(anchor, caret);
    if (before != std::tuple(m_anchor, m_caret, m_farEnd))
        emit moved();
}

void TextLayer::selectAll(const std::optional<formats::CfiRange>& range)
{
    adoptSelection(0, m_transcript->size());
    // Has to follow `adoptSelection`, because `put` resets it.
    m_all = range;
    emit moved();
}

void TextLayer::extendTo(int caret)
{
    const int before = m_caret;
    put(m_anchor, caret);
    if (m_caret != before)
        emit moved();
}

void TextLayer::followReading(int caret)
{
    const int before = m_caret;
    select(caret, caret);
    // Set last, as `select` clears it through `put`. A caret that goes from 480 to 500 in a text
    // of 500 sets it; a second call with 500 clears it again, since nothing was read.
    m_isReadThrough = m_caret > before && m_caret == m_transcript->size();
}

Job<bool> TextLayer::readOn()
{
    if (!m_isReadThrough)
        co_return false;
    co_return co_await showNextSection();
}

void TextLayer::extendInto(std::shared_ptr<const Transcript> transcript, int caret)
{
    const int left = m_transcript->section(), entered = transcript->section();
    const bool isOnward = left < entered;
    std::optional<formats::Cfi> farEnd = m_farEnd;
    // What the selection covers of the section being left. If that is blank, no far end is kept,
    // and the selection begins in the section entered.
    const Transcript::Extent rest =
        isOnward ? Transcript::Extent{m_anchor, m_transcript->size()} : Transcript::Extent{0, m_anchor};
    if (!farEnd && !m_transcript->textOf(rest).trimmed().isEmpty())
        farEnd = isOnward ? m_transcript->rangeStartAt(m_anchor) : m_transcript->rangeEndAt(m_anchor);

    // Clears `m_farEnd`, which is why a copy was taken above, and why the old transcript had to
    // give its places first.
    setTranscript(std::move(transcript), caret);
    // The selection has come back to the section it began in, so its anchor is an offset again.
    // Coming onward, the far end was made by `rangeEndAt` and belongs to the letter before it,
    // hence the step back by one.
    if (farEnd && farEnd->spineIndex() == entered) {
        m_anchor = isOnward ? m_transcript->offsetOf(formats::CaretPlace(farEnd->advancedBy(-1), true))
                            : m_transcript->offsetOf(*farEnd);
    } else {
        m_anchor = isOnward ? 0 : m_transcript->size();
        m_farEnd = farEnd;
    }
}

void TextLayer::adoptSelection(int anchor, int caret)
{
    m_farEnd.reset();
    put(anchor, caret);
}

void TextLayer::put(int anchor, int caret)
{
    const Transcript::Extent before = selection();
    const int caretBefore = m_caret;
    m_all.reset();
    m_isReadThrough = false;
    m_hasGoneOn = true;
    m_anchor = std::clamp(anchor, 0, m_transcript->size());
    m_caret = std::clamp(caret, 0, m_transcript->size());

    const Transcript::Extent now = selection();
    if (now != before)
        m_joinedLines = {};
    // A bare caret going from 5 to 6 changes the extent but selects nothing, so it is told as a
    // cursor move. Swapping the ends of {3, 8} leaves the extent alone and is told as a cursor
    // move too.
    if (now != before && (now.length() > 0 || before.length() > 0)) {
        QAccessibleTextSelectionEvent event(this, now.start, now.end);
        event.setCursorPosition(m_caret);
        QAccessible::updateAccessibility(&event);
    } else if (m_caret != caretBefore) {
        QAccessibleTextCursorEvent event(this, m_caret);
        QAccessible::updateAccessibility(&event);
    }
}

void TextLayer::setCaretRect(const QRect& rect)
{
    if (std::exchange(m_caretRect, rect) == rect || !hasFocus())
        return;
    // A magnifier looks for the caret when it hears of a move. A screen reader has spoken of this one
    // already.
    QAccessibleTextCursorEvent event(this, m_caret);
    QAccessible::updateAccessibility(&event);
}
