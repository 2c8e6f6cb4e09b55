#pragma once

#include <QString>

#include <stdexcept>

/// Why a reader view could not be made for a title.
class BookOpenError : public std::runtime_error
{
public:
    enum class Kind {
        NotDownloaded,
        RetiredFormat,
        AppTooOld,
        AppTooOldForVersion,
        Corrupted,
        FileMissing,
        Other, ///< `message` says what
    };

    explicit BookOpenError(Kind kind, const QString& message = {})
        : std::runtime_error(message.toStdString()), m_kind(kind)
    {}

    Kind kind() const { return m_kind; }
    QString message() const { return QString::fromUtf8(what()); }

private:
    Kind m_kind;
};
