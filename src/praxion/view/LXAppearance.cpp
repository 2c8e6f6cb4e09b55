/*
 * Changes one colour in the reader settings, chosen by key; the colour is stored as given, and the
 * other settings keep their values.
 */
#include "praxion/LXAppearance.h"

#include "praxion/view/ReaderSettings.h"

void LXAppearance::setColor(const QColor& color, Key key)
{
    edit(m_settings, [&](ReaderSettings& settings) {
        switch (key) {
        case Key::FixedLayoutSurround:
            settings.fixedLayoutSurround = color;
            break;
        case Key::PdfSurround:
            settings.pdfSurround = color;
            break;
        case Key::SearchTerm:
            settings.searchTerm = color;
            break;
        }
    });
}
