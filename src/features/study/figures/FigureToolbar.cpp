/*
 * Offers Zoom Out, Zoom In and Help for one figure view. The zoom buttons call straight into the
 * view, and its magnificationChanged() comes back to updateZoomItems(), so the buttons also follow
 * zooming done by keys, wheel or pinch.
 */
#include "features/study/figures/FigureToolbar.h"

#include "features/study/figures/FigureScrollView.h"
#include "features/study/figures/KeyboardHelpViewController.h"
#include "ui/buttons/BasicButton.h"
#include "ui/popups/Popovers.h"
#include "ui/support/Accessibility.h"
#include "ui/support/CountedClick.h"

#include <QBoxLayout>

FigureToolbar::FigureToolbar(FigureScrollView& figure, QWidget* parent)
    : QWidget(parent), m_figure(figure),
      m_zoomOutItem(BasicButton::withImage("minus.magnifyingglass", tr("Zoom Out"))),
      m_zoomInItem(BasicButton::withImage("plus.magnifyingglass", tr("Zoom In"))),
      m_helpItem(BasicButton::withImage("icon_help", tr("Open the help window")))
{
    setAccessibleRole(this, QAccessible::ToolBar, tr("Figure"));
    m_helpItem->setAccessibleName(tr("Help"));

    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(Spacing::medium, Spacing::small, Spacing::medium, Spacing::small);
    row->setSpacing(Spacing::small);
    row->addStretch();
    for (BasicButton* item : {m_zoomOutItem, m_zoomInItem, m_helpItem})
        row->addWidget(item);

    m_zoomOutItem->countedClick().countEveryClick();
    m_zoomInItem->countedClick().countEveryClick();
    connect(m_zoomOutItem, &BasicButton::pressed, &figure, &FigureScrollView::zoomOut);
    connect(m_zoomInItem, &BasicButton::pressed, &figure, &FigureScrollView::zoomIn);
    connect(m_helpItem, &BasicButton::pressed, this, &FigureToolbar::toggleHelp);
    connect(&figure, &FigureScrollView::magnificationChanged, this, &FigureToolbar::updateZoomItems);
}

void FigureToolbar::toggleHelp()
{
    // The pointer turns null when the popover is deleted, and one that still exists may already be
    // closed, so both are asked.
    if (m_currentPopup && m_currentPopup->isOpen())
        return m_currentPopup->closePopup();
    m_currentPopup = new Popovers(new KeyboardHelpViewController,
                                  {.title = tr("Help"), .tint = {.button = m_helpItem, .untintColor = {}}});
    m_currentPopup->show();
}

void FigureToolbar::updateZoomItems()
{
    // A button that is disabled must not take the focus with it.
    const auto update = [](BasicButton* item, bool isEnabled, BasicButton* other) {
        // A disabled widget cannot take the focus, so the other button is enabled before it is
        // given it. At a magnification of 8, for example, the focus goes from Zoom In to Zoom Out.
        // The two limits cannot be reached at once, so the second update leaves that button
        // enabled.
        if (!isEnabled && item->hasFocus()) {
            other->setEnabled(true);
            other->setFocus();
        }
        item->setEnabled(isEnabled);
    };
    update(m_zoomInItem, m_figure.canZoomIn(), m_zoomOutItem);
    update(m_zoomOutItem, m_figure.canZoomOut(), m_zoomInItem);
}
