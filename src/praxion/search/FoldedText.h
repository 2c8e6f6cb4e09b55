#pragma once

#include <QString>

#include <vector>

/// Part of a text, in UTF-16 units.
struct TextSpan
{
    int start = 0;
    int end = 0;
};

/// A text reduced to what search compares: its words, without case or accents. In scripts that leave no
/// spaces between words, every character is a word. The index and the queries both go through it.
class FoldedText
{
public:
    explicit FoldedText(QStringView source);

    /// The words, with a space before and after each.
    const QString& text() const { return m_text; }
    /// Where the words that `folded` touches stand in the source.
    TextSpan sourceOf(TextSpan folded) const;

private:
    struct Word
    {
        int foldedStart;
        TextSpan source;
    };

    QString m_text;
    std::vector<Word> m_words;
};
