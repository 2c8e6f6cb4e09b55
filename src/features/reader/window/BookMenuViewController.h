#pragma once

#include "features/library/model/TitleCommands.h"

class ReaderHost;

/// What the menus offer in a reader besides the commands of its features. Owned by the reader's screen.
class BookMenuViewController
{
    Q_DECLARE_TR_FUNCTIONS(BookMenuViewController)

public:
    explicit BookMenuViewController(ReaderHost& host);

private:
    void offerFastHighlights();
    void offerPanels();
    void offerAccount();

    ReaderHost& m_host;
    TitleCommands m_titleCommands;
};
