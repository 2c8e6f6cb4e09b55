/*
 * Builds the row's widgets once and fills them again from the highlight whenever the book reports
 * a change. `showHighlight` sets the texts, then the colour and the sharer, and lastly the spoken
 * name, which is put together from the labels and so needs them up to date. Whether the note may
 * show is remembered apart from whether there is one, so that an update does not bring it back
 * while a subclass has an editor open.
 */
#include "features/study/annotations/rows/HighlightRow.h"

#include "core/Colors.h"
#include "core/HexColor.h"
#include "state/PrintedPageLabel.h"
#include "ui/images/TintedImageView.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/MirroredMargins.h"
#include "ui/support/PlainText.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

#include <QBoxLayout>
#include <QTextBoundaryFinder>

namespace {

constexpr int colorLineWidth = 6;
constexpr QSize badgeSize{28, 24};
constexpr int noteIconSide = 14;
constexpr int widestPageLabel = 96;

// Cuts at a grapheme boundary, so that a letter with combining accents, or one made of a surrogate
// pair, stays whole.
QString firstLetterOf(const QString& word)
{
    return word.left(QTextBoundaryFinder(QTextBoundaryFinder::Grapheme, word).toNextBoundary());
}

} // namespace

QString initialsOf(const QString& name)
{
    QStringList words = name.simplified().split(' ');
    // The length test keeps a real initial such as "J.", which has two characters. "Dr. Maria da
    // Silva Jr." leaves "Maria", "da" and "Silva", hence "MS".
    words.removeIf([](const QString& word) { return word.size() > 2 && word.endsWith('.'); }); // "Dr.", "Jr."
    // Reached when the name is nothing but titles, such as "Dr."; `first()` below must not be
    // called on an empty list. An empty name still splits into one empty word and gives an empty
    // result.
    if (words.isEmpty())
        return {};
    return (firstLetterOf(words.first()) + (words.size() > 1 ? firstLetterOf(words.last()) : "")).toUpper();
}

HighlightRow::HighlightRow(HighlightItem item)
    : highlightItem(std::move(item)), m_colorLine(new BasicView(this)),
      m_initials(new BasicLabel({}, Fonts::system(13), Colors::color000000, this)),
      m_passage(new BasicLabel({}, Fonts::system(13), Colors::PaletteBrightText, this)),
      m_noteBox(new QWidget(this)),
      m_note(new BasicLabel({}, Fonts::system(13), Colors::PaletteUnselectedButton, m_noteBox)),
      m_date(new BasicLabel({}, Fonts::system(12), Colors::PaletteNormalText, this)),
      m_page(new BasicLabel({}, Fonts::system(11), Colors::PaletteLightText, this)), m_texts(new QVBoxLayout),
      m_footer(new QHBoxLayout)
{
    m_colorLine->setFixedWidth(colorLineWidth);
    m_colorLine->setCornerRadius(colorLineWidth);
    // The line is a view with a `pressed` of its own, so a press on it is passed on as one on the
    // row.
    connect(m_colorLine, &BasicView::pressed, this, &BasicView::pressed);
    m_initials->setFixedSize(badgeSize);
    m_initials->setAlignment(Qt::AlignCenter);
    m_passage->setMaxLines(passageLines);
    m_passage->setAlignment(Qt::AlignLeading | Qt::AlignTop);
    m_note->setMaxLines(std::numeric_limits<int>::max()); // with a limit it breaks a word that is too long
    m_page->setMaxLines(1);
    m_page->setMaximumWidth(widestPageLabel);
    for (QWidget* said : QWidgetList{m_colorLine, m_passage, m_date, m_page})
        setAccessibilityHidden(said); // the row's name has them

    layOut();
    setItemsResponders({this});
    // The labels are empty until this callback runs, as nothing else fills them. It takes no value
    // and reads the highlight again through `highlightItem`.
    highlightItem.book->observeHighlights().subscribe(this, [this] { showHighlight(); });
}

void HighlightRow::layOut()
{
    auto* noteIcon = new TintedImageView("note_icon", noteIconSide, Colors::PaletteUnselectedButton);
    // As high as one line of the note plus 2, and aligned to the top below, so the icon stays
    // beside the first line of a long note.
    noteIcon->setFixedSize(noteIconSide, m_note->fontMetrics().height() + 2);
    noteIcon->setAttribute(Qt::WA_TransparentForMouseEvents);
    setAccessibilityHidden(noteIcon);

    auto* note = new QHBoxLayout(m_noteBox);
    note->setContentsMargins({});
    note->setSpacing(Spacing::small);
    note->addWidget(noteIcon, 0, Qt::AlignTop);
    note->addWidget(m_note, 1);

    m_texts->setContentsMargins(mirroredMargins(0, 0, Spacing::small, 0));
    m_texts->setSpacing(Spacing::small);
    m_texts->addWidget(m_passage);
    m_texts->addWidget(m_noteBox);

    auto* body = new QHBoxLayout;
    body->setSpacing(Spacing::small + Spacing::tiny);
    body->addWidget(m_colorLine);
    body->addLayout(m_texts, 1);

    m_footer->setSpacing(Spacing::small);
    // Keeps the footer as high as a control even in rows that have none, so that adding one does
    // not change the row's height.
    m_footer->addStrut(Metrics::controlHeight);
    m_footer->addWidget(m_initials);
    m_footer->addWidget(m_date);
    m_footer->addStretch();
    m_footer->addWidget(m_page);

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(
        mirroredMargins(Spacing::medium, Spacing::medium, Spacing::small, Spacing::tiny));
    column->setSpacing(Spacing::tiny);
    column->addLayout(body);
    column->addLayout(m_footer);
}

void HighlightRow::addEditor(QWidget* editor)
{
    m_texts->addWidget(editor);
}

void HighlightRow::setShowsNote(bool shows)
{
    // Kept for `showHighlight`, which passes it back in after each change. The box shows only if
    // this is true and the note has text, so clearing a note hides its icon too.
    m_showsNote = shows;
    m_noteBox->setVisible(shows && highlightItem.hasNoteText());
}

void HighlightRow::addToFooter(QWidget* control)
{
    m_footer->addWidget(control);
}

void HighlightRow::showHighlight()
{
    m_passage->setText(highlightItem.collection.getSelectionText(highlightItem.token));
    m_passage->setToolTip(m_passage->text());

    m_note->setText(highlightItem.noteText());
    m_note->setToolTip(tr("Note text: %1").arg(m_note->text()));
    // Set only when it differs, because setting an accessible name notifies screen readers even if
    // the text is the same.
    if (m_note->accessibleName() != m_note->toolTip())
        m_note->setAccessibleName(m_note->toolTip());
    setShowsNote(m_showsNote);

    const QString date = highlightItem.dateText();
    m_date->setText(highlightItem.collection.isGone(highlightItem.token)
                        ? tr("%1 (no longer in the book)").arg(date)
                        : date);
    const QString page = printedPageLabel(*highlightItem.book, highlightItem.location());
    m_page->setText(page.isEmpty() ? page : tr("Page %1").arg(page));
    m_page->setToolTip(m_page->text());

    // `describe` has to come after the labels are set: it reads the date, the passage and the note
    // back from them, including the remark that a passage is no longer in the book.
    showHighlighter();
    describe(page);
}

void HighlightRow::showHighlighter()
{
    const auto color =
        DynamicColor::opaque(colorFromHex(highlightItem.collection.getHexColor(highlightItem.token)).rgb());
    const auto sharer = highlightItem.collection.publishedBy(highlightItem.token);
    const QString name = highlightItem.highlighterName();

    m_colorLine->setBackgroundColor(color);
    setPlainToolTip(m_colorLine, sharer ? *sharer + " - " + name : name);

    // The badge is only for highlights that have a publisher; for others the colour line's tooltip
    // is the highlighter's name alone.
    m_initials->setVisible(sharer.has_value());
    if (sharer) {
        m_initials->setSurface({.background = color, .cornerRadius = Spacing::tiny});
        m_initials->setText(initialsOf(*sharer));
        m_initials->setToolTip(m_colorLine->toolTip());
        setAccessibleDescription(tr("Shared by: %1").arg(*sharer));
    }
}

void HighlightRow::describe(const QString& page)
{
    const QString name = highlightItem.highlighterName();
    // The texts go into one `arg` call because chained calls would also replace a "%2" that
    // happens to stand in the passage or in the highlighter's name.
    const QString passage = page.isEmpty() ? tr("%1 Highlight, created on: %2, highlighted text: %3")
                                                 .arg(name, m_date->text(), m_passage->text())
                                           : tr("%1 Highlight, page %2, created on: %3, highlighted text: %4")
                                                 .arg(name, page, m_date->text(), m_passage->text());
    setNames(m_note->text().isEmpty() ? passage : tr("%1, note text: %2").arg(passage, m_note->text()));
}
