#include "features/library/sidebar/SidebarEntry.h"

#include "core/Colors.h"
#include "ui/support/Fonts.h"

SidebarEntry::SidebarEntry(const QString& title, const QString& imageName, QWidget* parent)
    : TwoLineButton(title, parent)
{
    setImage(imageName);
    setHorizontalPadding(12);
    SidebarEntry::setSelected(false);
}

void SidebarEntry::setSelected(bool selected)
{
    TwoLineButton::setSelected(selected);
    if (selected)
        return setFont(Fonts::medium(14));

    // Only the page on show is filled, so that the pointer's row is never taken for it.
    setBackgroundColor(Colors::clear);
    setTextColor(Colors::cloud9);
    setMouseOverBackgroundColor(Colors::ThemeColor1A);
    setMouseOverTextColor(Colors::PaletteBrandSecondary);
}
