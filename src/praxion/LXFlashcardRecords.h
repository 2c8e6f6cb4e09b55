#pragma once

#include <QDateTime>
#include <QList>
#include <QMap>

enum class LXFlashcardContentKindEnum { Text = 0, Image = 1 };

/// One side of a card: a text, or a picture of the title.
struct LXFlashcardContentRecord
{
    enum MetadataKey { AltText = 0, CaptionTitle = 1, CaptionBody = 2 };

    static LXFlashcardContentRecord text(const QString& text) { return {.value = text}; }
    static LXFlashcardContentRecord image(const QString& path, const QString& altText,
                                          const QString& captionTitle = {}, const QString& captionBody = {})
    {
        return {LXFlashcardContentKindEnum::Image,
                path,
                {{AltText, altText}, {CaptionTitle, captionTitle}, {CaptionBody, captionBody}}};
    }

    bool isImage() const { return kind == LXFlashcardContentKindEnum::Image; }
    bool operator==(const LXFlashcardContentRecord&) const = default;

    LXFlashcardContentKindEnum kind = LXFlashcardContentKindEnum::Text;
    /// The text, or the path as `Book::getImage` takes it.
    QString value = {};
    /// Empty for a text.
    QMap<int, QString> metadata = {};
};

/// One answer to a card, from 0 for "I Don't Know it" to 100 for "I Know it".
struct LXFlashcardProficiencyRecord
{
    QString uuid = {};
    QString deckUuid = {};
    QString cardUuid = {};
    qint32 level = 0;
    QDateTime markedDate = {};

    bool operator==(const LXFlashcardProficiencyRecord&) const = default;
};

struct LXFlashcardCardRecord
{
    QString uuid = {};
    QString deckUuid = {};
    LXFlashcardContentRecord front = {};
    LXFlashcardContentRecord back = {};
    /// Newest first, so the first is the card's mark.
    QList<LXFlashcardProficiencyRecord> proficiencies = {};

    /// Then it can't be saved. One side is enough for a card.
    bool isBlank() const { return front.value.isEmpty() && back.value.isEmpty(); }
    bool operator==(const LXFlashcardCardRecord&) const = default;
};

struct LXFlashcardDeckRecord
{
    QString uuid = {};
    QString title = {};
    QDateTime createdAt = {};
    /// The `Book::id` of the title that it belongs to.
    QString lxbid = {};
    /// Newest first. Only `Flashcards::getDeck` fills it in.
    QList<LXFlashcardCardRecord> cards = {};
    int cardCount = 0;
    /// The mark of each card that has one.
    QList<LXFlashcardProficiencyRecord> latestProficiencies = {};
};
