/*
 * Shows one note as a painted card and, for the student's own, lays an editor over it on demand.
 * refreshNote() copies the texts out of the item; painting, measuring and the accessible
 * description work from those copies. The measured height is kept for one width, so whatever
 * changes the text or the number of lines shown must reset it before the controls are placed
 * again. The editor is made at the first beginEditing() and kept; while it is editing, it decides
 * the height and the card paints none of its own texts. Its end comes back through closeEditor(),
 * which reads the stored note again.
 */
#include "features/reader/margin/GutterTextViewController.h"

#include "core/Colors.h"
#include "core/HexColor.h"
#include "ui/buttons/BasicButton.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/KeyClaim.h"
#include "ui/support/Spacing.h"
#include "ui/support/TextBlock.h"
#include "ui/support/WritingRelay.h"

#include <QPainter>
#include <QStyle>

namespace {

constexpr int captionHeight = 20;
constexpr int toggleHeight = 20;
constexpr int togglePadding = 6;
constexpr int editorLines = 10;

QFont noteFont()
{
    return Fonts::system(13);
}

} // namespace

GutterTextViewController::GutterTextViewController(HighlightItem item, QWidget* parent)
    : MarginCard(parent), highlightItem(std::move(item))
{
    setAcceptsFirst(true);
    liftsUnderPointer = highlightItem.isMine();
    if (highlightItem.isMine()) {
        setCursor(Qt::IBeamCursor);
        // Typing goes through writeOn(), and Space through the filter on the card itself; a note
        // shared by someone else gets neither.
        new WritingRelay(this, {this}, [this] { writeOn(); });
        installEventFilter(this);
    }
    refreshNote();
}

void GutterTextViewController::refreshNote()
{
    const LXHighlightCollection& collection = highlightItem.collection;
    // The fit is told apart by width alone, so a new text has to void it; an unchanged note keeps
    // its measurement.
    if (const QString note = highlightItem.noteText(); std::exchange(m_note, note) != note)
        m_fit = {};
    m_date = highlightItem.dateText();
    if (!highlightItem.isMine())
        m_sharedBy = tr("Shared by: %1").arg(collection.publishedBy(highlightItem.token).value_or(QString()));
    setLine(DynamicColor::opaque(colorFromHex(collection.getHexColor(highlightItem.token)).rgb()),
            highlightItem.highlighterName());
    describe(inEditMode());
    // Before its first size, as in the constructor, the card has no width to measure for; the
    // resize event places the controls then.
    if (testAttribute(Qt::WA_Resized))
        placeControls();
    update();
}

// Takes the state as an argument because beginEditing() describes the card as editing before the
// editor has begun.
void GutterTextViewController::describe(bool isEditing)
{
    const bool opensEditor = highlightItem.isMine() && !isEditing;
    const QString name = tr("Note for Highlight, created on: %1").arg(m_date);
    setAccessibleRole(this, opensEditor ? QAccessible::Button : QAccessible::Grouping,
                      m_note.isEmpty() ? name : tr("%1, note text: %2").arg(name, m_note));
    setAccessibleDescription(opensEditor ? tr("Highlight Note, click to edit") : m_sharedBy);
    setToolTip(opensEditor ? tr("Highlight Note: “%1” click to edit").arg(m_note) : QString());
}

void GutterTextViewController::beginEditing()
{
    if (!m_editor)
        makeEditor();
    // It stops being a button before the focus moves into it.
    describe(true);
    setOverrideEscapeHandling(true);
    m_editor->begin(m_note);
    placeControls();
    update();
    emit resized();
}

bool GutterTextViewController::saveNote()
{
    return !m_editor || m_editor->save();
}

void GutterTextViewController::makeEditor()
{
    m_editor =
        new NoteEditor([item = highlightItem](const QString& note) { return item.saveNote(note); }, this);
    m_editor->setKeepDraft([item = highlightItem](const QString& typed) { return item.keepDraft(typed); });
    m_editor->setMaxLines(editorLines);
    m_editor->setCursor(Qt::ArrowCursor);
    // It covers the whole card, so that a click beside the text box is no click elsewhere.
    m_editor->setContentsMargins(contentsMargins());
    connect(m_editor, &NoteEditor::contentChanged, this, &GutterTextViewController::resized);
    connect(m_editor, &NoteEditor::finished, this, &GutterTextViewController::closeEditor);
    connect(this, &BasicView::escapePressed, m_editor, &NoteEditor::cancel);
}

void GutterTextViewController::closeEditor(NoteEditor::Outcome outcome)
{
    refreshNote();
    setOverrideEscapeHandling(false);
    // The focus would be left in an editor that has ended, so the card takes it; focus elsewhere
    // is left alone.
    if (m_editor->isAncestorOf(window()->focusWidget()))
        setFocus();
    emit editingEnded(outcome);
}

void GutterTextViewController::writeOn()
{
    if (inEditMode())
        return;
    // The action need not open the editor, and beginLine() relies on there being one, hence the
    // second test.
    takeAction();
    if (inEditMode())
        beginLine();
}

/// Space opens the note as it presses any button, but whoever goes on typing means the blank as well.
bool GutterTextViewController::eventFilter(QObject* watched, QEvent* event)
{
    const auto open = [this] {
        takeAction();
        if (inEditMode())
            m_editor->beginWord();
    };
    // Once the editor is open, a blank is ordinary text and must not be claimed.
    return (!inEditMode() && claimKey(event, Qt::Key_Space, open)) || MarginCard::eventFilter(watched, event);
}

void GutterTextViewController::toggleMore()
{
    m_moreShowing = !m_moreShowing;
    // The height depends on this too, though the width stays the same.
    m_fit = {};
    placeControls();
    update();
    emit resized();
}

int GutterTextViewController::textWidth(int width) const
{
    return width - contentsMargins().left() - contentsMargins().right();
}

int GutterTextViewController::noteTop() const
{
    return contentsMargins().top() + (m_sharedBy.isEmpty() ? 1 : 2) * captionHeight;
}

int GutterTextViewController::shownLines() const
{
    return m_moreShowing ? TextBlock::anyLines : collapsedLines;
}

const GutterTextViewController::Fit& GutterTextViewController::fitTo(int width) const
{
    if (m_fit.width != width) {
        const TextBlock start(m_note, noteFont(), textWidth(width), collapsedLines + 1);
        const bool isLong = start.lineCount() > collapsedLines;
        m_fit = {width,
                 isLong ? TextBlock(m_note, noteFont(), textWidth(width), shownLines()).height()
                        : start.height(),
                 isLong};
    }
    return m_fit;
}

int GutterTextViewController::heightForWidth(int width) const
{
    if (inEditMode())
        return m_editor->heightForWidth(width);
    const Fit& fit = fitTo(width);
    return noteTop() + fit.height + (fit.isLong ? toggleHeight : 0) + contentsMargins().bottom();
}

void GutterTextViewController::placeControls()
{
    if (m_editor)
        m_editor->setGeometry(rect());

    const bool offersMore = !inEditMode() && fitTo(width()).isLong;
    // Until a note turns out long, its card goes without the button; once made, the button is kept
    // and hidden when not needed.
    if (!m_moreToggleButton) {
        if (!offersMore)
            return;
        m_moreToggleButton = new BasicButton({}, BasicButton::Look::Link, this);
        m_moreToggleButton->setFont(Fonts::medium(13));
        m_moreToggleButton->setHorizontalPadding(togglePadding);
        connect(m_moreToggleButton, &BasicButton::pressed, this, &GutterTextViewController::toggleMore);
    }
    m_moreToggleButton->setTitle(m_moreShowing ? tr("less") : tr("more"));
    m_moreToggleButton->setGeometry(
        QStyle::alignedRect(layoutDirection(), Qt::AlignTrailing | Qt::AlignBottom,
                            {m_moreToggleButton->sizeHint().width(), toggleHeight},
                            contentsRect().adjusted(0, 0, 0, Spacing::tiny)));
    m_moreToggleButton->setVisible(offersMore);
}

void GutterTextViewController::resizeEvent(QResizeEvent* event)
{
    MarginCard::resizeEvent(event);
    placeControls();
}

void GutterTextViewController::paintEvent(QPaintEvent* event)
{
    MarginCard::paintEvent(event);
    if (inEditMode())
        return;

    QPainter painter(this);
    const auto draw = [&](int top, const QString& text, const QFont& font, int lines, DynamicColor color) {
        // This width equals textWidth() of the card's width, so the text wraps as it was measured
        // in fitTo().
        const TextBlock block(text, font, contentsRect().width(), lines);
        block.draw(painter, {contentsRect().left(), top, contentsRect().width(), block.height()}, color);
    };
    const int top = contentsRect().top();
    draw(top, m_date, Fonts::system(11), 1, Colors::PaletteLightText);
    draw(top + captionHeight, m_sharedBy, Fonts::medium(11), 1, Colors::PaletteLightText);
    draw(noteTop(), m_note, noteFont(), shownLines(), Colors::PaletteBrightText);
}
