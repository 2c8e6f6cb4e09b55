/*
 * Keeps the context that picks a client's value and the reporter that hears of issues, both as
 * plain variables without a lock.
 */
#include "platform/Dependencies.h"

#include <QDebug>

namespace {

DependencyContext currentContext = DependencyContext::Live;
Dependencies::IssueReporter issueReporter;

} // namespace

DependencyContext Dependencies::context()
{
    return currentContext;
}

void Dependencies::setContext(DependencyContext context)
{
    currentContext = context;
}

void Dependencies::reportIssue(const QString& message)
{
    // An empty reporter brings the warning back.
    if (issueReporter)
        issueReporter(message);
    else
        qWarning().noquote() << message;
}

void Dependencies::setIssueReporter(IssueReporter reporter)
{
    issueReporter = std::move(reporter);
}
