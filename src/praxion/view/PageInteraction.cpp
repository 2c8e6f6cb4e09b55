/*
 * Passes on to the delegate what the reader does on the page: selecting, highlighting, and
 * clicking links, images and highlights. There is at most one selection and one menu at a time.
 * select() takes the page's selections and selectByKeyboard() those of the caret, and
 * m_isSelectedByKeyboard tells which kind is held, as the renderer has no knowledge of the second.
 * Stored highlights reach the page through draw(), on whose list the searches for a highlight
 * work. An open menu is hidden and moved by followViewport(), and text bound for the clipboard is
 * first cut to the title's copy limit.
 */
#include "praxion/view/PageInteraction.h"

#include "formats/text/VisibleRuns.h"
#include "platform/Addresses.h"
#include "praxion/LXAppConfig.h"
#include "praxion/LXHighlightCollection.h"
#include "praxion/LXLink.h"
#include "praxion/PraxionSession.h"
#include "praxion/annotations/TitleAnnotations.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QInputMethodQueryEvent>

namespace {

constexpr auto scrollPause = 200ms;

/// A copy limit counts pages, each taken to hold this many characters.
constexpr qsizetype charactersOnAPage = 2000;

QString withinLimit(QString text, int pages)
{
    // A negative number means no limit, and 0 leaves nothing. With 2 pages the first 4000 UTF-16
    // units remain.
    if (pages >= 0)
        text.truncate(pages * charactersOnAPage);
    // The cut may fall within a surrogate pair, and its first half alone is not a character.
    if (!text.isEmpty() && text.back().isHighSurrogate())
        text.chop(1);
    return text;
}

/// Other programs don't find a word that has ligatures or soft hyphens in it.
QString asTyped(QString text)
{
    text.remove(QChar::SoftHyphen);
    // Runs from the end, because a ligature can turn into several characters, as the one for "fi"
    // becomes two. The positions still to be visited then don't shift.
    for (qsizetype at = text.size() - 1; at >= 0; --at) {
        if (formats::isLigature(text[at]))
            text.replace(at, 1, text[at].decomposition());
    }
    return text;
}

/// Whatever is passed on may be handed to the desktop, which would open files and shares as well.
bool isSafeToOpen(const QUrl& url)
{
    return url.isValid()
           && (isForBrowserOrMail(url)
               || LXLink::schemesOf(*PraxionSession::appConfig()).contains(url.scheme()));
}

} // namespace

PageInteraction::PageInteraction(ReaderContext& context, QWidget* view) : m_context(context), m_view(view)
{
    const Renderer* renderer = context.renderer;
    connect(renderer, &Renderer::selectionChanged, this,
            [this](const std::optional<TextSelection>& selection) {
                // An empty report from the page must not end a selection made by keyboard, which
                // the page never had.
                if (selection || !m_isSelectedByKeyboard)
                    select(selection);
            });
    connect(renderer, &Renderer::copied, this, &PageInteraction::copy);
    connect(renderer, &Renderer::imageClicked, this, &PageInteraction::reportImage);
    connect(renderer, &Renderer::outerLinkClicked, this, &PageInteraction::reportLink);
    connect(renderer, &Renderer::deadLinkClicked, this, [this] { m_context.delegate().foundDeadLink(); });
    connect(renderer, &Renderer::nothingSelected, this,
            [this] { m_context.delegate().foundNothingToSelect(); });
    connect(renderer, &Renderer::tapped, this, &PageInteraction::reportTap);
    connect(renderer, &Renderer::viewportChanged, this, &PageInteraction::followViewport);
    connect(renderer, &Renderer::highlightClicked, this,
            [this](LXHighlightToken token, const QRect& rect, bool onNoteIcon) {
                endKeyboardSelection();
                m_context.delegate().highlightSelected(token, newMenu(rect, token), onNoteIcon);
            });
    connect(
        QGuiApplication::clipboard(), &QClipboard::selectionChanged, this,
        [this] {
            // Leaves the selection alone if it belongs to another program, or if the focus is
            // outside this view.
            if (QGuiApplication::clipboard()->ownsSelection()
                && m_view->isAncestorOf(QApplication::focusWidget()))
                offerToMiddleButton();
        },
        Qt::QueuedConnection);

    context.book->observeHighlights().subscribe(this, [this](const auto& highlights) { draw(highlights); });
}

QString PageInteraction::selectionText() const
{
    // In a PDF that allows no copying, the words are withheld from the caller as well.
    const bool isWithheld = m_context.book->contentKind() == LXContentKindEnum::Pdf && copyLimit() == 0;
    return m_selection && !isWithheld ? m_selection->text : QString();
}

std::optional<formats::CfiRange> PageInteraction::selectionAsMade() const
{
    if (!m_selection)
        return std::nullopt;
    const auto& [start, end] = m_selection->range;
    if (start.spineIndex() != end.spineIndex())
        return std::nullopt;
    // The ends are swapped for a selection made backwards, so the first of them may lie after the
    // second.
    return m_selection->isBackward ? formats::CfiRange{end, start} : m_selection->range;
}

Job<std::optional<LXBookLocation>> PageInteraction::subjectInSight()
{
    // Fixed before the wait, so the answer is about this range even if the reader selects
    // something else meanwhile.
    const std::optional<formats::CfiRange> range = subject();
    if (!range)
        co_return std::nullopt;
    const TextSelection shown = co_await m_context.renderer->describe(*range);
    co_return shown.rect.intersects(m_view->rect()) ? std::optional(m_context.location(range->start))
                                                    : std::nullopt;
}

std::optional<formats::CfiRange> PageInteraction::subject() const
{
    // A selection goes before the highlight whose menu was opened last.
    if (m_selection)
        return m_selection->range;
    const auto highlight = std::ranges::find_if(
        m_highlights, [this](const DrawnHighlight& each) { return each.token == m_highlightOfMenu; });
    return highlight == m_highlights.end() ? std::nullopt : std::optional(highlight->range);
}

void PageInteraction::clearSelection()
{
    m_context.renderer->clearSelection();
    // Needed besides the renderer's own report, which is ignored while the selection is one made
    // by keyboard.
    select(std::nullopt);
    emit selectedOtherwise(std::nullopt); // the caret may have selected what has no words on the page
}

std::optional<LXHighlightToken> PageInteraction::highlightSelection(const QString& context, bool awaitsNote)
{
    if (!m_selection || !canHighlight())
        return std::nullopt;
    // Taken now, since clearSelection() drops both sources. The menu's rectangle comes first
    // because it has been moved along with the page, while that of the selection is still where it
    // was made.
    const QRect rect = m_menu ? m_menu->targetRect() : m_selection->rect;
    // A range that already has a highlight of the reader's own gets the menu of that one, and
    // nothing is stored twice. The caller receives no token then.
    if (const auto former = ownHighlightOf(m_selection->range)) {
        clearSelection();
        m_context.delegate().highlightRepeated(*former, context, newMenu(rect, former));
        return std::nullopt;
    }
    // The selection is still needed here, and it also stays in place if storing fails, so that the
    // reader can try again.
    const auto token = m_context.book->createHighlight(selectedRange(), m_selection->text, awaitsNote);
    if (!token) {
        m_context.delegate().highlightFailed();
        return std::nullopt;
    }
    // Has to come before newMenu(), because clearing the selection dismisses whatever menu is
    // open.
    clearSelection();
    m_context.delegate().highlightCreated(*token, context, newMenu(rect, token));
    return token;
}

/// Earlier releases made several of the same words. The last is the one in sight.
std::optional<LXHighlightToken> PageInteraction::ownHighlightOf(const formats::CfiRange& range) const
{
    const LXHighlightCollection highlights = m_context.book->highlights();
    const auto found =
        std::find_if(m_highlights.rbegin(), m_highlights.rend(), [&](const DrawnHighlight& each) {
            return each.range == range && !highlights.isSubscribed(each.token);
        });
    return found == m_highlights.rend() ? std::nullopt : std::optional(found->token);
}

/// A third click means the paragraph, in place of the word that the second has highlighted.
void PageInteraction::highlightAtOnce()
{
    // A copy, as highlightSelection() clears the selection.
    const formats::CfiRange range = m_selection->range;
    const auto added = highlightSelection("fasthighlight");
    // An empty result above can mean a failure or a range that was highlighted before. Looking the
    // range up tells the two apart.
    const auto present = ownHighlightOf(range); // none if it could not be stored
    const auto word = m_wordBeforeThirdClick;
    if (!present || (word && word->token == *present))
        return;
    // The word goes only if it lies wholly within the new range. A double click on another word
    // leaves the first highlight standing.
    if (word && range.start <= word->range.start && word->range.end <= range.end)
        m_context.book->highlights().remove(word->token);
    // Only a highlight made by this very click may be replaced by the next. One that was there
    // before is remembered as nothing and so stays.
    m_wordBeforeThirdClick = added ? std::optional(FastHighlight{*added, range}) : std::nullopt;
    // With a double-click interval of 400 ms, the word can be replaced for 800 ms.
    m_thirdClickWait.start(2ms * QApplication::doubleClickInterval(),
                           [this] { m_wordBeforeThirdClick.reset(); });
}

void PageInteraction::copySelection()
{
    if (m_selection)
        copy(m_selection->text);
}

/// The page knows nothing of what is selected by keyboard or was just highlighted. It answers only if it has
/// something newer.
void PageInteraction::copyLatestSelection()
{
    if (m_isSelectedByKeyboard || !m_selection)
        copy(latestSelectionText());
    m_context.renderer->copySelection();
}

QString PageInteraction::latestSelectionText() const
{
    if (m_selection)
        return m_selection->text;
    // The highlight counts only while its menu is open and the target is in view. Otherwise a copy
    // would take words that the reader no longer sees.
    const bool isInSight = m_highlightOfMenu && m_menu && m_view->rect().intersects(m_menu->targetRect());
    return isInSight ? m_context.book->highlights().getSelectionText(*m_highlightOfMenu) : QString();
}

bool PageInteraction::answer(QInputMethodQueryEvent& query) const
{
    // Answers only a query for the selection and nothing else. One that asks for more values at
    // once is left to the caller.
    if (query.queries() != Qt::ImCurrentSelection)
        return false;
    query.setValue(Qt::ImCurrentSelection, withinLimit(latestSelectionText(), copyLimit()));
    return true;
}

bool PageInteraction::copy(const QString& text) const
{
    const QString allowed = withinLimit(text, copyLimit());
    // If the limit leaves nothing, the clipboard keeps what it had, and the caller learns of it by
    // the result.
    if (!allowed.isEmpty())
        QGuiApplication::clipboard()->setText(asTyped(allowed));
    return !allowed.isEmpty();
}

void PageInteraction::dismissMenu()
{
    // closeMenu() by itself keeps this token, so that subject() still finds the highlight after a
    // new layout has closed the menu.
    m_highlightOfMenu.reset();
    closeMenu();
}

void PageInteraction::closeMenu()
{
    // The timer's handler uses m_menu without a test, so it must be stopped before the menu goes.
    m_scrollPause.stop();
    // Emptied before the delegate is called, which finds no menu left if it calls back in here.
    if (const auto menu = std::exchange(m_menu, std::nullopt))
        menu->dismiss();
}

void PageInteraction::setHighlightAwaitingNote(std::optional<LXHighlightToken> token)
{
    // Drawn again because the highlight that awaits a note is shown as having one, though none is
    // stored yet.
    if (std::exchange(m_awaitingNote, token) != token)
        draw(m_context.book->highlights());
}

void PageInteraction::draw(const LXHighlightCollection& highlights)
{
    m_highlights.clear();
    m_highlights.reserve(highlights.tokens().size());
    QHash<QString, std::pair<QColor, QColor>> colors; // thousands of highlights share a few highlighters
    // The order of the tokens is kept in m_highlights. highlightOn() and ownHighlightOf() search
    // from the end and so prefer the last of several.
    for (const LXHighlightToken token : highlights.tokens()) {
        if (!highlights.isAnchored(token))
            continue;
        const HighlightRecord& record = *highlights.record(token);
        auto color = colors.constFind(record.highlighterGuid);
        if (color == colors.constEnd())
            color = colors.insert(record.highlighterGuid, {QColor(highlights.getHexColor(token)),
                                                           QColor(highlights.getDarkHexColor(token))});
        m_highlights.append({token,
                             {record.range.startLocation.cfi(), record.range.endLocation.cfi()},
                             color->first,
                             color->second,
                             token == m_awaitingNote || !record.note.isEmpty()});
    }
    m_context.renderer->setHighlights(m_highlights);
}

void PageInteraction::select(const std::optional<TextSelection>& selection)
{
    if (!selection && !m_selection)
        return;
    // Stored before anyone is told, since the calls below read it.
    m_selection = selection;
    m_isSelectedByKeyboard = false;
    if (m_selection)
        offerToMiddleButton();
    dismissMenu();
    emit selectedOtherwise(selectionAsMade());
    // Highlighting at once comes back into this method by way of clearSelection(), this time with
    // nothing selected. Without a rectangle there is no spot for a menu, so the delegate gets the
    // range alone.
    if (!m_selection)
        m_context.delegate().selectionChanged(false, false, std::nullopt, std::nullopt);
    else if (highlightsAtOnce && m_selection->isByPointer && canHighlight())
        highlightAtOnce();
    else if (m_selection->rect.isEmpty()) // a quick hand has turned the page meanwhile
        m_context.delegate().selectionChanged(true, true, std::nullopt, selectedRange());
    else // also in a side-loaded title, whose menu has more to offer than highlights
        offerSelectionMenu();
}

// In contrast to select(), this sends no selectedOtherwise and opens no menu. offerSelectionMenu()
// opens one when asked.
void PageInteraction::selectByKeyboard(const std::optional<TextSelection>& selection)
{
    if (!selection && !m_selection)
        return;
    // The same range again only refreshes the stored details. The menu stays open, and a selection
    // that came from the page still counts as the page's.
    const bool isTheSame = selection && m_selection && selection->range == m_selection->range;
    const bool wasOnThePage = m_selection && !m_isSelectedByKeyboard;
    m_selection = selection;
    if (isTheSame)
        return;
    // Set before the renderer is told to clear its own selection. Its empty report would otherwise
    // discard the one just stored.
    m_isSelectedByKeyboard = selection.has_value();
    dismissMenu();
    if (wasOnThePage)
        m_context.renderer->clearSelection();
    m_context.delegate().selectionChanged(m_isSelectedByKeyboard, m_isSelectedByKeyboard, std::nullopt,
                                          selection ? std::optional(selectedRange()) : std::nullopt);
}

bool PageInteraction::offerSelectionMenu()
{
    if (!m_selection)
        return false;
    const LXBookTextRange range = selectedRange();
    m_context.delegate().selectionChanged(true, true, newMenu(m_selection->rect), range);
    return true;
}

std::optional<DrawnHighlight> PageInteraction::highlightOn(const formats::CfiRange& range) const
{
    // Ranges that merely touch count as meeting, such as 10 to 20 and 20 to 30. A caret at either
    // edge of a highlight is therefore on it.
    const auto found =
        std::find_if(m_highlights.rbegin(), m_highlights.rend(), [&](const DrawnHighlight& each) {
            return each.range.start <= range.end && range.start <= each.range.end;
        });
    return found == m_highlights.rend() ? std::nullopt : std::optional(*found);
}

bool PageInteraction::isUnderWay() const
{
    // A pressed mouse button counts as well, whatever it was pressed for.
    return m_awaitingNote || (m_menu && m_menu->isInUse()) || QGuiApplication::mouseButtons() != Qt::NoButton;
}

void PageInteraction::reportImage(const ClickedImage& image)
{
    endKeyboardSelection();
    const LXBookLocation location = m_context.location(image.place);
    if (image.isDoubleClick)
        m_context.delegate().imageDoubleClicked(location, image.path);
    // Also then, since the second click has closed the menu of the first.
    m_context.delegate().imageSelected(location, image.path, image.altText, newMenu(image.rect));
}

void PageInteraction::reportLink(const QUrl& url)
{
    if (isSafeToOpen(url))
        m_context.delegate().open(url);
}

void PageInteraction::reportTap(const QPointF& position)
{
    endKeyboardSelection();
    dismissMenu();
    // The delegate gets the tap both within the view and within the content. At an offset of 900,
    // a tap at a height of 120 is at 1020 in the content.
    const Viewport viewport = m_context.renderer->viewport();
    m_context.delegate().unhandledContentTap();
    m_context.delegate().unhandledContentTapWithLocation(position, m_view->size(), position + viewport.offset,
                                                         viewport.contentSize);
}

/// The renderer ends only its own when the page is clicked.
void PageInteraction::endKeyboardSelection()
{
    if (m_isSelectedByKeyboard)
        clearSelection();
}

LXPopupMenuLocation PageInteraction::newMenu(const QRect& rect, std::optional<LXHighlightToken> highlight)
{
    // Comes first, because it also resets m_highlightOfMenu, which is set right after.
    dismissMenu();
    m_highlightOfMenu = highlight;
    // The viewport and settings at the time of opening are what followViewport() measures later
    // changes against.
    m_menuViewport = m_context.renderer->viewport();
    m_menuSettings = m_context.settings.value();
    return m_menu.emplace(m_view, rect);
}

void PageInteraction::followViewport()
{
    if (!m_menu)
        return;
    const Viewport viewport = m_context.renderer->viewport();
    if (viewport.contentSize != m_menuViewport.contentSize) {
        // After a new layout the words are somewhere else and the target rectangle is of no more
        // use, so the menu is closed and not just hidden.
        if (!hasOnlySettled(viewport))
            return closeMenu();
        // During a pause the old viewport must stay, as the distance is measured from it in the
        // end.
        if (!m_scrollPause.isActive())
            m_menuViewport = viewport;
    }
    // While a pause runs, even a return to the old offset has to go on. The handler would
    // otherwise keep the viewport from halfway and put the menu in the wrong place.
    if (viewport.offset == m_menuViewport.offset && !m_scrollPause.isActive())
        return;

    // A further move starts the pause anew with its own viewport, so the menu returns once, after
    // the last of them.
    m_scrollPause.start(scrollPause, [this, viewport] {
        // The whole way since the menu was last placed. From an offset of 100 to one of 160 this
        // gives -60, and the target moves up by 60.
        const QPointF distance = std::exchange(m_menuViewport, viewport).offset - viewport.offset;
        LXPopupMenuLocation(*m_menu).showMovedBy(distance.toPoint());
    });
    // Called on a copy, which keeps the shared state alive if the delegate closes the menu
    // meanwhile and m_menu is emptied.
    LXPopupMenuLocation(*m_menu).hideForInteraction();
}

/// Flowing text changes its length as formulas and pictures come in, while the words in view stay put.
bool PageInteraction::hasOnlySettled(const Viewport& viewport) const
{
    // An empty page size stands for flowing text. The settings are compared too, because a change
    // there can move the words while the width stays the same.
    return viewport.pageSize.isEmpty() && viewport.contentSize.width() == m_menuViewport.contentSize.width()
           && m_context.settings.value() == m_menuSettings;
}

/// What the middle button pastes is what would be copied. The web engine offers its own text, which lacks
/// formulas and knows no limit.
void PageInteraction::offerToMiddleButton()
{
    QClipboard* clipboard = QGuiApplication::clipboard();
    // Without a selection of our own, the text already on offer is cut and respelled in its place.
    const QString text = clipboard->text(QClipboard::Selection);
    const QString allowed = asTyped(withinLimit(m_selection ? m_selection->text : text, copyLimit()));
    // Setting the text reports a change of the clipboard, which leads back here. The comparison
    // ends that round, and the test for support spares platforms without such a clipboard.
    if (allowed != text && clipboard->supportsSelection())
        clipboard->setText(allowed, QClipboard::Selection);
}

LXBookTextRange PageInteraction::selectedRange() const
{
    // Needs a selection; the callers make sure of one beforehand.
    return {m_context.location(m_selection->range.start), m_context.location(m_selection->range.end)};
}

bool PageInteraction::canHighlight() const
{
    return !m_context.book->isSideLoaded();
}

int PageInteraction::copyLimit() const
{
    // A book without metadata counts as having a limit of 0, so nothing can be copied from it.
    const MetadataPtr metadata = m_context.book->metadata();
    return metadata ? metadata->getCopyLimit() : 0;
}
