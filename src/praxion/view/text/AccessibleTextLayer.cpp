/*
 * Presents a text layer to screen readers as read-only text of many lines. Offsets, units and text
 * come from the layer's transcript, while the caret and the selection come from the layer itself.
 * The questions about the text before and after an offset are built on `textAtOffset`, so that
 * they share its rules. Text that leaves here has silent characters added where needed, but the
 * offsets stay those of the transcript.
 */
#include "praxion/view/text/AccessibleTextLayer.h"

#include "praxion/view/text/TextLayer.h"

#include <QTextBoundaryFinder>

namespace {

constexpr int offTheScreen = 10'000;

std::optional<Transcript::Unit> unitOf(QAccessible::TextBoundaryType type)
{
    switch (type) {
    case QAccessible::CharBoundary:
        return Transcript::Unit::Character;
    case QAccessible::WordBoundary:
        return Transcript::Unit::Word;
    case QAccessible::SentenceBoundary:
        return Transcript::Unit::Sentence;
    case QAccessible::LineBoundary:
        return Transcript::Unit::Line;
    case QAccessible::ParagraphBoundary:
        return Transcript::Unit::Paragraph;
    default:
        // `textAtOffset` answers a type without a unit with the whole text.
        return std::nullopt;
    }
}

/// Screen readers count a character of two halves as one, and leave as many characters out at a line's end.
/// So silent ones make up for the halves, after the whole of a composed emoji. A letter of a formula is as
/// good as the plain one.
QString withSilentHalves(const QString& text)
{
    if (std::ranges::none_of(text, [](QChar each) { return each.isSurrogate(); }))
        return text;
    constexpr QChar wordJoiner(0x2060);
    QString result;
    QTextBoundaryFinder finder(QTextBoundaryFinder::Grapheme, text);
    // Goes by whole graphemes, so that an emoji composed of several characters isn't split by what
    // is added. The finder returns -1 past the end, which ends the loop.
    for (qsizetype start = 0, end; (end = finder.toNextBoundary()) > 0; start = end) {
        QString character = text.sliced(start, end - start);
        if (character[0].isHighSurrogate()) {
            // Only a result of one unit replaces the pair: a bold mathematical A becomes a plain
            // A, while an emoji has no such form and stays.
            const QString plain = character.first(2).normalized(QString::NormalizationForm_KD);
            if (plain.size() == 1)
                character.replace(0, 2, plain);
        }
        // Adds as many joiners as the original has units beyond the characters now left. Two emoji
        // of two units each, tied by a joiner of one, make five units but three characters, so two
        // are added. A plain letter put in for a pair gets one.
        result += character + QString(end - start - character.toUcs4().size(), wordJoiner);
    }
    return result;
}

// The answer where there is no such text: both offsets are -1, which the callers below also test
// for.
QString nothing(int* start, int* end)
{
    *start = *end = -1;
    return {};
}

} // namespace

QAccessibleInterface* AccessibleTextLayer::make(const QString& className, QObject* object)
{
    // The cast below relies on this comparison. It is by exact name, so a class derived from the
    // layer isn't matched.
    if (className != QLatin1String(TextLayer::staticMetaObject.className()))
        return nullptr;
    return new AccessibleTextLayer(static_cast<QWidget*>(object), QAccessible::EditableText);
}

TextLayer& AccessibleTextLayer::layer() const
{
    return *static_cast<TextLayer*>(widget());
}

QString AccessibleTextLayer::text(QAccessible::Text kind) const
{
    return kind == QAccessible::Name ? layer().currentName() : QAccessibleWidget::text(kind);
}

QAccessible::State AccessibleTextLayer::state() const
{
    QAccessible::State state = QAccessibleWidget::state();
    state.readOnly = state.multiLine = state.selectableText = true;
    // Busy for as long as the layer awaits its introduction.
    state.busy = layer().awaitsIntroduction();
    return state;
}

void* AccessibleTextLayer::interface_cast(QAccessible::InterfaceType type)
{
    // Without this, a screen reader would find a plain widget and couldn't ask for its text.
    return type == QAccessible::TextInterface ? static_cast<QAccessibleTextInterface*>(this)
                                              : QAccessibleWidget::interface_cast(type);
}

int AccessibleTextLayer::characterCount() const
{
    return layer().transcript().size();
}

QString AccessibleTextLayer::text(int start, int end) const
{
    return withSilentHalves(layer().transcript().textOf({start, end}));
}

QString AccessibleTextLayer::textAtOffset(int offset, QAccessible::TextBoundaryType type, int* start,
                                          int* end) const
{
    // Two special offsets come first: -1 stands for the end of the text and -2 for the caret. The
    // end itself is allowed, since a caret may stand behind the last character.
    offset = offset == -1 ? characterCount() : offset == -2 ? cursorPosition() : offset;
    if (offset < 0 || offset > characterCount())
        return nothing(start, end);
    const auto unit = unitOf(type);
    if (unit == Transcript::Unit::Line) {
        emit layer().lineRead();
        // The line that a screen reader finds at the caret is the one that it calls selected.
        const Transcript::Extent selected = layer().selection();
        // With 10 to 20 selected and the caret at 20, the line looked up is that of 19. If 20
        // begins a new line, that one would be read although nothing in it is selected.
        if (selected.length() > 0 && offset == selected.end && offset == cursorPosition())
            --offset;
    }
    const auto extent = unit ? layer().unitAt(offset, *unit) : Transcript::Extent{0, characterCount()};
    return text(*start = extent.start, *end = extent.end);
}

QString AccessibleTextLayer::textBeforeOffset(int offset, QAccessible::TextBoundaryType type, int* start,
                                              int* end) const
{
    // Only the offsets matter here, and the text is thrown away. For a word from 6 to 11, the one
    // before is looked up at 5. A unit at the very start, or an offset out of range, leaves
    // nothing before it.
    textAtOffset(offset, type, start, end);
    return *start > 0 ? textAtOffset(*start - 1, type, start, end) : nothing(start, end);
}

QString AccessibleTextLayer::textAfterOffset(int offset, QAccessible::TextBoundaryType type, int* start,
                                             int* end) const
{
    textAtOffset(offset, type, start, end);
    // The end of a unit is the first offset after it, and so lies in the next one. The test
    // against 0 catches the -1 of an offset out of range.
    return *end >= 0 && *end < characterCount() ? textAtOffset(*end, type, start, end) : nothing(start, end);
}

/// A screen reader that is asked for the look of the text tells a highlight by its colour.
QString AccessibleTextLayer::attributes(int offset, int* start, int* end) const
{
    *start = 0;
    *end = characterCount();
    // Starts from the whole text and narrows it, so that a stretch without a highlight is reported
    // at its full length too. With highlights from 5 to 9 and 20 to 25, offset 12 gives 9 to 20
    // and no attributes.
    const QList<DrawnHighlight> highlights = layer().highlights();
    const Transcript& transcript = layer().transcript();
    for (const DrawnHighlight& highlight : highlights) {
        const auto& [first, last] = highlight.range;
        // A highlight may span several sections, so it is left out only if it ends before this one
        // or begins after it.
        if (last.spineIndex() < transcript.section() || transcript.section() < first.spineIndex())
            continue;
        const Transcript::Extent extent = transcript.extentOf(highlight.range);
        if (extent.start <= offset && offset < extent.end) {
            std::tie(*start, *end) = std::pair(extent.start, extent.end);
            const QColor& color = highlight.lightColor;
            return QString("background-color:rgb(%1,%2,%3);")
                .arg(color.red())
                .arg(color.green())
                .arg(color.blue());
        }
        // A highlight that ends at the offset lies before it, as ends are exclusive.
        if (extent.end <= offset)
            *start = std::max(*start, extent.end);
        else
            *end = std::min(*end, extent.start);
    }
    return {};
}

QRect AccessibleTextLayer::characterRect(int offset) const
{
    const QRect page = rect();
    // The layer gives the caret in its own coordinates, while a screen reader expects those of the
    // screen.
    const QRect caret = layer().caretRect().translated(page.topLeft());
    // Without a caret to measure from, the whole page is the answer.
    if (layer().caretRect().isEmpty())
        return page;
    if (offset == layer().caret())
        return caret;
    const Transcript& transcript = layer().transcript();
    // Only the caret's place is known exactly, so other lines are reckoned from it, as if each
    // were as high as the caret. With a caret 20 high at 100, a character two lines down is placed
    // at 140. The result spans the page's width, not the single character.
    const int linesDown = transcript.lineNumberAt(offset) - transcript.lineNumberAt(layer().caret());
    const QRect line(page.left(), caret.top() + linesDown * caret.height(), page.width(), caret.height());
    // A review of the screen leaves out what finds no room on the page.
    return page.intersects(line) ? line : line.translated(0, linesDown < 0 ? -offTheScreen : offTheScreen);
}

int AccessibleTextLayer::cursorPosition() const
{
    return layer().caret();
}

void AccessibleTextLayer::setCursorPosition(int position)
{
    layer().followReading(position);
}

int AccessibleTextLayer::selectionCount() const
{
    // There is one selection at most, and an empty one counts as none.
    return layer().selection().length() > 0 ? 1 : 0;
}

void AccessibleTextLayer::selection(int index, int* start, int* end) const
{
    // An index other than 0 gets the default extent, as does a question while nothing is selected.
    const auto extent = index == 0 && selectionCount() > 0 ? layer().selection() : Transcript::Extent();
    *start = extent.start;
    *end = extent.end;
}

void AccessibleTextLayer::setSelection(int index, int start, int end)
{
    // Other indexes are ignored, since the layer has a single selection.
    if (index == 0)
        layer().select(start, end);
}
