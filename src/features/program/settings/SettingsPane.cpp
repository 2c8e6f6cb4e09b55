/*
 * Lays out what the settings tabs share: the heading goes into the section's column first, so
 * whatever a subclass appends to that column comes below it.
 */
#include "features/program/settings/SettingsPane.h"

#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/HeaderTextField.h"

#include <QBoxLayout>

SettingsPane::SettingsPane(QString heading, QWidget* parent)
    : SettingsSection(parent), m_heading(std::move(heading))
{
    // Read from the member, as the parameter has been moved from.
    setAccessibleRole(this, QAccessible::Pane, m_heading);
    m_column->setContentsMargins(Spacing::huge, Spacing::large, Spacing::huge, Spacing::large);

    auto* label = new HeaderTextField(m_heading);
    label->setFont(Fonts::semibold(15));
    label->setMaxLines(1);
    m_column->addWidget(label);
    m_column->addSpacing(Spacing::tiny);
}
