#pragma once

#include "core/AnalyticsLogger.h"

#include <exception>

/// An error on its way from a view model to the student.
struct ErrorMessage
{
    QString title;
    QString description;

    bool operator==(const ErrorMessage&) const = default;
};

/// An action was asked to run while it was not enabled.
class ActionNotEnabled : public std::exception
{
public:
    const char* what() const noexcept override { return "Not enabled"; }
};

/// What to tell of a failed action. Only the engine's errors have words for the student.
ErrorMessage errorMessage(const QString& title, const std::exception& error);

/// Any error by domain, code and description, for reports.
NonFatalError nonFatalError(const std::exception& error);
