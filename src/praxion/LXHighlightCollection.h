#pragma once

#include "praxion/AnnotationTokens.h"
#include "praxion/LXBookTextRange.h"
#include "praxion/LXHighlighter.h"

#include <QDateTime>

class LXHighlightCollectionSorter;
class TitleAnnotations;
struct HighlightRecord;

enum class LXHighlightKindEnum { WithoutNote = 0, WithNote = 1 };

/// Highlights of one title: a cheap handle. Its tokens are fixed, while what it says of each is
/// always current and outlasts a deletion. An unknown token gives empty answers. Every write
/// republishes the title's highlights, and answers whether it was stored.
class LXHighlightCollection
{
public:
    using Token = LXHighlightToken;

    /// Of a note that is new. An older one may be longer.
    static constexpr qsizetype longestNote = 20'000;

    LXHighlightCollection() = default;
    LXHighlightCollection(std::shared_ptr<TitleAnnotations> annotations, QList<Token> tokens);

    /// In reading order.
    const QList<Token>& tokens() const { return m_tokens; }

    /// The collection of just these.
    LXHighlightCollection filtered(QList<Token> tokens) const { return {m_annotations, std::move(tokens)}; }

    /// Both keep the order of `list`.
    QList<Token> filterByKind(LXHighlightKindEnum kind, QList<Token> list) const;
    QList<Token> filterByHighlighter(const LXHighlighter& highlighter, QList<Token> list) const;

    /// Needs "praxion/LXHighlightCollectionSorter.h".
    LXHighlightCollectionSorter getSorter() const;

    std::optional<LXBookTextRange> getTextRange(Token token) const;
    std::optional<LXBookLocation> getBookLocation(Token token) const;

    /// False while its words are looked for in a new edition, and once they are gone: it is still listed, but
    /// not drawn.
    bool isAnchored(Token token) const;
    bool isGone(Token token) const;

    QString getSelectionText(Token token) const;
    QString getNoteText(Token token) const;
    QDateTime getModifiedDate(Token token) const;
    std::optional<LXHighlighter> getHighlighter(Token token) const;
    QString getHexColor(Token token) const;
    QString getDarkHexColor(Token token) const;

    /// Whether someone else made it, and that person's name.
    bool isSubscribed(Token token) const;
    std::optional<QString> publishedBy(Token token) const;

    /// An empty note removes it.
    bool setNoteText(Token token, const QString& note) const;

    /// What is being typed as a note becomes the note if the program ends before it is called with an empty
    /// text.
    bool keepDraft(Token token, const QString& typed) const;

    bool setHighlighter(Token token, const LXHighlighter& highlighter) const;
    bool remove(Token token) const;

    /// All of the above at once, for the engine's own passes over thousands. Null for an unknown token.
    const HighlightRecord* record(Token token) const;

private:
    std::shared_ptr<TitleAnnotations> m_annotations;
    QList<Token> m_tokens;
};
