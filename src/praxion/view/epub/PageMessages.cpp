/*
 * Turns the renderer's values into JSON for the page script, and the script's JSON back into
 * values. The larger conversions are put together from the smaller ones: ranges, anchors,
 * selections and viewports go through the conversion of a single place, so its three keys hold for
 * them too. Nothing is kept between calls. Reading reports no errors, since a key that is missing
 * or of the wrong type comes out as zero, false or empty.
 */
#include "praxion/view/epub/PageMessages.h"

#include "formats/Package.h"

#include <QJsonArray>

#include <array>

namespace {

// Indexed by the text size counted from minTextSize, so the fourth size, minTextSize + 3, shows
// text at its own scale of 1.0.
constexpr std::array textScales{0.75, 0.83, 0.91, 1.0, 1.12, 1.25, 1.4, 1.6, 1.85, 2.15, 2.5};
// Both limits are sizes that can be chosen, hence the + 1. A limit moved without the table stops
// the build here rather than making at() throw while a book is open.
static_assert(textScales.size() == ReaderSettings::maxTextSize - ReaderSettings::minTextSize + 1);

// Gives a value for CSS: the families A B and C followed by serif become "A B", "C", serif. The
// quotes keep a name with blanks or digits in one piece.
QString cssFamilies(LXBookFontEnum font)
{
    QStringList families = fontFamilies(font);
    // The last is a generic family, which is a keyword and takes no quotes.
    for (qsizetype i = 0; i + 1 < families.size(); ++i)
        families[i] = '"' + families[i] + '"';
    return families.join(", ");
}

// A setting of 1.5 gives 1.85 and one of 2 gives 2.2. At 1 or below the formula is left aside and
// 0 is sent, so there is a jump from 0 to about 1.5 just above 1.
double cssLineHeight(float setting)
{
    return setting > 1 ? 0.8 + 0.7 * setting : 0;
}

QString modeName(LXBookContentModeEnum mode)
{
    // Night is settled first, whatever its page colour. The other modes are told apart by colour
    // alone, so a new mode with a white page counts as day.
    return mode == LXBookContentModeEnum::Night ? "night" : pageColor(mode) == Qt::white ? "day" : "tinted";
}

QJsonValue pointOrNull(const std::optional<QPointF>& point)
{
    // An unset point is sent as null, so its key is still there for the script to read.
    return point ? QJsonObject{{"x", point->x()}, {"y", point->y()}} : QJsonValue();
}

} // namespace

bool isFixedPage(const formats::SpineItem& item)
{
    return item.layout == formats::Layout::Fixed || item.mediaType == "image/svg+xml";
}

// placeFrom() reads these same three keys, so a change here needs one there.
QJsonObject toJson(const formats::Cfi& place)
{
    QJsonArray steps;
    std::ranges::copy(place.steps(), std::back_inserter(steps));
    return {{"spine", place.spineIndex()}, {"steps", steps}, {"offset", place.offset()}};
}

QJsonObject toJson(const formats::CfiRange& range)
{
    return {{"start", toJson(range.start)}, {"end", toJson(range.end)}};
}

QJsonObject toJson(const Caret& caret)
{
    // Unlike an unset point in the settings, an unset part of the caret is left out altogether,
    // and a caret with neither part gives an empty object.
    QJsonObject fields;
    if (caret.place)
        fields["place"] = toJson(caret.place->place);
    if (caret.selection)
        fields["selection"] = toJson(*caret.selection);
    return fields;
}

QJsonObject toJson(const QSize& size)
{
    return {{"width", size.width()}, {"height", size.height()}};
}

QJsonObject toJson(const ReaderSettings& settings)
{
    const ReaderSettings::Format& format = settings.format;
    // The names for fit stand in the order of its enum's values. Both at() calls throw for a value
    // outside their tables. Colours go as #rrggbb, which drops any transparency.
    return {
        {"textScale", textScales.at(settings.textSize - ReaderSettings::minTextSize)},
        {"fontFamily", cssFamilies(format.font)},
        {"lineHeight", cssLineHeight(format.lineHeight)},
        {"pageMargin", format.pageMargin},
        {"topMargin", format.topMargin},
        {"bottomMargin", format.bottomMargin},
        {"mode", modeName(format.mode)},
        {"background", pageColor(format.mode).name()},
        {"surround", settings.fixedLayoutSurround.name()},
        {"searchMark", settings.searchTerm.name()},
        {"isPaginated", format.isPaginated},
        {"columns", int(format.columns)},
        {"fit", std::array{"none", "width", "height"}.at(int(settings.fit))},
        {"scale", settings.scale},
        {"scaledAround", pointOrNull(settings.scaledAround)},
        {"facingPages", settings.facingPages},
        {"continuousScroll", settings.continuousScroll},
        {"overscroll", settings.overscroll},
        {"hidesVerticalBar", settings.hidesVerticalBar},
        {"hidesHorizontalBar", settings.hidesHorizontalBar},
        {"showsNoteIcons", settings.showsNoteIcons},
        {"isReadByCaret", settings.isReadByCaret},
        {"imageOptionsLabel", settings.imageOptionsLabel},
    };
}

QJsonObject toJson(const DrawnHighlight& highlight)
{
    return {{"id", highlight.token.id},
            {"start", toJson(highlight.range.start)},
            {"end", toJson(highlight.range.end)},
            {"lightColor", highlight.lightColor.name()},
            {"darkColor", highlight.darkColor.name()},
            {"hasNote", highlight.hasNote}};
}

// Wrapped in an object, since a message to the script is a set of named fields and cannot be a
// bare array. An empty list still sends an empty array.
QJsonObject toJson(const QList<QuestionAnchor>& anchors)
{
    QJsonArray list;
    for (const auto& [enrichment, place] : anchors)
        list.append(QJsonObject{{"id", enrichment.id}, {"place", toJson(place)}});
    return {{"anchors", list}};
}

QJsonObject toJson(const SpokenText& text)
{
    const auto stretch = [](const formats::CfiRange& range) {
        return QJsonObject{{"start", toJson(range.start)}, {"end", toJson(range.end)}};
    };
    return {{"sentence", stretch(text.sentence)}, {"word", stretch(text.word)}};
}

// The spine keeps the package's order and leaves nothing out, so an index into it is an index into
// package.spine. The outer isFixed speaks for the whole book, the inner one for a single item, and
// the two may differ. The names for side follow the order of the pageSpread enum.
QJsonObject toJson(const formats::Package& package, const QString& name, const Renderer::Traits& traits)
{
    QJsonArray spine;
    for (const formats::SpineItem& item : package.spine) {
        spine.append(
            QJsonObject{{"isFixed", isFixedPage(item)},
                        {"isLinear", item.isLinear},
                        {"canFace", item.spread != formats::Spread::None},
                        {"side", std::array{"auto", "left", "right", "center"}.at(int(item.pageSpread))}});
    }
    return {{"name", name},
            {"isFixed", !traits.isReflowable},
            {"isRightToLeft", traits.isRightToLeft},
            {"spine", spine}};
}

// A number that is missing or not whole reads as 0, so an undefined value becomes spine 0 with no
// steps and offset 0, which can't be told from a real place there.
formats::Cfi placeFrom(const QJsonValue& value)
{
    QList<int> steps;
    for (const QJsonValue step : value["steps"].toArray())
        steps.append(step.toInt());
    return formats::Cfi(value["spine"].toInt(), steps, value["offset"].toInt());
}

// The order and count of the array are kept: a malformed element becomes a range of zero places
// rather than being dropped.
QList<formats::CfiRange> rangesFrom(const QJsonValue& value)
{
    QList<formats::CfiRange> ranges;
    for (const QJsonValue range : value.toArray())
        ranges.append({placeFrom(range["start"]), placeFrom(range["end"])});
    return ranges;
}

Writing writingFrom(const QJsonValue& value)
{
    const QString name = value.toString();
    // Rightward also stands for a name that is missing or unknown.
    return name == "leftward"   ? Writing::Leftward
           : name == "downward" ? Writing::Downward
                                : Writing::Rightward;
}

QSizeF sizeFrom(const QJsonValue& value)
{
    return {value["width"].toDouble(), value["height"].toDouble()};
}

QRect rectFrom(const QJsonValue& value)
{
    // Rounded outwards, so that no part of the box is cut off: an x of 10.4 with a width of 20.2
    // ends at 30.6, and becomes 10 with a width of 21.
    return QRectF({value["x"].toDouble(), value["y"].toDouble()}, sizeFrom(value)).toAlignedRect();
}

Viewport viewportFrom(const QJsonValue& value)
{
    // The outer start is a section number, while the start within inSight is a place.
    return {
        .firstSection = value["start"].toInt(),
        .inSight = {placeFrom(value["inSight"]["start"]), placeFrom(value["inSight"]["end"])},
        .offset = {value["x"].toDouble(), value["y"].toDouble()},
        .contentSize = sizeFrom(value["content"]),
        .pageSize = sizeFrom(value["page"]),
        .atStart = value["atStart"].toBool(),
        .atEnd = value["atEnd"].toBool(),
        .canScrollBack = value["canScrollBack"].toBool(),
        .canScrollForward = value["canScrollForward"].toBool(),
        .canScrollLeft = value["canScrollLeft"].toBool(),
        .canScrollRight = value["canScrollRight"].toBool(),
        .hasPreviousPage = value["hasPrevious"].toBool(),
        .hasNextPage = value["hasNext"].toBool(),
    };
}

ContentLayout layoutFrom(const QJsonValue& value)
{
    ContentLayout layout{.height = value["height"].toDouble()};
    for (const QJsonValue page : value["pages"].toArray())
        layout.pages.append({page["index"].toInt(), page["y"].toDouble(), page["height"].toDouble(),
                             page["isBottom"].toBool()});
    // The inner braces wrap the bare number in the type of its id. The script's anchors are the
    // questions here, as in the message that sends them.
    for (const QJsonValue note : value["notes"].toArray())
        layout.notes.append({{note["id"].toInt()}, note["y"].toDouble(), note["page"].toInt()});
    for (const QJsonValue end : value["anchors"].toArray())
        layout.questions.append({{end["id"].toInt()}, end["y"].toDouble(), end["page"].toInt()});
    return layout;
}

std::optional<TextSelection> selectionFrom(const QJsonValue& value)
{
    // Null or a missing value means that nothing is selected. An object gives a selection even if
    // its text is empty.
    if (!value.isObject())
        return std::nullopt;
    return TextSelection{{placeFrom(value["start"]), placeFrom(value["end"])},
                         value["text"].toString(),
                         rectFrom(value["box"]),
                         value["byPointer"].toBool(),
                         value["isBackward"].toBool()};
}
