/*
 * Reads and changes the text format in the reader settings, and says which font families and page
 * colour stand for a choice. The controls keep no format of their own: getters read m_settings and
 * setters edit it, so a change made there by others shows here at once. Line height and margins
 * are brought into range before they are stored, so a getter may answer something other than what
 * was set.
 */
#include "praxion/LXBookContentControls.h"

#include "praxion/view/ReaderSettings.h"

namespace {

// Out of range means the nearest bound, not a refusal: 2.5 is stored as 2.
float validLineHeight(float lineHeight)
{
    return std::clamp(lineHeight, 1.0f, 2.0f);
}

float validMargin(float margin)
{
    return std::clamp(margin, 1.0f, 5.0f);
}

} // namespace

// The families are in order of preference and end with a generic one. Default gives an empty list,
// so callers must be ready for no family at all.
QStringList fontFamilies(LXBookFontEnum font)
{
    switch (font) {
    case LXBookFontEnum::Default:
        break;
    case LXBookFontEnum::SansSerif:
        return {"Liberation Sans", "sans-serif"};
    case LXBookFontEnum::OldStyle:
        return {"P052", "Liberation Serif", "serif"};
    case LXBookFontEnum::Modern:
        return {"C059", "DejaVu Serif", "serif"};
    case LXBookFontEnum::Humanist:
        return {"Noto Sans", "DejaVu Sans", "sans-serif"};
    case LXBookFontEnum::Monospace:
        return {"DejaVu Sans Mono", "monospace"};
    case LXBookFontEnum::OpenDyslexic:
        return {"OpenDyslexic", "sans-serif"};
    }
    return {};
}

// Day has no colour of its own here and gets the white at the end.
QColor pageColor(LXBookContentModeEnum mode)
{
    switch (mode) {
    case LXBookContentModeEnum::Day:
        break;
    case LXBookContentModeEnum::Night:
        return QColor(0x2f2f38);
    case LXBookContentModeEnum::Sepia:
        return QColor(0xe7dcd1);
    case LXBookContentModeEnum::Cyan:
        return QColor(0xd8e8f0);
    }
    return Qt::white;
}

// Making the controls already resets the format, so whatever format the settings held before is
// lost.
LXBookContentControls::LXBookContentControls(Published<ReaderSettings>& settings, bool isPublishedInPages)
    : m_settings(settings), m_isPublishedInPages(isPublishedInPages)
{
    resetAllToDefault();
}

LXBookFontEnum LXBookContentControls::getFont() const
{
    return m_settings.value().format.font;
}

void LXBookContentControls::setFont(LXBookFontEnum font)
{
    edit(m_settings, [=](ReaderSettings& settings) { settings.format.font = font; });
}

LXBookContentModeEnum LXBookContentControls::getMode() const
{
    return m_settings.value().format.mode;
}

void LXBookContentControls::setMode(LXBookContentModeEnum mode)
{
    edit(m_settings, [=](ReaderSettings& settings) { settings.format.mode = mode; });
}

float LXBookContentControls::getLineHeight() const
{
    return m_settings.value().format.lineHeight;
}

void LXBookContentControls::setLineHeight(float lineHeight)
{
    edit(m_settings,
         [=](ReaderSettings& settings) { settings.format.lineHeight = validLineHeight(lineHeight); });
}

float LXBookContentControls::getPageMargin() const
{
    return m_settings.value().format.pageMargin;
}

void LXBookContentControls::setPageMargin(float margin)
{
    edit(m_settings, [=](ReaderSettings& settings) { settings.format.pageMargin = validMargin(margin); });
}

bool LXBookContentControls::isViewPaginated() const
{
    return m_settings.value().format.isPaginated;
}

void LXBookContentControls::setPaginatedView(bool paginated)
{
    edit(m_settings, [=](ReaderSettings& settings) { settings.format.isPaginated = paginated; });
}

void LXBookContentControls::setPaginationColumnsMode(LXPaginationColumnsModeEnum mode)
{
    edit(m_settings, [=](ReaderSettings& settings) { settings.format.columns = mode; });
}

// Negative margins become 0, and there is no upper bound: (-4, 20) is stored as 0 and 20.
void LXBookContentControls::setVerticalPageMargins(int top, int bottom)
{
    edit(m_settings, [=](ReaderSettings& settings) {
        settings.format.topMargin = std::max(0, top);
        settings.format.bottomMargin = std::max(0, bottom);
    });
}

// Applies the same limits as the single setters, in one edit. Columns and the top and bottom
// margins stay as they are.
void LXBookContentControls::setAll(LXBookFontEnum font, float lineHeight, float pageMargin,
                                   LXBookContentModeEnum mode, bool paginated)
{
    edit(m_settings, [=](ReaderSettings& settings) {
        settings.format.font = font;
        settings.format.lineHeight = validLineHeight(lineHeight);
        settings.format.pageMargin = validMargin(pageMargin);
        settings.format.mode = mode;
        settings.format.isPaginated = paginated;
    });
}

// Replaces the whole format, so columns and vertical margins go back to their defaults too. Only
// pagination depends on the title. Settings outside the format, such as the colours, are kept.
void LXBookContentControls::resetAllToDefault()
{
    edit(m_settings,
         [this](ReaderSettings& settings) { settings.format = {.isPaginated = m_isPublishedInPages}; });
}
