#include "publisher/sharing/SharedHighlighter.h"

#include "formats/Cfi.h"
#include "publisher/Refusal.h"

#include <QDateTime>
#include <QJsonObject>

namespace publisher {
namespace {

constexpr int colorCount = 10;
constexpr int longestLabel = 200;

void require(bool condition)
{
    if (!condition)
        throw Refusal(Refusal::BadRequest, tr("This is not a highlighter with its highlights."));
}

QJsonObject checkedHighlight(const QJsonObject& json)
{
    const auto start = formats::Cfi::parse(json["start"].toString());
    const auto end = formats::Cfi::parse(json["end"].toString());
    require(start && end && *start <= *end);
    require(json["id"].toInteger() > 0 && json["title"].isString() && json["text"].isString());
    require(QDateTime::fromString(json["modified"].toString(), Qt::ISODate).isValid());
    return {{"id", json["id"]},
            {"title", json["title"]},
            {"start", start->toString()},
            {"end", end->toString()},
            {"text", json["text"]},
            {"note", json["note"].toString()},
            {"modified", json["modified"]}};
}

} // namespace

SharedHighlighter SharedHighlighter::from(const QJsonObject& json)
{
    SharedHighlighter highlighter{json["label"].toString().left(longestLabel), json["color"].toInt(-1), {}};
    require(highlighter.color >= 0 && highlighter.color < colorCount && json["highlights"].isArray());
    for (const QJsonValue highlight : json["highlights"].toArray())
        highlighter.highlights.append(checkedHighlight(highlight.toObject()));
    return highlighter;
}

} // namespace publisher
