#pragma once

#include "platform/Timer.h"

#include <QObject>
#include <QPointer>

class QWidget;

/// Shows one short message at a time, for a few seconds and without taking the focus: in a reader's `TipBar`,
/// or else in a corner of the window. Owned by whoever gives the messages; the message goes when it does.
class CornerMessageViewController : public QObject
{
public:
    using QObject::QObject;
    ~CornerMessageViewController() override;

    /// In the window of `view`, or else the active one. It is announced too.
    void show(QWidget* view, const QString& title, const QString& description);
    void closePopup();

private:
    QPointer<QWidget> m_shown;
    Timer m_closeTimer;
};
