/*
 * Drives the note editor by key, click, clipboard, menu and input method, and checks what it
 * stores and how it reports its end. SetUp() hands it a store function that records the note or
 * answers with a reason for failure, and collects the outcomes it signals. edit() empties both
 * records, begins on a saved note and types into whatever has the focus, which works only if
 * begin() gave it to the text.
 */
#include "features/study/common/NoteEditor.h"

#include "support/ManualScheduler.h"
#include "ui/support/AnnouncementRecorder.h"
#include "ui/support/ControlTest.h"
#include "ui/views/BasicView.h"

#include <QClipboard>
#include <QLabel>
#include <QLineEdit>
#include <QMenuBar>
#include <QPlainTextEdit>
#include <QScrollBar>

namespace {

using enum NoteEditor::Outcome;

class NoteEditorTest : public ControlTest
{
protected:
    /// In a card that takes the focus at a click, as the editor's real surroundings do.
    void SetUp() override
    {
        ControlTest::SetUp();
        auto* card = add<BasicView>();
        card->setAcceptsFirst(true);
        // An empty answer means that the note is stored; a text is the reason why it is not.
        editor = new NoteEditor([this](const QString& note) {
            if (!failure)
                stored << note;
            return failure;
        });
        (new QVBoxLayout(card))->addWidget(editor);
        field = add<QLineEdit>();
        label = add<QLabel>("Takes no focus");
        column->addStretch();
        QObject::connect(editor, &NoteEditor::finished, [this](auto outcome) { outcomes << outcome; });
    }

    void edit(const QString& savedNote, const QString& typed)
    {
        stored.clear();
        outcomes.clear();
        click(label); // ends full keyboard access
        editor->begin(savedNote);
        drainEvents();
        QTest::keyClicks(QApplication::focusWidget(), typed);
    }

    NoteEditor* editor = nullptr;
    QLineEdit* field = nullptr;
    QLabel* label = nullptr;
    std::optional<QString> failure;
    QStringList stored;
    QList<NoteEditor::Outcome> outcomes;
};

TEST_F(NoteEditorTest, TakesPastedTextButNothingThatWouldHoldUpTheWindow)
{
    AnnouncementRecorder spoken;
    edit("", "kept ");
    // The million characters are refused as a whole. The second text goes in without its control
    // characters 2 and 7, while the tab stays, which gives "often", a tab and "used".
    for (const QString& copied : {QString(1'000'000, 'x'), QString("of\x02ten\x07\tused")}) {
        QApplication::clipboard()->setText(copied);
        pressKey(Qt::Key_V, Qt::ControlModifier);
    }
    EXPECT_EQ(editor->text(), "kept often\tused");
    EXPECT_TRUE(spoken.last().startsWith("This is too long to be pasted here."));
}

TEST_F(NoteEditorTest, EachWayOfEndingStoresWhatItShould)
{
    const auto returnKey = [] { pressKey(Qt::Key_Return); };
    const auto spaceInJapanese = [] {
        pressKey(Qt::Key_Tab);
        // With a Japanese input method the space bar can arrive as committed text, the wide space
        // U+3000, instead of a key press. Save has to take it as a press.
        compose({}, u"\u3000"_qs);
    };
    // A "\b" in the typed text is a backspace. An emptied note is stored as empty text, whereas an
    // empty one over no note counts as cancelled. The untouched note holds a no-break space, which
    // Qt's text documents give back as a plain space, so comparing the plain texts alone would
    // take it for changed.
    const struct
    {
        const char* name;
        QString saved, typed;
        std::function<void()> end;
        QStringList stored;
        NoteEditor::Outcome outcome;
    } cases[] = {
        {"Return", "a", "b", returnKey, {"ab"}, saved},
        {"Save", "a", "b", [] { click("Save"); }, {"ab"}, saved},
        {"Space on Save", "a", "b", spaceInJapanese, {"ab"}, saved},
        {"click on a control", "a", "b", [this] { click(field); }, {"ab"}, saved},
        {"click on nothing", "a", "b", [this] { click(label); }, {"ab"}, saved},
        {"emptied", "a", "\b", returnKey, {""}, saved},
        {"untouched", u"a\u00A0b"_qs, "", returnKey, {}, unchanged},
        {"empty over none", "", "", returnKey, {}, cancelled},
        {"Escape", "a", "", [] { pressKey(Qt::Key_Escape); }, {}, cancelled},
        {"Cancel over an emptied note", "a", "\b", [] { click("Cancel"); }, {}, cancelled},
    };
    for (const auto& tried : cases) {
        SCOPED_TRACE(tried.name);
        // The same editor serves all the cases, so it also has to begin again after each way of
        // ending.
        edit(tried.saved, tried.typed);
        tried.end();
        EXPECT_EQ(stored, tried.stored);
        EXPECT_EQ(outcomes, QList{tried.outcome});
        EXPECT_TRUE(editor->isHidden());
    }
}

TEST_F(NoteEditorTest, WhatHasBeenWrittenIsDiscardedOnlyOnceConfirmed)
{
    edit("a", "b");
    // Return presses Keep Writing. A letter has the same effect and is not lost: a was saved, b
    // typed, and c pressed at the question, which makes "abc".
    for (const Qt::Key answer : {Qt::Key_Return, Qt::Key_C}) {
        pressKey(Qt::Key_Escape);
        ASSERT_EQ(focusedName(), "Keep Writing");
        pressKey(answer);
        showAndActivate(window);
    }
    EXPECT_EQ(editor->text(), "abc");

    click("Cancel", editor);
    click("Discard");
    EXPECT_EQ(outcomes, QList{cancelled});
    EXPECT_TRUE(stored.isEmpty());
}

TEST_F(NoteEditorTest, TheTextOutlastsTabAnotherWindowAndASecondBeginning)
{
    edit("", "one");
    QWidget other;
    showAndActivate(other);
    showAndActivate(window);
    editor->parentWidget()->hide(); // as its tab does on the way to another window
    editor->parentWidget()->show();
    // The editor is still in use, so this must not replace the text; "ones" at the end shows that
    // it did not.
    editor->begin("from the store");

    // The last name is empty because the focus has left for the plain field. Leaving by Tab does
    // not end the writing, though a click on that field would.
    for (const char* next : {"Save", "Cancel", ""}) {
        pressKey(Qt::Key_Tab);
        EXPECT_EQ(focusedName(), next);
    }
    EXPECT_TRUE(field->hasFocus());
    EXPECT_TRUE(outcomes.isEmpty());

    findNamed("Cancel", editor)->setFocus();
    // A letter pressed while a button has the focus goes on into the text, so "one" becomes
    // "ones".
    pressKey(Qt::Key_S);
    click(label);
    EXPECT_EQ(stored, QStringList{"ones"});
}

TEST_F(NoteEditorTest, TheMenuBarServesTheTextThatIsBeingWritten)
{
    auto* bar = add<QMenuBar>();
    // A native bar, as on macOS, is drawn outside the window, where these clicks and keys would
    // not find it.
    bar->setNativeMenuBar(false);
    QAction* paste = bar->addMenu("&Edit")->addAction("&Paste");
    QObject::connect(paste, &QAction::triggered, [] { pressKey(Qt::Key_V, Qt::ControlModifier); });
    QApplication::clipboard()->setText("two");
    const std::function<void()> openings[] = {
        [] { pressKey(Qt::Key_E, Qt::AltModifier); },
        [&] { QTest::mouseClick(bar, Qt::LeftButton, {}, bar->actionGeometry(bar->actions()[0]).center()); }};
    // An open menu takes the focus from the text. That must not count as leaving the editor, and
    // the text needs the focus back for the paste to reach it.
    for (const auto& openMenu : openings) {
        edit("", "one ");
        openMenu();
        ASSERT_NE(QApplication::activePopupWidget(), nullptr);
        QTest::keyClick(QApplication::activePopupWidget(), Qt::Key_P);
        drainEvents();
        EXPECT_EQ(editor->text(), "one two");
        EXPECT_TRUE(outcomes.isEmpty());
        pressKey(Qt::Key_Return);
    }
}

TEST_F(NoteEditorTest, ShiftReturnBreaksTheLineAndTheBoxGrows)
{
    edit("", "1");
    const auto* box = findNamed<QPlainTextEdit>("Highlight note");
    // Measured with a single line of text in the box, before it has had to grow.
    const int threeLines = box->height();
    for (const char* line : {"2", "3", "4", "5"}) {
        pressKey(Qt::Key_Return, Qt::ShiftModifier);
        QTest::keyClicks(QApplication::focusWidget(), line);
    }
    EXPECT_TRUE(waitUntil([&] { return box->height() > threeLines; }));
    // A maximum of 0 means that there is nothing to scroll: all five lines are in view.
    EXPECT_EQ(box->verticalScrollBar()->maximum(), 0);

    pressKey(Qt::Key_Return);
    EXPECT_EQ(stored, QStringList{"1\n2\n3\n4\n5"});
}

TEST_F(NoteEditorTest, ADraftIsKeptWhileTheStudentTypesAndGoesWithTheEditor)
{
    ManualScheduler time;
    QStringList drafts;
    bool isDiskFull = false;
    // The answer tells the editor whether the draft was kept. After false it has to try again.
    editor->setKeepDraft([&](const QString& typed) {
        if (!isDiskFull)
            drafts << typed;
        return !isDiskFull;
    });
    edit("a", "b");
    // No draft is due yet at 600 ms, or "ab" would be in the list. At 1200 ms one is, although the
    // last typing was only 600 ms before, so further typing does not start the wait anew.
    time.advance(600ms);
    compose("ệ");
    time.advance(600ms);
    EXPECT_EQ(drafts, QStringList{"abệ"});

    isDiskFull = true;
    QTest::keyClicks(QApplication::focusWidget(), "d");
    time.advance(5s);
    isDiskFull = false;
    // Nothing is typed in between, so the second draft comes from a new attempt by the editor
    // itself.
    time.advance(5s);
    EXPECT_EQ(drafts, (QStringList{"abệ", "abệd"}));

    QTest::keyClicks(QApplication::focusWidget(), "e");
    pressKey(Qt::Key_Escape);
    click("Discard");
    time.advance(5s);
    // The draft with the "e" is not written any more. An empty one takes the place of the last, so
    // that discarded text cannot come back.
    EXPECT_EQ(drafts, (QStringList{"abệ", "abệd", ""}));
}

TEST_F(NoteEditorTest, ANoteThatCannotBeStoredStaysWithTheReason)
{
    const AnnouncementRecorder heard;
    failure = "The disk is full.";
    edit("", "precious");
    EXPECT_FALSE(editor->save());
    click(field);
    EXPECT_TRUE(isShowing("The disk is full."));
    // Both save() and the click elsewhere fail for the same reason, but it is spoken only once.
    EXPECT_EQ(heard.messages, QStringList{"The disk is full."});

    failure.reset();
    click("Save");
    EXPECT_EQ(stored, QStringList{"precious"});
}

} // namespace
