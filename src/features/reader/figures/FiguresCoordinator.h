#pragma once

#include <QObject>

class ReaderHost;

/// Opens a figure viewer on each picture of the page that is asked for. Owned by the reader's screen.
class FiguresCoordinator : public QObject
{
    Q_OBJECT

public:
    explicit FiguresCoordinator(ReaderHost& host);
};
