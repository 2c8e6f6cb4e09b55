/*
 * Drives a search field and the list under it, and tells its owner by signals what to look up. An
 * edit asks for suggestions, and the answer comes back through showTypeAheadResults. Enter, a
 * recent search or a show-all row goes through runSearch, which sends searchWanted.
 * awaitsSuggestions compares the field with the last edited and the last searched term, so an
 * answer that arrives after a search or a clearing is dropped. After a search, or an Escape that
 * closed the list, m_quiet holds the list shut for a moment.
 */
#include "features/study/searchresults/SearchBoxViewController.h"

#include "core/Characters.h"
#include "core/Colors.h"
#include "features/study/searchresults/SearchDropDown.h"
#include "platform/Announcements.h"
#include "ui/buttons/ButtonWithImageSpace.h"
#include "ui/buttons/IndentedButton.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/support/UnreportedChanges.h"
#include "ui/text/FocusEventSearchField.h"

#include <QBoxLayout>
#include <QScopedValueRollback>

namespace {

constexpr auto quietTime = 1s;
constexpr int showAllRowHeight = 40;
constexpr qsizetype longestShownTerm = 40;

bool isBlank(const QString& text)
{
    return text.trimmed().isEmpty();
}

} // namespace

// The list refers to the field, which must be initialized first. The body reads m_setup, as setup
// has been moved from by then.
SearchBoxViewController::SearchBoxViewController(Setup setup, QWidget& page)
    : QWidget(&page), searchField(new FocusEventSearchField(this)), m_setup(std::move(setup)),
      m_list(new SearchDropDown(*searchField, page))
{
    searchField->setAccessibleName(m_setup.name);
    searchField->setPlaceholderText(m_setup.placeholder);
    if (m_setup.placeholder != m_setup.name)
        searchField->setAccessibleDescription(m_setup.placeholder);
    searchField->setFont(Fonts::system(14));
    searchField->setCornerRadius(Metrics::panelRadius);
    searchField->setOverrideEnterHandling(true);
    setFocusProxy(searchField);

    auto* row = new QHBoxLayout(this);
    row->setContentsMargins({});
    row->addWidget(searchField);

    bindField();
    connect(m_list, &SearchDropDown::openWanted, this, &SearchBoxViewController::reopen);
    connect(m_list, &SearchDropDown::closeWanted, this, &SearchBoxViewController::collapse);
}

SearchBoxViewController::~SearchBoxViewController()
{
    disconnect(searchField, nullptr, this, nullptr); // a row may pass the focus to it as it goes
    // The list is a child of the page and would outlive the field it refers to. If the page has
    // deleted it already, the QPointer is null and nothing happens.
    delete m_list;
}

void SearchBoxViewController::bindField()
{
    using Field = FocusEventSearchField;
    // textEdited comes from the user's edits only, so the setText in showTerm asks for no
    // suggestions.
    connect(searchField, &QLineEdit::textEdited, this, &SearchBoxViewController::textEdited);
    connect(searchField, &Field::textEnterPressed, this,
            [this] { runSearch(searchField->text(), PreferedSearchResults::contentIfAny); });
    connect(searchField, &Field::editCanceled, this, &SearchBoxViewController::stepBack);
    connect(searchField, &Field::cancelButtonClicked, this, &SearchBoxViewController::cancelSearch);
    connect(searchField, &Field::searchButtonClicked, this, &SearchBoxViewController::showRecentSearches);
    connect(searchField, &Field::focusChange, this, [this] {
        if (searchField->text().isEmpty() && !m_list->isOpen() && !m_isCollapsing)
            showRecentSearches();
    });
}

// Escape works in three stages: with the list open it closes that and keeps the text; then it
// clears the search; with nothing left to clear it sends leaveWanted.
void SearchBoxViewController::stepBack()
{
    if (m_list->isOpen()) {
        m_quiet.start(quietTime, [] {}); // an answer may be on its way
        collapse();
        return announceForAccessibility(tr("Closed List"));
    }
    // Read before cancelSearch, which empties both.
    const bool hadSearch = !searchField->text().isEmpty() || !m_lastSearchTerm.isEmpty();
    cancelSearch();
    if (hadSearch)
        announceForAccessibility(tr("Search cleared"));
    else
        emit leaveWanted();
}

void SearchBoxViewController::collapse()
{
    const QScopedValueRollback staysShut(m_isCollapsing, true); // the focus may return to the field
    m_list->shut();
}

void SearchBoxViewController::cancelSearch()
{
    // cleared goes out before searchCanceled, and both find the field already empty.
    collapse();
    clearSearch();
    emit searchCanceled();
}

void SearchBoxViewController::clearSearch()
{
    showTerm({});
    m_lastSearchTerm.clear();
    // With this empty, awaitsSuggestions turns down an answer that is still on its way.
    m_typeAheadSearchTerm.clear();
    m_typeAheadItems.clear();
    emit cleared();
}

void SearchBoxViewController::showTerm(const QString& term)
{
    std::optional<UnreportedChanges> unreported;
    if (!searchField->hasFocus())
        unreported.emplace();
    // setText would drop the selection and the undo history even for an equal text.
    if (searchField->text() != term)
        searchField->setText(term);
}

void SearchBoxViewController::focusSearchField()
{
    // Out of sight, the request is kept for showEvent, which has this called again; in sight, an
    // older request is dropped.
    m_takesFocusWhenShown = !isVisible();
    if (isVisible()) {
        searchField->setFocus();
        const UnreportedChanges unreported; // or the selection is spoken in place of the field's name
        searchField->selectAll();
    }
}

void SearchBoxViewController::showEvent(QShowEvent*)
{
    // Once the views around it show too: a screen reader ignores a control that is out of sight.
    if (std::exchange(m_takesFocusWhenShown, false))
        callSoon(this, [this] { focusSearchField(); });
}

void SearchBoxViewController::textEdited()
{
    // Must be set first, since awaitsSuggestions compares the field with it.
    m_typeAheadSearchTerm = searchField->text();
    if (awaitsSuggestions())
        return emit typeAheadWanted(m_typeAheadSearchTerm);
    if (m_typeAheadSearchTerm.isEmpty())
        showRecentSearches();
    else
        collapse();
    emit typeAheadEnded();
}

bool SearchBoxViewController::awaitsSuggestions() const
{
    // After typing "ab" this holds. With "a" it doesn't, nor once "ab" has been searched for,
    // until the text is edited again. A term put in by showTerm fails too, unless it equals the
    // one last typed.
    const QString text = searchField->text();
    return text == m_typeAheadSearchTerm && text != m_lastSearchTerm && !isBlank(text)
           && characterCount(text) > 1;
}

void SearchBoxViewController::reopen()
{
    if (searchField->text().isEmpty())
        showRecentSearches();
    else if (awaitsSuggestions())
        showSuggestions();
}

void SearchBoxViewController::showRecentSearches()
{
    if (m_quiet.isActive() || m_recentSearches.isEmpty())
        return collapse();

    QList<BasicButton*> rows;
    for (const QString& term : m_recentSearches.mid(0, mostRows)) {
        auto* row = new IndentedButton(term);
        row->setHorizontalPadding(Spacing::medium);
        row->setToolTip(tr("Search for %1").arg(term));
        row->setAccessibleName(row->toolTip());
        // The row's own copy of the term stays right if setRecentSearches replaces the list while
        // the row stands.
        connect(row, &BasicButton::pressed, this,
                [this, term] { runSearch(term, PreferedSearchResults::content); });
        rows << row;
    }
    m_list->open(tr("Recent Searches"), rows);
    announceForAccessibility(tr("Showing recent search history"));
}

void SearchBoxViewController::showTypeAheadResults(const QList<TypeAheadResults>& items)
{
    if (!awaitsSuggestions())
        return;
    // Kept even while a row has the keyboard, so that the next reopen can show them.
    m_typeAheadItems = items.mid(0, mostRows);
    if (!m_list->hasKeyboard()) // or a row would change just as it is pressed
        showSuggestions();
}

void SearchBoxViewController::showSuggestions()
{
    if (m_quiet.isActive() || (m_typeAheadItems.isEmpty() && m_setup.showAllRows.size() < 2))
        return collapse();

    QList<BasicButton*> rows;
    for (const ShowAllRow& showAll : m_setup.showAllRows)
        rows << makeShowAllRow(showAll);
    for (const TypeAheadResults& item : std::as_const(m_typeAheadItems)) {
        rows << m_setup.makeTypeAheadRow(item);
        // The item is copied, as m_typeAheadItems may change while the row stands. Unlike
        // runSearch, a pick leaves the field's text and the last search term alone.
        connect(rows.last(), &BasicButton::pressed, this, [this, item] {
            collapse();
            emit typeAheadPicked(item);
        });
    }
    m_list->open({}, rows);
    announceForAccessibility(tr("Showing %1 type ahead results").arg(m_typeAheadItems.size()));
}

BasicButton* SearchBoxViewController::makeShowAllRow(const ShowAllRow& showAll)
{
    // What follows the term tells the rows apart.
    const QString term = characterCount(m_typeAheadSearchTerm) > longestShownTerm
                             ? firstCharacters(m_typeAheadSearchTerm, longestShownTerm) + u'…'
                             : m_typeAheadSearchTerm;
    // The title gets the shortened term and the help text the full one: 50 characters show as the
    // first 40 and an ellipsis.
    auto* row = new ButtonWithImageSpace(showAll.title.arg(term), "search_icon");
    row->setCentered(false);
    row->setHorizontalPadding(Spacing::medium);
    row->setImageSpacing(11);
    row->setImageColor(Colors::PaletteUnselectedButton);
    row->setMinimumHeight(showAllRowHeight);
    row->setToolTip(showAll.help.isEmpty() ? row->title() : showAll.help.arg(m_typeAheadSearchTerm));
    row->setAccessibleName(row->toolTip());
    connect(row, &BasicButton::pressed, this,
            [this, kind = showAll.kind] { runSearch(searchField->text(), kind); });
    return row;
}

void SearchBoxViewController::runSearch(const QString& term, PreferedSearchResults kind)
{
    // The timer and the last term are set before the list shuts and the text changes, so that
    // whatever these set off finds no reason to open the list again.
    m_quiet.start(quietTime, [] {});
    m_lastSearchTerm = term;
    m_typeAheadItems.clear();
    collapse();
    showTerm(term);
    if (!isBlank(term))
        emit searchWanted(term, kind);
}
