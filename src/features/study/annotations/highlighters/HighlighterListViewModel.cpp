/*
 * Sorts the highlighters anew whenever the user service publishes them, notes when the active one
 * was last seen so, and publishes the results. The times live in m_highlighterUsage, are read from
 * storage once at the start and are written back after each list.
 */
#include "features/study/annotations/highlighters/HighlighterListViewModel.h"

#include "clients/DateClient.h"
#include "clients/StorageClients.h"
#include "clients/UserServiceClient.h"
#include "platform/StableSort.h"
#include "platform/Text.h"

#include <QJsonDocument>
#include <QJsonObject>

namespace {

void sortByLabel(QList<LXHighlighter>& highlighters)
{
    stableSort(highlighters, naturalOrder(), &LXHighlighter::getLabel);
}

} // namespace

HighlighterListViewModel::HighlighterListViewModel(QObject* parent) : QObject(parent)
{
    // Must precede the subscription, whose handler saves the record and would overwrite the stored
    // times.
    loadUsage();
    dependency<UserServiceClient>().observeHighlighters().subscribe(
        this, [this](const QList<LXHighlighter>& highlighters) { handleHighlighters(highlighters); });
}

void HighlighterListViewModel::loadUsage()
{
    const QString text = dependency<AnonymousUserStorageEntityClient>().getText(recentHighlightersKey);
    const QJsonObject record = QJsonDocument::fromJson(text.toUtf8()).object();
    // One value that isn't a number discards the whole record. Empty or malformed text gives an
    // empty object and so no times.
    if (!std::ranges::all_of(record.keys(), [&](const QString& guid) { return record[guid].isDouble(); }))
        return;
    for (const QString& guid : record.keys())
        m_highlighterUsage.insert(guid, record[guid].toDouble());
}

void HighlighterListViewModel::saveUsage() const
{
    QJsonObject record;
    for (const auto& [guid, seconds] : m_highlighterUsage.asKeyValueRange())
        record.insert(guid, seconds);
    dependency<AnonymousUserStorageEntityClient>().setText(
        QString::fromUtf8(QJsonDocument(record).toJson(QJsonDocument::Compact)), recentHighlightersKey);
}

/// The engine sees to it that one of the account's own is active.
void HighlighterListViewModel::handleHighlighters(QList<LXHighlighter> highlighters)
{
    sortByLabel(highlighters);
    if (const auto active = std::ranges::find_if(highlighters, &LXHighlighter::isActive);
        active != highlighters.end()) {
        std::rotate(highlighters.begin(), active, std::next(active));
        m_highlighterUsage[highlighters.first().getGUID()] =
            double(dependency<DateClient>().now().toMSecsSinceEpoch()) / 1000;
        activeHighlighter.set(highlighters.first());
    }
    // Equal times keep the order they had, so highlighters without a time stay sorted by name at
    // the end. With D active now, B active earlier, and A and C without a time, the result is D,
    // B, A, C.
    stableSort(highlighters, std::greater(), [this](const LXHighlighter& highlighter) {
        return m_highlighterUsage.value(highlighter.getGUID(), std::numeric_limits<double>::lowest());
    });
    allHighlighters.set(highlighters);
    saveUsage();

    highlighters.removeIf(std::mem_fn(&LXHighlighter::isSubscribed));
    myHighlighters.set(highlighters);
}
