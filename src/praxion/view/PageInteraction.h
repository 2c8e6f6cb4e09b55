#pragma once

#include "platform/Timer.h"
#include "praxion/view/ReaderContext.h"

class QInputMethodQueryEvent;

/// What the reader does to the page with the pointer or the caret, and what follows from it: the selection
/// and its menu, highlights, copying, and links that leave the title. Owned by the reader view.
class PageInteraction : public QObject
{
    Q_OBJECT

public:
    PageInteraction(ReaderContext& context, QWidget* view);

    QString selectionText() const;
    /// For a caret to go on with: it begins where the pointer did. None if it goes on overleaf.
    std::optional<formats::CfiRange> selectionAsMade() const;
    /// Where the selection begins or, if there is none, the highlight that was just made or clicked. None
    /// once the reader has gone on from it.
    Job<std::optional<LXBookLocation>> subjectInSight();
    void clearSelection();
    /// None if there is nothing to highlight, it has been highlighted before, or it could not be stored.
    std::optional<LXHighlightToken> highlightSelection(const QString& context, bool awaitsNote = false);
    /// As it was last reported, and so as the selection's menu offered it.
    void copySelection();
    /// As it stands at this moment, for a key that may follow at once. If there is none, the highlight that
    /// was just made or clicked, while it is in sight.
    void copyLatestSelection();
    /// For an event filter: tells the Edit menu whether there is something to copy.
    bool answer(QInputMethodQueryEvent& query) const;
    /// Says whether the title allows it.
    bool copy(const QString& text) const;
    void dismissMenu();
    void setHighlightAwaitingNote(std::optional<LXHighlightToken> token);

    /// Reported without a menu, which would take the keys that go on selecting.
    void selectByKeyboard(const std::optional<TextSelection>& selection);
    /// Says whether there is a selection to have one.
    bool offerSelectionMenu();
    /// In reading order.
    const QList<DrawnHighlight>& highlights() const { return m_highlights; }
    /// Of several that touch the range, the one that begins last.
    std::optional<DrawnHighlight> highlightOn(const formats::CfiRange& range) const;
    /// The reader has a menu up, holds a button, or writes a note beside its highlight.
    bool isUnderWay() const;

    bool highlightsAtOnce = false;

signals:
    /// The selection was made by the pointer, or cleared: `selectionAsMade`.
    void selectedOtherwise(const std::optional<formats::CfiRange>& range);

private:
    struct FastHighlight
    {
        LXHighlightToken token;
        formats::CfiRange range;
    };

    std::optional<formats::CfiRange> subject() const;
    QString latestSelectionText() const;
    void highlightAtOnce();
    std::optional<LXHighlightToken> ownHighlightOf(const formats::CfiRange& range) const;
    void draw(const LXHighlightCollection& highlights);
    void select(const std::optional<TextSelection>& selection);
    void reportImage(const ClickedImage& image);
    void reportLink(const QUrl& url);
    void reportTap(const QPointF& position);
    void endKeyboardSelection();
    LXPopupMenuLocation newMenu(const QRect& rect, std::optional<LXHighlightToken> highlight = {});
    void closeMenu();
    void followViewport();
    bool hasOnlySettled(const Viewport& viewport) const;
    void offerToMiddleButton();
    LXBookTextRange selectedRange() const;
    bool canHighlight() const;
    int copyLimit() const;

    ReaderContext& m_context;
    QWidget* m_view;
    QList<DrawnHighlight> m_highlights;
    std::optional<LXHighlightToken> m_awaitingNote;
    std::optional<TextSelection> m_selection;
    bool m_isSelectedByKeyboard = false;
    /// Also after the menu was closed, for as long as what it is about may still be meant.
    std::optional<LXPopupMenuLocation> m_menu;
    /// Stays as the margin opens for its note, which lays out the text anew and so ends the menu.
    std::optional<LXHighlightToken> m_highlightOfMenu;
    /// As it was when the menu's rectangle last held.
    Viewport m_menuViewport;
    ReaderSettings m_menuSettings;
    Timer m_scrollPause;
    std::optional<FastHighlight> m_wordBeforeThirdClick;
    Timer m_thirdClickWait;
};
