#pragma once

#include "features/study/searchresults/TypeAheadResults.h"
#include "platform/Timer.h"

#include <QPointer>
#include <QWidget>

class BasicButton;
class FocusEventSearchField;
class SearchDropDown;

/// Which results a search should show first.
enum class PreferedSearchResults { title, content, contentIfAny };

/// A search field and the list that drops down under it: recent searches while it is empty, suggestions while
/// the student types. It searches nothing itself; its owner answers its signals.
class SearchBoxViewController : public QWidget
{
    Q_OBJECT

public:
    static constexpr int mostRows = 5;

    /// A row above the suggestions that searches for what was typed, which stands for %1 in its texts.
    struct ShowAllRow
    {
        QString title;
        QString help = {}; ///< The title, unless given.
        PreferedSearchResults kind = PreferedSearchResults::title;
    };

    struct Setup
    {
        QString name; ///< For a screen reader.
        QString placeholder;

        /// With more than one, the list opens even when there is no suggestion.
        QList<ShowAllRow> showAllRows;
        std::function<BasicButton*(const TypeAheadResults&)> makeTypeAheadRow;
    };

    /// The list lies over the other children of `page`, which is to hold the box, at any depth.
    SearchBoxViewController(Setup setup, QWidget& page);
    ~SearchBoxViewController() override;

    /// Has the box's focus. Setting its text sends nothing.
    FocusEventSearchField* const searchField;

    /// Newest first.
    void setRecentSearches(const QStringList& terms) { m_recentSearches = terms; }

    /// The answer to `typeAheadWanted`. It is dropped if the student has searched or cleared the field since.
    void showTypeAheadResults(const QList<TypeAheadResults>& items);
    void collapse();

    /// Both empty the field; the first also collapses, and sends `searchCanceled`.
    void cancelSearch();
    void clearSearch();

    /// Puts `term` in the field, without searching.
    void showTerm(const QString& term);

    /// In a panel that is about to slide in, as soon as that shows.
    void focusSearchField();

signals:
    /// As it was typed, and never blank.
    void searchWanted(const QString& term, PreferedSearchResults kind);
    void typeAheadWanted(const QString& term);
    void typeAheadPicked(const TypeAheadResults& item);

    /// The text was edited to what needs no suggestions: nothing, a letter or the term last searched for.
    void typeAheadEnded();

    /// By Escape while no list is open, the field's button or `cancelSearch`.
    void searchCanceled();

    /// By Escape when there was nothing left to cancel.
    void leaveWanted();

    /// By `cancelSearch` or `clearSearch`.
    void cleared();

protected:
    void showEvent(QShowEvent* event) override;

private:
    void bindField();
    void stepBack();
    void textEdited();
    bool awaitsSuggestions() const;
    void reopen();
    void showRecentSearches();
    void showSuggestions();
    BasicButton* makeShowAllRow(const ShowAllRow& row);
    void runSearch(const QString& term, PreferedSearchResults kind);

    const Setup m_setup;
    QPointer<SearchDropDown> m_list;
    QStringList m_recentSearches;
    QList<TypeAheadResults> m_typeAheadItems;
    QString m_typeAheadSearchTerm;
    QString m_lastSearchTerm;

    /// While it runs, no list opens over results that are arriving, or that Escape has uncovered.
    Timer m_quiet;
    bool m_isCollapsing = false;
    bool m_takesFocusWhenShown = false;
};
