/*
 * Lays out a heading and its buttons in one row of fixed height. The heading takes the spare
 * width, which pushes the controls to the two ends.
 */
#include "features/study/common/TabHeader.h"

#include "core/Colors.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/HeaderTextField.h"

#include <QBoxLayout>

TabHeader::TabHeader(const QString& title, QWidget* parent)
    : BasicView(parent), m_heading(new HeaderTextField), m_row(new QHBoxLayout(this))
{
    setBackgroundColor(Colors::PaletteDefaultBackground);
    // One control's height plus the row's small margin above and below.
    setFixedHeight(Metrics::controlHeight + 2 * Spacing::small);

    m_heading->setFont(Fonts::bold(17));
    m_heading->setTextColor(Colors::PaletteBrightText);
    m_heading->setMaxLines(1);
    m_heading->setContentsMargins(Spacing::small, 0, Spacing::small, 0);
    setTitle(title);

    m_row->setContentsMargins(QMargins() + Spacing::small);
    m_row->setSpacing(Spacing::tiny);
    m_row->addWidget(m_heading, 1);
}

void TabHeader::setTitle(const QString& title)
{
    m_heading->setText(title);
    // The heading has one line only, so the tooltip gives a long title in full.
    m_heading->setToolTip(title);
}

void TabHeader::addLeading(QWidget* control)
{
    m_row->insertWidget(0, control);
    control->lower(); // so that it is read first
}

void TabHeader::addTrailing(QWidget* control)
{
    m_row->addWidget(control);
}
