#include "features/study/annotations/highlighters/RemoveHighlighterViewController.h"

#include "core/Colors.h"
#include "features/study/annotations/highlighters/HighlighterColors.h"
#include "ui/support/Fonts.h"
#include "ui/support/PlainText.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

#include <QBoxLayout>

namespace {

constexpr int swatchSide = 35;
constexpr int mostQuestionLines = 8;

} // namespace

RemoveHighlighterViewController::RemoveHighlighterViewController(const LXHighlighter& highlighter)
{
    auto* swatch = new QLabel;
    swatch->setPixmap(highlighterSwatchImage(highlighter, swatchSide));
    swatch->setAccessibleName(describeHighlighter(highlighter));
    setPlainToolTip(swatch, describeHighlighter(highlighter));

    auto* title = new BasicLabel(highlighter.getLabel(), Fonts::semibold(13), Colors::PaletteBrightText);
    title->setMaxLines(1);

    auto* header = new QHBoxLayout;
    header->setSpacing(Spacing::small);
    header->addWidget(swatch);
    header->addWidget(title, 1);
    m_column->addLayout(header);

    auto* question =
        new BasicLabel(tr("Are you sure you want to delete \"%1\" and all of its highlights and notes?")
                           .arg(highlighter.getLabel()),
                       Fonts::system(13), Colors::PaletteBrightText);
    question->setMaxLines(mostQuestionLines);
    m_column->addWidget(question);

    m_cancelButton = addButtons(tr("Delete"), BasicButton::Look::Primary).cancel;
}

/// A stray Return must not delete a term's notes.
void RemoveHighlighterViewController::showEvent(QShowEvent*)
{
    m_cancelButton->setFocus();
}
