/*
 * Lays out a highlighter sheet as one fixed-width column with equal margins on all four sides,
 * which a subclass fills through m_column. addButtons appends its row at the current end of that
 * column, so a subclass calls it after adding its own content. It hands back both buttons, already
 * wired to end the sheet.
 */
#include "features/study/annotations/highlighters/HighlighterSheet.h"

#include "ui/sheets/Sheet.h"
#include "ui/support/Spacing.h"

#include <QBoxLayout>

namespace {

constexpr int sheetWidth = 344;
constexpr int buttonWidth = 80;

} // namespace

HighlighterSheet::HighlighterSheet() : m_column(new QVBoxLayout(this))
{
    setFixedWidth(sheetWidth);
    m_column->setContentsMargins(Spacing::large, Spacing::large, Spacing::large, Spacing::large);
    m_column->setSpacing(Spacing::medium);
}

HighlighterSheet::Buttons HighlighterSheet::addButtons(const QString& confirmTitle, BasicButton::Look look)
{
    auto* row = new QHBoxLayout;
    row->setSpacing(Spacing::small);
    row->addStretch();
    m_column->addLayout(row);

    const auto add = [&](BasicButton* button, SheetResponse response) {
        // 80 is a floor: a button whose hint is 120 wide gets 120, so that a long translation
        // still fits.
        button->setMinimumWidth(std::max(buttonWidth, button->sizeHint().width()));
        connect(button, &BasicButton::pressed, this, [this, response] { endSheet(this, response); });
        row->addWidget(button);
        return button;
    };
    // Braced initialisers run in order, which puts Cancel before the confirming button in the row.
    return {.cancel = add(new BasicButton(tr("Cancel"), BasicButton::Look::Bordered), SheetResponse::Cancel),
            .confirm = add(new BasicButton(confirmTitle, look), SheetResponse::Confirm)};
}
