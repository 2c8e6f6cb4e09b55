#pragma once

#include "features/study/annotations/highlighters/SwatchButton.h"

/// A swatch of the filter bar or of its overflow, which shows only its highlighter's highlights.
class FilterSwatch : public SwatchButton
{
    Q_OBJECT

public:
    static constexpr int side = 36;

    explicit FilterSwatch(QWidget* parent = nullptr);

    void configure(const LXHighlighter& shown, bool isFiltering);

signals:
    void picked(LXHighlighter highlighter);

    /// Its highlighter while the pointer or the focus is on it, and then none.
    void pointedAt(std::optional<LXHighlighter> highlighter);
};
