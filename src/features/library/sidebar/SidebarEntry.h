#pragma once

#include "ui/buttons/TwoLineButton.h"

/// A row of the sidebar: a page of the library, or something to do.
class SidebarEntry : public TwoLineButton
{
    Q_OBJECT

public:
    SidebarEntry(const QString& title, const QString& imageName, QWidget* parent = nullptr);

    void setSelected(bool selected) override;
};
