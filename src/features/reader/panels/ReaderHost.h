#pragma once

#include "features/common/CommandTable.h"
#include "features/reader/panels/BookPanelsCoordinator.h"
#include "features/reader/panels/BookToolbar.h"
#include "features/reader/panels/BookToolbarCoordinator.h"
#include "features/reader/panels/MarginQuestions.h"
#include "features/reader/panels/MoreOptionsMenuCoordinator.h"
#include "features/reader/panels/ReaderEnvironment.h"
#include "features/reader/panels/SplitviewViewController.h"
#include "features/study/annotations/highlighters/HighlightersCoordinator.h"
#include "praxion/AnnotationTokens.h"
#include "praxion/LXFlashcardRecords.h"

/// A control that the reader's overview points out.
struct FeatureCallout
{
    QPointer<QWidget> control;
    QString title;
    QString description;
};

/// A tab of the "Reader Preferences" sheet. Its view is made for each showing.
struct PreferencesTab
{
    /// In the sheet's order.
    enum class Id { Display, Highlighters, Mentiva };

    QString title;
    QString icon;
    std::function<QWidget*()> makeView;

    /// A new tab wears a badge until the student selects it.
    std::function<bool()> isNew = [] { return false; };
    std::function<void()> markSeen = [] {};
};

/// In the workbook's order.
enum class WorkbookTab { Highlights = 1, Bookmarks, Flashcards };

/// What the margin is to do with a highlight's note.
enum class NoteAction {
    AddToNewHighlight, ///< The highlight was made only for the note, and goes again if none is written.
    Edit,              ///< Goes on in a new line, or adds the first note to a highlight that stays.
    View,
};

/// All that a feature needs to plug itself into one reader, and the place where features that don't know each
/// other meet: one emits a request, and the one that can do it has connected. Owned by the reader's screen,
/// which keeps it for longer than any feature.
class ReaderHost : public QObject, public ReaderEnvironment
{
    Q_OBJECT

public:
    /// The toolbar and the split view are children of `screen`, for it to lay out.
    ReaderHost(const ReaderEnvironment& environment, ReaderViewModel& reader, QWidget& screen);

    ReaderViewModel& reader;
    QWidget& screen;
    HighlightersCoordinator highlighters;

    BookToolbar toolbar;
    SplitviewViewController splitView;
    BookPanelsCoordinator panels;
    MoreOptionsMenuCoordinator moreMenu;
    CommandTable commands;
    MarginQuestions marginQuestions;

    /// The overview numbers them by their place on screen.
    QList<FeatureCallout> callouts;
    std::map<PreferencesTab::Id, PreferencesTab> preferencesTabs;

    /// Makes the sections of the title's tab in the Settings window, which is deleted before the features
    /// are.
    QList<std::function<QWidget*()>> settingsSections;

    /// Called once, when the workbook is first shown. Set by a feature that is added before the workbook.
    std::function<QWidget*()> makeFlashcardsTab;

    /// True from shortly after the first page has loaded.
    Published<bool> initialPageLoaded;

    /// What can wait is not announced over the voice that reads the title.
    Published<bool> isReadAloud;

    /// Has every open editor saved. False if one could not be, and is still open.
    bool storeTypedText();

    /// Stores typed text, sends `aboutToClose` and deletes the panels' views, while the features that they
    /// use are still there.
    void tearDown();

signals:
    /// A feature with an open editor saves it, and clears `isAllStored` if that fails.
    void storingTypedText(bool& isAllStored);
    void aboutToClose();

    void preferencesWanted(PreferencesTab::Id tab);

    /// Opens a new card with that front. Without a `deckUuid` it goes to the newest deck, or to one that the
    /// student is asked to name first.
    void flashcardWanted(const QString& deckUuid, const LXFlashcardContentRecord& front);

    /// The figure viewer opens on this picture of the page. `altText` may be empty.
    void figureWanted(const LXBookLocation& location, const QString& imagePath, const QString& altText);

    /// The workbook opens on this tab. Its views exist by the time the signal returns.
    void workbookWanted(WorkbookTab tab);
    /// The student has opened the workbook, so an editor that was left open in this tab takes the keyboard.
    void workbookEntered(WorkbookTab tab);

    /// The current page is bookmarked, or the student is told why not.
    void bookmarkWanted();

    /// The margin opens, in place of any trailing panel. The title's highlights hold `highlight`; `top` is
    /// its place in the reader view.
    void noteWanted(LXHighlightToken highlight, int top, NoteAction action);

    /// The read-aloud player opens, and speaks from there. Every title can be read aloud.
    void readAloudWanted(const LXBookLocation& location);

    /// The student has come back to the title and no notice is showing, so a feature may introduce itself.
    void onboardingWanted();

private:
    bool claimQuestionAnnouncement();

    BookToolbarCoordinator m_toolbarCoordinator;
    QSet<QString> m_chaptersWithQuestionsTold;
};
