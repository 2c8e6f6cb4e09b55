/*
 * Turns the flat characters of a PDF's page into paragraphs, headings and running lines, going by
 * the lengths of lines and the signs at their ends. textOfPdfPage first blanks out leaders and
 * puts back hyphens, then cuts the page into printed lines and hands them in order to a
 * SectionTextBuilder, starting a block wherever the line before has ended one. Both rewritings
 * keep the number of characters, so the same offset serves for the page, its rewritten copies, the
 * extents in the context and the Cfi places.
 */
#include "formats/text/PdfPageText.h"

#include "formats/text/SectionTextBuilder.h"

#include <algorithm>

namespace formats {
namespace {

/// The length that most of the page's running text has.
qsizetype fullLineLength(const QList<QStringView>& lines)
{
    std::vector<qsizetype> lengths;
    for (QStringView line : lines)
        lengths.push_back(line.trimmed().size());
    // Of 40 lines this takes the 31st in order of length, so that neither a few overlong lines nor
    // the short last ones of paragraphs set the measure. There must be at least one line, which
    // printedLines sees to.
    const auto upperQuartile = lengths.begin() + qsizetype(lengths.size()) * 3 / 4;
    std::ranges::nth_element(lengths, upperQuartile);
    return *upperQuartile;
}

/// Whether the line was ended although the next line's first word would have had room on it.
bool endsParagraph(QStringView line, QStringView next, qsizetype fullLength)
{
    if (line.isEmpty() || next.isEmpty())
        return true;
    // The rest of the word has to join its beginning, however short the line is.
    if (line.back() == brokenWord)
        return false;
    if (QStringView(u"•◦▪‣▶►●■").contains(next.front()))
        return true;
    if (line.back() == u':' && isListing(next))
        return true;
    const bool isProse = !isListing(line) && !isListing(next);
    if (isProse && next.front().isLower())
        return false;
    // With a full length of 80, prose ends its paragraph below 68 characters if a closing sign
    // stands last, and below 48 if not. A line of code or figures ends if it and the next line's
    // first word together stay below 68.
    const bool endsSentence = QStringView(u".!?:。”\"").contains(line.back());
    // A next line of a single word has no blank, and its length counts as 0.
    const qsizetype nextWord = std::max<qsizetype>(next.indexOf(u' '), 0);
    return isProse ? line.size() < fullLength * (endsSentence ? 0.85 : 0.6)
                   : line.size() + nextWord < fullLength * 0.85;
}

/// With the number of its page, or several.
bool isEntryOfContents(QStringView line)
{
    // Takes "Preface ix" and "Index 212, 214", but not "1914 12", where a digit stands before the
    // blank.
    static const QRegularExpression entry(R"([^\d\s,–-]\s+(\d[\d\s,–-]*+|[ivxlc]+)\W*$)");
    return entry.match(line).hasMatch();
}

} // namespace

bool isPartOfWord(QChar character)
{
    return character.isLetterOrNumber() || character.isMark() || character == wordJoiner;
}

bool isListing(QStringView line)
{
    constexpr double mostSignsInProse = 0.2;
    if (QStringView(u";{}\\").contains(line.back()))
        return true;
    const auto signs = std::ranges::count_if(line, [](QChar character) {
        return character.isDigit() || QStringView(u"<>=(){}[]/\\|&$#@%^~_*+").contains(character);
    });
    // "x = a[1] + 2" has 6 such signs among 12 characters, more than the 2.4 that prose may have.
    return double(signs) > mostSignsInProse * double(line.size());
}

QString withOwnHyphens(QString characters, const QString& elsewhere)
{
    // The words are looked up in a copy, so that a hyphen put back doesn't change what the later
    // steps find.
    const QString text = characters;
    for (qsizetype at = text.indexOf(brokenWord); at >= 0; at = text.indexOf(brokenWord, at + 1)) {
        const auto start = std::find_if_not(text.rend() - at, text.rend(), isPartOfWord).base();
        const auto end = std::find_if_not(text.begin() + at + 1, text.end(), isPartOfWord);
        const QString before(start, text.begin() + at - start);
        const QString after(text.begin() + at + 1, end - text.begin() - at - 1);
        const auto isSpelled = [&](const QString& word) {
            return elsewhere.contains(word, Qt::CaseInsensitive);
        };
        // "self" and "contained" get their hyphen if `elsewhere` has "self-contained" but not
        // "selfcontained"; if it has both or neither, the mark stays. Parts with a digit, as
        // "COVID" and "19", get it in any case.
        if ((isSpelled(before + u'-' + after) && !isSpelled(before + after))
            || std::ranges::any_of(before + after, [](QChar character) { return character.isDigit(); }))
            characters[at] = u'-';
    }
    return characters;
}

QString withoutLeaders(QString characters)
{
    // Dots that lead to no page, as in a form, are looked at once and then skipped.
    static const QRegularExpression leaders(
        R"((?: ?(?:\. ){2,}+| ?\.{5,}+)(?: ?\.)*+(*SKIP) ?(?=(?:\d[\d ,–-]*+|[ivxlc]+)\W*$))",
        QRegularExpression::MultilineOption);
    // Blanks instead of a cut keep the offsets as they are: in "Preface ..... ix", seven
    // characters turn blank. The matches come from a copy, as the characters change meanwhile.
    for (const auto& found : leaders.globalMatch(QString(characters)))
        std::fill(characters.begin() + found.capturedStart(), characters.begin() + found.capturedEnd(), u' ');
    return characters;
}

// These are views into `characters`, which must outlive them. textOfPdfPage reckons the offset of
// a line from its address.
QList<QStringView> printedLines(QStringView characters)
{
    QList<QStringView> lines;
    qsizetype start = 0;
    for (qsizetype at = 0; at < characters.size(); ++at) {
        // A newline is left out of its line, but the mark of a broken word stays as the last
        // character, by which endsParagraph and textOfPdfPage know it.
        if (const QChar end = characters[at]; end == u'\n' || end == brokenWord) {
            lines.append(characters.sliced(start, at - start + (end == brokenWord ? 1 : 0)));
            start = at + 1;
        }
    }
    // Even empty characters give one line, and a newline at the very end gives an empty one after
    // it.
    lines.append(characters.sliced(start));
    return lines;
}

QRegularExpression headingPattern(const QString& title, bool isRunIn)
{
    static const QRegularExpression betweenWords("\\W+", QRegularExpression::UseUnicodePropertiesOption);
    // Nothing but word characters is left of the title, so nothing needs escaping. What stands
    // between the words may be the end of a line.
    const QString words = title.split(betweenWords, Qt::SkipEmptyParts).join("\\W+");
    // Lets "Chapter 3. " stand before the title: a word, a blank, a digit, a dot and a blank.
    const QString number = R"((?:\w{0,12}[^\w\n]{0,3}\d[\d.]{0,9}\W{1,9})?)";
    const QString rest = isRunIn ? R"(\b)" : R"([^\w\n]*$)";
    // A title without any word would otherwise fit nearly everywhere, so its pattern matches
    // nothing.
    return QRegularExpression(words.isEmpty() ? "(?!)" : "^[^\\w\\n]*(" + number + words + ')' + rest,
                              betweenWords.patternOptions() | QRegularExpression::MultilineOption
                                  | QRegularExpression::CaseInsensitiveOption);
}

SectionText textOfPdfPage(const QString& characters, int pageIndex, const PdfPageContext& context)
{
    if (characters.isEmpty())
        return SectionText(pageIndex);
    const TextExtent body = context.body;
    const QString plain = withoutLeaders(characters);
    const bool hasContents = plain != characters;
    QString spelled = withOwnHyphens(plain, context.elsewhere);
    if (const QStringView upToFoot = QStringView(characters).left(body.end); upToFoot.endsWith(brokenWord))
        spelled[upToFoot.size() - 1] =
            brokenWord; // its word goes on overleaf, and not with the page's number
    // Cut from the page's own characters, since in `spelled` the mark that ends a line may have
    // become a hyphen.
    const QList<QStringView> lines = printedLines(characters);
    const qsizetype fullLength = fullLineLength(lines);
    const auto blockFrom = [&](int start) {
        const bool isRunning = body.length() > 0 && !body.contains(start);
        return TextBlock{.role = isRunning ? TextBlock::Role::Running : TextBlock::Role::Paragraph,
                         .language = context.language};
    };

    SectionTextBuilder builder(pageIndex);
    const auto append = [&](int start, int end) {
        builder.append(QStringView(spelled).sliced(start, end - start), Cfi::inPdf(pageIndex, start));
    };
    const auto appendLine = [&](int start, int end) {
        // In a line from 0 to 80 with a span from 70 to 75, this writes 0 to 70 and the span, and
        // leaves 75 to 80 for the last append.
        for (const TextSpan& span : context.spans) {
            if (span.start < start || span.end > end)
                continue;
            append(start, span.start);
            builder.openSpan(span.kind, span.value);
            append(span.start, span.end);
            builder.closeSpan();
            start = span.end;
        }
        append(start, end);
    };
    bool isBlockEnded = true;
    for (qsizetype i = 0; i < lines.size(); ++i) {
        const int start = int(lines[i].data() - characters.constData());
        const int end = start + int(lines[i].size());
        const auto heading = std::ranges::find_if(
            context.headings, [&](const TextBlock& each) { return each.start < end && each.end > start; });
        const bool isHeading = heading != context.headings.end();
        // A heading from 100 to 160 starts its block on its first line; on its second, from 131,
        // its start lies behind, and the block goes on. The body starts a new block even if the
        // running head seems unfinished.
        if (isBlockEnded || start == body.start || (isHeading && heading->start >= start))
            builder.startBlock(isHeading ? *heading : blockFrom(start));
        appendLine(start, end);
        // Without a gap, the halves of a broken word join.
        if (!lines[i].endsWith(brokenWord))
            builder.appendGap();
        // Behind the last line, value() gives an empty view, which ends the paragraph.
        const bool isEnded =
            isHeading ? heading->end <= end
                      : (hasContents && isEntryOfContents(QStringView(plain).sliced(start, end - start)))
                            || endsParagraph(lines[i].trimmed(), lines.value(i + 1).trimmed(), fullLength);
        // Keeps a running foot from joining the body's last paragraph.
        isBlockEnded = isEnded || end == body.end;
    }
    return builder.finish();
}

} // namespace formats
