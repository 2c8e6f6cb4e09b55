#pragma once

#include "features/reader/panels/PanelWidths.h"
#include "ui/views/BasicView.h"

#include <QPointer>

/// One side of the split view, which owns it. The content keeps its open width and clings to the edge
/// beside the page, so a pane that narrows slides it out of the window instead of squeezing it.
class SidePane : public BasicView
{
    Q_OBJECT

public:
    SidePane(PanelSide side, QWidget* parent);

    QWidget* content() const { return m_content; }

    /// The former content stays a child, hidden, until its maker deletes it.
    void setContent(QWidget* content);
    void setContentWidth(int width);

    /// A button that floats over the content, near the top of the window's edge.
    void setCornerButton(QWidget* button);

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    void place();

    PanelSide m_side;
    QPointer<QWidget> m_content;
    QWidget* m_cornerButton = nullptr;
    int m_contentWidth = PanelWidths::minPanelWidth;
};
