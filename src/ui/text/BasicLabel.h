#pragma once

#include "ui/support/AttributedText.h"
#include "ui/support/Surface.h"

#include <QLabel>

class CountedClick;
class TextBlock;

/// Text that is read and not edited, always shown as it was written. With a line limit it wraps, gives
/// way to a narrow layout and ends in an ellipsis.
class BasicLabel : public QLabel
{
    Q_OBJECT

public:
    explicit BasicLabel(QWidget* parent = nullptr);
    ~BasicLabel() override;
    explicit BasicLabel(const QString& text, QWidget* parent = nullptr);
    BasicLabel(const QString& text, const QFont& font, DynamicColor color, QWidget* parent = nullptr);

    void setTextColor(DynamicColor color);

    /// Painted behind the text; `setContentsMargins` gives the padding.
    void setSurface(const Surface& surface);

    /// 0, the default, for no limit.
    void setMaxLines(int lines);

    /// Wraps like a label with a line limit: also within a word, such as a file's name, that is wider than
    /// the label. The looks last until the text is set to something else.
    void setAttributedText(const AttributedText& text);

    /// From now on clicks send `pressed`. Until then they go to the view behind the label.
    void makePressable();

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;
    int heightForWidth(int width) const override;

public slots:
    void takeAction() { emit pressed(); }

signals:
    void pressed();
    void focusChange(bool focused);

protected:
    bool event(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

    /// How many lines are painted; 0 for all.
    virtual int visibleLines() const { return m_maxLines; }
    const TextBlock& textBlock(int width, int lines) const;

private:
    bool hasRuns() const { return !m_runs.isEmpty() && m_runs.text() == text(); }
    bool laysOutItself() const { return hasRuns() || visibleLines() > 0; }
    bool runsAgainstLayout() const;
    void paintOnLayoutSide(QPainter& painter) const;
    void applyTextColor();

    Surface m_surface;
    AttributedText m_runs;
    std::optional<DynamicColor> m_textColor;
    CountedClick* m_click = nullptr;
    int m_maxLines = 0;
    mutable std::unique_ptr<TextBlock> m_block; // laying it out is most of the work of a label
};
