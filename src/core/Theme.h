#pragma once

#include "platform/Published.h"

#include <QObject>

/// The values are those of the "Appearance" default.
enum class AppearanceChoice { System = 0, Light = 1, Dark = 2 };

/// The program's look: Fusion under our palette and font, light or dark. One for the process.
class Theme : public QObject
{
public:
    static Theme& shared();

    /// Sets the application's style, font and palette. From then on a change of appearance sets the
    /// palette again, which sends `QEvent::PaletteChange` and repaints every widget.
    void install();

    void setAppearance(AppearanceChoice choice);
    AppearanceChoice appearance() const { return m_choice; }

    /// The current answer of `isDarkAppearance()`, then each change; for whatever keeps a resolved colour.
    Stream<bool> isDark() const { return m_isDark.stored(); }

private:
    Theme();
    void update();

    AppearanceChoice m_choice = AppearanceChoice::System;
    bool m_desktopIsDark = false;
    bool m_isInstalled = false;
    Published<bool> m_isDark;
};
