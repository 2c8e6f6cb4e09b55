#pragma once

#include "platform/Job.h"
#include "platform/Published.h"
#include "ui/containers/SimpleStack.h"

#include <QWidget>

/// The pages of a popup menu, which slide in and out sideways. It owns them, and deletes one that is
/// popped. The stack changes at once; a slide that is overtaken by the next change jumps to its end.
class PopupPanelViewController : public QWidget
{
    Q_OBJECT

public:
    explicit PopupPanelViewController(QWidget* parent = nullptr);

    void resizeToContent(int width, int height);

    /// Goes back to the root page, if there is one, and shows `page` over it without sliding.
    void setRootPanel(QWidget* page);
    void pushPanel(QWidget* page, bool animated);

    /// False, with nothing changed, on the root page.
    bool popPanel(bool animated);

    QWidget* topPanel() const { return m_panelStack.peek().value_or(nullptr); }
    int panelCount() const { return int(m_panelStack.items().size()); }

    /// After each pop, the number of pages that there were before it.
    Published<int> panelPopped;

private:
    enum class Direction { Push = 1, Pop = -1 };

    void replaceTop(QWidget* leaving, Direction direction, bool animated);
    void finishSlide();

    QWidget* m_contentView;
    SimpleStack<QWidget*> m_panelStack;
    LatestJob<> m_slide;
    std::function<void()> m_slideEnding;
};
