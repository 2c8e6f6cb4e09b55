#pragma once

#include "ui/views/BasicView.h"

#include <QPointer>

class ProgressIndicatorViewController;
class QVBoxLayout;

/// The inside of a popup panel whose content takes a while: a header, the content under it, and a busy
/// indicator that runs until the client hides it. Owned by the popup.
class PanelPaneViewController : public BasicView
{
    Q_OBJECT

public:
    explicit PanelPaneViewController(QWidget* parent = nullptr);

    /// Each takes the widget, which may be null, and deletes the former one.
    void setHeader(QWidget* header);
    void setContent(QWidget* content);

    ProgressIndicatorViewController& progressIndicatorVC() const { return *m_progress; }

private:
    void embed(QPointer<QWidget>& place, QWidget* widget, int position, int stretch);

    QVBoxLayout* m_column;
    ProgressIndicatorViewController* m_progress;
    QPointer<QWidget> m_header;
    QPointer<QWidget> m_content;
};
