/*
 * Holds the choices in the order of `add()`, and that position is the index used throughout. A
 * press sets the whole group's state and then emits `chosen`, while an arrow key makes the
 * neighbour take its action. `setChosen()` works out every button's state, spoken name and tab
 * stop afresh, so no earlier choice has to be remembered.
 */
#include "ui/buttons/ChoiceGroup.h"

#include "ui/buttons/BasicRadioButton.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Spacing.h"

#include <QGridLayout>

ChoiceGroup::ChoiceGroup(QString name, SpokenState spokenState, QWidget* parent)
    : QWidget(parent), m_name(std::move(name)), m_spokenState(spokenState), m_grid(new QGridLayout(this))
{
    setAccessibleRole(this, QAccessible::Grouping, m_name);
    m_grid->setContentsMargins({});
    m_grid->setSpacing(Spacing::small);
}

BasicButton* ChoiceGroup::add(BasicButton* button, const QString& name)
{
    const int index = int(m_choices.size());
    // Whether the tooltip is the button's own is settled here, before `setChosen()` writes any, so
    // the caller must set it before adding the button.
    m_choices.append({button, name, !button->toolTip().isEmpty()});

    // Qt's exclusive buttons cannot all be off, and its arrow keys choose without a click.
    button->setAutoExclusive(false);
    button->setOverrideArrowHandling(true);
    setAccessibleRole(button, QAccessible::RadioButton, name);

    connect(button, &BasicButton::pressed, this, [this, index] {
        // The state comes first, so that listeners find the group already changed.
        setChosen(index);
        emit chosen(index);
    });
    const auto stepOn = [&](auto key, int step) {
        connect(button, key, this, [this, index, step] { chooseNeighbour(index, step); });
    };
    stepOn(&BasicButton::upArrowPressed, -1);
    stepOn(&BasicButton::downArrowPressed, 1);
    // From right to left, the next choice lies to the left. The direction is read once, as the
    // button is added.
    stepOn(&BasicButton::leftArrowPressed, isRightToLeft() ? 1 : -1);
    stepOn(&BasicButton::rightArrowPressed, isRightToLeft() ? -1 : 1);
    return button;
}

BasicButton* ChoiceGroup::addRadio(const QString& title, const QString& toolTip)
{
    auto* radio = new BasicRadioButton(title);
    radio->setTrailing(false);
    radio->setToolTip(toolTip);
    // An empty grid already counts one row, so the first button has to be put in row 0 explicitly.
    m_grid->addWidget(radio, m_grid->isEmpty() ? 0 : m_grid->rowCount(), 0, 1, -1);
    return add(radio, title);
}

void ChoiceGroup::setChosen(std::optional<int> index)
{
    QString summary = tr("%1, nothing selected").arg(m_name);
    for (int each = 0; each < m_choices.size(); ++each) {
        const auto& [button, name, hasOwnToolTip] = m_choices[each];
        // An empty `index` equals no position, which turns every button off.
        const bool isChosen = each == index;
        const QString withState = (isChosen ? tr("%1, selected") : tr("%1, not selected")).arg(name);
        const bool speaksState =
            m_spokenState == SpokenState::Always || (m_spokenState == SpokenState::UnlessChosen && !isChosen);

        button->setOn(isChosen);
        // With nothing chosen, the first button takes the tab stop, so the group stays within
        // reach.
        button->setAcceptsFirst(each == index.value_or(0));
        button->setAccessibleName(speaksState ? withState : name);
        if (!hasOwnToolTip)
            button->setToolTip(withState);
        if (isChosen)
            summary = m_name + ", " + withState;
    }
    setAccessibleName(summary);
}

void ChoiceGroup::chooseNeighbour(int index, int step)
{
    // Adding the size keeps the remainder from going negative: of three choices, a step of -1 from
    // 0 gives 2, and a step of 1 from 2 gives 0.
    BasicButton* neighbour = m_choices[(index + step + m_choices.size()) % m_choices.size()].button;
    neighbour->takeAction();
    neighbour->setFocus(Qt::TabFocusReason);
}
