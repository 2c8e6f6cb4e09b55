/*
 * Takes the place of the shared logger's active back end while it lives, and puts the earlier one
 * back when it is destroyed.
 */
#include "core/support/AnalyticsRecorder.h"

// The pointer's deleter does nothing, because the logger must not delete a recorder that belongs
// to the test.
AnalyticsRecorder::AnalyticsRecorder()
    : m_previous(std::exchange(AnalyticsLogger::shared().m_activeLogger,
                               {static_cast<AnalyticsLoggerType*>(this), [](auto*) {}}))
{}

AnalyticsRecorder::~AnalyticsRecorder()
{
    AnalyticsLogger::shared().m_activeLogger = m_previous;
}

QList<QVariantMap> AnalyticsRecorder::sent(AnalyticsEvent event) const
{
    QList<QVariantMap> found;
    for (const auto& [name, parameters] : events) {
        if (name == event)
            found << parameters;
    }
    return found;
}
