#pragma once

#include "platform/Published.h"
#include "praxion/LXHighlighter.h"

#include <QHash>

/// The account's highlighters: the active one first, then those that were active before, latest first, and
/// the rest by name. One for each sign-in, a child of the user's view model.
class HighlighterListViewModel : public QObject
{
    Q_OBJECT

public:
    /// A key of the device's store: a JSON object that says when each highlighter was last active.
    static constexpr QLatin1String recentHighlightersKey{"RecentHighlighters"};

    explicit HighlighterListViewModel(QObject* parent = nullptr);

    // Published in this order, after every change of any highlighter.
    Published<std::optional<LXHighlighter>> activeHighlighter;
    Published<QList<LXHighlighter>> allHighlighters;
    /// Without other people's.
    Published<QList<LXHighlighter>> myHighlighters;

private:
    void loadUsage();
    void saveUsage() const;
    void handleHighlighters(QList<LXHighlighter> highlighters);

    /// Seconds since 1970, by GUID.
    QHash<QString, double> m_highlighterUsage;
};
