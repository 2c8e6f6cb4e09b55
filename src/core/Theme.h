#pragma once

/// Gives the application our look: Fusion under our palette and font. From then on a change of
/// `Appearance` sets the palette again, which sends `QEvent::PaletteChange` and repaints every widget.
/// Further calls do nothing.
void installTheme();
