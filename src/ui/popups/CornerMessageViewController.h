#pragma once

#include "platform/Timer.h"

#include <QObject>
#include <QPointer>

class PopupWindows;

/// Shows one short message at a time in a corner of a window, for a few seconds and without taking
/// the focus. Owned by whoever gives the messages; the message goes when it does.
class CornerMessageViewController : public QObject
{
public:
    using QObject::QObject;
    ~CornerMessageViewController() override;

    /// In the window of `view`, or else the active one. It is announced too.
    void show(QWidget* view, const QString& title, const QString& description, Qt::Edge edge = Qt::TopEdge);
    void closePopup();

private:
    QPointer<PopupWindows> m_popup;
    Timer m_closeTimer;
};
