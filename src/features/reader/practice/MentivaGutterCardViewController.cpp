/*
 * Builds the margin's help card in one go, in its constructor: a header row with a star, a caption
 * and a close button, then a headline and three hints in a column of their own. Nothing on it
 * changes afterwards. A press on the close button leaves as `closeWanted`, and the card neither
 * hides nor deletes itself. The outer layout has to be installed before the header is added,
 * because `addHeader` finds it through `layout()`.
 */
#include "features/reader/practice/MentivaGutterCardViewController.h"

#include "core/Colors.h"
#include "features/reader/panels/MarginQuestions.h"
#include "ui/buttons/BasicButton.h"
#include "ui/images/TintedImageView.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/MirroredMargins.h"
#include "ui/support/Spacing.h"
#include "ui/text/Paragraph.h"

#include <QBoxLayout>

namespace {

constexpr int dotSide = 5;
constexpr auto starColor = DynamicColor::opaque(0xD98E04, 0xFFC94D);

} // namespace

MentivaGutterCardViewController::MentivaGutterCardViewController() : m_column(new QVBoxLayout)
{
    const QString headline = tr("Prep and practice with Pellora Mentiva!");
    const QStringList hints{
        tr("Practice questions—written for your textbook—appear as icons in the margin as you read"),
        tr("Launch questions to prep, practice and stay focused on your course material!"),
        tr("Never miss a question. Track your progress in the Mentiva Question Progress panel.")};
    setAccessibleRole(this, QAccessible::Grouping, tr("Pellora Mentiva Help"));
    setAccessibleDescription(headline);

    auto* whole = new QVBoxLayout(this);
    whole->setContentsMargins(
        mirroredMargins(Spacing::medium, Spacing::small, Spacing::small, Spacing::medium));
    whole->setSpacing(Spacing::tiny);
    // The headline and the hints are joined by line breaks into one text, which lets the close
    // button speak for the whole card.
    addHeader(headline + '\n' + hints.join('\n'));
    whole->addLayout(m_column);

    m_column->setContentsMargins(mirroredMargins(0, 0, Spacing::small, 0));
    m_column->setSpacing(Spacing::small);
    m_column->addWidget(paragraph(headline, Fonts::bold(26), marginStarColor));
    for (const QString& hint : hints)
        addHint(hint);
}

void MentivaGutterCardViewController::addHeader(const QString& spokenText)
{
    auto* star = new TintedImageView("star fill", Metrics::iconSize, starColor);
    setAccessibilityHidden(star);
    BasicButton* close = BasicButton::withImage("x", tr("Close Pellora Mentiva Help"));
    close->setAccessibleDescription(spokenText); // Tab stops nowhere else on the card
    connect(close, &BasicButton::pressed, this, &MentivaGutterCardViewController::closeWanted);

    auto* row = new QHBoxLayout;
    row->setSpacing(Spacing::small);
    row->addWidget(star);
    row->addWidget(new BasicLabel(tr("POWER FEATURE"), Fonts::bold(12), Colors::PaletteUnselectedButton), 1);
    row->addWidget(close);
    // The cast relies on the constructor having installed a QVBoxLayout on this widget; any
    // earlier, `layout()` would be null.
    static_cast<QVBoxLayout*>(layout())->addLayout(row);
}

void MentivaGutterCardViewController::addHint(const QString& text)
{
    BasicLabel* label = paragraph(text, Fonts::system(13), Colors::PaletteBrightText);
    auto* dot = new TintedImageView("circle.fill", dotSide, Colors::PaletteBrightText);
    setAccessibilityHidden(dot);

    auto* besideFirstLine = new QVBoxLayout;
    // Centres the dot on the first line of a hint that may wrap. With a line height of 16 and a
    // dot of 5, (16 - 5 + 1) / 2 puts 6 pixels above the dot and leaves 5 below it.
    besideFirstLine->setContentsMargins(0, (label->fontMetrics().height() - dotSide + 1) / 2, 0, 0);
    besideFirstLine->addWidget(dot, 0, Qt::AlignTop);

    auto* row = new QHBoxLayout;
    row->setSpacing(Spacing::small);
    row->addLayout(besideFirstLine);
    row->addWidget(label, 1);
    m_column->addLayout(row);
}
