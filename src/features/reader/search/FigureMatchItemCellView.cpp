/*
 * Builds the row for one figure that matched a search, with the term emphasised in its caption or
 * its alternative text. The constructor decides which of the two to show and starts loading the
 * thumbnail, which is laid out once it arrives. Later changes of width recompute the caption
 * snippet, but only in a row that shows the caption.
 */
#include "features/reader/search/FigureMatchItemCellView.h"

#include "features/reader/search/SearchResultsFigureButton.h"
#include "features/study/figures/model/FigureViewModel.h"
#include "features/study/searchresults/Emphasis.h"
#include "ui/images/LXImageHandler.h"
#include "ui/support/Fonts.h"
#include "ui/support/TextBlock.h"

#include <QResizeEvent>

namespace {

constexpr int maxLinesForCaption = 5;

} // namespace

FigureMatchItemCellView::FigureMatchItemCellView(const FigureViewModel& figure, const QString& pageLabel,
                                                 QString searchTerm)
    : m_content(new SearchResultsFigureButton), m_searchTerm(std::move(searchTerm))
{
    const QString title = figure.captionTitle();
    const QString body = figure.captionBody();
    const QString name = figure.name();
    setContent(m_content, name, pageLabel);
    setNames(name);

    // The caption body wins when both texts hold the term.
    if (containsTerm(figure.altText(), m_searchTerm) && !containsTerm(body, m_searchTerm)) {
        showAltText(figure.altText());
    } else {
        m_content->setAttributedTitle(emphasised(title, m_searchTerm));
        // Holding a value, even an empty one, is what lets resizeEvent refresh the caption. In the
        // other branch it stays unset, so the alternative text is not overwritten.
        m_caption = body;
        m_content->setCaption(emphasised(body, m_searchTerm), maxLinesForCaption);
    }
    if (const QString shown = m_content->accessibleDescription(); !shown.isEmpty() && shown != name)
        setAccessibleDescription(accessibleDescription() + ", " + shown);
    loadThumbnail(figure);
}

void FigureMatchItemCellView::showAltText(const QString& altText)
{
    HitStyle italic = HitStyle::standard();
    italic.plain.font = Fonts::helveticaItalic(13);
    italic.term.font = Fonts::helveticaBoldItalic(13);
    m_content->setCaption(emphasised(tr("Alt Text: [%1]").arg(altText), m_searchTerm, italic),
                          TextBlock::anyLines);
}

void FigureMatchItemCellView::resizeEvent(QResizeEvent* event)
{
    HitRow::resizeEvent(event);
    // The snippet is fitted to the width alone, so a change of height needs no new one.
    if (m_caption && event->size().width() != event->oldSize().width())
        refreshCaption();
}

void FigureMatchItemCellView::refreshCaption()
{
    const int width = m_content->columnWidth(m_content->width());
    m_content->setCaption(makeSearchSnippet(m_searchTerm, *m_caption, maxLinesForCaption, width),
                          maxLinesForCaption);
}

// The figure is taken by value because the coroutine may still be suspended when the constructor's
// reference is no longer valid.
Job<> FigureMatchItemCellView::loadThumbnail(FigureViewModel figure)
{
    if (const auto thumbnail = co_await figure.loadThumbnail())
        m_content->layoutFigureImage(co_await LXImageHandler::image(*thumbnail));
}
