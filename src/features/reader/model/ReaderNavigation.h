#pragma once

#include "features/reader/model/ScrubberStops.h"
#include "platform/Job.h"
#include "platform/Published.h"

class BookReaderDelegate;
class BookViewModel;
class ViewerBookViewController;

/// Where the reader is among the title's pages, as the slider shows it, and the moves that the slider and
/// a typed page ask for. Owned by the reader's view model.
class ReaderNavigation : public QObject
{
    Q_OBJECT

public:
    struct CurrentPageLabel
    {
        QString label;
        /// The title's last page number, if this page has a number too.
        std::optional<QString> lastPage;

        bool operator==(const CurrentPageLabel&) const = default;
    };

    ReaderNavigation(BookViewModel& book, ViewerBookViewController& reader, const BookReaderDelegate& events);

    /// The title's pages, which have no labels if they are in no printed copy. Empty until they have loaded.
    Published<ScrubberStops> stops;

    /// From 0 to 1.
    Published<float> scrubberValue;
    Published<QString> scrubberAccessibilityValue;
    /// The stop under the knob, while it is dragged.
    Published<std::optional<ScrubberStop>> scrubbingToastText;
    Published<CurrentPageLabel> currentPageLabelString;

    /// For the reader to show, under the title "Error".
    EventStream<QString> errorMessages;

    /// The id that the move will be reported with; 0 if it is refused.
    int navigate(const LXBookLocation& location);

    /// Where the last `navigate` is taking the reader, or else where it is. Steps start from here, so
    /// that none is lost while a page loads.
    LXBookLocation navigationDestination() const;

    /// Goes to the first page with exactly that label, or reports that there is none and answers false.
    bool goToPage(const QString& label);

    /// The knob is being dragged over `position`.
    void scrub(float position);
    /// The knob was let go at `position`.
    void releaseScrubber(float position);

private:
    Job<> loadPageLabels();
    void followLocation(const BookReaderDelegate& events);
    void publishPosition();
    void publishPageLabel();

    ViewerBookViewController& m_reader;
    const bool m_hasPageLabels;
    std::optional<LXBookLocation> m_destination;
    int m_destinationMove = 0;
    std::optional<qint64> m_largestIntegerLabel;
};
