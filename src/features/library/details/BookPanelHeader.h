#pragma once

#include "state/BookViewModel.h"

#include <QWidget>

class BookCoverButton;

/// The head of a side panel about one title: its cover, kind, name and edition, and the Close button.
class BookPanelHeader : public QWidget
{
    Q_OBJECT

public:
    explicit BookPanelHeader(QWidget* parent = nullptr);

    /// A cover that is still on its way for the former title is dropped.
    void configure(const BookViewModelPtr& book);

signals:
    void coverPressed();
    void closePressed();

private:
    BookCoverButton* m_cover;
    QWidget* m_headingHolder;
};
