/*
 * Looks into the pages of an EPUB by running scripts in the view's web page, and turns places in
 * its text into mouse positions. Everything goes through `evaluate`, which puts the helpers of
 * `prelude` before the given body and waits for the answer. `rectOf` maps a text to view
 * coordinates, and `shows`, `awaitText` and `select` build on it. Waits that fail throw through
 * `require`.
 */
#include "praxion/view/support/TestEpubReader.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QWebEngineScript>
#include <QWebEngineView>

namespace {

// Frames on a pending stage are left out. `rangeOf` looks at one text node at a time, so a text
// that runs across an element's border, such as "helps a" in "helps <em>a", is not found and gives
// undefined.
constexpr auto prelude = R"(
    const frames = [...document.querySelectorAll(".stage:not(.pending) iframe")];
    const doc = frames[0]?.contentDocument;
    const rangeOf = (text) => {
        for (const { contentDocument } of frames) {
            const walker = contentDocument.createTreeWalker(contentDocument.body ?? contentDocument, NodeFilter.SHOW_TEXT);
            while (walker.nextNode()) {
                const start = walker.currentNode.data.indexOf(text);
                if (start < 0) continue;
                const range = contentDocument.createRange();
                range.setStart(walker.currentNode, start);
                range.setEnd(walker.currentNode, start + text.length);
                return range;
            }
        }
    };)";

QString literal(const QString& text)
{
    // JSON does the quoting and escaping. A `QJsonDocument` takes an array but no bare string, so
    // the text is wrapped in one and the script takes it out again with "[0]".
    return QString::fromUtf8(QJsonDocument(QJsonArray{text}).toJson()) + "[0]";
}

} // namespace

QWebEnginePage* TestEpubReader::page() const
{
    return findChild<QWebEngineView*>()->page();
}

QVariant TestEpubReader::evaluate(const QString& body)
{
    // Commands travel by another route than scripts do; a round trip lets them get there first.
    const auto result = std::make_shared<std::optional<QVariant>>();
    for (const QString& source : {QString("0"), QString("(() => {%1 %2})()").arg(prelude, body)}) {
        result->reset();
        // In a world of its own the script sees the same document, but not the variables of the
        // page's script, nor that one these.
        page()->runJavaScript(source, QWebEngineScript::UserWorld,
                              [result](const QVariant& value) { *result = value; });
        require([&] { return result->has_value(); }, "a script to run");
    }
    return **result;
}

QRect TestEpubReader::rectOf(const QString& text)
{
    // A frame can be shown scaled, while its inner coordinates are not. With a frame laid out 600
    // wide but shown 300 wide at x = 50, k is 0.5, and a text at 100 within it stands at 50 + 0.5
    // × 100 = 100.
    const QVariantList box = evaluate(QString(R"(
        const range = rangeOf(%1);
        if (!range) return [0, 0, 0, 0];
        const frame = frames.find((f) => f.contentDocument === range.startContainer.ownerDocument);
        const outer = frame.getBoundingClientRect(), r = range.getBoundingClientRect();
        const k = outer.width / frame.offsetWidth;
        return [outer.x + k * r.x, outer.y + k * r.y, k * r.width, k * r.height];)")
                                          .arg(literal(text)))
                                 .toList();
    return box.size() == 4
               ? QRectF(box[0].toDouble(), box[1].toDouble(), box[2].toDouble(), box[3].toDouble()).toRect()
               : QRect();
}

bool TestEpubReader::shows(const QString& text)
{
    // A part in view is enough. A text that is not found has an empty rectangle, which intersects
    // nothing.
    return view->rect().intersects(rectOf(text));
}

void TestEpubReader::awaitText(const QString& text)
{
    require([&] { return shows(text); }, '"' + text + "\" to come into view");
}

QString TestEpubReader::text()
{
    return evaluate("return frames.map(({ contentDocument: d }) => (d.body ?? "
                    "d.documentElement).textContent).join(' ')")
        .toString()
        .simplified();
}

void TestEpubReader::select(const QString& first, const QString& last)
{
    // Both places are looked up before the drag, as it may change what is on the page.
    const QRect from = rectOf(first);
    const QRect to = last.isEmpty() ? from : rectOf(last);
    const qsizetype count = heard.events.size();
    drag({from.left() + 1, from.center().y()}, {to.right(), to.center().y()});
    // The press can first report that an older selection is gone, so a new entry alone does not
    // do; the last one must be something else.
    require([&] { return heard.events.size() > count && heard.events.last() != "deselected"; },
            "a selection");
}

void TestEpubReader::resizeAndWait(int width, int height)
{
    resize(width, height);
    require(
        [this] {
            // The page learns its new size later than the widget does, so it is asked itself until
            // both agree.
            return evaluate("return innerWidth + 'x' + innerHeight")
                   == QString("%1x%2").arg(view->width()).arg(view->height());
        },
        "the page to be resized");
}
