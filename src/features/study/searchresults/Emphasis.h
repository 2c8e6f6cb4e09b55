#pragma once

#include "ui/text/Snippet.h"

class LXBookSearchTermLocator;

/// How a result shows its text, and what was searched for in it.
struct HitStyle
{
    /// 13 pixels, with the term bold and in the brand's colour.
    static HitStyle standard();

    /// The term differs only by being bold, as in a suggestion.
    static HitStyle boldTerm(int fontSize, DynamicColor color);

    TextStyle plain;
    TextStyle term;
};

/// `text` cut at what the engine takes for a match.
QList<SnippetSegment> locateTerm(const QString& text, const LXBookSearchTermLocator& locator);

/// `text` cut at each occurrence of `term`, in any case. Where there is none, at what the engine takes for
/// one, such as "café" for "cafe". There is always a segment.
QList<SnippetSegment> locateTerm(const QString& text, const QString& term);

bool containsTerm(const QString& text, const QString& term);
AttributedText emphasised(const QString& text, const QString& term,
                          const HitStyle& style = HitStyle::standard());

/// The emphasised text. If it needs more than `maxLines` at `width`, and the first match lies far into it, it
/// starts with "..." some words before that match. Cutting the end is left to whoever shows it.
AttributedText makeSearchSnippet(const QString& term, const QString& text, int maxLines, int width,
                                 const HitStyle& style = HitStyle::standard());
