/*
 * Looks up a word off the calling thread and shows what is found as formatted, read-only text in a
 * popover. Everything starts in present, which waits for the entries, creates the view and fills
 * it from top to bottom. Text goes in through addParagraph at the cursor m_end, which moves along
 * with each insertion, so the order of calls is the order on screen. fitToText measures the
 * finished document and therefore has to come after the last paragraph and before the popover is
 * shown.
 */
#include "features/reader/selection/DefinitionView.h"

#include "ui/popups/Popovers.h"
#include "ui/support/Fonts.h"
#include "ui/support/KeyboardAccess.h"
#include "ui/support/Spacing.h"

#include <QtMath>

namespace {

constexpr int viewWidth = 360;
constexpr int tallestView = 320;

/// Text without spaces counts as one word however long it is.
constexpr int longestShownWord = 60;

QTextCharFormat lookOf(QFont font, DynamicColor color, bool isItalic = false)
{
    // The font is taken by value, so the caller's font keeps its own style.
    font.setItalic(isItalic);
    QTextCharFormat look;
    look.setFont(font);
    look.setForeground(QColor(color));
    return look;
}

} // namespace

Job<> DefinitionView::present(QWidget* view, QRect rect, QString word, Dictionary dictionary)
{
    // Copies the dictionary and the word, as the lookup runs in the background and must not share
    // them with this coroutine.
    auto lookUp = [dictionary, word] { return dictionary.lookUp(word); };
    const QList<Dictionary::Entry> entries = co_await inBackground(std::move(lookUp));

    // Shortens only what is displayed; the lookup above used the whole word. A selection of 75
    // characters is shown as its first 60 and an ellipsis.
    const QString shownWord = word.size() > longestShownWord ? word.first(longestShownWord) + u'…' : word;
    auto* definition = new DefinitionView(shownWord);
    for (const Dictionary::Entry& entry : entries)
        definition->addEntry(entry);
    // An empty result has two causes, and the message tells them apart. In the other case the
    // first entry must have at least one meaning, since its definition becomes the description.
    if (entries.isEmpty()) {
        definition->addParagraph(dictionary.isInstalled() ? tr("No definition found for “%1”.").arg(shownWord)
                                                          : tr("The dictionary is not installed."),
                                 lookOf(Fonts::system(13), Colors::PaletteBrightText));
    } else {
        // A screen reader starts with the first line alone, which is only the word.
        definition->setAccessibleDescription(entries.first().meanings.first().definition);
    }
    definition->fitToText();
    (new Popovers(definition, {.title = tr("Dictionary"), .sourceView = view}))->show(rect & view->rect());
}

DefinitionView::DefinitionView(const QString& word) : m_end(document())
{
    setAccessibleName(tr("Definition of %1").arg(word));
    setReadOnly(true);
    setTextInteractionFlags(Qt::TextSelectableByMouse | Qt::TextSelectableByKeyboard);
    // The bool becomes a width of 1 or 0, so the caret shows only with full keyboard access.
    setCursorWidth(isFullKeyboardAccessEnabled());
    setFrameShape(QFrame::NoFrame);
    viewport()->setAutoFillBackground(false);
    document()->setDocumentMargin(Spacing::small + Spacing::tiny);
}

void DefinitionView::addEntry(const Dictionary::Entry& entry)
{
    QTextBlockFormat shape;
    // The first entry starts at the top edge; later ones are set off from the entry above.
    shape.setTopMargin(document()->isEmpty() ? 0 : Spacing::medium);
    addParagraph(entry.word, lookOf(Fonts::semibold(17), Colors::PaletteBrighterText), shape);
    // Inserted without a new block, so the part of speech stays on the word's line in a look of
    // its own.
    m_end.insertText("  " + nameOf(entry.partOfSpeech),
                     lookOf(Fonts::system(13), Colors::PaletteLightText, true));
    for (int i = 0; i < entry.meanings.size(); ++i)
        addMeaning(i + 1, entry.meanings[i]);
}

void DefinitionView::addMeaning(int number, const Dictionary::Meaning& meaning)
{
    QTextBlockFormat detail;
    detail.setLeftMargin(Spacing::large);
    QTextBlockFormat numbered = detail;
    numbered.setTopMargin(Spacing::small);
    // Makes a hanging indent. The negative indent pulls the number back to the left edge, and the
    // tab stop carries the definition to the margin where its wrapped lines begin.
    numbered.setTextIndent(-Spacing::large);
    numbered.setTabPositions({{Spacing::large, QTextOption::LeftTab}});

    addParagraph(QString("%1.\t%2").arg(number).arg(meaning.definition),
                 lookOf(Fonts::system(13), Colors::PaletteBrightText), numbered);
    for (const QString& example : meaning.examples)
        addParagraph(tr("“%1”").arg(example), lookOf(Fonts::system(13), Colors::PaletteLightText, true),
                     detail);
    if (!meaning.synonyms.isEmpty()) {
        addParagraph(tr("Also: %1").arg(meaning.synonyms.join(", ")),
                     lookOf(Fonts::system(12), Colors::PaletteLightText), detail);
    }
}

void DefinitionView::addParagraph(const QString& text, const QTextCharFormat& look,
                                  const QTextBlockFormat& shape)
{
    // A new document already has one empty block, which the first paragraph uses. Inserting
    // another would leave a blank line at the top.
    if (!document()->isEmpty())
        m_end.insertBlock();
    // Set every time, because a new block takes over the format of the one before it.
    m_end.setBlockFormat(shape);
    m_end.insertText(text, look);
}

void DefinitionView::fitToText()
{
    moveCursor(QTextCursor::Start);
    // The view's own document keeps to the width that the view has until it is shown.
    const std::unique_ptr<QTextDocument> measured(document()->clone());
    measured->setTextWidth(viewWidth);
    const int height = qCeil(measured->size().height());
    // A text 400 high gets the bar and a view of 320; one 200 high gets no bar and its own height.
    // The bar narrows the lines, but by then the height is capped and the measurement no longer
    // matters.
    setVerticalScrollBarPolicy(height > tallestView ? Qt::ScrollBarAlwaysOn : Qt::ScrollBarAlwaysOff);
    setFixedSize(viewWidth, std::min(height, tallestView));
}

QString DefinitionView::nameOf(Dictionary::PartOfSpeech partOfSpeech)
{
    switch (partOfSpeech) {
    case Dictionary::PartOfSpeech::Noun:
        return tr("noun");
    case Dictionary::PartOfSpeech::Verb:
        return tr("verb");
    case Dictionary::PartOfSpeech::Adjective:
        return tr("adjective");
    case Dictionary::PartOfSpeech::Adverb:
        return tr("adverb");
    }
    // Reached for a value other than the four above; the word then stands without a part of
    // speech.
    return {};
}
