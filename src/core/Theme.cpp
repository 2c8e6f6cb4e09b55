/*
 * Sets the application's style, fonts and colours, and keeps the colours in step with the light or
 * dark appearance. installTheme does the one-time work and subscribes applyPalette to the dark
 * setting. On a change, applyPalette builds a new palette from the dynamic colours, hands it to
 * the application and the tooltips, and repaints the widgets.
 */
#include "core/Theme.h"

#include "core/Colors.h"
#include "core/FlatStyle.h"
#include "platform/Appearance.h"

#include <QApplication>
#include <QDir>
#include <QFontDatabase>
#include <QPalette>
#include <QToolTip>
#include <QWidget>

namespace {

void addInterfaceFonts()
{
    for (const QFileInfo& file : QDir(":/fonts").entryInfoList())
        QFontDatabase::addApplicationFont(file.filePath());
}

QFont interfaceFont(int pixelSize)
{
    QFont font;
    // With some hundred families installed, Qt doesn't come to the emoji by itself.
    font.setFamilies({"Pellora Sans", "Noto Color Emoji"});
    font.setStyleHint(QFont::SansSerif);
    font.setPixelSize(pixelSize);
    return font;
}

QPalette currentPalette()
{
    using namespace Colors;
    constexpr std::pair<QPalette::ColorRole, DynamicColor> roles[] = {
        {QPalette::Window, PaletteDefaultBackground},
        {QPalette::WindowText, PaletteBrightText},
        {QPalette::Base, PaletteAllOnes},
        {QPalette::AlternateBase, PaletteTOCBackground},
        {QPalette::Text, PaletteBrightText},
        {QPalette::PlaceholderText, PaletteUnselectedButton},
        {QPalette::Button, cloud1},
        {QPalette::ButtonText, PaletteBrightText},
        {QPalette::BrightText, PaletteAllOnes},
        {QPalette::Highlight, PaletteBrandPrimary},
        {QPalette::HighlightedText, PaletteAllOnes},
        {QPalette::Link, PaletteLinkText},
        {QPalette::LinkVisited, PaletteLinkText},
        {QPalette::ToolTipBase, cloud1},
        {QPalette::ToolTipText, PaletteBrightText},
        {QPalette::Light, DynamicColor::opaque(0xFFFFFF, 0x404549)},
        {QPalette::Midlight, cloud3},
        {QPalette::Mid, separator},
        {QPalette::Dark, controlBorder},
        {QPalette::Shadow, PaletteDropShadow},
    };
    QPalette palette;
    for (const auto& [role, color] : roles)
        palette.setColor(role, color);
    // Has to follow the loop above: setColor without a group writes the disabled group too and
    // would overwrite these.
    for (const auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText, QPalette::Highlight})
        palette.setColor(QPalette::Disabled, role, disabledText);
    return palette;
}

void applyPalette()
{
    const QPalette palette = currentPalette();
    QApplication::setPalette(palette);
    // Tooltips keep a palette of their own, which the application's doesn't replace.
    QToolTip::setPalette(palette);
    // A widget with a palette of its own hears nothing of the application's.
    for (QWidget* widget : QApplication::allWidgets())
        widget->update();
}

} // namespace

bool isDarkAppearance()
{
    return Appearance::shared().dark.value();
}

void installTheme()
{
    static bool isInstalled = false;
    // The exchange returns the old value, so the first call sees false and goes on, and later ones
    // leave here. The flag is a plain bool: call this from the GUI thread, as the calls below
    // require anyway.
    if (std::exchange(isInstalled, true))
        return;
    // Comes before setFont, so that the bundled family is known when the application's font asks
    // for it by name.
    addInterfaceFonts();
    // The application takes ownership of the style.
    QApplication::setStyle(new FlatStyle);
    QApplication::setFont(interfaceFont(13));
    QToolTip::setFont(interfaceFont(12));
    Appearance::shared().dark.subscribe(qApp, applyPalette);
}
