#pragma once

#include "features/study/figures/model/FigureViewModel.h"
#include "ui/lists/LXCollectionViewItem.h"

class FlashcardPictureView;

/// A figure's thumbnail in the picker's grid, with a checkmark while it is the chosen one. It sends
/// `pressed`.
class FigureChooserCollectionViewItem : public LXCollectionViewItem
{
    Q_OBJECT

public:
    FigureChooserCollectionViewItem();

    void configure(const FigureViewModel& figure, bool isSelected);
    void updateSelection(bool isSelected);
    bool hasThumbnail() const;

    bool performAction() override;
    void prepareForReuse() override;

private:
    FlashcardPictureView* m_picture;
    QWidget* m_checkmark;
    QString m_name;
};
