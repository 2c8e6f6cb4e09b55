/*
 * Keeps the marks of spoken text, the page in view and the reader's saved place in step with the
 * voice. Each new text comes in through `mark`, which passes it to the renderer and, at a new
 * sentence, moves the place. The page itself moves only once the renderer reports the text out of
 * sight, under a ticket by which the follower knows its own move.
 */
#include "praxion/view/speech/SpeechFollower.h"

#include "praxion/view/Navigator.h"

SpeechFollower::SpeechFollower(ReaderContext& context, Navigator& navigator,
                               std::function<bool()> isPageInUse)
    : m_context(context), m_navigator(navigator)
{
    // It comes again with each word, so the page catches up.
    connect(context.renderer, &Renderer::spokenTextOutOfSight, this, [this, isPageInUse] {
        if (follows && !isMoving() && !isPageInUse())
            bringIntoSight();
    });
    connect(context.renderer, &Renderer::foldedChanged, this, &SpeechFollower::foldedChanged);
    // Connected after the navigator's own, so that the delegate still finds the move under way.
    connect(context.renderer, &Renderer::arrived, this, [this](const formats::Cfi&, int ticket) {
        // Arrival under a later ticket ends the wait too: with 7 awaited, 6 changes nothing, while
        // 7 or 8 clears it.
        if (ticket >= m_ticket)
            m_ticket = 0;
    });
    const auto notePage = [this] { m_pagePlace = m_navigator.location(); };
    connect(&navigator, &Navigator::moved, this, notePage);
    connect(context.renderer, &Renderer::scrolled, this, notePage);
}

LXBookLocation SpeechFollower::viewLocation() const
{
    // Before the navigator has a location, the one last kept in the book serves, and failing that
    // the start of the title.
    if (!m_navigator.location().isEmpty())
        return m_navigator.location();
    return m_context.book->lastLocation().value_or(m_context.location(m_context.renderer->traits().start));
}

void SpeechFollower::mark(const std::optional<SpokenText>& text)
{
    if (m_text == text)
        return;
    // Needs the old text, so it must come before the exchange below.
    if (!text && !m_isSettled)
        settle();
    const auto before = std::exchange(m_text, text);
    m_context.renderer->setSpokenText(text);
    m_isSettled = false;
    // With each sentence, so that the place outlasts whatever ends the program.
    if (follows && text && (!before || before->sentence != text->sentence))
        m_navigator.followReader(text->word.start);
}

void SpeechFollower::settle()
{
    if (!follows || !m_text)
        return;
    // Keeps `mark` from settling once more when the marks are taken away, until another text has
    // been marked.
    m_isSettled = true;
    m_navigator.followReader(m_text->word.start);
    emit settled(m_text->word.start);
}

void SpeechFollower::returnToPage()
{
    if (!follows || m_pagePlace.isEmpty())
        return;
    m_isSettled = true;
    m_navigator.followReader(m_pagePlace.cfi());
}

void SpeechFollower::bringIntoSight()
{
    if (m_text)
        m_ticket = m_navigator.go(m_context.location(m_text->word.start), LXNavigation::Cause::Speech).id;
}

bool SpeechFollower::isMoving() const
{
    // If the navigator has given out another ticket since, the move under way is no longer the
    // follower's.
    return m_ticket != 0 && m_ticket == m_navigator.lastTicket();
}

void SpeechFollower::close()
{
    // Set before the signal, so that whoever stops speech in answer already finds the view closed.
    m_isClosed = true;
    emit closed();
}
