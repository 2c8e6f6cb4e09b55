/*
 * Answers questions about highlights and changes them, looking each token up in the shared
 * `TitleAnnotations` at the time of the call. A collection holds only its token list, so copies
 * and filtered collections see each other's writes. Most reads go through `record`, whose null
 * stands both for an unknown token and for a collection made without annotations, and turn that
 * null into an empty answer. Apart from drafts and removal, a write hands `update` a token and a
 * small edit to apply to its record.
 */
#include "praxion/LXHighlightCollection.h"

#include "praxion/LXHighlightCollectionSorter.h"
#include "praxion/annotations/Highlighters.h"
#include "praxion/annotations/TitleAnnotations.h"

LXHighlightCollection::LXHighlightCollection(std::shared_ptr<TitleAnnotations> annotations,
                                             QList<Token> tokens)
    : m_annotations(std::move(annotations)), m_tokens(std::move(tokens))
{}

QList<LXHighlightToken> LXHighlightCollection::filterByKind(LXHighlightKindEnum kind, QList<Token> list) const
{
    // The list came by value, so this edits a copy and the caller's list stays as it was.
    list.removeIf([&](Token token) {
        const HighlightRecord* found = record(token);
        const bool hasNote = found && !found->note.isEmpty();
        // A token goes when the two sides differ: asked for WithNote, a highlight with an empty
        // note gives false != true and is removed. An unknown token counts as having no note, so
        // it stays under WithoutNote.
        return hasNote != (kind == LXHighlightKindEnum::WithNote);
    });
    return list;
}

QList<LXHighlightToken> LXHighlightCollection::filterByHighlighter(const LXHighlighter& highlighter,
                                                                   QList<Token> list) const
{
    // An unknown token has no highlighter, and an empty optional differs from any value, so it is
    // dropped here.
    list.removeIf([&](Token token) { return getHighlighter(token) != highlighter; });
    return list;
}

LXHighlightCollectionSorter LXHighlightCollection::getSorter() const
{
    return LXHighlightCollectionSorter(*this);
}

std::optional<LXBookTextRange> LXHighlightCollection::getTextRange(Token token) const
{
    const HighlightRecord* found = record(token);
    return found ? std::optional(found->range) : std::nullopt;
}

std::optional<LXBookLocation> LXHighlightCollection::getBookLocation(Token token) const
{
    const HighlightRecord* found = record(token);
    return found ? std::optional(found->range.startLocation) : std::nullopt;
}

bool LXHighlightCollection::isAnchored(Token token) const
{
    return m_annotations && m_annotations->isAnchored(token);
}

bool LXHighlightCollection::isGone(Token token) const
{
    return m_annotations && m_annotations->isGone(token);
}

QString LXHighlightCollection::getSelectionText(Token token) const
{
    const HighlightRecord* found = record(token);
    return found ? found->selectionText : QString();
}

QString LXHighlightCollection::getNoteText(Token token) const
{
    const HighlightRecord* found = record(token);
    return found ? found->note : QString();
}

QDateTime LXHighlightCollection::getModifiedDate(Token token) const
{
    const HighlightRecord* found = record(token);
    // An unknown token gives an invalid date, so check `isValid` before formatting it.
    return found ? found->modified.toLocalTime() : QDateTime();
}

std::optional<LXHighlighter> LXHighlightCollection::getHighlighter(Token token) const
{
    const HighlightRecord* found = record(token);
    // A record can only come through `m_annotations`, so once one is found the pointer needs no
    // check of its own.
    return found ? std::optional(LXHighlighter(m_annotations->highlighters(), found->highlighterGuid))
                 : std::nullopt;
}

QString LXHighlightCollection::getHexColor(Token token) const
{
    const auto highlighter = getHighlighter(token);
    return highlighter ? highlighter->getHexColor() : QString();
}

QString LXHighlightCollection::getDarkHexColor(Token token) const
{
    const auto highlighter = getHighlighter(token);
    return highlighter ? highlighter->getDarkHexColor() : QString();
}

bool LXHighlightCollection::isSubscribed(Token token) const
{
    // Being subscribed belongs to the highlighter, so all highlights made with one highlighter
    // give the same answer.
    return publishedBy(token).has_value();
}

std::optional<QString> LXHighlightCollection::publishedBy(Token token) const
{
    const HighlightRecord* found = record(token);
    return found ? m_annotations->highlighters()->record(found->highlighterGuid).publishedBy : std::nullopt;
}

bool LXHighlightCollection::setNoteText(Token token, const QString& note) const
{
    return m_annotations
           && m_annotations->update(token, [&](HighlightRecord& highlight) { highlight.note = note; });
}

bool LXHighlightCollection::keepDraft(Token token, const QString& typed) const
{
    // Unlike the other writes, this answers true without annotations, where there is no draft to
    // keep.
    return !m_annotations || m_annotations->keepDraft(token, typed);
}

bool LXHighlightCollection::setHighlighter(Token token, const LXHighlighter& highlighter) const
{
    return m_annotations && m_annotations->update(token, [&](HighlightRecord& highlight) {
        // Only the GUID is stored, so a later change of the highlighter's colour shows in its
        // highlights without touching their records.
        highlight.highlighterGuid = highlighter.getGUID();
    });
}

bool LXHighlightCollection::remove(Token token) const
{
    return m_annotations && m_annotations->remove(token);
}

const HighlightRecord* LXHighlightCollection::record(Token token) const
{
    return m_annotations ? m_annotations->find(token) : nullptr;
}
