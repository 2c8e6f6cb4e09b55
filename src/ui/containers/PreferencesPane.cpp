/*
 * Gives subclasses a spaced column and builds headed sections for it. A section stays a
 * free-standing layout until the caller adds it somewhere, while a divider goes straight into the
 * column.
 */
#include "ui/containers/PreferencesPane.h"

#include "core/Colors.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/HeaderTextField.h"
#include "ui/views/Divider.h"

#include <QVBoxLayout>

PreferencesPane::PreferencesPane(QWidget* parent) : QWidget(parent), m_column(new QVBoxLayout(this))
{
    m_column->setContentsMargins(Spacing::large, Spacing::medium, Spacing::large, Spacing::medium);
    m_column->setSpacing(Spacing::medium);
}

QVBoxLayout* PreferencesPane::section(const QString& heading, QWidget* content)
{
    return section(heading, QList{content});
}

QVBoxLayout* PreferencesPane::section(const QString& heading, const QList<QWidget*>& rows)
{
    // The label and the rows' layout have no parent widget here; Qt assigns one when the returned
    // layout is added to a widget's layout.
    auto* label = new HeaderTextField(heading);
    label->setFont(Fonts::bold(12));
    label->setTextColor(Colors::PaletteLightText);

    auto* column = new QVBoxLayout;
    column->setSpacing(Spacing::small);
    column->addWidget(label);
    for (QWidget* row : rows)
        column->addWidget(row);
    return column;
}

void PreferencesPane::addDivider()
{
    m_column->addWidget(new Divider);
}
