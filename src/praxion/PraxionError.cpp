/*
 * Builds the engine's errors and the texts that go with them. The constructor is private, so each
 * error comes from a factory: auth() and taskFailed() take domain and code from the caller, while
 * link() and debug() set the domain themselves.
 */
#include "praxion/PraxionError.h"

#include <QCoreApplication>

QString debugDescription(LinkError error)
{
    switch (error) {
    case LinkError::NotSignedIn:
        return QCoreApplication::translate("LinkError", "Sign in to open this link.");
    case LinkError::NotAuthorized:
        return QCoreApplication::translate("LinkError", "This sign-in link was not accepted.");
    case LinkError::SignOutRefused:
        return QCoreApplication::translate("LinkError", "This link is for another account.");
    case LinkError::Invalid:
        break;
    }
    return QCoreApplication::translate("LinkError", "This link is not valid.");
}

QString debugDescription(LXTaskErrorDomainEnum domain)
{
    switch (domain) {
    case LXTaskErrorDomainEnum::Storage:
        return "Storage";
    case LXTaskErrorDomainEnum::Network:
        return "Network";
    case LXTaskErrorDomainEnum::Service:
        return "Service";
    case LXTaskErrorDomainEnum::Account:
        return "Account";
    case LXTaskErrorDomainEnum::Content:
        return "Content";
    }
    return "Unknown";
}

// The message is kept as UTF-8 so that what() can hand out a pointer to it, which is valid only as
// long as the error and its message last.
PraxionError::PraxionError(Kind kind, LXTaskErrorDomainEnum domain, qint32 code, const QString& message)
    : m_kind(kind), m_domain(domain), m_code(code), m_message(message.toUtf8())
{}

PraxionError PraxionError::auth(LXTaskErrorDomainEnum domain, qint32 code, const QString& message)
{
    return {Kind::Auth, domain, code, message};
}

PraxionError PraxionError::taskFailed(LXTaskErrorDomainEnum domain, qint32 code, const QString& message)
{
    return {Kind::TaskFailed, domain, code, message};
}

PraxionError PraxionError::link(LinkError error)
{
    // The reason travels as the code, from which linkError() restores it: SignOutRefused is stored
    // as 3. Such codes are not values of Code.
    return {Kind::Link, LXTaskErrorDomainEnum::Account, qint32(error), ::debugDescription(error)};
}

PraxionError PraxionError::debug(const QString& message)
{
    return {Kind::Debug, LXTaskErrorDomainEnum::Content, 0, message};
}

QString PraxionError::debugDescription() const
{
    // One arg() call fills all three places, so a "%1" inside the message is left alone. A full
    // disk ends in "(Storage - 1000)".
    return QString("%1 (%2 - %3)").arg(message(), ::debugDescription(m_domain), QString::number(m_code));
}
