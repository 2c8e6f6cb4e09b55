#pragma once

#include "platform/Published.h"

#include <QObject>

/// The base of view models. One starts inactive and puts off the work that only a visible view needs;
/// whoever shows it sets it active.
class RxViewModel : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    bool active() const { return m_active.value(); }
    void setActive(bool active);

    /// Each also sends at once to a subscriber that finds the model in that state already.
    Stream<> didBecomeActive() const { return became(true); }
    Stream<> didBecomeInactive() const { return became(false); }

private:
    Stream<> became(bool state) const;

    Published<bool> m_active;
};
