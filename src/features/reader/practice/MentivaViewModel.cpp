/*
 * Fetches the list of a title's question sets and the student's status for those in the margin,
 * and turns both into titles, labels and colours. follow() starts it: an enabled account brings
 * the service, and the service the manifest. A status request needs the manifest as well as the
 * tokens from setGutterTokens(), and whichever arrives last sets it off. The texts and colours are
 * worked out from the published values on each call, so a caller has to ask again after a change.
 */
#include "features/reader/practice/MentivaViewModel.h"

#include "clients/StorageClients.h"
#include "clients/UserServiceClient.h"
#include "core/Log.h"
#include "praxion/NetworkMonitor.h"
#include "praxion/PraxionError.h"
#include "state/UserViewModel.h"

namespace {

/// Both by `MentivaEnrichmentState`.
constexpr std::array stateLabels{
    QT_TRANSLATE_NOOP("MentivaViewModel", "Incomplete"), QT_TRANSLATE_NOOP("MentivaViewModel", "Complete"),
    QT_TRANSLATE_NOOP("MentivaViewModel", "Incorrect"), QT_TRANSLATE_NOOP("MentivaViewModel", "Correct")};
// The order must match the enumeration, since int(state) is the index. at() throws for a state
// beyond the fourth entry, so a new state needs an entry in both arrays.
constexpr std::array stateColors{Colors::PaletteUnselectedButton, DynamicColor::opaque(0x007FAD, 0x62B2CD),
                                 Colors::PaletteRedError, DynamicColor::opaque(0x048A04, 0x79C679)};

} // namespace

MentivaViewModel::MentivaViewModel(BookPtr book) : book(std::move(book)) {}

void MentivaViewModel::follow(const UserViewModel& user)
{
    if (book->isSideLoaded())
        return; // the service knows nothing of it
    // Only true passes the filter. An account that turns false later leaves the service and the
    // manifest as they are.
    user.mentivaIsEnabled.filter(std::identity()).subscribe(this, [this] {
        mentivaService = dependency<UserServiceClient>().mentivaService();
        if (mentivaService)
            requestManifest();
    });
    NetworkMonitor::shared().onlineStatus().filter(std::identity()).subscribe(this, [this] {
        // The flag is cleared before asking, so each failure earns one retry on coming online, and
        // another failure sets it again. It starts as false, so being online from the outset asks
        // for nothing here.
        if (std::exchange(m_lacksManifest, false))
            requestManifest();
    });
}

Job<> MentivaViewModel::requestManifest()
{
    try {
        const LXMentivaManifest manifest = co_await mentivaService->getManifest(book->id());
        qCDebug(Log::reader).noquote()
            << book->id() << "LXMentivaManifest version:" << manifest.version
            << "created:" << manifest.createdAt.toString() << "count:" << manifest.enrichments.count();
        // The manifest is set first, so whoever reacts to hasMentiva finds it in place. The
        // refresh is for tokens that came before the manifest and could not be asked about then.
        mentivaManifest.set(manifest);
        hasMentiva.set(manifest.enrichments.count() > 0);
        refreshEnrichmentStatus();
    } catch (const PraxionError& error) {
        // A publisher's restriction is a final answer and isn't retried; any other service error
        // waits for the network to return.
        if (MentivaService::isPublisherRestriction(error))
            thisTitleHasPublisherRestrictions.set(true);
        else
            m_lacksManifest = true;
    }
}

// An empty collection stands in until the manifest has come, so the lookups below need no test for
// it.
LXMentivaEnrichmentCollection MentivaViewModel::enrichments() const
{
    return mentivaManifest.value() ? mentivaManifest.value()->enrichments : LXMentivaEnrichmentCollection();
}

// The book's id is part of the key, so the choice holds for one title.
bool MentivaViewModel::hideMentivaQuestionsInTheReader() const
{
    return dependency<AnonymousUserStorageEntityClient>().getBool("HideMentivaQuestionsInTheReaderKey"
                                                                  + book->id());
}

void MentivaViewModel::setGutterTokens(const QList<Token>& tokens)
{
    // exchange() returns the old list for the comparison. Order counts: going from 3, 5 to 5, 3 is
    // a change and asks again.
    if (std::exchange(m_gutterTokens, tokens) != tokens)
        refreshEnrichmentStatus();
}

void MentivaViewModel::refreshEnrichmentStatus()
{
    if (!mentivaService || !mentivaManifest.value() || m_gutterTokens.isEmpty())
        return;
    m_statusRequest = requestStatus();
}

Job<> MentivaViewModel::requestStatus()
{
    try {
        const auto answer =
            co_await mentivaService->getEnrichmentStatus(*mentivaManifest.value(), m_gutterTokens);
        // What is known of other chapters is kept, for turning back to them offline.
        auto statuses = mentivaStatusCollection.value();
        // The collection is read after the wait, so nothing that changed meanwhile is lost. Newer
        // states replace older ones: with 1 known as Complete, an answer of 1 Correct and 2
        // Incomplete leaves both as answered.
        statuses.states.insert(answer.states);
        mentivaStatusCollection.set(statuses);
    } catch (const PraxionError& error) {
        // The statuses known so far stay in use.
        qCDebug(Log::reader).noquote() << "getEnrichmentStatusAsync failed:" << error.message();
    }
}

// Whatever there are no words for ends as Other, which gives empty titles and labels.
MentivaViewModel::Kind MentivaViewModel::kindOf(Token token) const
{
    if (enrichments().getType(token) != "assessment")
        return Kind::Other;
    const QString subType = enrichments().getSubType(token);
    return subType == "summative" ? Kind::Summative : subType == "formative" ? Kind::Formative : Kind::Other;
}

MentivaViewModel::Action MentivaViewModel::actionFor(Token token) const
{
    using enum MentivaEnrichmentState;
    // An unknown state counts as Incomplete and so offers a start. Complete and Correct both lead
    // to a review.
    const MentivaEnrichmentState state = mentivaStatusCollection.value().getState(token).value_or(Incomplete);
    return state == Incomplete ? Action::Start : state == Incorrect ? Action::Retry : Action::Review;
}

QString MentivaViewModel::titleForEnrichment(Token token) const
{
    const Kind kind = kindOf(token);
    return kind == Kind::Summative   ? tr("Knowledge Check")
           : kind == Kind::Formative ? tr("Practice Questions")
                                     : QString();
}

QString MentivaViewModel::actionTitle(Token token) const
{
    if (kindOf(token) != Kind::Formative)
        return titleForEnrichment(token);

    const bool isPlural = enrichments().getContentsCount(token) > 1;
    switch (actionFor(token)) {
    case Action::Start:
        return isPlural ? tr("Start Practice Questions") : tr("Start Practice Question");
    case Action::Review:
        return isPlural ? tr("Review Practice Questions") : tr("Review Practice Question");
    case Action::Retry:
        return isPlural ? tr("Retry Practice Questions") : tr("Retry Practice Question");
    }
    // The switch covers every Action. A new one needs its own case, as getting here is undefined
    // behaviour.
    Q_UNREACHABLE();
}

QString MentivaViewModel::accessibilityLabel(Token token) const
{
    const Kind kind = kindOf(token);
    const QString state = stateLabel(token);
    if (kind == Kind::Other)
        return {};
    if (kind == Kind::Summative)
        return state.isEmpty() ? tr("Open Knowledge Check in Pellora Mentiva")
                               : tr("Open (%1) Knowledge Check in Pellora Mentiva").arg(state);

    // Three questions that are Complete give "Review 3 (Complete) Practice Questions", a single
    // one "Review (Complete) Practice Question". While the state is unknown, the brackets are left
    // out.
    const int count = enrichments().getContentsCount(token);
    const bool isPlural = count > 1;
    if (state.isEmpty())
        return isPlural ? tr("Start %1 Practice Questions in Pellora Mentiva").arg(count)
                        : tr("Start Practice Question in Pellora Mentiva");

    // The state is %1 in the singular but %2 in the plural, where the count comes first.
    // Translations have to keep these places.
    const auto fill = [&](const QString& singular, const QString& plural) {
        return isPlural ? plural.arg(count).arg(state) : singular.arg(state);
    };
    switch (actionFor(token)) {
    case Action::Start:
        return fill(tr("Start (%1) Practice Question in Pellora Mentiva"),
                    tr("Start %1 (%2) Practice Questions in Pellora Mentiva"));
    case Action::Review:
        return fill(tr("Review (%1) Practice Question in Pellora Mentiva"),
                    tr("Review %1 (%2) Practice Questions in Pellora Mentiva"));
    case Action::Retry:
        return fill(tr("Retry (%1) Practice Question in Pellora Mentiva"),
                    tr("Retry %1 (%2) Incorrect Practice Questions in Pellora Mentiva"));
    }
    Q_UNREACHABLE();
}

QString MentivaViewModel::stateLabel(Token token) const
{
    const auto state = mentivaStatusCollection.value().getState(token);
    // The array holds only marked source texts; they are translated here, at the time of the call.
    return state ? tr(stateLabels.at(int(*state))) : QString();
}

// Unlike the label, the colour has a fallback: an unknown state looks Incomplete.
DynamicColor MentivaViewModel::stateColor(Token token) const
{
    return stateColors.at(
        int(mentivaStatusCollection.value().getState(token).value_or(MentivaEnrichmentState::Incomplete)));
}
