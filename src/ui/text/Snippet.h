#pragma once

#include "ui/support/AttributedText.h"

/// A stretch of a search hit: the text before a match, and the match. Either may be empty.
struct SnippetSegment
{
    QString plain;
    QString matched;
};

/// The excerpt of a search hit. A lead of `leadLimit` characters or more starts at a word, after an
/// ellipsis; plain text beyond `maxLength` is cut after a word. A match is never cut.
AttributedText makeAttributedSnippet(const QList<SnippetSegment>& segments, int leadLimit, int maxLength,
                                     const TextStyle& plainStyle, const TextStyle& matchStyle);
