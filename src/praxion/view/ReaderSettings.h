#pragma once

#include "platform/Published.h"
#include "praxion/LXBookContentControls.h"

/// Every choice about how a title is shown. The view publishes one value; a renderer takes from it
/// what applies. All numbers are in range.
struct ReaderSettings
{
    enum class Fit { None, Width, Height };

    static constexpr int minTextSize = 1;
    static constexpr int maxTextSize = 11;
    static constexpr double minScale = 0.25;
    static constexpr double maxScale = 4;

    /// What "reset to the publisher's format" undoes.
    struct Format
    {
        LXBookFontEnum font = LXBookFontEnum::Default;
        LXBookContentModeEnum mode = LXBookContentModeEnum::Day;
        float lineHeight = 1;
        float pageMargin = 1;
        bool isPaginated = false;
        LXPaginationColumnsModeEnum columns = LXPaginationColumnsModeEnum::Automatic;
        int topMargin = 0;
        int bottomMargin = 0;

        bool operator==(const Format&) const = default;
    };

    /// Ends fitting. What lies at `around` in the view stays there, or else the reader's place does.
    void setScale(double wanted, const std::optional<QPointF>& around = std::nullopt)
    {
        fit = Fit::None;
        scale = std::clamp(wanted, minScale, maxScale);
        scaledAround = around;
    }

    Format format;
    int textSize = 4;
    double overscroll = 0;

    /// `Height` shows the whole page or spread. `scale` counts only with `None`.
    Fit fit = Fit::Height;
    double scale = 1;
    std::optional<QPointF> scaledAround;
    /// Never both.
    bool facingPages = false;
    bool continuousScroll = false;

    bool hidesVerticalBar = false;
    bool hidesHorizontalBar = false;
    bool showsNoteIcons = true;
    bool swipesVertically = false;
    QString imageOptionsLabel;
    /// A screen reader has the text layer, and would hear the page's own text as stray labels.
    bool isReadByCaret = false;

    QColor fixedLayoutSurround = Qt::white;
    QColor pdfSurround = Qt::white;
    QColor searchTerm = QColor(0xf4ed75);

    bool operator==(const ReaderSettings&) const = default;
};

/// Publishes the settings as `change` leaves them, if it changes anything.
inline void edit(Published<ReaderSettings>& settings, const std::function<void(ReaderSettings&)>& change)
{
    ReaderSettings changed = settings.value();
    change(changed);
    if (changed != settings.value())
        settings.set(std::move(changed));
}
