#pragma once

#include "features/reader/model/BookReaderDelegate.h"
#include "platform/Job.h"
#include "ui/popups/CornerMessageViewController.h"

class ReaderHost;
class ReaderViewModel;

/// Counts each highlight that is made in the page, says when one is not or can't be, and asks for a note's
/// editor where the highlight was made to carry one. Owned by the reader's screen.
class HighlightCreations : public QObject
{
    Q_OBJECT

public:
    /// The context to give `highlightSelectedText` when a note is to follow.
    static constexpr QLatin1String noteContext{"Note2Edit"};

    explicit HighlightCreations(ReaderHost& host);

private:
    void handleHighlightCreated(const BookReaderDelegate::CreatedHighlight& created);
    void handleHighlightRepeated(const BookReaderDelegate::CreatedHighlight& former);
    Job<> explainScan();

    ReaderHost& m_host;
    ReaderViewModel& m_reader;
    CornerMessageViewController m_cornerMessage;
    QPointer<QWidget> m_scanTip;
};
