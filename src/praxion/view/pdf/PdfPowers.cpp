/*
 * Finds powers by the layout of a page and swaps their characters in the page's text for raised
 * forms. The boxes of the page's runs give the candidates; the source is then asked for the places
 * of one raisable character after another, until no candidate is left. A candidate is changed only
 * when the characters found cover it from edge to edge.
 */
#include "praxion/view/pdf/PdfPowers.h"

#include "formats/text/Script.h"
#include "praxion/view/pdf/PdfSource.h"

#include <ranges>

using formats::Script;

namespace {

/// What is raised most comes first, since to look for each kind takes its time. Unicode can't raise every
/// letter.
constexpr QStringView raisable = u"21−3n04567-89+i";

/// Whether `run` stands right behind `base`, small and above its line.
bool isPowerOf(const QRectF& base, const QRectF& run)
{
    // Y grows downwards. Behind a base from 0 to 10, a run qualifies if it is under 12 high,
    // begins within 3 of the base's right edge, and has its top above 2.5 and its bottom between 0
    // and 6.7.
    const double height = base.height();
    return run.height() < 1.2 * height && std::abs(run.left() - base.right()) < 0.3 * height
           && run.bottom() < base.bottom() - height / 3 && run.bottom() > base.top()
           && run.top() < base.top() + height / 4;
}

QList<QRectF> powersOn(const PdfRows& rows, const QRectF& area)
{
    QList<QRectF> powers;
    for (int row = 0; row < rows.size(); ++row) {
        const QList<QRectF>& runs = rows.at(row).runs;
        for (qsizetype i = 1; i < runs.size(); ++i) {
            if (area.intersects(runs[i]) && isPowerOf(runs[i - 1], runs[i]))
                powers.append(runs[i]);
        }
    }
    return powers;
}

/// Whether no other character stands in `power`.
bool isMadeOf(const std::map<int, QRectF>& letters, const QRectF& power)
{
    // In a power 10 high, a gap wider than 3.5 means that some character there is not among
    // `letters`.
    const double reach = 0.35 * power.height();
    double known = power.left();
    for (const QRectF& letter : letters | std::views::values) {
        if (letter.left() - known > reach)
            return false;
        known = letter.right();
    }
    return power.right() - known < reach;
}

} // namespace

QString withPowers(QString text, PdfSource& source, int page, int start, int end)
{
    QRectF area;
    for (const QRectF& line : source.boxes(page, start, end))
        area |= line;
    QList<QRectF> powers = powersOn(source.rowsOn(page), area);
    const QString selected = text.left(end).mid(start);
    std::map<int, QRectF> places;
    for (const QChar character : raisable) {
        if (powers.isEmpty())
            break;
        if (!selected.contains(character))
            continue;
        // The places add up over the rounds: "14" is covered only once both the 1 and the 4 have
        // been looked for.
        places.merge(source.placesOf(page, QStringView(&character, 1)));
        powers.removeIf([&](const QRectF& power) {
            std::map<int, QRectF> letters;
            for (const auto& [position, box] : places) {
                if (power.contains(box.center()) && raisable.contains(text[position]))
                    letters.emplace(position, box);
            }
            const bool isKnown = isMadeOf(letters, power);
            for (const int position : letters | std::views::keys) {
                if (isKnown)
                    text[position] = Script::lifted(text[position], Script::Height::Raised);
            }
            return isKnown;
        });
    }
    return text;
}
