#pragma once

#include <QWidget>

class BookViewModel;

/// What stands beside the cover in a title's details: its kind, its name and its edition.
class BookHeadingView : public QWidget
{
    Q_OBJECT

public:
    explicit BookHeadingView(const BookViewModel& book, QWidget* parent = nullptr);
};
