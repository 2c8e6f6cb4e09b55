/*
 * Builds the toolbar, split view, panels and menu of one reader and carries the few operations
 * that span its features. Members are constructed in the order of their declaration, so the panels
 * and the toolbar coordinator receive a finished split view. Typed text is stored by a signal that
 * features answer, and closing takes the same path before the panels go.
 */
#include "features/reader/panels/ReaderHost.h"

#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/model/TableOfContentsViewModel.h"
#include "praxion/ViewerBookViewController.h"
#include "ui/buttons/TintedImageButton.h"

namespace {

constexpr auto initialPageDelay = 500ms;

/// The title of the whole chapter, whichever of its sections the place is in.
QString chapterAt(const LXBookLocation& location, const TableOfContentsViewModel& contents)
{
    QString title;
    if (const auto root = contents.rootItem.value()) {
        // The last chapter that starts at or before the place wins, which relies on reading order:
        // with starts at 10, 20 and 30, place 25 gives the second. The title stays empty before
        // the first start.
        for (const TableOfContentsItemViewModel& chapter : root->children()) {
            if (const auto start = chapter.bookLocation(); start && !(location < *start))
                title = chapter.title();
        }
    }
    return title;
}

} // namespace

ReaderHost::ReaderHost(const ReaderEnvironment& environment, ReaderViewModel& reader, QWidget& screen)
    : ReaderEnvironment(environment), reader(reader), screen(screen),
      highlighters(user, reader.bookViewModel->bookid, screen), toolbar(&screen),
      splitView(BookState(reader.bookViewModel->bookid), &screen), panels(reader, splitView),
      commands(&screen), m_toolbarCoordinator(toolbar, panels, splitView, moreMenu)
{
    reader.bookReaderDelegate.didFinishLoadingPage.first().subscribe(
        this, [this] { callAfter(initialPageDelay, this, [this] { initialPageLoaded.set(true); }); });
    marginQuestions.claimAnnouncement = [this] { return claimQuestionAnnouncement(); };
    callouts << FeatureCallout{toolbar.menuButton, tr("More Options"),
                               tr("Listen, print pages, get help or open your account.")};
}

bool ReaderHost::claimQuestionAnnouncement()
{
    // Answers before the chapter is recorded, so one entered during reading aloud can still be
    // announced later.
    if (isReadAloud.value())
        return false;
    const QString chapter = chapterAt(reader.navigationProtocol.currentLocation(),
                                      *reader.bookViewModel->tableOfContentsViewModel());
    const bool isNews = !m_chaptersWithQuestionsTold.contains(chapter);
    m_chaptersWithQuestionsTold.insert(chapter);
    return isNews;
}

bool ReaderHost::storeTypedText()
{
    // Listeners must be connected directly, since they write to this local variable before the
    // emit returns.
    bool isAllStored = true;
    emit storingTypedText(isAllStored);
    return isAllStored;
}

void ReaderHost::tearDown()
{
    storeTypedText();
    emit aboutToClose();
    panels.removePanels();
}
