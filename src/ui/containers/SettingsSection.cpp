/*
 * Builds rows of settings controls in the inherited column and connects switches and popups to
 * callbacks. Both builders return the control, so the caller can adjust it further.
 */
#include "ui/containers/SettingsSection.h"

#include "ui/buttons/BasicPopupButton.h"
#include "ui/buttons/CheckmarkButton.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

#include <QBoxLayout>

SettingsSection::SettingsSection(QWidget* parent) : PreferencesPane(parent)
{
    m_column->setContentsMargins({});
    m_column->setSpacing(Spacing::small);
}

CheckmarkButton* SettingsSection::addSwitch(const QString& title, const std::function<void(bool)>& changed)
{
    auto* box = new CheckmarkButton(title);
    box->setToolTip(title);
    // `changed` is captured by copy because the reference may not outlive this call. `box` is the
    // sender, so the pointer is valid whenever the signal arrives.
    connect(box, &BasicButton::pressed, this, [box, changed] { changed(box->isOn()); });
    m_column->addWidget(box, 0, Qt::AlignLeading);
    return box;
}

BasicPopupButton* SettingsSection::addPopup(const QString& label, const QStringList& items,
                                            const std::function<void(int)>& chosen)
{
    auto* popup = new BasicPopupButton;
    popup->setAccessibleName(label);
    popup->addItems(items);
    // `activated` comes from the user's choice, even of the same item again; setting the index in
    // code doesn't call `chosen`.
    connect(popup, &QComboBox::activated, this, chosen);
    addRow(label, popup);
    return popup;
}

void SettingsSection::addRow(const QString& label, QWidget* control)
{
    auto* text = new BasicLabel(label);
    // Lines up the controls of successive rows, unless a label needs more width.
    text->setMinimumWidth(labelWidth);
    // Not its buddy: a screen reader would say the label in place of what a list is set to.
    setAccessibilityHidden(text);

    auto* row = new QHBoxLayout;
    row->addWidget(text);
    row->addWidget(control, 1);
    m_column->addLayout(row);
}
