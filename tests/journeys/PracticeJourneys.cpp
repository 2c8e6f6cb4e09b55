/*
 * Plays a student who answers a page's practice questions wrongly, is cut off by a kill, and puts
 * them right in a second run, once in an EPUB and once in a PDF. Steps in the margin go through
 * the journey's ordinary press and see, while the questions live in a web view and are reached by
 * running JavaScript there. Each press in the panel waits for its label first, and each round of
 * answers ends by waiting for the score, so the kill comes after the score was on show.
 */
#include "app/support/WebPage.h"
#include "features/reader/practice/MentivaPanelViewController.h"
#include "journeys/StudyJourney.h"

#include <QWebEngineView>

namespace {

/// The questions beside a page, and how they are answered.
struct Exercise
{
    Passage place;
    /// In the margin's words.
    QString name;
    QStringList wrongChoices;
    QString lowScore;
    QStringList rightChoices;
    QString fullScore;
};

class PracticeJourney : public InBothFormats<Exercise>
{
protected:
    QVariant evaluateInPanel(const QString& script) const
    {
        // The panel is looked up anew at each call. While it, its web view or a loaded page is
        // lacking, the answer is an invalid QVariant, which becomes an empty string, so a waiting
        // step just tries again.
        const auto* panel = app.mainWindow()->findChild<MentivaPanelViewController*>();
        auto* web = panel ? panel->findChild<QWebEngineView*>() : nullptr;
        return web && web->isVisible() && !web->page()->isLoading() ? evaluateIn(*web, script) : QVariant();
    }

    void seeInPanel(const QString& text)
    {
        waitFor(text, [&] { return evaluateInPanel("document.body?.innerText").toString().contains(text); });
    }

    void pressInPanel(const QString& label)
    {
        seeInPanel(label);
        // The start of a label is enough, so "The top" finds a choice that goes on after those
        // words. Of several matches the first in document order is clicked.
        evaluateInPanel(QString("[...document.querySelectorAll('button, a, label')]"
                                ".find((control) => control.innerText.startsWith('%1')).click()")
                            .arg(label));
    }

    void answerWith(const QStringList& choices, const QString& score)
    {
        for (const QString& choice : choices)
            pressInPanel(choice);
        pressInPanel("Check Answers");
        seeInPanel(score);
    }
};

TEST_P(PracticeJourney, AWrongAnswerOutlivesAKillAndIsThenPutRight)
{
    const Exercise& exercise = GetParam();
    inARunThatIsKilled([&] {
        openAt(exercise.place);
        press("Start " + exercise.name);
        answerWith(exercise.wrongChoices, exercise.lowScore);
    });

    app.launch();
    open(exercise.place.title);
    goToPage(exercise.place.page);
    // "Retry" instead of "Start" is the proof that the first attempt was kept.
    press("Retry " + exercise.name);
    answerWith(exercise.rightChoices, exercise.fullScore);
    pressInPanel("Done");
    see("Review " + exercise.name);
}

const Exercise leafColour{.place = {inTextbook.title, "4"},
                          .name = "Practice Question",
                          .wrongChoices = {"The red one"},
                          .lowScore = "0 of 1",
                          .rightChoices = {"The green one"},
                          .fullScore = "1 of 1"};
// Four right choices make a score of three, so one of the questions takes more than one.
const Exercise quadrats{.place = {inHandbook.title, "2"},
                        .name = "Practice Questions",
                        .wrongChoices = {"It is quicker", "60 to the", "The bottom"},
                        .lowScore = "0 of 3",
                        .rightChoices = {"The eye is drawn", "15 to the", "The top", "The left"},
                        .fullScore = "3 of 3"};

// The EPUB has to come first, because formatName goes by the index: 0 is "Epub", anything else
// "Pdf".
INSTANTIATE_TEST_SUITE_P(, PracticeJourney, testing::Values(leafColour, quadrats),
                         PracticeJourney::formatName);

} // namespace
