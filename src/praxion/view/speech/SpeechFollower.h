#pragma once

#include "praxion/view/ReaderContext.h"

class Navigator;

/// Marks what is being spoken in a reader view, and moves the view and the reader's place after it. Owned by
/// the view; its speech controller holds it weakly.
class SpeechFollower : public QObject
{
    Q_OBJECT

public:
    /// `isPageInUse` tells whether the reader would lose what they are at, if the page moved.
    SpeechFollower(ReaderContext& context, Navigator& navigator, std::function<bool()> isPageInUse);

    LXBookLocation viewLocation() const;
    /// None if the view's location is as near as can be told.
    Job<std::optional<formats::Cfi>> firstLineInSight() { return m_context.renderer->firstLineInSight(); }

    /// None takes the marks away.
    void mark(const std::optional<SpokenText>& text);

    /// The reader is then where the voice is. A page that is in use moves later.
    bool follows = false;
    void bringIntoSight();
    /// The voice has paused, or the reader has only looked aside meanwhile.
    void settle();
    /// The title has been read to its end, so the last page is where to go on.
    void returnToPage();
    bool isMoving() const;
    const formats::FoldedText& folded() const { return m_context.renderer->folded(); }

    /// The view will never show the title again.
    void close();
    bool isClosed() const { return m_isClosed; }

signals:
    void foldedChanged();
    void settled(const formats::Cfi& place);
    void closed();

private:
    ReaderContext& m_context;
    Navigator& m_navigator;
    std::optional<SpokenText> m_text;
    bool m_isSettled = false;
    /// The reader's, as the view gave it.
    LXBookLocation m_pagePlace;
    /// Of the follower's move, until it has been reported.
    int m_ticket = 0;
    bool m_isClosed = false;
};
