/*
 * Fills the empty pages for highlights and for bookmarks with their headings, hints and tips,
 * once, in the constructor. For highlights the reason picks one of three texts, and the two that
 * result from a filter begin with a button to clear it. The pages change nothing themselves:
 * presses on the button and on the tip leave as signals, which the owner has to connect.
 */
#include "features/study/annotations/rows/EmptyAnnotationPages.h"

#include "ui/buttons/BasicButton.h"
#include "ui/views/BasicView.h"

AnnotationsNullViewController::AnnotationsNullViewController(Reason reason, QWidget* parent)
    : EmptyPage(parent)
{
    switch (reason) {
    case Reason::noHighlights:
        explainHighlights();
        break;
    case Reason::noneWithHighlighter:
        explainHighlighters();
        break;
    case Reason::noneWithNotes:
        explainNotes();
        break;
    }
}

void AnnotationsNullViewController::explainHighlights()
{
    addHeading(tr("Save important concepts, keywords or quotes all in one place."));
    addInstructions(tr("Create your first highlight"));
    addHint("workbook-empty-highlight", tr("Click and drag to select text"));
    addHint("workbook-empty-color2", tr("Select a color from the context menu"));
    // This text has no "+", though `offerTip` asks for one to stand out. A link that is not found
    // is passed over, so only the preferences phrase is emphasised here.
    offerTip(tr("Add new colors, name, and customize your highlighters to stay organized and improve "
                "retention. Go to Reader Preferences (Aa) to add/edit highlighters."));
}

void AnnotationsNullViewController::explainHighlighters()
{
    offerToClearFilter(tr("No highlights or notes with this color have been created"));
    offerTip(tr("Give your highlighters new purpose! Label them to fit your study needs, or add up to 10 "
                "different colors. Manage highlighters from Reader Preferences (Aa) or select the + above."));
}

void AnnotationsNullViewController::explainNotes()
{
    offerToClearFilter(tr("No highlights with notes have been created"));
    // Small, because the message and the button already stand above it.
    addHeading(tr("Attach notes to your highlights for added context and reminders."), smallHeading);
    addHint("workbook-empty-highlight", tr("Click and drag to select text"));
    addHint("workbook-empty-comment", tr("Enter your comment into the text box in the margin"));
    addHint("workbook-empty-note", tr("View and edit your note by tapping on the icon in the margin of your "
                                      "book or in the Workbook"));
}

void AnnotationsNullViewController::offerToClearFilter(const QString& message)
{
    addMessage(message);
    connect(addButton(tr("Clear filter")), &BasicButton::pressed, this,
            &AnnotationsNullViewController::clearFilterWanted);
}

void AnnotationsNullViewController::offerTip(const QString& text)
{
    // The emphasised phrase is translated apart from the tip, so a translation must repeat it
    // letter for letter inside the tip or it will not stand out. The press works either way, since
    // the whole box sends it.
    connect(addStudyTip(text, {tr("Reader Preferences (Aa)"), "+"}), &BasicView::pressed, this,
            &AnnotationsNullViewController::highlighterPreferencesWanted);
}

BookmarksNullViewController::BookmarksNullViewController(QWidget* parent) : EmptyPage(parent)
{
    addHeading(tr("Quickly jump back to your most important pages!"));
    addInstructions(tr("We will always save where you last left off! But you can use bookmarks to save:"));
    addHint("workbook-empty-visited", tr("Your most visited pages"));
    addHint("workbook-empty-glossary", tr("Glossary terms"));
    addHint("workbook-empty-questions", tr("Questions at the end of a section"));
    addHint("workbook-empty-whatever", tr("Whatever you want!"));
}
