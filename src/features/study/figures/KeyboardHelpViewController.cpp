/*
 * Builds the help as lines of an action and its keys, then offers it to a screen reader as one
 * group: the header becomes the name and the remaining lines the description. The keys are written
 * out by hand and must be changed along with FigureViewerViewController::bindKeys().
 */
#include "features/study/figures/KeyboardHelpViewController.h"

#include "core/Colors.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/HeaderTextField.h"

#include <QBoxLayout>

namespace {

constexpr int fontSize = 13;

BasicLabel* makeLine(const QString& action, const QStringList& keys)
{
    AttributedText line(action);
    // The first key follows a space and later ones a slash, giving "Zoom in or out on the image: +
    // / -".
    for (const QString& key : keys)
        line.append(key == keys.first() ? " " : " / ").append(key, {.font = Fonts::bold(fontSize)});
    auto* label = new BasicLabel({}, Fonts::system(fontSize), Colors::PaletteBrightText);
    label->setAttributedText(line);
    return label;
}

} // namespace

KeyboardHelpViewController::KeyboardHelpViewController(QWidget* parent) : BasicView(parent)
{
    auto* header = new HeaderTextField(tr("Image viewer keyboard shortcuts"));
    header->setFont(Fonts::bold(fontSize));
    header->setTextColor(Colors::PaletteBrightText);

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(QMargins() + Spacing::medium);
    column->setSpacing(Spacing::small);
    column->addWidget(header);
    column->addWidget(makeLine(tr("Zoom in or out on the image:"), {"+", "-"}));
    column->addWidget(makeLine(tr("Move the image around:"), {tr("Arrow keys")}));
    column->addWidget(makeLine(tr("View previous and next images:"), {"<", ">"}));
    column->addWidget(makeLine(tr("Return to the image in the book:"), {tr("Ctrl+V")}));

    // It takes the focus, so that a screen reader reads it and Escape closes only the popover.
    setAcceptsFirst(true);
    setUseBasicFocusMe(false);
    setAccessibleRole(this, QAccessible::Grouping, header->text());

    // As labels they would be read for the popover as well.
    QStringList lines;
    // Finds only labels that are already children, so it runs after the column is filled. The
    // header is hidden too, but not repeated in the description, as it is the name.
    for (QLabel* label : findChildren<QLabel*>()) {
        setAccessibilityHidden(label);
        if (label != header)
            lines << label->text();
    }
    setAccessibleDescription(lines.join(". "));
}
