#pragma once

#include "features/reader/model/BookReaderDelegate.h"

class PopupPanelViewController;
class PopupWindows;
class ReaderHost;

/// The menu of a picture in the page, which views it or puts it on a flashcard, and the badge that tells of
/// the menu. Owned by the reader's screen.
class FigureContextMenuCoordinator : public QObject, private LXMenuInteractionDelegate
{
    Q_OBJECT

public:
    explicit FigureContextMenuCoordinator(ReaderHost& host);
    ~FigureContextMenuCoordinator() override;

private:
    using Figure = BookReaderDelegate::SelectedImage;

    void showFigureMenu(const Figure& figure);
    QWidget* buildTopMenu(const Figure& figure);
    void showAddToFlashcardMenu(const Figure& figure);
    void backToFigureMenu();
    void fitTo(const QWidget* pane);
    void closeMenu();

    void hideMenuForInteraction() override { closeMenu(); }
    void showMenuWithUpdatedTargetRect(const QRect&) override {}
    void dismissMenu() override { closeMenu(); }

    ReaderHost& m_host;
    const bool m_offersFlashcards;
    QPointer<PopupWindows> m_popup;
    QPointer<PopupPanelViewController> m_panes;
};
