#pragma once

#include <QString>

#include <stdexcept>

namespace formats {

/// Thrown when a file can't be read as a title. The message is a sentence fit to show a reader.
class FormatError : public std::runtime_error
{
public:
    explicit FormatError(const QString& message) : std::runtime_error(message.toStdString()) {}

    QString message() const { return QString::fromUtf8(what()); }
};

} // namespace formats
