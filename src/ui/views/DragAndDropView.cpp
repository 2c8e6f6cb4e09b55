/*
 * Puts the same question, `answer`, at each stage of a drag, so that what is shown on entry and
 * what is taken on the drop follow one rule. The veil goes up on entry if the answer is yes and
 * comes down when the drag leaves or drops. Its visibility is also the state that
 * `isReceivingDrag` reports.
 */
#include "ui/views/DragAndDropView.h"

#include "core/Colors.h"
#include "platform/Scheduler.h"
#include "ui/support/Accessibility.h"

#include <QDropEvent>
#include <QMetaMethod>
#include <QMimeData>
#include <QMimeDatabase>

namespace {

constexpr double opacityUnderDrag = 0.3;
constexpr qreal borderWidth = 10;

QList<QUrl> epubFilesIn(const QMimeData& dragged)
{
    QList<QUrl> files = dragged.urls();
    // Goes by the file's name without reading its contents, which keeps it cheap enough for each
    // move of a drag. Of book.epub and notes.txt, the first stays.
    files.removeIf([](const QUrl& url) {
        const QMimeType type =
            QMimeDatabase().mimeTypeForFile(url.toLocalFile(), QMimeDatabase::MatchExtension);
        return !url.isLocalFile() || !type.inherits("application/epub+zip");
    });
    return files;
}

} // namespace

DragAndDropView::DragAndDropView(QWidget* parent) : BasicView(parent), m_veil(new BasicView(this))
{
    setAcceptDrops(true);

    // A veil in the window's colour looks like an opacity effect, without redrawing all beneath it.
    m_veil->setBackgroundColor(Colors::PaletteDefaultBackground.withAlpha(1 - opacityUnderDrag));
    m_veil->setBorder(Colors::PaletteUnselectedButton.withAlpha(opacityUnderDrag), borderWidth);
    // Keeps the veil from coming between the pointer and the views beneath it.
    m_veil->setAttribute(Qt::WA_TransparentForMouseEvents);
    setAccessibilityHidden(m_veil);
    m_veil->hide();
}

bool DragAndDropView::shouldAllowDrag(const QMimeData& dragged) const
{
    // One EPUB file is enough to allow a mixed drag; the others are filtered out again on the
    // drop.
    return !m_disabled && isSignalConnected(QMetaMethod::fromSignal(&DragAndDropView::openDroppedFiles))
           && !epubFilesIn(dragged).isEmpty();
}

/// Always as a copy: a move would have the file manager delete the student's file.
bool DragAndDropView::answer(QDropEvent& event) const
{
    const bool allowed =
        event.possibleActions().testFlag(Qt::CopyAction) && shouldAllowDrag(*event.mimeData());
    event.setDropAction(Qt::CopyAction);
    event.setAccepted(allowed);
    return allowed;
}

void DragAndDropView::dragEnterEvent(QDragEnterEvent* event)
{
    // No layout sizes the veil, so it is fitted to the view at each entry, and raised above
    // children added since.
    m_veil->setGeometry(rect());
    m_veil->raise();
    m_veil->setVisible(answer(*event));
}

void DragAndDropView::dragMoveEvent(QDragMoveEvent* event)
{
    answer(*event);
}

void DragAndDropView::dragLeaveEvent(QDragLeaveEvent*)
{
    m_veil->hide();
}

void DragAndDropView::dropEvent(QDropEvent* event)
{
    m_veil->hide();
    // The files are copied out now, because the event and its data do not outlive this handler.
    if (answer(*event))
        callSoon(this, [this, files = epubFilesIn(*event->mimeData())] { emit openDroppedFiles(files); });
}
