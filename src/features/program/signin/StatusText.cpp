/*
 * Builds two centred, wrapping labels, a heading over a description, and lets both texts be
 * replaced later without touching the layout. They may start out empty, for an owner that sets
 * them afterwards.
 */
#include "features/program/signin/StatusText.h"

#include "core/Colors.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

#include <QBoxLayout>

StatusText::StatusText(const QString& heading, const QString& description)
    : m_heading(new BasicLabel(heading, Fonts::semibold(15), Colors::PaletteBrightText)),
      m_description(new BasicLabel(description, Fonts::system(13), Colors::PaletteBrightText))
{
    setAccessibleHeading(m_heading);

    auto* column = new QVBoxLayout(this);
    // No margins of its own, so the surrounding layout alone decides the distance to its
    // neighbours.
    column->setContentsMargins({});
    column->setSpacing(Spacing::small);
    for (BasicLabel* label : {m_heading, m_description}) {
        label->setAlignment(Qt::AlignCenter);
        label->setWordWrap(true);
        column->addWidget(label);
    }
}

void StatusText::setTexts(const QString& heading, const QString& description)
{
    m_heading->setText(heading);
    m_description->setText(description);
}
