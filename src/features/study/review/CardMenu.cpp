/*
 * Builds a centred column of large buttons that share a font size and a smallest size. The menu
 * gives them their look and their place, while the caller connects the buttons that it gets back.
 * An ending button is made separately and then handed to addEnding.
 */
#include "features/study/review/CardMenu.h"

#include "core/Colors.h"
#include "ui/buttons/ButtonWithImageSpace.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"

#include <QBoxLayout>

namespace {

// Only a lower limit, so a long translated title can still widen its button.
constexpr QSize smallestButton{200, 40};
// Also the size of the images, so that they match the text beside them.
constexpr int fontSize = 20;

} // namespace

CardMenu::CardMenu(QWidget* parent) : QWidget(parent), m_column(new QVBoxLayout(this))
{
    m_column->setAlignment(Qt::AlignCenter);
    m_column->setSpacing(Spacing::small);
}

BasicButton* CardMenu::addChoice(const QString& title, const QString& image, const QString& toolTip)
{
    auto* button = new ButtonWithImageSpace(title, {});
    button->setFont(Fonts::system(fontSize));
    button->setImage(image, fontSize);
    button->setImageSpacing(Spacing::medium);
    button->setCentered(false);
    button->setHorizontalPadding(Spacing::medium);
    button->setMinimumSize(smallestButton);
    button->setTextColor(Colors::PaletteBrandPrimary);
    button->setMouseOverTextColor(Colors::PaletteAllOnes);
    button->setMouseOverBackgroundColor(Colors::PaletteBrandPrimary);
    button->setToolTip(toolTip);
    button->setAccessibleDescription(toolTip);
    m_column->addWidget(button);
    return button;
}

void CardMenu::addEnding(BasicButton* button)
{
    // Choices and endings go into the same column in the order of the calls, so a choice that is
    // added later would stand below the ending.
    m_column->addSpacing(Spacing::small);
    m_column->addWidget(button);
}

BasicButton* makeEndingButton(const QString& title, const QString& toolTip)
{
    // It has no parent yet. The caller has to put it into a layout, as addEnding does, or delete
    // it.
    auto* button = new BasicButton(title, BasicButton::Look::Plain);
    button->setFont(Fonts::system(fontSize));
    button->setMinimumSize(smallestButton);
    button->setTextColor(Colors::color000000);
    button->setBackgroundColor(DynamicColor::opaque(0xD2D9ED));
    button->setToolTip(toolTip);
    return button;
}
