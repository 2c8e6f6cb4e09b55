#pragma once

#include "ui/views/BasicView.h"

class BasicLabel;
class Book;
class QGridLayout;

/// Rows of a header and a value, with all values in one column. It starts with a title's authors, publisher,
/// copyright and format, leaving out what is not known. Tab stops at it, so that a screen reader reads it
/// all.
class BookFactsView : public BasicView
{
    Q_OBJECT

public:
    /// A longer value ends in an ellipsis.
    BookFactsView(const Book& book, int maxLines, QWidget* parent = nullptr);

    /// Adds the title's id, and its address beside `copyButton`, which it takes. Returns the address's label.
    BasicLabel* addIdentifiers(const QString& bookId, QWidget* copyButton);

    /// A row of its own across both columns.
    void addLine(const QList<QWidget*>& views);

private:
    void addKnownRow(const QString& header, const QString& value);
    BasicLabel* addRow(const QString& header, const QString& value, QWidget* button = nullptr);

    void addToSpokenFacts(const QString& fact);

    QGridLayout* m_grid;
    const int m_maxLines;
};
