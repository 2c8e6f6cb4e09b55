#pragma once

#include "features/study/figures/model/FigureListViewModel.h"

#include <QWidget>

class BasicLabel;
class FigurePickerViewControllerDataSource;
class LXCollectionView;
class QLayout;

/// The content of the sheet in which one of a title's figures is chosen for a card. Made for one showing.
class FlashcardFigurePickerViewController : public QWidget
{
    Q_OBJECT

public:
    /// It opens at the chapter that `location` is in.
    FlashcardFigurePickerViewController(const QList<FiguresInTOCItem>& figures,
                                        const LXBookLocation& location);

signals:
    /// Sent once the sheet has ended.
    void figureChosen(const FigureViewModel& figure);

protected:
    void showEvent(QShowEvent* event) override;

private:
    QLayout* makeTip();
    QLayout* makeButtons();
    void addToCard();

    LXCollectionView* m_grid;
    FigurePickerViewControllerDataSource* m_source;
    BasicLabel* m_errorLabel;
    std::optional<int> m_startingSection;
};
