#pragma once

#include <QString>

// What the words of a line tell about it.

namespace formats {

bool isDigits(QStringView text);
/// The first letter or digit; null if there is none.
QChar firstSign(QStringView words);
/// Whether a line has a bullet before its first word, or the number or letter of an item.
bool beginsItem(QStringView line);
/// Whether its first item is followed by the second, as in a sentence that has "(i)" and "(ii)".
bool enumerates(QStringView line);
/// Whether it begins with a sign that no sentence has.
bool beginsWithBullet(QStringView line);
/// Whether it begins with a footnote's mark: a sign, or a number right before its words.
bool beginsNote(QStringView line);
/// Whether it names a figure, a table or the like, as their captions do: "Table 3: Harvests".
bool beginsCaption(QStringView line);
/// Whether dots lead from a line to its page.
bool isEntryOfContents(QStringView line);
/// Whether a line goes on with a sentence, as "and" does, "(that is" and "2019), which".
bool goesOnLower(QStringView line);
/// Whether a line has so many letters side by side as few parts of a formula do.
bool isSentence(QStringView line);
bool endsSentence(QStringView line);
/// Whether a speech ends with `line`, and another begins with the `next` one: nobody else speaks within a
/// paragraph.
bool isAnswered(QStringView line, QStringView next);
/// Whether a line ends within a word, with a hyphen in any spelling.
bool endsWithinWord(QStringView line);
/// Whether text ends in a web address, or in the number that finds a paper there: "doi:10.1000/7".
bool endsInAddress(QStringView text);
/// Whether such an address goes on in the next line.
bool goesOnInAddress(QStringView text, QStringView next);
/// Whether one of `links` has the address in which `text` ends with `rest` right behind it.
bool isAddressIn(const QStringList& links, QStringView text, const QString& rest);

/// The word that ends right before `end` of `text`, and the one that begins at `start`; empty if there is
/// none.
QString wordBefore(const QString& text, int end);
QString wordAfter(const QString& text, int start);

/// Whether the program that made a title's `text` breaks words at the ends of its lines. Browsers and word
/// processors mostly don't, and then each hyphen there is a word's own. A short text doesn't tell.
bool breaksWords(const QString& text);

/// What a reader sees between two parts of a word that stand in two lines: nothing, or a hyphen of the word's
/// own, as in "self-contained" and "pre- and postwar". `elsewhere` shows how the title spells its words.
QString hyphenBetween(const QString& start, const QString& rest, const QString& elsewhere,
                      bool breaksWords = true);

} // namespace formats
