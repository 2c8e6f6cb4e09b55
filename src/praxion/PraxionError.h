#pragma once

#include "praxion/PraxionEnums.h"

#include <QString>

#include <exception>

/// Why a link could not be followed.
enum class LinkError { NotSignedIn, Invalid, NotAuthorized, SignOutRefused };

QString debugDescription(LinkError error);
QString debugDescription(LXTaskErrorDomainEnum domain);

/// What the engine throws. Its message is a sentence for the student, free of secrets.
class PraxionError : public std::exception
{
public:
    enum class Kind { Auth, TaskFailed, Link, Debug };

    enum Code : qint32 {
        DiskFull = 1000,
        WriteFailed,
        StoreDamaged,
        NotFound,
        Unreachable = 2000,
        BadAnswer,
        Interrupted,
        UnsafeAddress,
        NotSignedIn = 3000,
        NotOnDevice = 4000,
        Unreadable,
        DownloadDamaged,
    };

    /// The service did not accept who the user claims to be.
    static PraxionError auth(LXTaskErrorDomainEnum domain, qint32 code, const QString& message);
    static PraxionError taskFailed(LXTaskErrorDomainEnum domain, qint32 code, const QString& message);
    static PraxionError link(LinkError error);
    static PraxionError debug(const QString& message);

    Kind kind() const { return m_kind; }
    LXTaskErrorDomainEnum domain() const { return m_domain; }
    qint32 code() const { return m_code; }
    QString message() const { return QString::fromUtf8(m_message); }

    /// Meaningful for `Kind::Link` alone.
    LinkError linkError() const { return LinkError(m_code); }

    bool isDiskFull() const { return m_domain == LXTaskErrorDomainEnum::Storage && m_code == DiskFull; }

    /// The message, followed by the domain and the code.
    QString debugDescription() const;

    const char* what() const noexcept override { return m_message.constData(); }

private:
    PraxionError(Kind kind, LXTaskErrorDomainEnum domain, qint32 code, const QString& message);

    Kind m_kind;
    LXTaskErrorDomainEnum m_domain;
    qint32 m_code;
    QByteArray m_message;
};
