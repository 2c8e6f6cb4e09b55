/*
 * Checks how text is cut, laid out and painted, and how fields and editors react to typing, undo,
 * dragging, focus changes and input methods. The first tests compare plain values or grabbed
 * images. The later ones share the fixture `TextInput`, which puts the control under test between
 * two line edits in a dialog: the neighbours show where the focus went, and the dialog closes on
 * an Escape that the control lets through. `pressKey` and `compose` act on whatever has the focus,
 * whereas `QTest` calls go to the widget they name. Reports that a control holds back appear once
 * `m_clock` is advanced.
 */
#include "core/Colors.h"
#include "platform/Appearance.h"
#include "support/ManualScheduler.h"
#include "ui/support/Driving.h"
#include "ui/support/Fonts.h"
#include "ui/support/TextBlock.h"
#include "ui/text/BasicLabel.h"
#include "ui/text/ClickMeTextView.h"
#include "ui/text/FocusEventSearchField.h"
#include "ui/text/FocusEventTextView.h"
#include "ui/text/Snippet.h"

#include <QClipboard>
#include <QDialog>
#include <QDrag>
#include <QInputMethod>
#include <QMimeData>
#include <QScopeGuard>
#include <QSignalSpy>
#include <QTest>
#include <QVBoxLayout>
#include <gtest/gtest.h>

TEST(Snippet, CutsAtWordsAndNeverInAMatch)
{
    const struct
    {
        // Each segment is the text before a match, followed by the match itself.
        QList<SnippetSegment> segments;
        // Bounds the text before the first match, which is cut at a word: of "one two three and
        // the cell " the last ten characters leave "the cell ". A lead of exactly ten, "just ten:
        // ", stays whole but gets the ellipsis, and one long word without a space goes altogether.
        // Zero means no limit.
        int leadLimit;
        // Counts the ellipsis: "a HIT then many" has 15 characters and makes 16 with it. A match
        // is kept whole even if it is longer than this, as the 13 characters of "VERY LONG HIT"
        // are with a maximum of 5.
        int maxLength;
        QString expected;
    } cases[] = {
        {{}, 10, 40, ""},
        {{{"short ", "HIT"}}, 10, 40, "short HIT"},
        {{{"one two three and the cell ", "HIT"}}, 10, 40, "…the cell HIT"},
        {{{"just ten: ", "HIT"}}, 10, 40, "…just ten: HIT"},
        {{{"photosynthesising", "HIT"}}, 10, 40, "…HIT"},
        {{{"a long lead stays ", "HIT"}}, 0, 40, "a long lead stays HIT"},
        {{{"a ", "HIT"}, {" then many more words ", "AGAIN"}}, 10, 16, "a HIT then many…"},
        {{{"a ", "HIT"}, {" unbreakable ", "AGAIN"}}, 10, 8, "a HIT…"},
        {{{"a ", "VERY LONG HIT"}, {" rest", ""}}, 10, 5, "a VERY LONG HIT"},
    };
    for (const auto& [segments, leadLimit, maxLength, expected] : cases)
        EXPECT_EQ(makeAttributedSnippet(segments, leadLimit, maxLength, {}, {}).text(), expected);

    // The match format covers the match alone: "a " takes positions 0 and 1, so the range starts
    // at 2 and is 3 long.
    const auto formats =
        makeAttributedSnippet({{"a ", "HIT"}}, 10, 40, {}, {.font = Fonts::bold(13)}).formats();
    ASSERT_EQ(formats.size(), 1);
    EXPECT_EQ(formats[0].start, 2);
    EXPECT_EQ(formats[0].length, 3);
}

TEST(Fonts, TheSpacesOfItalicWordsAreNotThoseOfEmoji)
{
    // A space taken from a fallback font, such as one for emoji, would be far wider than the
    // text's own. Twice the system font's space leaves room for ordinary differences between
    // families.
    const auto spaceIn = [](const QFont& font) { return QFontMetrics(font).horizontalAdvance(' '); };
    EXPECT_LT(spaceIn(Fonts::helveticaItalic(20)), 2 * spaceIn(Fonts::system(20)));
}

TEST(TextBlock, EndsInAnEllipsisWithinItsLinesAtAnyWidth)
{
    const QFont font = Fonts::system(13);
    // The line break forces a cut when one line is allowed, even where "Cells divide" would fit.
    // The two sizes make the lines differ in height, and the twenty repeats overflow three lines
    // at the greatest width tried.
    AttributedText text("Cells divide\nwhen ");
    text.append(QString("the signal arrives ").repeated(20), {.font = Fonts::bold(16)});

    for (const int lines : {1, 2, 3}) {
        for (int width = 40; width < 300; width += 7) {
            const TextBlock block(text, font, width, lines);
            EXPECT_EQ(block.lineCount(), lines);
            EXPECT_LE(block.width(), width);
            EXPECT_TRUE(block.shownText().endsWith(u'…'));
        }
    }
    // Without a width the block is as wide as its text. Given exactly that width again, it must
    // not lose a letter to rounding.
    const TextBlock whole(QString("Cells divide"), font);
    EXPECT_EQ(TextBlock(QString("Cells divide"), font, whole.width(), 1).shownText(), "Cells divide");
    // An empty text still takes the height of one line, and a negative width, as a layout may pass
    // for a moment, does no harm.
    EXPECT_EQ(TextBlock({}, font, -5, 1).height(), whole.height());

    // No line limit is given here, so the length limit alone has to keep ten million letters from
    // being laid out. The 1 added below is the ellipsis. The second format makes the cut fall in a
    // later run of the text.
    AttributedText endless(QString(10, 'a'));
    endless.append(QString(10'000'000, 'b'), {.color = Colors::PaletteRedError});
    EXPECT_EQ(TextBlock(endless, font, 300).shownText().size(), TextBlock::longestText + 1);
}

TEST(BasicLabel, ShowsMarkupAsWrittenAndKeepsToItsLineLimit)
{
    // Read as markup this would be a single bold letter, about as wide as the plain one. Shown as
    // written it has eight characters.
    EXPECT_GT(BasicLabel("<b>x</b>").sizeHint().width(), 3 * BasicLabel("x").sizeHint().width());

    BasicLabel label(QString("word ").repeated(100));
    label.setMaxLines(2);
    // In 100 pixels the hundred words would need many lines and get two, while in 100,000 they fit
    // on one.
    EXPECT_EQ(label.heightForWidth(100), 2 * label.heightForWidth(100'000));
}

TEST(BasicLabel, StandsOnTheLayoutsLeadingSideWhateverItsLanguage)
{
    // In both cases the text runs against the layout, so a label that aligned itself by its text
    // would end up on the wrong side.
    const std::pair<QString, Qt::LayoutDirection> cases[] = {{"Page", Qt::RightToLeft},
                                                             {"שלום", Qt::LeftToRight}};
    for (const auto& [text, direction] : cases) {
        BasicLabel label(text);
        label.setLayoutDirection(direction);
        label.resize(400, 30);
        // `visualRect` mirrors the rectangle for a right-to-left layout: x from 200 to 400 becomes
        // 0 to 200.
        const QRect trailingHalf = QStyle::visualRect(direction, label.rect(), {200, 0, 200, 30});
        const QImage written = label.grab().toImage();
        label.clear();
        const QImage blank = label.grab().toImage();
        // Needed first: if nothing were painted at all, the comparison of the empty halves would
        // pass as well.
        EXPECT_NE(written, blank);
        EXPECT_EQ(written.copy(trailingHalf), blank.copy(trailingHalf));
    }
}

TEST(BasicLabel, LooksLikeANewOneWhateverItShowedBefore)
{
    // The appearance is shared by the whole process, so it is put back however this test ends.
    const auto restoreAppearance =
        qScopeGuard([dark = Appearance::shared().dark.value()] { Appearance::shared().dark.set(dark); });
    const auto show = [](BasicLabel& label, const QString& text, int size, int width) {
        label.setPalette({}); // a change of the application's reaches labels only while it runs
        label.setFont(Fonts::system(size));
        label.setMaxLines(2);
        label.setAttributedText(AttributedText(text).append(" Last.", {.color = Colors::PaletteRedError}));
        label.resize(width, 60);
        return label.grab().toImage();
    };
    // This label lives through all 48 combinations and carries over whatever it cached, while
    // `made` starts afresh in each. The widths go down and up again so that a layout kept from a
    // narrower or wider state would show.
    BasicLabel used;
    for (const QString text : {"Cells divide when the signal arrives.", "Cells divide.", "תאים מתחלקים."}) {
        for (const int size : {13, 16}) {
            for (const int width : {400, 70, 110, 250}) {
                for (const bool isDark : {false, true}) {
                    Appearance::shared().dark.set(isDark);
                    BasicLabel made;
                    EXPECT_EQ(show(used, text, size, width), show(made, text, size, width))
                        << qPrintable(text) << size << ' ' << width << ' ' << isDark;
                }
            }
        }
    }
}

class TextInput : public testing::Test
{
protected:
    // Call this once in a test, since a dialog takes only one layout. The order of adding is the
    // order of Tab: before, control, after. The focus is set last because activating the dialog
    // may give it to another widget.
    template <class Control>
    Control* showFocused()
    {
        auto* control = new Control;
        auto* column = new QVBoxLayout(&m_dialog);
        column->addWidget(m_before);
        column->addWidget(control);
        column->addWidget(m_after);
        showAndActivate(m_dialog);
        control->setFocus();
        return control;
    }

    // Declared before the dialog, so it is there before any control and is destroyed after them.
    ManualScheduler m_clock;
    QDialog m_dialog;
    // These two have no parent until `showFocused` lays them out in the dialog, which then owns
    // them.
    QLineEdit* m_before = new QLineEdit;
    QLineEdit* m_after = new QLineEdit;
};

TEST_F(TextInput, FieldReportsTheUsersEditsAndTakesKeysOnlyWhenAsked)
{
    auto* field = showFocused<BasicTextField>();
    QSignalSpy changes(field, &BasicTextField::textChanged);
    QSignalSpy entered(field, &BasicTextField::textEnterPressed);
    QSignalSpy returned(field, &QLineEdit::returnPressed);

    // Text set by the program is no edit of the user's, so it adds nothing to `changes`.
    field->setText("x");
    QTest::keyClicks(field, "ii");
    pressKey(Qt::Key_Return);
    ASSERT_EQ(changes.size(), 3); // two keys, and the end of the edit
    EXPECT_EQ(entered.size(), 0);

    field->setOverrideEnterHandling(true);
    pressKey(Qt::Key_Enter);
    EXPECT_EQ(entered.size(), 1);
    // Still the one from Return: once the field handles Enter itself, it no longer emits
    // `returnPressed` for it.
    EXPECT_EQ(returned.size(), 1);

    // Nobody asked the field for Escape, so it goes on to the dialog and closes it.
    pressKey(Qt::Key_Escape);
    EXPECT_FALSE(m_dialog.isVisible());
}

TEST_F(TextInput, AFieldHasOneLineWhateverIsPastedAndUndoTakesThatBack)
{
    auto* field = showFocused<BasicTextField>();
    QTest::keyClicks(field, "Term ");
    // The line break, the tab and the Unicode line separator each become one space.
    QGuiApplication::clipboard()->setText("1:\nCells\tand\u2028genes");
    field->paste();
    EXPECT_EQ(field->text(), "Term 1: Cells and genes");
    // The paste and its replacements are a single step of undo, and what was typed before stays.
    field->undo();
    EXPECT_EQ(field->text(), "Term ");
}

TEST_F(TextInput, TheMenuBarFindsWhatWasSelected)
{
    auto* field = showFocused<FocusEventSearchField>();
    field->setText("cell");
    field->selectAll();
    // A plain line edit drops its selection when the focus leaves for the menu bar, and a command
    // chosen there would find nothing to work on.
    m_after->setFocus(Qt::MenuBarFocusReason);
    EXPECT_EQ(field->selectedText(), "cell");
}

TEST_F(TextInput, SearchFieldCancelsOnEscapeClearsByButtonAndNeverReportsLosingFocus)
{
    auto* field = showFocused<FocusEventSearchField>();
    QSignalSpy cancels(field, &BasicTextField::editCanceled);
    QSignalSpy focus(field, &BasicTextField::focusChange);
    field->setText("cell");
    pressKey(Qt::Key_Escape);
    EXPECT_EQ(cancels.size(), 1);
    // Cancelling leaves the text to the listener, and the dialog does not see the key.
    EXPECT_EQ(field->text(), "cell");
    EXPECT_TRUE(m_dialog.isVisible());

    // Created only now, so that the one change counted is the button's.
    QSignalSpy changes(field, &BasicTextField::textChanged);
    click("Clear search");
    EXPECT_EQ(changes.size(), 1);
    EXPECT_EQ(field->text(), "");

    click(field);
    m_after->setFocus();
    // The spy began after the field had first got the focus. It holds the return by click, and no
    // `false` for the move to `m_after`.
    EXPECT_EQ(focus, QList<QVariantList>{{true}});
}

TEST_F(TextInput, EditorMovesTheFocusOnTabOnlyWhenAskedAndKeepsEscape)
{
    auto* editor = showFocused<FocusEventTextView>();
    QSignalSpy tabs(editor, &FocusEventTextView::tabPressed);
    QSignalSpy backTabs(editor, &FocusEventTextView::backTabPressed);
    QSignalSpy escapes(editor, &FocusEventTextView::escapedPressed);
    QSignalSpy focus(editor, &FocusEventTextView::focusChange);
    // Not asked to handle Tab, the editor writes it as a character and emits nothing. This is the
    // "\t" found at the end.
    QTest::keyClick(editor, Qt::Key_Tab);
    pressKey(Qt::Key_Escape);
    EXPECT_EQ(escapes.size(), 1);
    EXPECT_TRUE(m_dialog.isVisible());

    editor->setOverrideTabHandling(true);
    pressKey(Qt::Key_Tab);
    EXPECT_TRUE(m_after->hasFocus());
    editor->setFocus();
    pressKey(Qt::Key_Backtab, Qt::ShiftModifier);
    EXPECT_TRUE(m_before->hasFocus());

    EXPECT_EQ(editor->toPlainText(), "\t");
    EXPECT_EQ(tabs.size(), 1);
    EXPECT_EQ(backTabs.size(), 1);
    // Away by Tab, back by `setFocus`, away by Backtab. The first gain came before the spy.
    EXPECT_EQ(focus, (QList<QVariantList>{{false}, {true}, {false}}));
}

TEST_F(TextInput, UndoTakesBackOneWordAtATime)
{
    auto* editor = showFocused<FocusEventTextView>();
    QTest::keyClicks(editor, "row space");
    pressKey(Qt::Key_Return, Qt::ShiftModifier);
    QTest::keyClicks(editor, "rank");
    // A word goes together with the space or line break after it, so the second undo removes
    // "space" and the break in one step.
    for (const char* left : {"row space\n", "row ", ""}) {
        editor->undo();
        EXPECT_EQ(editor->toPlainText(), left);
    }
}

/// Its text is taken away in the course of a drag, as when another window has received it.
class EditorThatIsDraggedFrom : public FocusEventTextView
{
protected:
    QMimeData* createMimeDataFromSelection() const override
    {
        QMimeData* dragged = FocusEventTextView::createMimeDataFromSelection();
        // `textCursor()` returns a copy that edits the same document, which is how a const method
        // can change the text.
        textCursor().removeSelectedText();
        return dragged;
    }
};

TEST_F(TextInput, WhatIsDraggedOutOfAnEditorStaysInIt)
{
    auto* editor = showFocused<EditorThatIsDraggedFrom>();
    editor->setText("my note");
    editor->selectAll();
    // After `selectAll` the cursor is at the end, so ten pixels to its left is inside the
    // selection. A press there may start a drag and does not set a new cursor.
    const QPoint word = editor->cursorRect().center() - QPoint(10, 0);
    QTest::mousePress(editor->viewport(), Qt::LeftButton, {}, word);
    // Built by hand to say that the left button is held. The 90 pixels are more than the distance
    // from which Qt starts a drag.
    QMouseEvent move(QEvent::MouseMove, word + QPointF(0, 90), editor->mapToGlobal(word + QPointF(0, 90)),
                     Qt::NoButton, Qt::LeftButton, {});
    QApplication::sendEvent(editor->viewport(), &move);
    // Proves that a drag began. Otherwise the text would be there simply because nothing had
    // happened.
    EXPECT_NE(editor->findChild<QDrag*>(), nullptr);
    EXPECT_EQ(editor->toPlainText(), "my note");
}

TEST_F(TextInput, WhatIsBeingComposedCountsAsTyped)
{
    auto* field = showFocused<BasicTextField>();
    QStringList edits;
    QObject::connect(field, &QLineEdit::textEdited, [&] { edits << field->text(); });
    field->setText("물");
    for (const char* composed : {"ㄹ", "리", ""}) // it is cleared just before it is written
        compose(composed);
    compose({}, "리");
    // Gives a report that is still held back the time to appear. Clearing "리" and writing it at
    // once must yield a single edit, without "물" in between.
    m_clock.advance(1s);
    EXPECT_EQ(edits, (QStringList{"물ㄹ", "물리", "물리"}));

    compose("학");
    // Here nothing is written after the clearing, so the shorter text is reported once the wait is
    // over.
    compose({});
    m_clock.advance(1s);
    EXPECT_EQ(edits.mid(3), (QStringList{"물리학", "물리"}));
}

TEST_F(TextInput, AClickWritesWhatIsBeingComposedOnceAndWhereItBelongs)
{
    auto* editor = showFocused<FocusEventTextView>();
    compose({}, "중\n");
    compose("요");
    // The plain text already includes what is being composed.
    EXPECT_EQ(editor->toPlainText(), "중\n요");

    // Leaving the editor writes the composed syllable into it. The input method's own late copy,
    // sent to whichever widget has the focus by now, must then be dropped.
    click(m_after);
    compose({});
    compose({}, "요"); // as ibus does once it is told that the composition has ended
    EXPECT_EQ(editor->toPlainText(), "중\n요");
    EXPECT_EQ(m_after->text(), "");

    // The same syllable composed anew is not a late copy and has to be written.
    compose("요");
    compose({}, "요");
    EXPECT_EQ(m_after->text(), "요");
}

TEST_F(TextInput, AnInputMethodLearnsWhereTheTextIsAfterThePanelAroundItHasMoved)
{
    auto* panel = showFocused<QWidget>();
    auto* field = new QLineEdit(panel);
    field->show();
    field->setFocus();
    // The field's position within the panel does not change, so the field gets no move event of
    // its own. The place told to the input method would remain 100 pixels too high.
    panel->move(0, panel->y() + 100);
    compose("に");
    // The input method's rectangle is in window coordinates, hence the mapping to the dialog.
    const QRect place(field->mapTo(&m_dialog, QPoint()), field->size());
    EXPECT_TRUE(place.contains(QGuiApplication::inputMethod()->cursorRectangle().center().toPoint()));
}

TEST_F(TextInput, EscapeThatEndsACompositionDoesNothingElse)
{
    auto* editor = showFocused<FocusEventTextView>();
    const QSignalSpy escapes(editor, &FocusEventTextView::escapedPressed);
    compose("녕");
    compose({}, "녕");
    pressKey(Qt::Key_Escape); // out of Hangul
    EXPECT_EQ(escapes.size(), 0);
    // An ordinary key shows that composing is over, so the Escape after it counts.
    pressKey(Qt::Key_A);
    pressKey(Qt::Key_Escape);
    EXPECT_EQ(escapes.size(), 1);

    compose("녕");
    compose({}, "녕");
    // The pending exception for Escape must go with the editor and not swallow the dialog's key.
    delete editor;
    pressKey(Qt::Key_Escape);
    EXPECT_FALSE(m_dialog.isVisible()) << "the text has gone, and this is another Escape";
}

TEST_F(TextInput, ClickableTextActsOnceByMouseAndByKey)
{
    auto* text = showFocused<ClickMeTextView>();
    QSignalSpy presses(text, &BasicLabel::pressed);
    doubleClick(text);
    // Lets a delayed second press appear, if the double click had left one behind. One press is
    // from the mouse and one from the key.
    m_clock.advance(1s);
    pressKey(Qt::Key_Space);
    EXPECT_EQ(presses.size(), 2);
}
