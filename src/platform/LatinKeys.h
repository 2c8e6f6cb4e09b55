#pragma once

#include <QObject>

class QKeyEvent;

/// The key that is meant: where the keyboard writes another script, the one that an American keyboard has in
/// that place.
int latinKey(const QKeyEvent& event);

/// Has shortcuts, and the letters that choose from the menu bar, act on keyboards of every script. Qt sees to
/// that only while Control is held, and only for someone who has set up a Latin keyboard as well. Owned by
/// the application object.
class LatinKeys : public QObject
{
public:
    static void follow();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    using QObject::QObject;
};
