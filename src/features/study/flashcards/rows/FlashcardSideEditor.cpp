/*
 * Keeps one side of a card in step with a text view or, for a figure, a picture. Typing goes
 * through the textChanged handler into m_input, and a change of m_input comes back through
 * showInput, which chooses the controls that are visible. Both directions share m_isCopying, so
 * that neither answers a change that it made itself. The text view is aligned and given its height
 * anew whenever its text changes, and its height also follows its width.
 */
#include "features/study/flashcards/rows/FlashcardSideEditor.h"

#include "core/Colors.h"
#include "features/study/flashcards/model/BookImageModel.h"
#include "features/study/flashcards/model/CardAlignment.h"
#include "features/study/flashcards/rows/FlashcardPictureView.h"
#include "ui/buttons/BasicButton.h"
#include "ui/sheets/Question.h"
#include "ui/support/Fonts.h"
#include "ui/support/KeyClaim.h"
#include "ui/text/BasicLabel.h"
#include "ui/text/TextViewWithPlaceholder.h"

#include <QBoxLayout>
#include <QScopedValueRollback>
#include <QTextBlock>

namespace {

constexpr int pictureHeight = 116;
// Beyond this many lines the text view scrolls instead of growing.
constexpr int mostLines = 5;

} // namespace

FlashcardSideEditor::FlashcardSideEditor(const Texts& texts, Published<LXFlashcardContentRecord>& input,
                                         BookPtr book)
    : m_input(input), m_book(std::move(book)), m_textView(new TextViewWithPlaceholder),
      m_picture(new FlashcardPictureView),
      m_insertFigureButton(BasicButton::withImage("icon_tab_figures", texts.insertFigureTip)),
      m_deleteFigureButton(BasicButton::withImage("delete_card", texts.deleteFigureTip))
{
    makeTextView(texts.placeholder);
    m_picture->setFixedHeight(pictureHeight);
    m_picture->setBorder(Colors::separator);
    m_picture->setContentsMargins(QMargins() + Spacing::tiny);
    m_picture->setAccessibleName(texts.figure);
    m_insertFigureButton->setAccessibleName(texts.insertFigure);
    m_deleteFigureButton->setAccessibleName(tr("Delete figure"));

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(Spacing::tiny);
    column->addWidget(new BasicLabel(texts.caption, Fonts::bold(12), Colors::PaletteBrighterText));
    auto* row = new QHBoxLayout;
    column->addLayout(row);
    row->addWidget(m_textView, 1);
    row->addWidget(m_picture, 1);
    row->addWidget(m_insertFigureButton);
    row->addWidget(m_deleteFigureButton);

    connect(m_insertFigureButton, &BasicButton::pressed, this, &FlashcardSideEditor::figureWanted);
    connect(m_deleteFigureButton, &BasicButton::pressed, this, [this] {
        deleteOrAsk(this, tr("Delete this figure?"), spokenText(m_input.value()), this,
                    [this] { deleteFigure(); });
    });
    input.subscribe(this, [this] { showInput(); });
}

void FlashcardSideEditor::makeTextView(const QString& placeholder)
{
    m_textView->setFont(Fonts::system(16));
    m_textView->setPlaceholderString(placeholder);
    // Tab goes on to the next control instead of being typed into the text.
    m_textView->setTabChangesFocus(true);
    m_textView->installEventFilter(this);

    alignText();
    fitTextView();
    connect(m_textView, &QPlainTextEdit::textChanged, this, [this] {
        // These two also run while showInput is filling the view, since a text from outside needs
        // its alignment and height as much as a typed one.
        alignText();
        fitTextView();
        if (m_isCopying)
            return;
        // Setting the input can lead back to showInput. Without the flag it would set the text
        // again and move the cursor to the end while the student is typing in the middle.
        const QScopedValueRollback copying(m_isCopying, true);
        m_input.set(LXFlashcardContentRecord::text(m_textView->toPlainText()));
    });
}

QList<QWidget*> FlashcardSideEditor::controls() const
{
    return {m_textView, m_insertFigureButton, m_deleteFigureButton};
}

bool FlashcardSideEditor::focusText()
{
    if (m_input.value().isImage())
        return false;
    m_textView->setFocus();
    return true;
}

void FlashcardSideEditor::setOffersFigures(bool offers)
{
    m_offersFigures = offers;
    m_insertFigureButton->setVisible(offers && !m_input.value().isImage());
    m_insertFigureButton->setEnabled(takesFigure());
}

void FlashcardSideEditor::showInput()
{
    const LXFlashcardContentRecord& side = m_input.value();
    m_textView->setHidden(side.isImage());
    m_picture->setVisible(side.isImage());
    m_deleteFigureButton->setVisible(side.isImage());
    // The flag stays the same, but the button also depends on the side: the first letter typed
    // disables it, clearing the text enables it again, and a figure hides it.
    setOffersFigures(m_offersFigures);

    if (side.isImage()) {
        m_picture->load(BookImageModel{m_book, side.value}.loadThumbnail());
        m_picture->setAccessibleDescription(spokenText(side));
    }
    if (!m_isCopying) {
        // For a figure the hidden text view is emptied. Without the flag, the textChanged handler
        // would then write an empty text over the figure in the input.
        const QScopedValueRollback copying(m_isCopying, true);
        m_textView->setText(side.isImage() ? QString() : side.value);
        m_textView->moveCursor(QTextCursor::End);
    }
}

void FlashcardSideEditor::alignText()
{
    QTextOption option = m_textView->document()->defaultTextOption();
    const Qt::Alignment wanted = cardAlignment(m_textView->toPlainText());
    // Setting the option lays out the whole document again, so a text whose alignment stays the
    // same leaves here.
    if (option.alignment() == wanted)
        return;
    option.setAlignment(wanted);
    m_textView->document()->setDefaultTextOption(option);
}

/// A block is wrapped to a new width only when its size is asked for.
void FlashcardSideEditor::fitTextView()
{
    const QTextDocument* document = m_textView->document();
    int lines = 0;
    // Counting stops as soon as the limit is passed, so a long text isn't measured to its end.
    // Blocks of 2, 3 and 4 lines give 2, 5 and 9, and any further block is skipped.
    for (QTextBlock block = document->begin(); block.isValid() && lines <= mostLines; block = block.next()) {
        document->documentLayout()->blockBoundingRect(block);
        lines += std::max(1, block.lineCount());
    }
    const double lineHeight = std::ceil(QFontMetricsF(m_textView->font()).lineSpacing());
    m_textView->setVerticalScrollBarPolicy(lines > mostLines ? Qt::ScrollBarAsNeeded
                                                             : Qt::ScrollBarAlwaysOff);
    // With a line height of 20 and a document margin of 4, three lines give 60 + 8 + 2 = 70. Nine
    // lines count as five and give 110.
    m_textView->setFixedHeight(qCeil(std::min(lines, mostLines) * lineHeight + 2 * document->documentMargin())
                               + 2);
}

void FlashcardSideEditor::deleteFigure()
{
    // The text view takes the focus before the button, in going, can pass it on.
    m_textView->show();
    m_textView->setFocus();
    m_input.set({});
}

bool FlashcardSideEditor::eventFilter(QObject*, QEvent* event)
{
    // A new width can change the number of lines. The fitting waits until this event is over,
    // because it sets the height and so can cause another resize; that one finds the height
    // already right.
    if (event->type() == QEvent::Resize)
        callSoon(this, [this] { fitTextView(); });

    // Shift+Return is left to break the line.
    const auto* key = dynamic_cast<QKeyEvent*>(event);
    // The cast gives null for an event that has nothing to do with keys, and the filter then lets
    // it through to the text view.
    return key && !(key->modifiers() & Qt::ShiftModifier)
           && claimKey(event, Qt::Key_Return, [this] { emit returnPressed(); });
}
