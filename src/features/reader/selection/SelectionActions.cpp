/*
 * Carries out the choices made in the selection menu, on the subject that was stored when the menu
 * was built. Most actions split on whether that subject holds a highlight: if so they work through
 * its token, and otherwise they ask the reader view to act on its current selection. Panels and
 * settings are not opened here but asked for through the host's signals.
 */
#include "features/reader/selection/SelectionActions.h"

#include "clients/AppClient.h"
#include "core/AnalyticsLogger.h"
#include "core/AppConfiguration.h"
#include "features/common/Notifications.h"
#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/panels/ReaderHost.h"
#include "features/reader/selection/DefinitionView.h"
#include "features/reader/selection/HighlightCreations.h"
#include "praxion/ViewerBookViewController.h"

SelectionActions::SelectionActions(ReaderHost& host, MenuSubject subject)
    : m_host(host), m_view(host.reader.navigationProtocol), m_subject(std::move(subject))
{}

void SelectionActions::applyHighlighter(const LXHighlighter& highlighter) const
{
    const auto& highlight = m_subject.highlight;
    if (!highlight) {
        // The next call is not told which highlighter to use, so this one has to be active before
        // it.
        highlighter.makeActive();
        m_view.highlightSelectedText({});
    } else if (highlight->collection.getHighlighter(highlight->token) == highlighter) {
        m_host.highlighters.deleteHighlight(highlight->collection, highlight->token);
    } else if (m_host.highlighters.recolorHighlight(highlight->collection, highlight->token, highlighter)) {
        highlighter.makeActive();
    }
}

void SelectionActions::openHighlighterSettings() const
{
    logEvent(AnalyticsEvent::highlighter_settings, {{"lxbid", m_view.book()->id()}});
    emit m_host.preferencesWanted(PreferencesTab::Id::Highlighters);
}

void SelectionActions::addOrViewNote() const
{
    if (const auto& highlight = m_subject.highlight) {
        emit m_host.noteWanted(highlight->token, m_subject.targetRect.top(),
                               highlight->hasNoteText() ? NoteAction::View : NoteAction::Edit);
    } else {
        // A plain selection has no token to ask a note for, so the wish for one goes along as the
        // context of the new highlight.
        m_view.highlightSelectedText(HighlightCreations::noteContext, true);
    }
}

void SelectionActions::copyText() const
{
    if (m_subject.highlight)
        m_view.copyHighlightText(m_subject.highlight->token);
    else
        m_view.copySelectedText();
    showNotification(MyNotificationCategories::bookTextMsg, tr("Text Copied"),
                     tr("Selected text copied to clipboard"), m_host.reader.bookViewModel);
}

void SelectionActions::showDefinition() const
{
    logEvent(AnalyticsEvent::dictionary_lookup, {{"lxbid", m_view.book()->id()}});
    DefinitionView::present(&m_view, m_subject.targetRect, m_subject.text.trimmed());
}

void SelectionActions::searchEncyclopedia() const
{
    QUrl url(m_host.configuration.encyclopediaSite);
    url.setPath("/wiki/Special:Search");
    // QUrlQuery would leave "+" as it is, which a server reads as a space.
    url.setQuery("search=" + QUrl::toPercentEncoding(m_subject.text));
    // If no site is configured, the URL has a path and a query but no host, and nothing is opened.
    if (url.isValid() && !url.host().isEmpty())
        dependency<AppClient>().openExternalBrowser(url);
}

void SelectionActions::createFlashcard(const QString& deckUuid) const
{
    emit m_host.flashcardWanted(deckUuid, LXFlashcardContentRecord::text(m_subject.text));
}

void SelectionActions::startReadAloud() const
{
    // The start is optional; without one there is no place to read from, and the call does
    // nothing.
    if (m_subject.start)
        emit m_host.readAloudWanted(*m_subject.start);
}
