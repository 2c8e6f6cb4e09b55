#include "praxion/view/pdf/PdfProgram.h"

#include "formats/text/PdfPageText.h"
#include "praxion/view/pdf/PdfSource.h"

#include <optional>
#include <ranges>

namespace {

using Line = PdfSource::Line;

bool isSameWidth(double one, double other)
{
    return one > 0 && std::abs(one - other) < 0.015 * one;
}

/// Of each letter in a line; 0 if they differ, as in prose. Nothing if too few of the line's are among
/// `letters`.
std::optional<double> letterWidth(const Line& line, const std::map<int, QRectF>& letters)
{
    constexpr int leastReach = 4;
    const auto first = letters.lower_bound(line.start), end = letters.lower_bound(line.end);
    if (first == end || std::prev(end)->first - first->first < leastReach)
        return std::nullopt;
    const auto way = [&](const auto& letter) {
        return letter.second.center().x() - first->second.center().x();
    };
    const double width = way(*std::prev(end)) / (std::prev(end)->first - first->first);
    const bool isEven = std::all_of(first, end, [&](const auto& letter) {
        return std::abs(way(letter) - width * (letter.first - first->first)) < width / 4;
    });
    return isEven ? width : 0;
}

/// For each line. One of which too little is known, such as a bracket, is taken for what the line before it
/// is if that fits.
std::vector<double> letterWidths(const QList<Line>& lines, PdfSource& source, int page)
{
    const std::map<int, QRectF> letters = source.placesOf(page, PdfSource::commonLetters);
    std::vector<double> widths;
    for (const Line& line : lines) {
        const double previous = widths.empty() ? 0 : widths.back();
        const auto isLikeThePrevious = [&] {
            const double expected = (line.end - line.start) * previous;
            return previous > 0 && std::abs(source.boxOf(page, line).width() - expected) < previous;
        };
        const std::optional<double> width = letterWidth(line, letters);
        widths.push_back(width ? *width : isLikeThePrevious() ? previous : 0);
    }
    return widths;
}

/// The one that most lines share; 0 if no two do.
double commonWidth(const std::vector<double>& widths)
{
    const auto count = [&](double width) {
        return std::ranges::count_if(widths, [&](double other) { return isSameWidth(width, other); });
    };
    const double common = std::ranges::max(widths, {}, count);
    return count(common) > 1 ? common : 0;
}

} // namespace

std::map<int, int> indentsOfProgram(PdfSource& source, int page, int start, int end)
{
    QList<Line> touched = source.lines(page);
    touched.removeIf([&](const Line& line) { return line.start < start || line.start >= end; });
    const QString text = source.text(page);
    const auto isListing = [&](const Line& line) {
        return formats::isListing(QStringView(text).sliced(line.start, line.end - line.start));
    };
    if (touched.size() < 2 || std::ranges::none_of(touched, isListing))
        return {};

    const std::vector<double> widths = letterWidths(touched, source, page);
    const double common = commonWidth(widths);
    const QList<QRectF> boxes = source.boxes(page, touched.first().start, touched.last().end);
    std::vector<std::pair<Line, double>> program; // with where each line begins
    for (qsizetype i = 0; i < touched.size(); ++i) {
        // A figure or a power among the lines has a box of its own.
        const auto box = [&] {
            return boxes.size() == touched.size() ? boxes[i] : source.boxOf(page, touched[i]);
        };
        if (isSameWidth(widths[i], common))
            program.emplace_back(touched[i], box().left());
    }
    constexpr int mostOtherLines = 5; // for each that reads as code
    const auto listings = std::ranges::count_if(program | std::views::keys, isListing);
    if (std::ssize(program) > (1 + mostOtherLines) * listings || program.empty())
        return {};
    const double left = std::ranges::min(program | std::views::values);
    std::map<int, int> indents;
    for (const auto& [line, begin] : program)
        indents[line.start] = qRound((begin - left) / common);
    return indents;
}
