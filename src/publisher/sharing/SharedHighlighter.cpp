/*
 * Checks the JSON of a public highlighter and builds a value from it, refusing malformed input
 * with a bad request. The label, the color and the presence of a list are checked first, then the
 * highlights one by one, each rebuilt from known keys so that nothing else gets through. The first
 * mistake ends the reading.
 */
#include "publisher/sharing/SharedHighlighter.h"

#include "formats/Cfi.h"
#include "publisher/Refusal.h"

#include <QDateTime>
#include <QJsonObject>

namespace publisher {
namespace {

constexpr int longestLabel = 200;

void require(bool condition, const char* complaint)
{
    if (!condition)
        throw Refusal(Refusal::BadRequest, tr(complaint));
}

} // namespace

SharedHighlighter SharedHighlighter::from(const QJsonObject& json)
{
    SharedHighlighter highlighter = withoutHighlights(json);
    for (const QJsonValue highlight : json["highlights"].toArray())
        highlighter.highlights.append(checkedHighlight(highlight.toObject()));
    return highlighter;
}

SharedHighlighter SharedHighlighter::withoutHighlights(const QJsonObject& json)
{
    // A label that is too long is cut to 200 characters and not refused. A color that is missing
    // or no whole number becomes -1, which the range check turns down.
    const SharedHighlighter highlighter{
        json["label"].toString().left(longestLabel), json["color"].toInt(-1), {}};
    if (highlighter.color < 0 || highlighter.color >= highlighterColorCount)
        throw Refusal(
            Refusal::BadRequest,
            tr("A highlighter's color must be a number from 0 to %1.").arg(highlighterColorCount - 1));
    // Checked although the highlights aren't read here: toArray would turn anything else into an
    // empty list, and `from` would accept it.
    require(json["highlights"].isArray(), "A highlighter needs a list of highlights.");
    return highlighter;
}

QJsonObject SharedHighlighter::checkedHighlight(const QJsonObject& json)
{
    const auto start = formats::Cfi::parse(json["start"].toString());
    const auto end = formats::Cfi::parse(json["end"].toString());
    // Both places may be the same, but the end can't come before the start.
    require(start && end && *start <= *end, "A highlight's start and end must be places, in this order.");
    require(json["id"].toInteger() > 0, "A highlight's id must be a positive number.");
    require(json["title"].isString() && json["text"].isString(), "A highlight needs a title and a text.");
    require(QDateTime::fromString(json["modified"].toString(), Qt::ISODate).isValid(),
            "A highlight's modified must be an ISO 8601 time.");
    // The places are written anew from their parsed form. A missing "around" or "note" becomes an
    // empty string, so both keys are there in the result.
    return {{"id", json["id"]},
            {"title", json["title"]},
            {"start", start->toString()},
            {"end", end->toString()},
            {"text", json["text"]},
            {"around", json["around"].toString()},
            {"note", json["note"].toString()},
            {"modified", json["modified"]}};
}

} // namespace publisher
