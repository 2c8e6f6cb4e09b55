#pragma once

#include "ui/support/AttributedText.h"

#include <QTextLayout>

class QPainter;

/// A text wrapped to a width and cut with an ellipsis after a number of lines: how the controls measure
/// and paint their texts. Most make it on the spot and throw it away; a label keeps its last one.
class TextBlock
{
public:
    static constexpr int anyWidth = 1 << 20;
    static constexpr int anyLines = 0;

    /// What lies beyond is never laid out, since that would take the main thread's time for what few see.
    static constexpr int longestText = 20'000;

    TextBlock(const AttributedText& text, const QFont& font, int width = anyWidth, int maxLines = anyLines);

    /// Whether a new block of the same would have the same lines.
    bool isFor(const AttributedText& text, const QFont& font, int width, int maxLines) const;

    /// Of the widest line.
    int width() const { return m_size.width(); }
    /// At least one line, also without text.
    int height() const { return m_size.height(); }
    QSize size() const { return m_size; }
    int lineCount() const { return m_layout.lineCount(); }
    int lineWidth(int line) const { return qRound(m_layout.lineAt(line).naturalTextWidth()); }

    /// What is left of the text, with its ellipsis.
    QString shownText() const { return m_layout.text(); }

    /// Runs without a colour of their own take `color`. Left and right swap with the painter's layout
    /// direction.
    void draw(QPainter& painter, const QRect& box, const QColor& color,
              Qt::Alignment alignment = Qt::AlignLeading | Qt::AlignVCenter) const;

private:
    void layOut(int width, int maxLines);
    void elideLastLine(int width, int maxLines);
    void cutAfter(QString kept);

    QString m_text;
    QList<QTextLayout::FormatRange> m_formats;
    int m_widthAllowed;
    int m_linesAllowed;
    bool m_isCut = false;

    QTextLayout m_layout;
    QSize m_size;
};
