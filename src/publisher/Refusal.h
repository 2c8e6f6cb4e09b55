#pragma once

#include <QCoreApplication>
#include <QLoggingCategory>

#include <stdexcept>

namespace publisher {

Q_DECLARE_LOGGING_CATEGORY(serviceLog)

inline QString tr(const char* text)
{
    return QCoreApplication::translate("publisher", text);
}

/// Thrown to turn a request down. The message is a sentence fit to show a reader.
class Refusal : public std::runtime_error
{
public:
    struct Reason
    {
        int status;
        const char* name;
    };

    static constexpr Reason BadRequest{400, "bad_request"};
    static constexpr Reason Unauthorized{401, "unauthorized"};
    static constexpr Reason Forbidden{403, "forbidden"};
    static constexpr Reason NotLicensed{403, "not_licensed"};
    static constexpr Reason Expired{403, "expired"};
    static constexpr Reason PrintLimit{403, "print_limit"};
    static constexpr Reason CannotBorrow{403, "cannot_borrow"};
    static constexpr Reason VoicesForbidden{403, "voices_forbidden"};
    static constexpr Reason QuestionsForbidden{403, "questions_forbidden"};
    static constexpr Reason NotFound{404, "not_found"};
    static constexpr Reason InvalidCode{404, "invalid_code"};
    static constexpr Reason CodeUsed{409, "code_used"};
    static constexpr Reason EmailTaken{409, "email_taken"};
    static constexpr Reason Withdrawn{410, "withdrawn"};
    static constexpr Reason TooLarge{413, "too_large"};
    static constexpr Reason TooManyAttempts{429, "too_many_attempts"};
    static constexpr Reason Internal{500, "internal"};
    static constexpr Reason Unavailable{503, "unavailable"};

    /// `field` is the name of the one at fault, in a form.
    Refusal(Reason reason, const QString& message, QString field = {});

    /// What to say of any failure. One that is no Refusal is an internal problem, whose details go to the
    /// log.
    static Refusal of(const std::exception& failure);

    Reason reason() const { return m_reason; }
    QString message() const { return QString::fromUtf8(what()); }
    const QString& field() const { return m_field; }

private:
    Reason m_reason;
    QString m_field;
};

} // namespace publisher
