/*
 * Turns an exception into words for the student or into a report, choosing by its actual type
 * through dynamic_cast.
 */
#include "state/ErrorMessage.h"

#include "praxion/PraxionError.h"

ErrorMessage errorMessage(const QString& title, const std::exception& error)
{
    if (const auto* failure = dynamic_cast<const PraxionError*>(&error)) {
        const bool isLink = failure->kind() == PraxionError::Kind::Link;
        return {title, isLink ? debugDescription(failure->linkError()) : failure->message()};
    }
    // Exceptions of other types lose their own text here; nonFatalError keeps it for the reports.
    return {title, dynamic_cast<const ActionNotEnabled*>(&error) ? error.what() : "Unknown error"};
}

NonFatalError nonFatalError(const std::exception& error)
{
    if (const auto* failure = dynamic_cast<const PraxionError*>(&error))
        return {debugDescription(failure->domain()), failure->code(), failure->message()};
    return {"Application", 0, QString::fromUtf8(error.what())};
}
