#include "features/program/settings/SettingsPane.h"

#include "ui/buttons/BasicPopupButton.h"
#include "ui/buttons/CheckmarkButton.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/HeaderTextField.h"

#include <QBoxLayout>

SettingsPane::SettingsPane(QString heading, QWidget* parent)
    : PreferencesPane(parent), m_heading(std::move(heading))
{
    setAccessibleRole(this, QAccessible::Pane, m_heading);
    m_column->setContentsMargins(Spacing::huge, Spacing::large, Spacing::huge, Spacing::large);
    m_column->setSpacing(Spacing::small);

    auto* label = new HeaderTextField(m_heading);
    label->setFont(Fonts::semibold(15));
    label->setMaxLines(1);
    m_column->addWidget(label);
    m_column->addSpacing(Spacing::tiny);
}

CheckmarkButton* SettingsPane::addSwitch(const QString& title, const std::function<void(bool)>& changed)
{
    auto* box = new CheckmarkButton(title);
    box->setToolTip(title);
    connect(box, &BasicButton::pressed, this, [box, changed] { changed(box->isOn()); });
    m_column->addWidget(box, 0, Qt::AlignLeading);
    return box;
}

BasicPopupButton* SettingsPane::addPopup(const QString& label, const QStringList& items,
                                         const std::function<void(int)>& chosen)
{
    auto* popup = new BasicPopupButton;
    popup->setAccessibleName(label);
    popup->addItems(items);
    connect(popup, &QComboBox::activated, this, chosen);
    addRow(label, popup);
    return popup;
}

void SettingsPane::addRow(const QString& label, QWidget* control)
{
    auto* text = new BasicLabel(label);
    text->setMinimumWidth(labelWidth);
    // Not its buddy: a screen reader would say the label in place of what a list is set to.
    setAccessibilityHidden(text);

    auto* row = new QHBoxLayout;
    row->addWidget(text);
    row->addWidget(control, 1);
    m_column->addLayout(row);
}
