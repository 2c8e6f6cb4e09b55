#pragma once

#include "platform/Timer.h"
#include "praxion/view/ReaderContext.h"

/// What the reader does to the page with the pointer, and what follows from it: the selection and
/// its menu, highlights, copying, and links that leave the title. Owned by the reader view.
class PageInteraction : public QObject
{
public:
    PageInteraction(ReaderContext& context, QWidget* view);

    QString selectionText() const;
    void clearSelection();
    void highlightSelection(const QString& context);
    void copySelection();
    void copy(const QString& text) const;
    void dismissMenu();

    bool highlightsAtOnce = false;

private:
    void draw(const LXHighlightCollection& highlights);
    void select(const std::optional<TextSelection>& selection);
    void reportImage(const ClickedImage& image);
    void reportLink(const QUrl& url);
    void reportTap(const QPointF& position);
    LXPopupMenuLocation newMenu(const QRect& rect);
    void followViewport();
    void limitPrimarySelection();
    LXBookTextRange selectedRange() const;
    bool canHighlight() const;
    int copyLimit() const;

    ReaderContext& m_context;
    QWidget* m_view;
    std::optional<TextSelection> m_selection;
    std::optional<LXPopupMenuLocation> m_menu;
    /// As it was when the menu's rectangle last held.
    Viewport m_menuViewport;
    Timer m_scrollPause;
};
