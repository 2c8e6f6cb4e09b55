#pragma once

// Small pages printed by hand, and what is read of them.

#include "formats/pdf/PdfText.h"

namespace formats {

constexpr double size = 10;

/// Prints text in the order in which it is drawn. Each letter is half as wide as its type is large.
class Print : public PageLetters
{
public:
    enum Font { Plain, Typewriter, LargeSigns, Bold };

    Print() { fonts = {"Plain", "Typewriter", "CMEX10", "Bold"}; }

    /// `y` is the height of the line's foot.
    Print& at(double x, double y, const QString& words, double type = size, Font font = Plain)
    {
        for (const QChar letter : words) {
            text += letter;
            const bool isSeen = !letter.isSpace();
            if (font == LargeSigns)
                largeSigns.insert(int(letters.size()));
            const double width = letter == u'~' ? 0 : type / 2; // stands for a blank that isn't seen
            letters.push_back(isSeen ? Letter{{x, y - type, width, type}, font, type, 0, y} : Letter());
            x += width;
        }
        return *this;
    }
    Print& line(double x, double y, const QString& words, double type = size, Font font = Plain)
    {
        at(x, y, words, type, font);
        return end();
    }
    /// A term in a type of its own, with what it means.
    Print& entry(double y, const QString& term, const QString& meaning)
    {
        return at(100, y, term, size, Typewriter).line(100 + size / 2 * double(term.size() + 1), y, meaning);
    }
    /// From `right` on, as Hebrew runs.
    Print& leftward(double right, double y, const QString& words)
    {
        for (const QChar letter : words) {
            right -= size / 2;
            at(right, y, letter);
        }
        return *this;
    }
    /// From `y` down, as Japanese runs.
    Print& downward(double x, double y, const QString& words, double type = size)
    {
        for (const QChar letter : words) {
            text += letter;
            letters.push_back({{x, y, type, type}, Plain, type, 1});
            y += type;
        }
        return end();
    }
    Print& rule(double left, double right, double y)
    {
        rules.emplace_back(left, y, right - left, 0);
        return *this;
    }
    Print& wall(double x, double top, double bottom)
    {
        walls.emplace_back(x, top, 0, bottom - top);
        return *this;
    }
    /// Around that place.
    Print& dot(double x, double y)
    {
        dots.emplace_back(x - 2, y - 2, 4, 4);
        return *this;
    }
    /// As what was recognised in a picture.
    Print& recognise()
    {
        for (Letter& letter : letters)
            letter.stretch = 1;
        return *this;
    }
    Print& end()
    {
        text += "\r\n";
        letters.resize(text.size());
        return *this;
    }
    /// Of prose, from `y` down.
    Print& lines(double x, double y, const QStringList& all)
    {
        for (const QString& each : all) {
            line(x, y, each);
            y += 12;
        }
        return *this;
    }
};

inline const PdfHabits habits{size, {{"Typewriter", 0.5}}, {1}, {{"The Sea", 20}}};

inline PageLayout layOut(const PageLetters& page)
{
    return PageLayout(page, 0, habits);
}

inline std::string read(const PageLetters& page)
{
    return readLines(page, 0, layOut(page).lines(), {}).text().toStdString();
}

/// What a mark from the first of `words` to the last takes in.
inline std::string readFrom(const PageLetters& page, const QString& first, const QString& last)
{
    const CfiRange range{Cfi::inPdf(0, int(page.text.indexOf(first))),
                         Cfi::inPdf(0, int(page.text.indexOf(last) + last.size()))};
    return readLines(page, 0, layOut(page).linesIn(range), {}).text().toStdString();
}

inline const QStringList tide{"the water comes and goes twice a day, and",
                              "the moon pulls at it from far away while it",
                              "turns about the earth, as it always did in"};

inline const QStringList titles{"Ebb", "What the moon does", "Storms", "Ships and harbours", "Flood"};

} // namespace formats
