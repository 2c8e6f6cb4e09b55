#pragma once

#include <QColor>

struct ReaderSettings;
template <class T>
class Published;

/// The colours that a reader view adds to a title's own. Owned by the view.
class LXAppearance
{
public:
    enum class Key {
        FixedLayoutSurround = 4, ///< around the pages of a fixed-layout EPUB
        PdfSurround = 5,         ///< around the pages of a PDF
        SearchTerm = 8,
    };

    explicit LXAppearance(Published<ReaderSettings>& settings) : m_settings(settings) {}

    void setColor(const QColor& color, Key key);

private:
    Published<ReaderSettings>& m_settings;
};
