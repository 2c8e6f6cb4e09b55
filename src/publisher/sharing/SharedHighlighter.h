#pragma once

#include <QJsonArray>
#include <QString>

namespace publisher {

/// They are numbered from 0. docs/publisher.md tells the last.
constexpr int highlighterColorCount = 10;

/// A public highlighter with all of its highlights, in the form that docs/publisher.md describes. A value.
struct SharedHighlighter
{
    // These keep only the known keys, and throw a Refusal for what is malformed.
    static SharedHighlighter from(const QJsonObject& json);
    static SharedHighlighter withoutHighlights(const QJsonObject& json);
    static QJsonObject checkedHighlight(const QJsonObject& json);

    QString label;
    int color = 0;
    QJsonArray highlights;

    bool operator==(const SharedHighlighter&) const = default;
};

/// Whom every account follows until it chooses not to. Nobody can sign in as the instructor.
struct Instructor
{
    QString email;
    QString firstName;
    QString lastName;
    SharedHighlighter highlighter;

    bool operator==(const Instructor&) const = default;
};

} // namespace publisher
