/*
 * Carries zoom and colour between the stored state of a book and the reader's view. On
 * construction it restores the zoom, then listens for the end of zoom gestures and for changes of
 * the program's appearance. Current sizes are read from the view, while changes go through the
 * reader's settings.
 */
#include "features/reader/PagePresentation.h"

#include "features/readermodel/ReaderViewModel.h"
#include "platform/Appearance.h"

namespace {

constexpr int stepsInRange = 10;

} // namespace

PagePresentation::PagePresentation(ReaderViewModel& reader)
    : m_reader(reader), m_bookState(reader.bookViewModel->bookid)
{
    restoreZoom();
    reader.bookReaderDelegate.didEndScrollZooming.subscribe(this, [this] { storeScale(); });
    Appearance::shared().dark.subscribe(this, [this](bool isDark) { applyBackgroundColor(isDark); });
}

bool PagePresentation::canStepSize(Step step) const
{
    const ViewerBookViewController& view = m_reader.navigationProtocol;
    // Text that can be resized takes precedence, here and in `stepSize`, so that a button is
    // enabled for the same size that it changes.
    if (view.canResizeText())
        return view.textSize() != (step == Step::Larger ? view.maxTextSize() : view.minTextSize());
    return step == Step::Larger ? view.scale() < view.maxScale() : view.scale() > view.minScale();
}

void PagePresentation::stepSize(Step step)
{
    const ViewerBookViewController& view = m_reader.navigationProtocol;
    if (view.canResizeText()) {
        // A range of 8 to 40 gives a stride of 3. A range narrower than ten would give 0 in whole
        // numbers and the step would do nothing, hence the minimum of 1. The value of `Step`, -1
        // or 1, sets the direction.
        const int stride = std::max(1, (view.maxTextSize() - view.minTextSize()) / stepsInRange);
        m_reader.settings.setTextSize(view.textSize() + int(step) * stride);
    } else {
        const double stride = (view.maxScale() - view.minScale()) / stepsInRange;
        m_reader.settings.setScale(view.scale() + int(step) * stride);
        storeScale();
    }
}

void PagePresentation::restoreZoom()
{
    if (!m_reader.navigationProtocol.canScale())
        return;
    // A missing scale and a stored 0 both count as no scale. The page is then fitted to its width
    // if that was stored for the book, and to its height otherwise.
    if (const double scale = m_bookState.getBookScale().value_or(0); scale > 0)
        m_reader.settings.setScale(scale);
    else if (m_bookState.isFitWidth().value_or(false))
        m_reader.settings.fitToWidth();
    else
        m_reader.settings.fitToHeight();
}

void PagePresentation::storeScale()
{
    m_bookState.setBookScale(m_reader.navigationProtocol.scale());
}

void PagePresentation::applyBackgroundColor(bool isDark)
{
    // A book that does not follow the display keeps its colour when the appearance changes.
    if (m_bookState.followDisplayForBackgroundColor())
        m_reader.settings.applyContentMode(isDark ? LXBookContentModeEnum::Night
                                                  : LXBookContentModeEnum::Day);
}
