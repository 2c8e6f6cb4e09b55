#pragma once

#include "formats/SectionText.h"

namespace formats {

/// Gathers source text into a `SectionText`, collapsing white space and dropping what stays empty.
class SectionTextBuilder
{
public:
    explicit SectionTextBuilder(int spineIndex) : m_result(spineIndex) {}

    /// Ends the block under way. What follows goes into one like `pattern`, whose extent is ignored.
    void startBlock(const TextBlock& pattern);
    /// The last one that has a text goes on.
    void resumeBlock();
    /// Spans nest. One that is open when a block ends goes on in the next.
    void openSpan(TextSpan::Kind kind, QString value = {});
    void closeSpan();

    /// `start` is the place of the first character of `text`.
    void append(QStringView text, const Cfi& start);
    /// What the one character at `source` is shown as.
    void appendCharacter(QStringView shown, const Cfi& source);
    /// Words that stand for the element at `place`, as a span of their own.
    void appendElement(TextSpan::Kind kind, const QString& words, const Cfi& place, QString value = {});
    /// One that the element at `place` shows as a part of a word.
    void appendLetter(const QString& letter, const Cfi& place) { appendRun(letter, place, true); }
    /// Parts two words where the source has no character for it.
    void appendGap(int blankCount = 1)
    {
        if (m_gap.isEmpty())
            m_gap = QString(blankCount, u' ');
    }
    /// Ends a line within the block.
    void appendLineBreak() { m_gap = '\n'; }
    /// Begins a line of a program, or a stanza.
    void startLine(int indent, bool isAfterEmptyLine)
    {
        m_gap = isAfterEmptyLine ? emptyLine : "\n";
        m_indent = indent;
    }
    /// Signs for which the source has no characters: those before the next word, and those after the last.
    void open(const QString& signs) { m_gap += signs; }
    void close(const QString& signs);
    /// What the page puts before the first words of a list's item.
    void openItem(const QString& marker) { m_marker += marker; }
    void closeItem() { m_marker.clear(); }

    /// What stands behind the last blank so far.
    QStringView lastWord() const;

    SectionText finish();

private:
    static constexpr int notBegun = -1;
    static constexpr const char* emptyLine = "\n\n";

    int size() const { return int(m_result.m_text.size()); }
    void appendSpelled(QStringView text, const Cfi& source);
    void appendRun(QStringView text, const Cfi& source, bool isElement);
    void endSpan(int& index);
    void endBlock();

    struct OpenSpan
    {
        TextSpan pattern;
        int index = notBegun;
    };

    SectionText m_result;
    TextBlock m_block{{notBegun, notBegun}};
    std::vector<OpenSpan> m_openSpans;
    /// These come before the next word.
    QString m_gap;
    bool m_endsWithElement = false; ///< that no word may touch
    QString m_marker;
    int m_indent = 0;
};

} // namespace formats
