#pragma once

#include "features/reader/margin/MarginNotes.h"

class MarginHelpCard;

/// The margin of a reader: installs it in the split view, expands and collapses it with that, gives it the
/// practice questions, and says what it shows to a screen reader. Owned by the reader's screen.
class MarginCoordinator : public QObject
{
    Q_OBJECT

public:
    explicit MarginCoordinator(ReaderHost& host);
    ~MarginCoordinator() override;

private:
    bool isOpen() const;
    void offerCommand();
    void followSplitView();
    Job<> finishToggle(bool expanded);
    void openNote(LXHighlightToken token, int top, NoteAction action);

    void bindQuestions();
    void showQuestions();
    void updateHelpCard();
    void reportVisibleButtons();
    void tellOfNewButtons();

    ReaderHost& m_host;
    std::unique_ptr<GutterViewController> m_gutter;
    MarginHelpCard* m_helpCard;
    MarginNotes m_notes;
    LatestJob<> m_toggling;
    Timer m_resting;
    QSet<qint32> m_notesToldOf;
    /// In a low window, and until the margin collapses.
    bool m_isHelpInTheWay = false;
};
