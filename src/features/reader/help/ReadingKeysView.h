#pragma once

#include <QWidget>

/// The keys for reading without a mouse, as a list that a screen reader can step through. Part of the
/// reader's help.
class ReadingKeysView : public QWidget
{
    Q_OBJECT

public:
    explicit ReadingKeysView(QWidget* parent = nullptr);
};
