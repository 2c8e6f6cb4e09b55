/*
 * Finds a search term in a text and builds styled text that emphasises it. Everything passes
 * through a list of segments, each some plain text and the match that follows it, if any.
 * locateTerm makes the list, joined turns it into styled text, and makeSearchSnippet may shorten
 * the first plain part in between.
 */
#include "features/study/searchresults/Emphasis.h"

#include "core/Colors.h"
#include "praxion/LXBookSearchTermLocator.h"
#include "ui/support/Fonts.h"
#include "ui/support/TextBlock.h"

#include <QFontMetrics>

namespace {

constexpr int hitFontSize = 13;

AttributedText joined(const QList<SnippetSegment>& segments, const HitStyle& style)
{
    AttributedText text;
    for (const auto& [plain, matched] : segments)
        text.append(plain, style.plain).append(matched, style.term);
    return text;
}

/// The end of `lead` that takes no more than `room` on one line: whole words, but never all of them.
QString lastWordsWithin(const QString& lead, const QFontMetrics& metrics, int room)
{
    // Eliding puts one "…" in front, which mid(1) drops, and the word it cut into goes with the
    // first space: "…ld house" becomes "ld house" and then "house".
    const QString fitting = metrics.elidedText(lead, Qt::ElideLeft, room).mid(1);
    const qsizetype space = fitting.indexOf(u' ');
    return fitting.mid(space + 1); // all of it in a script without spaces
}

} // namespace

HitStyle HitStyle::standard()
{
    return {{Fonts::system(hitFontSize), Colors::PaletteBrightText},
            {Fonts::bold(hitFontSize), Colors::PaletteBrandPrimary}};
}

HitStyle HitStyle::boldTerm(int fontSize, DynamicColor color)
{
    return {{Fonts::system(fontSize), color}, {Fonts::bold(fontSize), color}};
}

QList<SnippetSegment> locateTerm(const QString& text, const LXBookSearchTermLocator& locator)
{
    QList<SnippetSegment> segments;
    for (const auto& [plain, matched] : locator.locateTermsInText(text))
        segments.append({plain, matched});
    return segments;
}

QList<SnippetSegment> locateTerm(const QString& text, const QString& term)
{
    // An empty term would be found again and again at the same position, and the loop below would
    // never end.
    if (text.isEmpty() || term.isEmpty())
        return {{text, {}}};

    QList<SnippetSegment> segments;
    qsizetype done = 0;
    // For "Cat, cat" and "cat" this gives ("", "Cat") and (", ", "cat"), and the return adds the
    // empty rest. The match is taken from the text, so it keeps its own case.
    for (qsizetype at; (at = text.indexOf(term, done, Qt::CaseInsensitive)) >= 0; done = at + term.size())
        segments.append({text.mid(done, at - done), text.mid(at, term.size())});
    if (segments.isEmpty())
        return locateTerm(text, LXBookSearchTermLocator(term));
    return segments << SnippetSegment{text.mid(done), {}};
}

bool containsTerm(const QString& text, const QString& term)
{
    return !locateTerm(text, term).first().matched.isEmpty();
}

AttributedText emphasised(const QString& text, const QString& term, const HitStyle& style)
{
    return joined(locateTerm(text, term), style);
}

AttributedText makeSearchSnippet(const QString& term, const QString& text, int maxLines, int width,
                                 const HitStyle& style)
{
    QList<SnippetSegment> segments = locateTerm(text, term);
    const AttributedText whole = joined(segments, style);
    const QFont font = style.plain.font.value_or(QFont());
    // These are references, so shortening `lead` changes the list that is joined again at the end.
    auto& [lead, match] = segments.first();
    if (width <= 0 || match.isEmpty()
        || TextBlock(whole, font, width, maxLines + 1).height()
               <= TextBlock(whole, font, width, maxLines).height())
        return whole;

    // The match comes to lie a little above the middle of what is shown.
    const QFontMetrics metrics(font);
    // Half the width of all lines but the last: at a width of 200, three lines give 200 and one or
    // two give 100.
    const int room = width * std::max(1, maxLines - 1) / 2;
    // A line break before the match counts as too far, however short the lead, and becomes a
    // space. The space put in front makes sure that a first word that was kept whole has one
    // before it.
    if (lead.size() > room || lead.contains(u'\n') || metrics.horizontalAdvance(lead) > room)
        lead = "..." + lastWordsWithin(u' ' + lead.right(room).replace(u'\n', u' '), metrics, room);
    return joined(segments, style);
}
