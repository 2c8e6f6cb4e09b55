#pragma once

#include "ui/views/BasicView.h"

class TintedImageButton;
class TipBar;

/// The strip of image buttons over the page, with room for a tip between them. What the buttons do is the
/// business of its coordinator.
class BookToolbar : public BasicView
{
    Q_OBJECT

public:
    explicit BookToolbar(QWidget* parent = nullptr);

    /// Each is at rest until it is told to use its base image. Those for the trailing panels are hidden.
    TintedImageButton* const toggleTOCButton;
    TintedImageButton* const searchButton;
    TintedImageButton* const readerPreferencesButton;
    TintedImageButton* const workbookButton;
    TintedImageButton* const mentivaButton;
    TintedImageButton* const menuButton;
    TipBar* const tips;

    void updateContentsButton(bool isOpen);

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    TintedImageButton* makeButton(const QString& image, const QString& toolTip, const QString& name);
};
