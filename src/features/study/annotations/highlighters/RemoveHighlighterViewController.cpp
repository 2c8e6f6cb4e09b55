/*
 * Shows which highlighter is about to go and what goes with it, above Cancel and Delete. The
 * constructor fills the column that HighlighterSheet provides and adds the buttons last, keeping
 * Cancel so that showEvent can focus it. Nothing is deleted here: the base ends the sheet with a
 * response, and whoever opened it acts on that.
 */
#include "features/study/annotations/highlighters/RemoveHighlighterViewController.h"

#include "core/Colors.h"
#include "features/study/annotations/highlighters/HighlighterColors.h"
#include "platform/Text.h"
#include "ui/support/Fonts.h"
#include "ui/support/PlainText.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

#include <QBoxLayout>

namespace {

constexpr int swatchSide = 35;
constexpr int mostTextLines = 8;

} // namespace

RemoveHighlighterViewController::RemoveHighlighterViewController(const LXHighlighter& highlighter,
                                                                 const QString& bookId)
{
    auto* swatch = new QLabel;
    swatch->setPixmap(highlighterSwatchImage(highlighter, swatchSide));
    swatch->setAccessibleName(describeHighlighter(highlighter));
    // The swatch has no text, so its description is given both as accessible name and as tooltip.
    setPlainToolTip(swatch, describeHighlighter(highlighter));

    auto* title = new BasicLabel(highlighter.getLabel(), Fonts::semibold(13), Colors::PaletteBrightText);
    title->setMaxLines(1);

    auto* header = new QHBoxLayout;
    header->setSpacing(Spacing::small);
    header->addWidget(swatch);
    header->addWidget(title, 1);
    m_column->addLayout(header);

    const QString question = tr("Are you sure you want to delete \"%1\" and all of its highlights and notes?")
                                 .arg(highlighter.getLabel());
    // The question comes first, then the summary of losses. An empty summary is skipped, so that
    // no blank label takes up space.
    for (const QString& text : {question, whatGoesWith(highlighter, bookId)}) {
        if (text.isEmpty())
            continue;
        auto* label = new BasicLabel(text, Fonts::system(13), Colors::PaletteBrightText);
        label->setMaxLines(mostTextLines);
        m_column->addWidget(label);
    }

    m_cancelButton = addButtons(tr("Delete"), BasicButton::Look::Primary).cancel;
}

QString RemoveHighlighterViewController::whatGoesWith(const LXHighlighter& highlighter, const QString& bookId)
{
    const auto [highlights, notes, titles] = highlighter.marks();
    // Without highlights the question is enough, and the notes and titles are not looked at.
    if (highlights == 0)
        return {};
    QString what = highlights == 1 ? tr("1 highlight") : tr("%1 highlights").arg(highlights);
    if (notes > 0)
        what = tr("%1 and %2").arg(what, notes == 1 ? tr("1 note") : tr("%1 notes").arg(notes));

    // Leaves out the open title, if it is among them: with marks in titles A, B and C and the
    // sheet opened in B, 3 - 1 = 2 others. If the open title has no marks, count is 0 and all of
    // them are others.
    const qsizetype otherTitles = titles.size() - titles.count(bookId);
    const QString where = otherTitles == 0   ? QString()
                          : otherTitles == 1 ? tr("1 other title loses some of them.")
                                             : tr("%1 other titles lose some of them.").arg(otherTitles);
    // Three highlights and one note, with two other titles, give "This deletes 3 highlights and 1
    // note. 2 other titles lose some of them." With no other title, joinNonEmpty drops the second
    // sentence and its space.
    return joinNonEmpty({tr("This deletes %1.").arg(what), where}, " ");
}

/// A stray Return must not delete a term's notes.
void RemoveHighlighterViewController::showEvent(QShowEvent*)
{
    m_cancelButton->setFocus();
}
