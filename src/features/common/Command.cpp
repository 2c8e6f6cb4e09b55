/*
 * Builds the fixed look of a menu command: its translated title, its keys, its kind and whether it
 * disappears when nothing offers it. One switch holds the table, with small helpers for the common
 * variations, and the public describe() then takes the mnemonic mark out of the title. Nothing is
 * kept between calls, so the titles follow the translation in force at the time. CommandTable
 * falls back on these values where a command has no offer or its state leaves the title empty.
 */
#include "features/common/Command.h"

#include <QCoreApplication>

namespace {

// Gives tr() a translation context, which free functions in a namespace do not have.
class Commands
{
    // The name is the context under which translations are looked up. If it changes here but not
    // in the translation files, the titles stay in English.
    Q_DECLARE_TR_FUNCTIONS(Commands)

public:
    static CommandInfo describe(Command command);
};

// Splits a list such as "Ctrl+R; F5" into two sequences, in the order written. The menu shows the
// first, so the preferred keys belong in front. The text is in Qt's portable form, with English
// key names, and does not go through tr().
QList<QKeySequence> keys(const QString& list)
{
    return QKeySequence::listFromString(list);
}

// Leaves the shortcuts empty. A switch that has keys is written out with all three fields instead,
// as ToggleFullScreen is.
CommandInfo checkable(const QString& title)
{
    return {.title = title, .kind = CommandInfo::Kind::Switch};
}

// Takes a finished description and only raises the flag, so it can wrap plain commands and
// switches alike. While no table offers the command, CommandTable::stateOf() then reports it as
// invisible, not merely disabled.
CommandInfo optional(CommandInfo info)
{
    info.hiddenUnlessOffered = true;
    return info;
}

// The braces fill title, shortcuts and kind in that order, hence the empty {} in a submenu without
// keys. There is no default case, so that the compiler can warn of a command that lacks one; at
// run time such a command would reach Q_UNREACHABLE, which is undefined behavior.
CommandInfo Commands::describe(Command command)
{
    using enum Command;
    using enum CommandInfo::Kind;

    // clang-format off
    switch (command) {
    case Open: return {tr("&Open…"), keys("Ctrl+O")};
    case OpenRecent: return {tr("Open &Recent"), {}, Submenu};
    case OpenFavorite: return {tr("Open &Favorite"), {}, Submenu};
    case UpdateLibrary: return {tr("&Update Library"), keys("Ctrl+R; F5")};
    case CloseAll: return {tr("Close &All"), keys("Ctrl+Shift+W")};
    case Quit: return {tr("&Quit"), keys("Ctrl+Q")};
    case ShowPreferences: return {tr("&Settings…"), keys("Ctrl+,")};
    case ToggleConfirmOnQuit: return checkable(tr("Co&nfirm on Quit"));
    case ToggleOpenBooksInNewWindow: return checkable(tr("&Open Books in New Windows"));
    case ToggleOpenFigureViewersInNewWindow: return checkable(tr("Open &Figures in New Windows"));
    case AppearanceMenu: return {tr("&Appearance"), {}, Submenu};
    case SelectLightAppearance: return checkable(tr("&Light"));
    case SelectDarkAppearance: return checkable(tr("&Dark"));
    case SelectAutoAppearance: return checkable(tr("&Auto"));
    // Hidden until a table offers it, whereas a command without optional(), such as SignOut, stays
    // in the menu and is greyed out.
    case MyAccount: return optional({tr("&My Account")});
    case Shop: return optional({tr("&Shop")});
    case ShowRedeem: return optional({tr("&Redeem Code…")});
    case SignOut: return {tr("Sign &Out…")};
    case SupportArticles: return {tr("&Support Articles")};
    case EmailSupport: return optional({tr("&Email Support")});
    case AccessibilityCommitment: return {tr("Accessibility &Commitment")};
    case SendFeedback: return {tr("Send &Feedback")};
    case CheckForSoftwareUpdate: return {tr("Check for &Updates…")};
    case ToggleCheckForUpdates: return checkable(tr("Au&tomatically Check for Updates"));
    case ToggleAutomaticallyDownloadUpdates: return checkable(tr("Automatically &Download Updates"));
    case MainVersion: return optional({tr("Version")});
    case PraxionVersion: return optional({tr("Praxion Version")});
    case ShowAbout: return {tr("&About")};

    case Close: return {tr("&Close"), keys("Ctrl+W; Ctrl+F4")};
    case Minimize: return {tr("Mi&nimize"), keys("Ctrl+M")};
    case ToggleFullScreen: return {tr("&Full Screen"), keys("F11"), Switch};
    case ShowLibrary: return {tr("&Library"), keys("Ctrl+L")};
    case NextTab: return {tr("Ne&xt Tab"), keys("Ctrl+Tab; Ctrl+PgDown")};
    case PreviousTab: return {tr("&Previous Tab"), keys("Ctrl+Shift+Tab; Ctrl+PgUp")};
    case MoveTabToNewWindow: return {tr("&Move Tab to New Window")};
    case MergeAllWindows: return {tr("Merge &All Windows")};
    case Undo: return {tr("&Undo"), keys("Ctrl+Z")};
    case Redo: return {tr("&Redo"), keys("Ctrl+Shift+Z")};
    case Cut: return {tr("Cu&t"), keys("Ctrl+X")};
    case Copy: return {tr("&Copy"), keys("Ctrl+C")};
    case Paste: return {tr("&Paste"), keys("Ctrl+V")};
    case SelectAll: return {tr("Select &All"), keys("Ctrl+A")};

    case Find: return optional({tr("&Find…"), keys("Ctrl+F")});
    case DownloadOrOpenBook: return optional({tr("Download B&ook")});
    case AccessCodeInstructions: return optional({tr("Access Code &Instructions")});
    case BookDetails: return {tr("Book &Details"), keys("Ctrl+I")};
    case BookAccessibilityClaims: return optional({tr("&Accessibility Claims")});
    // Only the usual title: a state that fills in its own replaces it, and the mnemonic stays the
    // one marked here.
    case ToggleFavorites: return {tr("Add to &Favorites"), keys("Ctrl+Shift+D")};
    case CheckForBookUpdate: return optional({tr("Check for Book Updat&es")});
    case RemoveDownload: return optional({tr("&Remove Download…")});

    case PrintBook: return {tr("&Print…"), keys("Ctrl+P")};
    case PreviousPage: return {tr("&Previous Page"), keys("Alt+PgUp")};
    case NextPage: return {tr("&Next Page"), keys("Alt+PgDown")};
    case BackToPreviousPage: return {tr("&Back to Page"), keys("Ctrl+J; Alt+Left")};
    case GoToPage: return {tr("&Go to Page…"), keys("Ctrl+G")};
    case BookHome: return {tr("B&eginning of Book"), keys("Alt+Home")};
    case TableOfContents: return {tr("&Table of Contents"), {}, Submenu};
    case ShowTOC: return {tr("Show &table of contents panel"), keys("Ctrl+T; F9")};
    case ShowSearchPanel: return {tr("Show search pane&l"), keys("Ctrl+Shift+F")};
    case ShowWorkbookPanel: return {tr("Show work&book panel"), keys("Ctrl+B")};
    case ShowMentivaPanel: return optional({tr("Show Menti&va panel")});
    case ShowMarginNotes: return {tr("Show &margin notes"), keys("Ctrl+Shift+M")};
    case ClosePanels: return {tr("&Close All Panels"), keys("Ctrl+Shift+T")};
    // Both sequences are needed because the plus sign takes Shift on a US keyboard, where Ctrl+=
    // is the same key without it.
    case IncreaseTextSizeOrZoom: return {tr("Incr&ease text size"), keys("Ctrl++; Ctrl+=")};
    case DecreaseTextSizeOrZoom: return {tr("Decrea&se text size"), keys("Ctrl+-")};
    case ToggleFitWidth: return optional({tr("Fit to &Width"), keys("Ctrl+1"), Switch});
    case ToggleFitHeight: return optional({tr("Fit to &Height"), keys("Ctrl+0"), Switch});
    case ToggleDoublePage: return {tr("Facing &Pages"), keys("Ctrl+2"), Switch};
    case ToggleContinuousScrolling: return optional({tr("Co&ntinuous Scrolling"), keys("Ctrl+3"), Switch});
    case ToggleFastHighlights: return {tr("Fast &Highlights"), keys("Ctrl+Shift+H"), Switch};
    case ShowCitations: return {tr("Copy &Citation…"), keys("Ctrl+Shift+C")};
    case ShowCopyURL: return {tr("Copy &URL…"), keys("Ctrl+Shift+L")};
    case CreateBookmark: return {tr("&Bookmark Page"), keys("Ctrl+D")};
    case ShowReaderPreferences: return {tr("&Reader Preferences…"), keys("Ctrl+E")};
    case OpenReadAloud: return {tr("&Open Player"), keys("Ctrl+Shift+A")};
    case PlayOrPauseReadAloud: return {tr("&Play"), keys("Ctrl+Shift+Space")};
    case CloseReadAloud: return {tr("&Close Player"), keys("Ctrl+Shift+X")};
    case SkipReadAloudForward: return {tr("Skip &Forward"), keys("Ctrl+]")};
    case SkipReadAloudBack: return {tr("Skip &Back"), keys("Ctrl+[")};
    case RecenterReadAloud: return {tr("&Recenter"), keys("Ctrl+Shift+R")};
    case ReadAloudFaster: return {tr("Read F&aster"), keys("Alt+]")};
    case ReadAloudSlower: return {tr("Read S&lower"), keys("Alt+[")};
    case ShowReadAloudSettings: return {tr("Read Aloud &Settings…")};
    case ShowHelp: return {tr("Reader &Help"), keys("F1")};

    case PreviousFigure: return optional({tr("P&revious Figure")});
    case NextFigure: return optional({tr("Next &Figure")});
    case ViewInBook: return optional({tr("&View in Book")});
    }
    // clang-format on
    Q_UNREACHABLE();
}

} // namespace

CommandInfo describe(Command command)
{
    CommandInfo info = Commands::describe(command);
    // Once the mark is removed, the marked letter stands at its index: in "Co&nfirm on Quit" the
    // mark is at 2, and index 2 of "Confirm on Quit" is the n. Only the first mark goes, and a
    // letter must follow it, since at() may not read past the end. Without a mark the mnemonic
    // stays null.
    if (const qsizetype mark = info.title.indexOf('&'); mark >= 0)
        info.mnemonic = info.title.remove(mark, 1).at(mark);
    return info;
}
