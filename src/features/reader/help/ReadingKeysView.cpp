/*
 * Builds a heading and, beneath it, one focusable row for each pair of keys and effect. The view
 * itself takes the role of a list named after the heading, and the rows are its items, so a screen
 * reader meets the whole as one list.
 */
#include "features/reader/help/ReadingKeysView.h"

#include "core/Colors.h"
#include "features/reader/help/ReadableRow.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/HeaderTextField.h"

#include <QBoxLayout>

namespace {

constexpr int keysWidth = 152;

QWidget* makeRow(const QString& keys, const QString& effect)
{
    auto* keysLabel = new BasicLabel(keys, Fonts::semibold(13), Colors::PaletteBrightText);
    // A minimum rather than a fixed width lines up the effects of the rows, while a longer
    // translation of the keys can still widen its own.
    keysLabel->setMinimumWidth(keysWidth);
    auto* effectLabel = new BasicLabel(effect, Fonts::system(13), Colors::PaletteNormalText);

    return new ReadableRow(keys + ": " + effect, {keysLabel, effectLabel});
}

} // namespace

ReadingKeysView::ReadingKeysView(QWidget* parent) : QWidget(parent)
{
    auto* heading = new HeaderTextField(tr("Reading with the keyboard"));
    heading->setFont(Fonts::semibold(15));
    heading->setContentsMargins(Spacing::small, 0, Spacing::small, 0);
    heading->setTextColor(Colors::PaletteBrightText);
    setAccessibleRole(this, QAccessible::List, heading->text());

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addWidget(heading);
    column->addSpacing(Spacing::small);

    // The order here is the order on screen and of the Tab stops. The texts are translated as the
    // view is built, so a change of language shows in a new view.
    const std::pair<QString, QString> rows[] = {
        {tr("F7"), tr("Caret on or off; with a screen reader, it starts on")},
        {tr("Arrows"), tr("Move by character or line; with Ctrl, by word or paragraph")},
        {tr("Shift+Arrows"), tr("Select text")},
        {tr("H, Shift+H"), tr("Next or previous heading")},
        {tr("K, Shift+K"), tr("Next or previous link")},
        {tr("T, Shift+T"), tr("Next or previous table")},
        {tr("G, Shift+G"), tr("Next or previous picture")},
        {tr("Enter"), tr("Follow the link, play the recording, or open the picture’s menu")},
        {tr("Menu, Shift+F10"), tr("Open the menu of the selection or the highlight")},
        {tr("Escape"), tr("Back to the text from a panel or a bar, which stays open")},
    };
    for (const auto& [keys, effect] : rows)
        column->addWidget(makeRow(keys, effect));
}
