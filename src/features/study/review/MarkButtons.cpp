/*
 * Builds the two buttons that mark a card and keeps their look and accessible names in step with
 * one mark. A press and an outside call both go through showMark, which sets both buttons from a
 * single value, so at most one is on. Only a press goes on to announce the change and emit the
 * signal.
 */
#include "features/study/review/MarkButtons.h"

#include "core/Colors.h"
#include "platform/Announcements.h"
#include "ui/buttons/ImageTextStateButton.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"

#include <QBoxLayout>

namespace {

constexpr QSize buttonSize{208, 44};
constexpr int fontSize = 20;
constexpr ImageTextStateButton::StateLook unmarkedLook{Colors::PaletteAllOnes, Colors::PaletteBrandPrimary};

} // namespace

MarkButtons::MarkButtons(QWidget* parent) : QWidget(parent)
{
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins({});
    row->setSpacing(Spacing::medium);
    row->setAlignment(Qt::AlignCenter);

    m_dontKnowButton =
        addButton(ProficiencyType::iDontKnowIt, tr("I Don't Know it"), tr("Mark card as I don't know it"));
    m_dontKnowButton->setImages("red-not-selected", "red-selected");
    m_dontKnowButton->setLooks(unmarkedLook, {Colors::colorFED7DA, DynamicColor::opaque(0x9B1C27)});

    m_knowButton = addButton(ProficiencyType::iKnowIt, tr("I Know it"), tr("Mark card as I know it"));
    m_knowButton->setImages("green-not-selected", "green-selected");
    m_knowButton->setLooks(unmarkedLook, {Colors::colorC1EBC3, DynamicColor::opaque(0x035503)});
}

ImageTextStateButton* MarkButtons::addButton(ProficiencyType mark, const QString& title,
                                             const QString& toolTip)
{
    auto* button = new ImageTextStateButton(title);
    button->setFont(Fonts::system(fontSize));
    button->setIconSize({fontSize, fontSize});
    button->setMinimumSize(buttonSize);
    button->setToolTip(toolTip);
    setAccessibleRole(button, QAccessible::Button); // its name tells its state
    layout()->addWidget(button);
    // showMark has to run first, because it writes the accessible name that is then read out;
    // announced earlier, the button would still be called "not selected". Pressing the button that
    // is already on leaves it on, and announces and emits again.
    connect(button, &BasicButton::pressed, this, [this, button, mark] {
        showMark(mark);
        announceForAccessibility(button->accessibleName()); // a change of name alone is not spoken
        emit marked(mark);
    });
    return button;
}

void MarkButtons::showMark(ProficiencyType mark)
{
    // Both buttons are set on every call, so the former mark needs no separate clearing. A value
    // that is neither of these two turns both off.
    for (const auto& [button, isOn] : {std::pair(m_dontKnowButton, mark == ProficiencyType::iDontKnowIt),
                                       {m_knowButton, mark == ProficiencyType::iKnowIt}}) {
        button->setOn(isOn);
        button->setAccessibleName((isOn ? tr("%1, selected") : tr("%1, not selected")).arg(button->title()));
    }
}
