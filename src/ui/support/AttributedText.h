#pragma once

#include "core/DynamicColor.h"

#include <QFont>
#include <QTextLayout>

#include <optional>

/// How a run of text looks. What is left unset comes from the widget that shows it.
struct TextStyle
{
    std::optional<QFont> font = {};
    std::optional<DynamicColor> color = {};
    DynamicColor background = {};
};

/// Plain text in runs of different looks. Nothing in it is read as markup, so it may come from outside.
class AttributedText
{
public:
    AttributedText() = default;
    AttributedText(const QString& text, const TextStyle& style = {}) { append(text, style); }

    AttributedText& append(const QString& text, const TextStyle& style = {});

    const QString& text() const { return m_text; }
    bool isEmpty() const { return m_text.isEmpty(); }

    /// The runs in the colours of the current appearance.
    QList<QTextLayout::FormatRange> formats() const;

private:
    struct Run
    {
        int start;
        int length;
        TextStyle style;
    };

    QString m_text;
    QList<Run> m_runs;
};
