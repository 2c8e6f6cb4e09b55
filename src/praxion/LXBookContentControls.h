#pragma once

#include <QColor>
#include <QStringList>

struct ReaderSettings;
template <class T>
class Published;

enum class LXBookFontEnum { Default, SansSerif, OldStyle, Modern, Humanist, Monospace, OpenDyslexic };

enum class LXBookContentModeEnum { Day, Night, Sepia, Cyan };

enum class LXPaginationColumnsModeEnum { Automatic, One, Two };

/// The families that stand for `font`, best first; none for the title's own.
QStringList fontFamilies(LXBookFontEnum font);

QColor pageColor(LXBookContentModeEnum mode);

/// How reflowable text is set. Owned by the reader view. Getters show a change at once, and until
/// one is made they give the publisher's format: its own font, line height 1, margin 1, day, and
/// scrolled unless it asks for pages.
class LXBookContentControls
{
public:
    LXBookContentControls(Published<ReaderSettings>& settings, bool isPublishedInPages);

    /// Whether the title has a publisher's format to go back to, as every EPUB has.
    bool areContentControlsEnabled() const { return true; }

    LXBookFontEnum getFont() const;
    void setFont(LXBookFontEnum font);

    LXBookContentModeEnum getMode() const;
    void setMode(LXBookContentModeEnum mode);

    /// From 1, the publisher's spacing, to 2, the widest.
    float getLineHeight() const;
    void setLineHeight(float lineHeight);

    /// From 1, the narrowest, to 5.
    float getPageMargin() const;
    void setPageMargin(float margin);

    /// Paginated text always turns by whole spreads, and never scrolls.
    bool isViewPaginated() const;
    void setPaginatedView(bool paginated);
    /// A view too narrow for two columns shows one.
    void setPaginationColumnsMode(LXPaginationColumnsModeEnum mode);

    /// In pixels, on top of the view's own.
    void setVerticalPageMargins(int top, int bottom);

    void setAll(LXBookFontEnum font, float lineHeight, float pageMargin, LXBookContentModeEnum mode,
                bool paginated);
    /// Leaves the text size alone.
    void resetAllToDefault();

private:
    Published<ReaderSettings>& m_settings;
    const bool m_isPublishedInPages;
};
