#pragma once

#include "features/reader/margin/GutterViewController.h"
#include "features/reader/panels/ReaderHost.h"
#include "features/study/annotations/rows/HighlightItem.h"
#include "features/study/common/NoteEditor.h"

class GutterTextViewController;

/// Puts the notes of the page into the margin, and lets the student write them there, one at a time. Owned by
/// the margin's coordinator.
class MarginNotes : public QObject
{
    Q_OBJECT

public:
    MarginNotes(ReaderHost& host, GutterViewController& gutter);

    /// Whether an editor is open.
    Published<bool> isWriting;

    /// The margin is expanded by now. `top` is the highlight's place in the view.
    void openNote(LXHighlightToken token, int top, NoteAction action);

    /// False if an editor stays open, since its note could not be stored.
    bool saveOpenNote();

    /// Brings the open editor, if there is one, into sight with the keyboard in it.
    void returnToOpenNote();

private:
    /// The note in the editor. It keeps its card when the page no longer has a line for it.
    struct OpenNote
    {
        LXHighlightToken token;
        /// Where in the view that card then goes.
        int top = 0;
        bool deleteIfNoNote = false;
    };

    static GutterViewController::Key keyOf(LXHighlightToken token);
    GutterTextViewController* cardOf(LXHighlightToken token) const;
    HighlightItem itemOf(LXHighlightToken token) const;

    bool isReported(LXHighlightToken token) const;
    void reload();
    MarginButton* makeButton(LXHighlightToken token);
    void updateButton(MarginButton& button, LXHighlightToken token) const;
    QWidget* makeCard(LXHighlightToken token);
    void holdOnPage(LXHighlightToken token);
    void edit(OpenNote note);
    void endEditing(NoteEditor::Outcome outcome);

    ReaderHost& m_host;
    GutterViewController& m_gutter;
    LXContentPointOfInterestSet& m_feed;
    LXContentPointsOfInterest m_reported;
    std::optional<OpenNote> m_open;
    /// One that the page has yet to tell the line of. Until then its card stays, also once the note is saved:
    /// the student may write on.
    std::optional<OpenNote> m_new;
};
