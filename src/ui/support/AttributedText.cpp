/*
 * Collects text together with the looks of its parts. Colours are resolved when `formats` is
 * called, so a change of appearance needs a new call.
 */
#include "ui/support/AttributedText.h"

AttributedText& AttributedText::append(const QString& text, const TextStyle& style)
{
    // Must come before the text grows: after "ab", a styled "cde" gets start 2 and length 3.
    if (style.font || style.color || !style.background.isClear())
        m_runs.append({int(m_text.size()), int(text.size()), style});
    m_text += text;
    return *this;
}

QList<QTextLayout::FormatRange> AttributedText::formats() const
{
    QList<QTextLayout::FormatRange> ranges;
    for (const auto& [start, length, style] : m_runs) {
        QTextCharFormat format;
        if (style.font)
            format.setFont(*style.font);
        if (style.color)
            format.setForeground(style.color->resolved());
        if (!style.background.isClear())
            format.setBackground(style.background.resolved());
        ranges.append({start, length, format});
    }
    return ranges;
}
