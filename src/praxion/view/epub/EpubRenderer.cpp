/*
 * Shows an EPUB by trading messages with a script inside a web page. Setters store what the script
 * must know and send it on, and startScript() sends the stored state again whenever a script
 * reports ready, be it the first or one after a crash. In the other direction, receive() sorts the
 * script's messages into signals, answers to its questions, and replies to requests made here. A
 * move carries a ticket that stays in m_ticket until the script reports arrival, and messages
 * about older moves must not overwrite the newer destination. When the page's process dies,
 * recover() empties open requests, counts the crash and reloads the page, until repeated crashes
 * make it give up.
 */
#include "praxion/view/epub/EpubRenderer.h"

#include "formats/DrawingPath.h"
#include "formats/Href.h"
#include "platform/web/WebEngine.h"
#include "praxion/search/SearchQuery.h"
#include "praxion/view/Printing.h"
#include "praxion/view/epub/BookPage.h"
#include "praxion/view/epub/EpubPrinting.h"
#include "praxion/view/epub/PageMessages.h"
#include "praxion/view/epub/PageScript.h"
#include "praxion/view/epub/PageWatch.h"

#include <QJsonArray>
#include <QStackedLayout>
#include <QWebEngineView>

namespace {

/// As in page/FixedStage.ts.
constexpr int pagePadding = 16;
// Taken off the width alone in scale(), as a column beside the page.
constexpr int scrollBarWidth = 12;

/// A page that kills its process this often within the time is given up.
constexpr int crashesToGiveUp = 3;
// Each crash starts this timer in recover(), and when it runs out the count goes back to zero.
constexpr auto crashMemory = 30s;

// A title counts as fixed if its package says so or if all its items are fixed, but continuous
// scrolling needs all of them fixed. A fixed package with one flowing item is thus neither
// reflowable nor continuous. An empty spine passes `all_of`, so it counts as fixed and continuous.
Renderer::Traits traitsOf(const formats::Package& package)
{
    const auto& spine = package.spine;
    const bool isAllFixed = std::ranges::all_of(spine, isFixedPage);
    const bool isFixed = isAllFixed || package.layout == formats::Layout::Fixed;
    const auto canFace = [](const auto& item) {
        return isFixedPage(item) && item.spread != formats::Spread::None;
    };
    // Reading starts at the first linear item, so for a non-linear cover followed by a linear
    // chapter it starts at 1. With no linear item it starts at 0.
    const auto first = std::ranges::find_if(spine, &formats::SpineItem::isLinear);
    return {.isReflowable = !isFixed,
            .asksForPages = !isFixed && package.asksForPages,
            .canFacePages = isFixed && std::ranges::any_of(spine, canFace),
            .canScrollContinuously = isAllFixed,
            .isRightToLeft = package.isRightToLeft,
            .start = formats::Cfi(first == spine.end() ? 0 : int(first - spine.begin()))};
}

/// They are marked where the search finds them.
QJsonArray locateTerms(const SearchQuery& query, const formats::SectionContent& section)
{
    // Each passage is searched by itself, so a term that runs from one passage into the next isn't
    // found. Its positions turn offsets in the text into places in the document.
    QJsonArray found;
    for (const formats::Passage& passage : section.passages) {
        for (const TextSpan& term : query.findIn(passage.text))
            found.append(toJson(passage.positions.rangeOf(term.start, term.end)));
    }
    return found;
}

} // namespace

// The members are set up in the order of their declaration: the page comes first because the site
// needs its address and the script and watch need the page, and the traits read the package
// through the site.
EpubRenderer::EpubRenderer(std::shared_ptr<const formats::Epub> epub, QString name)
    : m_page(BookPage::take().release()), m_site(std::move(epub), m_page->address()), m_name(std::move(name)),
      m_traits(traitsOf(m_site.epub()->package())), m_script(new PageScript(m_page)),
      m_watch(new PageWatch(m_page))
{
    auto* view = new QWebEngineView(m_page, this);
    // `release()` left the page without an owner. The view takes it here, and the view belongs to
    // this widget.
    m_page->setParent(view);
    view->setContextMenuPolicy(Qt::NoContextMenu);
    view->setAcceptDrops(false);
    view->setAccessibleName(m_name);
    (new QStackedLayout(this))->addWidget(view);
    WebEngine::followMoves(view);
    setFocusProxy(view);

    connect(m_script, &PageScript::ready, this, &EpubRenderer::startScript);
    connect(m_script, &PageScript::received, this, &EpubRenderer::receive);
    // Queued, so that recover() reloads the page only after the page's own signal has returned.
    connect(m_page, &BookPage::renderProcessTerminated, this, &EpubRenderer::recover, Qt::QueuedConnection);
    connect(m_watch, &PageWatch::overran, this, &EpubRenderer::noteOverrun);
}

void EpubRenderer::apply(const ReaderSettings& settings)
{
    m_settings = settings;
    // Flowing text sits on the colour of its reading mode, while a fixed page is surrounded by a
    // colour of its own.
    m_page->setBackgroundColor(m_traits.isReflowable ? pageColor(settings.format.mode)
                                                     : settings.fixedLayoutSurround);
    m_script->send("settings", {{"settings", toJson(settings)}});
}

// With a widget of 1044 by 832 and a page of 500 by 1000, the width gives (1044 - 32 - 12) / 500 =
// 2 and the height (832 - 32) / 1000 = 0.8. Fitting to width returns 2, and the other fit takes
// the smaller, 0.8, so that the whole page shows.
double EpubRenderer::scale() const
{
    const QSizeF page = viewport().pageSize;
    // The page size is empty until the script has reported one, and dividing by it would give no
    // usable scale.
    if (m_traits.isReflowable || m_settings.fit == ReaderSettings::Fit::None || page.isEmpty())
        return m_settings.scale;
    const double toWidth = (width() - 2 * pagePadding - scrollBarWidth) / page.width();
    const double toHeight = (height() - 2 * pagePadding) / page.height();
    return m_settings.fit == ReaderSettings::Fit::Width ? toWidth : std::min(toWidth, toHeight);
}

void EpubRenderer::go(const formats::Cfi& place, int ticket)
{
    // Stored before anything is sent, since startScript() sends the place again if the script
    // isn't ready yet.
    m_place = place;
    m_ticket = ticket;
    // The result is dropped here, but the site keeps it, so answerPrepare() needn't parse the
    // chapter again once this is done.
    if (!m_script->isReady())
        m_site.prepare(place.spineIndex()); // while the script starts
    restartIfGivenUp();
    sendPlace();
}

void EpubRenderer::turnPage(Direction direction, int ticket)
{
    // In the other branch m_ticket stays as it is, because the destination is unknown until the
    // script names it in beginLoading().
    if (m_hasGivenUp && m_place)
        go(*m_place, ticket); // there is no page to turn from
    else
        m_script->send("turn", {{"step", int(direction)}, {"ticket", ticket}});
}

void EpubRenderer::setHighlights(const QList<DrawnHighlight>& highlights)
{
    m_highlights = highlights;
    // The message carries no highlights. The script asks for those of one spine item at a time,
    // and answerHighlights() picks them from the stored list.
    m_script->send("highlightsChanged");
}

void EpubRenderer::setQuestionAnchors(const QList<QuestionAnchor>& anchors)
{
    m_questionAnchors = anchors;
    m_script->send("anchors", toJson(anchors));
}

void EpubRenderer::setSearchTerms(const QString& terms)
{
    // Only a change is sent, and only whether there are terms. The terms stay here for
    // answerLocateTerms() to search with.
    if (std::exchange(m_searchTerms, terms) != terms)
        m_script->send("search", {{"isActive", !terms.isEmpty()}});
}

void EpubRenderer::setSpokenText(const std::optional<SpokenText>& text)
{
    // Unlike the caret or the anchors, this isn't stored, so startScript() doesn't repeat it. An
    // empty object stands for no spoken text.
    m_script->send("spoken", text ? QJsonObject{{"text", toJson(*text)}} : QJsonObject());
}

void EpubRenderer::clearSelection()
{
    m_script->send("clearSelection");
}

/// Among the reader's input, which the page may have yet to act on. A message would overtake that.
void EpubRenderer::copySelection()
{
    m_page->triggerAction(QWebEnginePage::Copy);
}

void EpubRenderer::setCaret(const Caret& caret)
{
    m_caret = caret;
    m_script->send("caret", {{"caret", toJson(caret)}});
}

void EpubRenderer::reveal(const formats::Cfi& place)
{
    // Keeps the place to restart from up to date. It is left alone while a move is under way, when
    // it holds the destination, and when the revealed place is in another section.
    if (m_ticket == 0 && m_place && m_place->spineIndex() == place.spineIndex())
        m_place = place;
    m_script->send("reveal", {{"place", toJson(place)}});
}

Job<TextSelection> EpubRenderer::describe(formats::CfiRange range)
{
    const QJsonObject reply = co_await request("describe", {{"stretch", toJson(range)}});
    // The reply is empty if the process died, and then the caller gets back its own range with
    // nothing else filled in.
    co_return selectionFrom(reply["selected"]).value_or(TextSelection{range});
}

Job<std::optional<formats::CaretPlace>> EpubRenderer::stepByLine(formats::CaretPlace caret,
                                                                 Direction direction, bool toEdge)
{
    const QJsonObject reply = co_await request(
        "stepByLine", {{"place", toJson(caret.place)}, {"step", int(direction)}, {"toEdge", toEdge}});
    // An empty reply after a crash looks the same as having no line to step to.
    co_return reply.contains("place") ? std::optional<formats::CaretPlace>(placeFrom(reply["place"]))
                                      : std::nullopt;
}

Job<Writing> EpubRenderer::writingAt(formats::CaretPlace caret)
{
    const QJsonObject reply = co_await request("writingAt", {{"place", toJson(caret.place)}});
    co_return writingFrom(reply["writing"]);
}

std::optional<int> EpubRenderer::sectionBeside(int section, Direction direction) const
{
    const auto& spine = m_site.epub()->package().spine;
    // Non-linear items are passed over: in a spine of linear, non-linear, linear, a step of 1 from
    // 0 gives 2. A step of -1 from 0 leaves the spine at once and gives nothing.
    for (int index = section + int(direction); index >= 0 && index < int(spine.size());
         index += int(direction)) {
        if (spine[index].isLinear)
            return index;
    }
    return std::nullopt;
}

QString EpubRenderer::noticeOn(int section) const
{
    return m_notices.value(section);
}

void EpubRenderer::scrollTo(double y)
{
    m_script->send("scrollTo", {{"y", y}});
}

void EpubRenderer::setScrollHeight(double height)
{
    m_script->send("scrollHeight", {{"height", height}});
}

// The arguments are copies because the coroutine outlives the call that starts it. The section of
// `start` is printed even if it is non-linear or blank, while later ones are skipped in either
// case.
Job<QList<PrintSource>> EpubRenderer::printSources(formats::Cfi start, std::optional<formats::Cfi> end,
                                                   QPageLayout paper)
{
    const auto& spine = m_site.epub()->package().spine;
    // An end beyond the spine is cut to the last item.
    const int last = end ? std::min(end->spineIndex(), int(spine.size()) - 1) : int(spine.size()) - 1;
    QList<PrintSource> sources;
    for (int index = start.spineIndex(); index <= last; ++index) {
        const bool isFirst = index == start.spineIndex();
        const bool holdsEnd = end && index == end->spineIndex();
        // An end at the very start of a section, or anywhere on a fixed page, leaves that section
        // out. Printing from section 3 to the start of section 5 gives 3 and 4.
        const bool belongsToNextPage = holdsEnd && (end->steps().isEmpty() || isFixedPage(spine[index]));
        if (!isFirst && (belongsToNextPage || !spine[index].isLinear))
            continue;

        // Only the first section starts partway, and only the one that holds the end stops early.
        // Those between are taken whole.
        const QJsonObject taken =
            co_await snapshot(isFirst ? start : formats::Cfi(index), holdsEnd ? end : std::nullopt);
        // An answer emptied by recover() has no markup either, so a crash fails the whole print
        // instead of leaving a gap.
        if (!taken.contains("markup"))
            failToPrint();
        if (taken["isBlank"].toBool() && !isFirst)
            continue;
        const QUrl url = m_site.offerCopy(index, taken["markup"].toString().toUtf8());
        // Sections are printed one after another, as each call creates a web page of its own.
        sources.append(co_await printToPdf(this, url, paper, sizeFrom(taken["size"])));
    }
    co_return sources;
}

void EpubRenderer::startScript()
{
    // A new script knows nothing, so the title and settings go first and the place follows.
    // Highlights aren't sent, as the script asks for them.
    m_script->send("open", {{"title", toJson(m_site.epub()->package(), m_name, m_traits)},
                            {"settings", toJson(m_settings)}});
    m_script->send("search", {{"isActive", !m_searchTerms.isEmpty()}});
    if (!m_questionAnchors.isEmpty())
        m_script->send("anchors", toJson(m_questionAnchors));
    sendPlace();
    setCaret(m_caret);
    // recover() has emptied the older requests, so these were made while no script was ready. They
    // keep their ids, by which the replies find them.
    for (const Request& waiting : std::as_const(m_requests))
        m_script->send(waiting.type, waiting.fields);
}

void EpubRenderer::recover()
{
    m_script->reset();
    // The crash being handled then counts as the first of a new series.
    if (m_chaptersOfProcess.size() > 1)
        m_recentCrashes = 0; // it has shown a chapter since, so that isn't what stops it
    m_chaptersOfProcess.clear();
    emit selectionChanged(std::nullopt);

    m_crashMemory.start(crashMemory, [this] { m_recentCrashes = 0; });
    // The third crash in a row makes the site serve an error page for the chapter, and the web
    // page is reloaded to show it. If crashes go on to the sixth, the chapter can't be the cause
    // and reloading stops.
    if (++m_recentCrashes >= crashesToGiveUp && m_place)
        m_site.giveUp(m_place->spineIndex(), tr("It stops the reader each time that it is shown."));
    m_hasGivenUp = m_recentCrashes >= 2 * crashesToGiveUp;
    // With no reload there will be no arrival from the script, so it is reported from here with an
    // error, which also ends the move under way.
    if (!m_hasGivenUp)
        m_page->open(m_site.shellUrl());
    else if (m_place)
        emit arrived(*m_place, std::exchange(m_ticket, 0), tr("The web engine could not be started."));

    // The table is swapped for an empty one first, so that a caller who asks again on getting its
    // empty answer doesn't change the list being walked.
    for (const Request& lost : std::exchange(m_requests, {}))
        lost.answer.resolve();
}

void EpubRenderer::noteOverrun(const QString& reason)
{
    // Otherwise the fault may be that of an earlier chapter, and this one has a new process to itself first.
    if (m_place && m_chaptersOfProcess.size() <= 1)
        m_site.giveUp(m_place->spineIndex(), reason);
}

void EpubRenderer::noteMove(int spineIndex)
{
    // recover() and noteOverrun() use this set to tell whether one chapter alone can be blamed.
    // The watch started below runs until arrive() or takeLayout() ends it.
    m_chaptersOfProcess.insert(spineIndex);
    m_watch->setLoading(true);
}

/// One more try for each request, so that every request gets an answer.
void EpubRenderer::restartIfGivenUp()
{
    // The crash count isn't cleared, so if it still stands at six or more, one further crash on
    // the same chapter gives up again.
    if (std::exchange(m_hasGivenUp, false))
        m_page->open(m_site.shellUrl());
}

void EpubRenderer::sendPlace()
{
    if (!m_place)
        return;
    noteMove(m_place->spineIndex());
    // After a restart with no move under way the ticket is 0, and the page just returns to where
    // it was.
    m_script->send("go", {{"place", toJson(*m_place)}, {"ticket", m_ticket}});
}

// Scrolling and lost sight of spoken text are ignored during a move, since they concern the page
// being left. An unknown type is ignored too.
void EpubRenderer::receive(const QString& type, const QJsonObject& fields)
{
    // For "reply" this is an id that request() gave out, for the script's questions one of the
    // script's own. A message without one reads as 0, which request() never gives, as it counts
    // from 1.
    const int id = fields["id"].toInt();
    if (type == "viewport")
        setViewport(viewportFrom(fields["viewport"]));
    else if (type == "layout")
        takeLayout(layoutFrom(fields["layout"]));
    else if (type == "folded")
        setFolded(fields["spine"].toInt(), rangesFrom(fields["stretches"]));
    else if (type == "loading")
        beginLoading(fields);
    else if (type == "arrived")
        arrive(fields);
    else if (type == "scrolled" && m_ticket == 0)
        followScroll(placeFrom(fields["place"]));
    else if (type == "spokenOutOfSight" && m_ticket == 0)
        emit spokenTextOutOfSight();
    else if (type == "selection")
        emit selectionChanged(selectionFrom(fields["selected"]));
    else if (type == "copied")
        emit copied(fields["text"].toString());
    else if (type == "highlightClicked")
        reportHighlight(fields);
    else if (type == "imageClicked")
        reportImage(fields);
    else if (type == "linkClicked")
        followLink(fields["spine"].toInt(), fields["href"].toString());
    else if (type == "tapped")
        reportTap(fields);
    else if (type == "focusLeft")
        focusNextPrevChild(fields["step"].toInt() > 0);
    else if (type == "prepare")
        answerPrepare(id, fields["spine"].toInt());
    else if (type == "highlights")
        answerHighlights(id, fields["spine"].toInt());
    else if (type == "locateTerms")
        answerLocateTerms(id, fields["spine"].toInt());
    else if (type == "reply")
        m_requests.take(id).answer.resolve(fields);
}

// If the move with ticket 7 is under way, news of ticket 6 leaves the stored destination alone,
// but the signal goes out all the same.
void EpubRenderer::beginLoading(const QJsonObject& fields)
{
    const formats::Cfi place = placeFrom(fields["place"]);
    // Where a page turn leads is known only now, and it must get there even if the process dies.
    if (const int ticket = fields["ticket"].toInt(); ticket >= m_ticket) {
        m_place = place;
        m_ticket = ticket;
        noteMove(place.spineIndex());
    }
    emit loading(place);
}

void EpubRenderer::arrive(const QJsonObject& fields)
{
    const formats::Cfi place = placeFrom(fields["place"]);
    const int ticket = fields["ticket"].toInt();
    // An arrival for ticket 6 while 7 is awaited is still reported below, but neither ends the
    // move nor stops the watch.
    if (ticket >= m_ticket) {
        m_place = place;
        m_ticket = 0;
        m_watch->setLoading(false);
    }
    emit arrived(place, ticket, fields["error"].toString());
    // The reader is told once for the whole title. The flag is set only when the first test holds,
    // so a page that needed no repair doesn't use it up.
    if (m_repaired.contains(place.spineIndex()) && !std::exchange(m_hasToldOfRepair, true))
        emit repairedPageShown();
}

void EpubRenderer::takeLayout(const ContentLayout& layout)
{
    if (m_ticket == 0)
        m_watch->setLoading(false); // a page that comes back after a restart reports no arrival
    setContentLayout(layout);
}

void EpubRenderer::followScroll(const formats::Cfi& place)
{
    m_place = place;
    // Scrolling can bring in a further chapter without a move. It is recorded here, and the watch
    // isn't started, since nothing is awaited.
    m_chaptersOfProcess.insert(place.spineIndex());
    emit aboutToScroll();
    emit scrolled(place);
}

void EpubRenderer::reportImage(const QJsonObject& fields)
{
    const formats::Cfi place = placeFrom(fields["place"]);
    const QString document = m_site.pathOf(place.spineIndex());
    const auto source = formats::Href::resolve(document, fields["source"].toString());
    // Nothing is reported for a source that doesn't resolve to a path in the archive.
    if (!source)
        return;
    // A source that resolves to the chapter itself is a drawing within its markup, with no file of
    // its own, so its path is made from its place in the document.
    const QString path =
        source->path == document ? formats::drawingPath(document, place.steps()) : source->path;
    emit imageClicked(
        {place, path, fields["alt"].toString(), rectFrom(fields["box"]), fields["isDouble"].toBool()});
}

void EpubRenderer::reportHighlight(const QJsonObject& fields)
{
    emit highlightClicked({fields["id"].toInt()}, rectFrom(fields["box"]), fields["onNoteIcon"].toBool());
    reportClickedText(fields);
}

void EpubRenderer::reportTap(const QJsonObject& fields)
{
    emit tapped({fields["x"].toDouble(), fields["y"].toDouble()});
    reportClickedText(fields);
}

void EpubRenderer::reportClickedText(const QJsonObject& fields)
{
    // The script leaves the place out when there is none to report, and then only the tap or
    // highlight is signalled.
    if (fields.contains("place"))
        emit textClicked(placeFrom(fields["place"]));
}

Job<> EpubRenderer::followLink(int section, QString address)
{
    const auto href = formats::Href::resolve(m_site.pathOf(section), address);
    // An address that doesn't resolve within the archive is passed on as an outer link.
    if (!href) {
        emit outerLinkClicked(QUrl(address.trimmed()));
        co_return;
    }
    // The lambda holds its own share of the archive, which therefore lives until the search is
    // done, even if the title is closed.
    const auto target = co_await inBackground(
        [epub = m_site.epub(), href] { return epub->locate(href->path, href->fragment); });
    if (target)
        emit innerLinkClicked(*target);
    else
        emit deadLinkClicked();
}

void EpubRenderer::operate(const formats::Cfi& control)
{
    m_script->send("operate", {{"place", toJson(control)}});
}

Job<> EpubRenderer::answerPrepare(int id, int spineIndex)
{
    // Taken before the wait, because recover() may reset the script in the meantime.
    const auto answer = m_script->answerTo(id);
    const BookSite::Prepared prepared = co_await m_site.prepare(spineIndex);
    // The address is given even for a page that failed, since the site serves the error page
    // there.
    QJsonObject value{{"url", m_site.urlOf(spineIndex).toString(QUrl::FullyEncoded)}};
    if (prepared.size)
        value["size"] = toJson(*prepared.size);
    if (!prepared.error.isEmpty()) {
        value["error"] = prepared.error;
        // Kept for noticeOn(), as the script's answer is gone once sent.
        m_notices[spineIndex] = tr("This page can’t be shown. %1").arg(prepared.error);
    } else if (prepared.wasRepaired) {
        // Read by arrive() when the page is shown, which may be later than this or not at all.
        m_repaired.insert(spineIndex);
    }
    answer(value);
}

void EpubRenderer::answerHighlights(int id, int spineIndex)
{
    QJsonArray touching;
    for (const DrawnHighlight& highlight : std::as_const(m_highlights)) {
        // A highlight may span several items: one from 2 to 4 touches 3 as well, though neither of
        // its ends lies there.
        if (highlight.range.start.spineIndex() <= spineIndex
            && spineIndex <= highlight.range.end.spineIndex())
            touching.append(toJson(highlight));
    }
    m_script->answerTo(id)(touching);
}

Job<> EpubRenderer::answerLocateTerms(int id, int spineIndex)
{
    const auto answer = m_script->answerTo(id);
    // The terms are copied at the time of asking, so a later setSearchTerms() doesn't affect a
    // search that is running.
    answer(co_await inBackground([epub = m_site.epub(), terms = m_searchTerms, spineIndex] {
        return locateTerms(SearchQuery(terms), epub->readSection(spineIndex));
    }));
}

Job<QJsonObject> EpubRenderer::snapshot(formats::Cfi start, std::optional<formats::Cfi> end)
{
    QJsonObject fields{{"start", toJson(start)}};
    // Without an end, the field is left out altogether.
    if (end)
        fields["end"] = toJson(*end);
    return request("snapshot", fields);
}

Job<QJsonObject> EpubRenderer::request(const QString& type, QJsonObject fields)
{
    // The id is put into the stored fields too, so that startScript() can send the request again
    // unchanged.
    fields["id"] = ++m_lastRequest;
    restartIfGivenUp();
    m_script->send(type, fields);
    // The entry stays until receive() takes it out for its reply or recover() empties it, so the
    // caller gets an answer in both cases.
    return m_requests.insert(m_lastRequest, {type, fields})->answer.job();
}
