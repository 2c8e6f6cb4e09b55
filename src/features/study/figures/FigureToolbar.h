#pragma once

#include <QPointer>
#include <QWidget>

class BasicButton;
class FigureScrollView;
class Popovers;

/// The figure viewer's Zoom Out, Zoom In and Help.
class FigureToolbar : public QWidget
{
    Q_OBJECT

public:
    /// `figure` lasts as long as the toolbar.
    explicit FigureToolbar(FigureScrollView& figure, QWidget* parent = nullptr);

    /// Opens the keyboard help, or closes it if it is open.
    void toggleHelp();

private:
    void updateZoomItems();

    FigureScrollView& m_figure;
    BasicButton* const m_zoomOutItem;
    BasicButton* const m_zoomInItem;
    BasicButton* const m_helpItem;
    QPointer<Popovers> m_currentPopup;
};
