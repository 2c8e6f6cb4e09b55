#include "formats/pdf/PageReader.h"

#include "formats/decoder/Protocol.h"
#include "formats/pdf/LineBreaks.h"
#include "formats/pdf/Wording.h"
#include "formats/pdf/formulas/WrittenFormulas.h"
#include "formats/text/SectionTextBuilder.h"

#include <QRegularExpression>
#include <QSet>

#include <algorithm>
#include <array>
#include <map>
#include <optional>
#include <utility>

namespace formats {
namespace {

using Kind = PageLine::Kind;

/// Blanks take the place of the dots that lead from an entry of printed contents to its page.
QString withoutLeaders(QString characters)
{
    // Dots that lead to no page, as in a form, are looked at once and then skipped.
    static const QRegularExpression leaders(
        R"((?: ?(?:\. ){2,}+| ?\.{5,}+)(?: ?\.)*+(*SKIP) ?(?=(?:\p{Nd}[\p{Nd} ,–-]*+|[ivxlc]+)\W*$))",
        QRegularExpression::MultilineOption);
    for (const auto& found : leaders.globalMatch(QString(characters)))
        std::fill(characters.begin() + found.capturedStart(), characters.begin() + found.capturedEnd(), u' ');
    return characters;
}

/// TeX prints a formula's sign for the stars before a note or a pointer: "∗p < .05".
QString withTypedStars(QString characters)
{
    static const QRegularExpression stars(R"((?<![^\s(])∗+(?=\w))",
                                          QRegularExpression::UseUnicodePropertiesOption);
    for (const auto& found : stars.globalMatch(QString(characters)))
        std::fill(characters.begin() + found.capturedStart(), characters.begin() + found.capturedEnd(), u'*');
    return characters;
}

/// A hyphen breaks no word if the line goes on behind it, as where each affix stands above its meaning.
QString withInnerHyphens(QString text, const std::vector<PageLine>& lines)
{
    for (const PageLine& line : lines) {
        for (size_t next = 1; next < line.parts.size(); ++next) {
            const PageLine::Part &part = line.parts[next - 1], &rest = line.parts[next];
            if (text[part.end - 1] == brokenWord && areLevel(part.box, rest.box)
                && part.box.right() <= rest.box.left())
                text[part.end - 1] = u'-';
        }
    }
    return text;
}

class PageReader
{
public:
    PageReader(const PageLetters& letters, int page, const std::vector<PageLine>& lines,
               const PageContext& context)
        : m_letters(letters), m_page(page), m_lines(lines), m_context(context),
          m_text(withInnerHyphens(withTypedStars(withoutLeaders(letters.text)), lines)),
          m_spelling(letters.spelling), m_builder(page)
    {
        for (const PageLine& line : lines) {
            if (line.kind == Kind::Program)
                spellSigns(line);
        }
        m_formulas.emplace(letters, lines, m_text, m_spelling);
    }

    SectionText read()
    {
        const TextBlock* heading = nullptr;
        for (size_t index = 0; index < m_lines.size(); ++index) {
            const PageLine& line = m_lines[index];
            const TextBlock* previous = std::exchange(heading, headingOn(index));
            const bool isNew = index == 0 || heading != previous
                               || (!heading && (line.beginsBlock || line.kind != m_lines[index - 1].kind));
            if (isNew) {
                TextBlock block = heading ? *heading : blockFor(index);
                block.language = m_context.language;
                block.goesOnOverleaf = m_context.goesOnOverleaf && isLastOfText(index);
                m_builder.startBlock(block);
                if (m_context.partsStanzas && line.isAfterEmptyLine)
                    m_builder.startLine(0, true);
            }
            const bool isCell = line.cell.row > 0;
            if (isCell && (index == 0 || m_lines[index - 1].cell != line.cell))
                m_builder.openSpan(TextSpan::Kind::Cell);
            if (line.hasIndent() && !(index > 0 && m_lines[index - 1].isBroken))
                m_builder.startLine(line.indent, line.isAfterEmptyLine && !isNew);
            int end = 0; // of the part before
            std::vector<PageLine::Part> parts = line.parts;
            m_formulas->writeScripts(parts);
            for (PageLine::Part part : parts) {
                // What is printed beside a formula or in a table's cell may be two lines of its own.
                if (end > 0 && m_text[end - 1] == brokenWord)
                    joinWord(end - 1, part.start);
                else if (m_formulas->ownLines().contains(part.start))
                    m_builder.appendLineBreak();
                else if (!m_formulas->afterBars().contains(part.start)
                         && (part.isAfterBlank || m_formulas->rows().contains(part.start)))
                    m_builder.appendGap(part.blankCount);
                end = part.end;
                if (part.contains(line.hyphen))
                    part.end = line.hyphen;
                append(part);
            }
            if (isCell && (index + 1 == m_lines.size() || m_lines[index + 1].cell != line.cell))
                m_builder.closeSpan();
            endLine(index);
        }
        return m_builder.finish();
    }

private:
    /// A program may be printed with signs that show the blanks of its strings, and with the minus of
    /// formulas. And typewriters' types may have "’" for the straight sign, which stands at both ends of a
    /// string.
    void spellSigns(const PageLine& line)
    {
        const bool hasQuotes = formats::textOf(m_letters, line).contains(u'‘');
        for (const PageLine::Part& part : line.parts) {
            for (int at = part.start; at < part.end; ++at) {
                if (m_text[at] == u'␣')
                    m_spelling[at] = " ";
                else if (m_text[at] == u'−' && part.height == 0)
                    m_spelling[at] = "-";
                else if (m_text[at] == u'’' && !hasQuotes)
                    m_spelling[at] = "'";
            }
        }
    }

    /// Whether a fraction begins at `start`, right behind a number or a letter: "1 1/2", "iℏ ∂/∂t".
    bool isBesideFactor(int start) const
    {
        const QStringView before = m_builder.lastWord();
        return !before.isEmpty() && before.back().isLetterOrNumber()
               && (m_text[start].isLetterOrNumber() || m_text[start] == u'∂')
               && std::ranges::any_of(m_letters.fractions, [start](const Fraction& fraction) {
                      return fraction.above.start == start;
                  });
    }

    bool isOn(const PageLine& line, const TextBlock& heading) const
    {
        return line.isText() && std::ranges::any_of(line.parts, [&](const PageLine::Part& part) {
                   return part.start < heading.end && heading.start < part.end;
               });
    }

    /// Whether the paragraph before a heading ends with this line, in what seemed to be the heading's number.
    bool endsBefore(const TextBlock& heading, size_t index) const
    {
        return index > 0 && index + 1 < m_lines.size() && m_lines[index - 1].isText()
               && !isOn(m_lines[index - 1], heading) && !m_lines[index].beginsBlock
               && m_lines[index + 1].beginsBlock && isOn(m_lines[index + 1], heading);
    }

    const TextBlock* headingOn(size_t index) const
    {
        const auto found = std::ranges::find_if(m_context.headings, [&](const TextBlock& heading) {
            return isOn(m_lines[index], heading) && !endsBefore(heading, index);
        });
        return found == m_context.headings.end() ? nullptr : &*found;
    }

    TextBlock blockFor(size_t index)
    {
        using Role = TextBlock::Role;
        constexpr std::array roles{Role::Paragraph, Role::Code, Role::Note,
                                   Role::Caption,   Role::Note, Role::Running};
        // A page that has nothing else is read for all that.
        const bool isAlone =
            std::ranges::all_of(m_lines, [](const PageLine& line) { return line.kind == Kind::Running; });
        const Kind kind = isAlone ? Kind::Text : m_lines[index].kind;
        const bool isRepeated = kind == Kind::Margin && repeatsText(index);
        return {.role = isRepeated ? Role::Running : roles[size_t(kind)]};
    }

    /// Whether no block of the text begins after the one of this line.
    bool isLastOfText(size_t index) const
    {
        const auto beginsBlock = [](const PageLine& line) { return line.isText() && line.beginsBlock; };
        return m_lines[index].isText()
               && std::none_of(m_lines.begin() + index + 1, m_lines.end(), beginsBlock);
    }

    /// Whether the note that begins with this line has no words but those of the text, as many terms in the
    /// margins of textbooks do. So may the caption of a picture there.
    bool repeatsText(size_t index)
    {
        if (beginsCaption(QStringView(m_text).sliced(m_lines[index].parts.front().start)))
            return false;
        QSet<QString> words;
        for (size_t line = index; line < m_lines.size() && (line == index || !m_lines[line].beginsBlock);
             ++line)
            addWords(m_lines[line], words);
        if (m_words.isEmpty()) {
            for (const PageLine& line : m_lines) {
                if (line.isText())
                    addWords(line, m_words);
            }
        }
        constexpr int longestTerm = 8;
        return words.size() <= longestTerm && m_words.contains(words);
    }

    void addWords(const PageLine& line, QSet<QString>& words) const
    {
        static const QRegularExpression between("\\W+", QRegularExpression::UseUnicodePropertiesOption);
        for (const PageLine::Part& part : line.parts) {
            const QString text = m_text.sliced(part.start, part.length()).toLower();
            for (const QString& word : text.split(between, Qt::SkipEmptyParts))
                words.insert(word);
        }
    }

    void append(const PageLine::Part& part)
    {
        const auto height = part.height == 0 ? std::nullopt : std::optional(heightOf(part));
        int start = part.start;
        for (const TextSpan& span : m_context.spans) {
            if (span.start < start || span.end > part.end)
                continue;
            appendCharacters(start, span.start, height);
            m_builder.openSpan(span.kind, span.value);
            appendCharacters(span.start, span.end, height);
            m_builder.closeSpan();
            start = span.end;
        }
        appendCharacters(start, part.end, height);
    }

    void appendCharacters(int start, int end, std::optional<Script::Height> height)
    {
        for (int at = start; !m_formulas->closing().empty() && at < end; ++at) {
            const auto opening = m_formulas->opening().find(at), closing = m_formulas->closing().find(at);
            if (opening != m_formulas->opening().end() && at > start) {
                appendSpelled(start, at, height);
                start = at;
            }
            if (opening != m_formulas->opening().end()) {
                if (opening->second.isEmpty() && isBesideFactor(at))
                    m_builder.appendGap();
                m_builder.open(opening->second);
            }
            if (closing != m_formulas->closing().end()) {
                appendSpelled(start, at + 1, height);
                m_builder.close(closing->second);
                start = at + 1;
            }
        }
        appendSpelled(start, end, height);
    }

    void appendSpelled(int start, int end, std::optional<Script::Height> height)
    {
        for (auto spelled = m_spelling.lower_bound(start);
             spelled != m_spelling.end() && spelled->first < end; ++spelled) {
            appendSpelled(start, spelled->first, height);
            m_builder.appendCharacter(spelled->second, Cfi::inPdf(m_page, spelled->first));
            start = spelled->first + 1;
        }
        if (start >= end)
            return;
        const QStringView text = QStringView(m_text).sliced(start, end - start);
        const std::optional<QString> other = height ? lifted(text, *height) : std::nullopt;
        m_builder.append(other ? QStringView(*other) : text, Cfi::inPdf(m_page, start));
    }

    /// What stands between the parts of a word. Few programs break web addresses with a hyphen that isn't
    /// theirs, and then the page's links tell.
    QString hyphenBehindLast(int hyphen, int rest) const
    {
        const QStringView before = m_builder.lastWord();
        if (!endsInAddress(before))
            return hyphenAt(m_letters, hyphen, m_text, rest, m_context);
        return isAddressIn(m_context.links, before, wordAfter(m_text, rest)) ? QString() : "-";
    }

    /// Puts back a hyphen that is the word's own.
    void joinWord(int hyphen, int rest)
    {
        const QString own = hyphenBehindLast(hyphen, rest);
        m_builder.append(own.left(1), Cfi::inPdf(m_page, hyphen));
        if (own.size() > 1)
            m_builder.appendGap();
    }

    /// Whether the next line begins with the bracket that closes a binomial or a matrix.
    bool isBracketNext(size_t index) const
    {
        const PageLine &line = m_lines[index], &next = m_lines[index + 1];
        return line.formula > 0 && next.formula == line.formula
               && m_text[next.parts.front().start].category() == QChar::Punctuation_Close;
    }

    /// At the page's end, the next page knows whether a word goes on.
    void endLine(size_t index)
    {
        const int hyphen = m_lines[index].hyphen;
        const bool goesOn = index + 1 < m_lines.size() && !m_lines[index + 1].beginsBlock
                            && m_lines[index + 1].cell == m_lines[index].cell;
        const bool hasNoBlanks = goesOn
                                 && (m_lines[index].isBroken
                                     || LineBreak{m_text, m_lines[index].parts.back().end, m_text,
                                                  m_lines[index + 1].parts.front().start}
                                            .isWithoutBlank(m_builder.lastWord(), m_context.elsewhere)
                                     || isBracketNext(index));
        if (hyphen < 0 && !hasNoBlanks)
            m_builder.appendGap();
        if (hyphen >= 0 && goesOn && !hasNoBlanks)
            joinWord(hyphen, m_lines[index + 1].parts.front().start);
        const bool endsBlock =
            index + 1 < m_lines.size() && m_lines[index + 1].isText() && m_lines[index + 1].beginsBlock;
        if (hyphen >= 0 && endsBlock && m_text[hyphen] != brokenWord)
            m_builder.append(u"-", Cfi::inPdf(m_page, hyphen));
    }

    const PageLetters& m_letters;
    const int m_page;
    const std::vector<PageLine>& m_lines;
    const PageContext& m_context;
    const QString m_text;
    std::map<int, QString> m_spelling; ///< as PageLetters has it
    QSet<QString> m_words;             ///< of the text, once they are needed
    std::optional<WrittenFormulas> m_formulas;
    SectionTextBuilder m_builder;
};

} // namespace

SectionText readLines(const PageLetters& letters, int page, const std::vector<PageLine>& lines,
                      const PageContext& context)
{
    return PageReader(letters, page, lines, context).read();
}

} // namespace formats
