#pragma once

#include "features/reader/model/BookReaderDelegate.h"
#include "features/reader/selection/MenuSubject.h"
#include "platform/Timer.h"

class PopupWindows;
class QKeyEvent;
class QMouseEvent;
class QWheelEvent;
class ReaderHost;
class ViewerBookViewController;

/// Decides when and where the menu of a selection or a highlight opens, and takes it down. One gesture may
/// be reported several times; the menu opens once, for the last report. Owned by the reader's screen.
class ContextMenuCoordinator : public QObject, private LXMenuInteractionDelegate
{
    Q_OBJECT

public:
    explicit ContextMenuCoordinator(ReaderHost& host);
    ~ContextMenuCoordinator() override;

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    struct Request
    {
        LXPopupMenuLocation location;
        MenuSubject subject;
    };

    void handleSelectionChange(const BookReaderDelegate::Selection& selection);
    void queueHighlightMenu(const BookReaderDelegate::SelectedHighlight& selected);
    void queue(const Request& request, std::chrono::milliseconds wait);
    void showContextMenu();
    void cancelSelection();
    bool takeKeyAhead(const QKeyEvent& key);
    bool extendSelection(QKeyEvent& key);
    void pressPage(const QMouseEvent& press);
    void scrollPage(const QWheelEvent& wheel);

    void hideMenuForInteraction() override;
    void showMenuWithUpdatedTargetRect(const QRect& rect) override;
    /// Leaves the selection as it is, since what is pressed next may be about it.
    void dismissMenu() override;

    ReaderHost& m_host;
    ViewerBookViewController& m_view;
    std::optional<LXBookTextRange> m_selectedRange;
    /// Waiting, shown, or hidden while the page scrolls.
    std::optional<Request> m_request;
    Timer m_pendingTimer;
    QPointer<PopupWindows> m_popup;
};
