#pragma once

#include "features/common/CommandTable.h"
#include "features/common/WindowManaging.h"
#include "features/study/figures/model/FigureViewModel.h"
#include "platform/Job.h"
#include "ui/views/BasicView.h"

class FigureDescriptionViewController;
class FigureScrollView;
class FigureToolbar;
class FigureViewViewController;
class QSplitter;

/// The figure viewer: shows one of a title's pictures large, with its caption, and steps through the title's
/// figures. The content of a tab or window, which owns it. It needs no reader.
class FigureViewerViewController : public BasicView
{
    Q_OBJECT

public:
    /// A picture in the title, which need not be among its figures.
    struct Subject
    {
        LXBookLocation imageLocation;
        QString imagePath;
        QString altText;
    };

    FigureViewerViewController(WindowManaging& windows, BookViewModelPtr book, Subject subject,
                               QWidget* parent = nullptr);

protected:
    bool event(QEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    void layOut();
    void offerCommands();
    void bindKeys();
    void greet();

    void setFigures(const QList<FigureViewModel>& figures);
    bool canStep(int distance) const;
    void step(int distance);
    void updateSteps();
    Job<> loadPicture(bool isStep);
    Job<QByteArray> loadImageData();
    void updateCaptions();
    void showInBook();
    void closeViewer();

    WindowManaging& m_windows;
    const BookViewModelPtr m_book;
    FigureViewViewController* const m_imagePane;
    FigureScrollView& m_figure;
    FigureDescriptionViewController* const m_descriptionPane;
    FigureToolbar* const m_toolbar;
    QSplitter* const m_splitView;
    CommandTable m_commands{this};

    /// What was last asked for, which may still be on its way.
    Subject m_subject;
    QList<FigureViewModel> m_figures;
    std::optional<qsizetype> m_figureIndex;
    LatestJob<> m_loading;
    bool m_isMissing = false;
    bool m_hasGreeted = false;
};
