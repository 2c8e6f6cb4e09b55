/*
 * Stacks a header, a busy indicator and the content in one column, and swaps header or content
 * through a shared helper. The indicator starts at once and is not stopped by setting the content.
 */
#include "features/reader/panels/PanelPaneViewController.h"

#include "core/Colors.h"
#include "ui/containers/ProgressIndicatorViewController.h"
#include "ui/support/Discard.h"

#include <QVBoxLayout>

PanelPaneViewController::PanelPaneViewController(QWidget* parent)
    : BasicView(parent), m_column(new QVBoxLayout(this)), m_progress(new ProgressIndicatorViewController)
{
    setBackgroundColor(Colors::PaletteAllOnes);
    m_column->setContentsMargins({});
    m_column->setSpacing(0);
    m_column->addWidget(m_progress, 1, Qt::AlignCenter);
    m_progress->showProgress(true);
}

void PanelPaneViewController::setHeader(QWidget* header)
{
    embed(m_header, header, 0, 0);
}

void PanelPaneViewController::setContent(QWidget* content)
{
    embed(m_content, content, m_column->count(), 1);
}

void PanelPaneViewController::embed(QPointer<QWidget>& place, QWidget* widget, int position, int stretch)
{
    // Setting the same widget again must stop here, or it would be discarded while still in use.
    if (widget == place)
        return;
    // A null widget adds nothing and just clears the place.
    if (widget)
        m_column->insertWidget(position, widget, stretch);
    discard(place);
    place = widget;
}
