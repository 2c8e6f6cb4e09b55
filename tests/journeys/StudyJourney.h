#pragma once

#include "journeys/Journey.h"
#include "praxion/view/support/TestSpeaker.h"

/// Some words of a sample title, which stand nowhere else in it.
struct Passage
{
    QString title;
    QString page;
    QString words;
    /// Others on the same page.
    QString neighbour;
};

inline const Passage inTextbook{"The Living Planet", "3", "rubisco", "chloroplasts"};
inline const Passage inHandbook{"Field Notes", "2", "daisy", "patches"};

/// The steps of a student who uses the study tools.
class StudyJourney : public Journey
{
protected:
    /// One-time tips come when the clock says so, which would be at any point of a journey.
    static void knowTheTips();
    /// Downloads the title, and turns to the page.
    void openAt(const Passage& passage);
    /// Types wherever the keyboard is.
    static void write(const QString& text);
    void seeFocusOn(const QString& name);

    // The page

    /// Selects words of the chapter or page on show with the caret, and calls up their menu.
    void select(const QString& words);
    /// Clicks the first picture in view, which only an EPUB allows.
    void clickFigure();

    // Notes

    /// Leaves the editor open in the margin.
    void beginNote(const QString& words, const QString& note);
    /// Ends as soon as the margin shows the note as saved.
    void writeNote(const QString& words, const QString& note);
    void seeNoteInMargin(const QString& note);
    void openWorkbook(const QString& tab);
    /// The row of that name in the workbook or among the results of a search.
    void seeHighlightRow(const QString& words, const QString& note);

    // Flashcards

    /// From the menu of a selection or a figure, makes a first deck and a card with that on its front.
    void makeFirstCard(const QString& deck, const QString& back);

    // Searching and listening

    void searchBook(const QString& term);
    /// Presses the row of a hit in the text, in the results of either search.
    void pressHit(const QString& words);
    /// Lets the voice go on until the condition holds.
    void listenUntil(const QString& what, const std::function<bool()>& condition);
    void hearItSpeak();

    TestSpeaker speaker;
};

/// A journey that is made once in the EPUB and once in the PDF.
template <class Case = Passage>
struct InBothFormats : StudyJourney, testing::WithParamInterface<Case>
{
    static std::string formatName(const testing::TestParamInfo<Case>& info)
    {
        return info.index == 0 ? "Epub" : "Pdf";
    }
};
