/*
 * Loads a book picture and paints a placeholder, or a white ground, beneath it.
 */
#include "features/study/flashcards/rows/FlashcardPictureView.h"

#include "core/Colors.h"
#include "ui/support/Icons.h"

#include <QPainter>
#include <QStyle>

namespace {

constexpr QSize placeholderSize{32, 32};

} // namespace

FlashcardPictureView::FlashcardPictureView(QWidget* parent) : BasicImageView(parent)
{
    // The picture's own size is ignored, so a large one cannot stretch the card.
    setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
    // Lets presses through to the card's face below.
    setAttribute(Qt::WA_TransparentForMouseEvents);
}

void FlashcardPictureView::load(Task<QPixmap> picture)
{
    // Cancels the earlier load, so that it cannot replace the newer picture.
    clear();
    m_load = showWhenLoaded(std::move(picture));
}

void FlashcardPictureView::clear()
{
    m_load.cancel();
    setImage(QPixmap());
}

Job<> FlashcardPictureView::showWhenLoaded(Task<QPixmap> picture)
{
    setImage(co_await std::move(picture));
}

void FlashcardPictureView::paintEvent(QPaintEvent* event)
{
    QPainter painter(this);
    if (image().isNull())
        paintIcon(painter, QStyle::alignedRect(layoutDirection(), Qt::AlignCenter, placeholderSize, rect()),
                  "icon_tab_figures", Colors::cloud5);
    else
        painter.fillRect(imageRect(), Colors::colorFFFFFF.resolved());
    // Must end before the base class paints, since a widget takes one active painter at a time.
    painter.end();
    BasicImageView::paintEvent(event);
}
