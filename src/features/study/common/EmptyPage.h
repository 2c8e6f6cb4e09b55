#pragma once

#include "ui/views/BasicScrollView.h"

class BasicButton;
class BasicLabel;
class BasicView;
class QVBoxLayout;

/// What a panel shows in place of a list that has nothing in it: a column of texts and pictures, in the order
/// in which they are added. It scrolls when it is taller than the panel. Tab stops at it, so that a screen
/// reader reads its texts.
class EmptyPage : public BasicScrollView
{
    Q_OBJECT

public:
    static constexpr int largeHeading = 22;
    static constexpr int smallHeading = 15;

    explicit EmptyPage(QWidget* parent = nullptr);

    /// A page of one centred sentence, under a picture if one is named.
    static EmptyPage* notice(const QString& text, const QString& picture = {});

    void addHeading(const QString& text, int size = largeHeading, Qt::Alignment alignment = Qt::AlignLeading);

    /// The line that introduces the hints.
    void addInstructions(const QString& text);

    /// A small picture with a line of text beside it.
    void addHint(const QString& picture, const QString& text);

    /// These three are centred.
    void addPicture(const QString& picture);
    void addMessage(const QString& text);
    BasicButton* addButton(const QString& title);

    /// A box headed "Study Tip" that sends `pressed`. The first occurrence of each of `links` stands out.
    BasicView* addStudyTip(const QString& text, const QStringList& links = {});
    /// The same box, for use elsewhere.
    static BasicView* makeStudyTip(const QString& text, const QStringList& links = {});

protected:
    /// `gap` is left above it, on top of the usual one.
    void add(QWidget* part, int gap = 0, Qt::Alignment alignment = {});
    void addText(BasicLabel* label, int gap = 0);

    /// Sets the column a third of the way down a page that has room to spare.
    void centreColumn();

private:
    void speak(const QString& text);

    BasicView* m_content;
    QVBoxLayout* m_page;
    QVBoxLayout* m_column;
    QStringList m_spokenTexts;
};
