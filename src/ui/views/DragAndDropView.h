#pragma once

#include "ui/views/BasicView.h"

#include <QUrl>

class QMimeData;

/// Takes EPUB files that are dropped anywhere on it or its children, and fades while one is over it.
/// With nothing connected to `openDroppedFiles`, it refuses them.
class DragAndDropView : public BasicView
{
    Q_OBJECT

public:
    explicit DragAndDropView(QWidget* parent = nullptr);

    void setDragAndDropDisabled(bool disabled) { m_disabled = disabled; }
    bool shouldAllowDrag(const QMimeData& dragged) const;
    bool isReceivingDrag() const { return !m_veil->isHidden(); }

signals:
    /// Sent after the drop has been acknowledged, so that the dragging program need not wait.
    void openDroppedFiles(const QList<QUrl>& files);

protected:
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dragMoveEvent(QDragMoveEvent* event) override;
    void dragLeaveEvent(QDragLeaveEvent* event) override;
    void dropEvent(QDropEvent* event) override;

private:
    bool answer(QDropEvent& event) const;

    BasicView* m_veil;
    bool m_disabled = false;
};
