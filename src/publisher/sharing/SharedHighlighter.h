#pragma once

#include <QJsonArray>
#include <QString>

namespace publisher {

/// A public highlighter with all of its highlights, in the form that docs/publisher.md describes. A value.
struct SharedHighlighter
{
    /// Keeps only the known keys. Throws a Refusal for a malformed one.
    static SharedHighlighter from(const QJsonObject& json);

    QString label;
    int color = 0;
    QJsonArray highlights;
};

/// Whom every new account follows. Nobody can sign in as the instructor.
struct Instructor
{
    QString email;
    QString firstName;
    QString lastName;
    SharedHighlighter highlighter;
};

} // namespace publisher
