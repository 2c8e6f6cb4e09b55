#pragma once

#include "features/study/figures/model/FigureViewModel.h"
#include "platform/Job.h"
#include "praxion/Book.h"
#include "state/RxViewModel.h"

/// The figures under one entry of the table of contents.
struct FiguresInTOCItem
{
    /// `headings` are in reading order. Those without a figure are left out.
    static QList<FiguresInTOCItem> group(const LXFigureCollection& figures,
                                         const LXTableOfContentsCollection& toc,
                                         const QList<LXTableOfContentsToken>& headings);

    QString title;
    /// Where the entry begins.
    std::optional<LXBookLocation> location;
    QList<FigureViewModel> figures;
};

/// All of a title's figures, loaded when it becomes active. The title's child view model.
class FigureListViewModel : public RxViewModel
{
    Q_OBJECT

public:
    explicit FigureListViewModel(BookPtr book);

    Published<bool> isLoading;

    /// Both are in reading order.
    Published<QList<FigureViewModel>> items;
    Published<QList<FiguresInTOCItem>> figuresByChapter;

private:
    Job<> load();
    Job<std::optional<LXFigureCollection>> loadFigures();
    Job<> groupFiguresByChapter(LXFigureCollection figures);

    BookPtr m_book;
};
