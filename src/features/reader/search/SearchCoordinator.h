#pragma once

#include "features/reader/panels/BookPanelsCoordinator.h"
#include "features/reader/search/IntegratedBookSearchViewModel.h"
#include "features/study/searchresults/HitMarker.h"
#include "platform/EventStream.h"

#include <QPointer>

class ReaderHost;
class SearchViewController;

/// Search within the open title: its panel and commands, its recent searches, the suggestions from its
/// contents, and the marking of the term in the page. Owned by the reader's screen.
class SearchCoordinator : public QObject
{
    Q_OBJECT

public:
    explicit SearchCoordinator(ReaderHost& host);
    ~SearchCoordinator() override;

private:
    void offerCommands();
    void showPanel(BookPanelsCoordinator::Transition transition);
    QWidget* makePanel();
    void bindSearchBox();
    void showRecentSearches();
    void willShow();
    void didLeave();

    void showSearching(const QString& term);
    Job<> searchBookContent(QString term);
    void stopSearch();
    void clearSearch();
    void suggestPlaces();

    ReaderHost& m_host;
    IntegratedBookSearchViewModel m_model;
    HitMarker m_marker;
    QPointer<SearchViewController> m_view;

    LatestJob<> m_search;
    std::stop_source m_stop;

    /// What the results are of, if there are any.
    QString m_searchTerm;

    /// Empty once it has been searched for or cleared.
    QString m_typeAheadSearchTerm;
    EventStream<> m_typed;

    /// The reader's move to the hit that was picked last. Any later one takes the mark away.
    int m_ownMove = 0;

    /// Not for the panel that the title reopens with.
    bool m_takesFocus = false;
};
