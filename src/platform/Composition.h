#pragma once

#include <QDeadlineTimer>
#include <QPointer>

class QInputMethodEvent;

/// Follows what is being composed with an input method, such as one for Korean, so that no part of it is lost
/// or written twice: in text fields and in web pages. Owned by the application object.
///
/// A click ends the composition before anything else hears of it, since much that can be clicked takes no
/// focus. Escape that ends it, as on a Korean keyboard, does nothing else.
class Composition : public QObject
{
public:
    static void follow();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    using QObject::QObject;
    void end();
    bool hasMovedOn() const;
    bool isEcho(const QInputMethodEvent& event);

    QPointer<QObject> m_text;
    QString m_composed;
    QString m_ended;            ///< What was being composed until it was written just now.
    QDeadlineTimer m_endingKey; ///< Until then, Escape is what ended it.
};
