#pragma once

// What the workbook shows in place of an empty list.

#include "features/study/common/EmptyPage.h"

/// In place of the highlights: there are none at all, or none that pass the filter.
class AnnotationsNullViewController : public EmptyPage
{
    Q_OBJECT

public:
    enum class Reason { noHighlights, noneWithHighlighter, noneWithNotes };

    explicit AnnotationsNullViewController(Reason reason, QWidget* parent = nullptr);

signals:
    void clearFilterWanted();
    void highlighterPreferencesWanted();

private:
    void explainHighlights();
    void explainHighlighters();
    void explainNotes();
    void offerToClearFilter(const QString& message);
    void offerTip(const QString& text);
};

class BookmarksNullViewController : public EmptyPage
{
    Q_OBJECT

public:
    explicit BookmarksNullViewController(QWidget* parent = nullptr);
};
