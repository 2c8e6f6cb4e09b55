#pragma once

#include "praxion/LXHighlightCollection.h"

#include <QObject>
#include <QPointer>

class HighlighterListViewModel;
class QWidget;
class UserViewModel;

/// What the views of one open title do with highlighters and highlights: the sheets that add, edit and
/// remove a highlighter, and the question before a note is deleted. One for each reader.
class HighlightersCoordinator : public QObject
{
    Q_OBJECT

public:
    enum class Confirm { Never, IfLosesWork };
    enum class SheetTitle { Hidden, Shown };

    /// Questions are asked over the window of `view`.
    HighlightersCoordinator(UserViewModel& user, QString bookId, QWidget& view);

    /// The account's one list.
    HighlighterListViewModel& highlighterListViewModel() const;

    /// Says whether it could be stored.
    bool recolorHighlight(const LXHighlightCollection& collection, LXHighlightToken token,
                          const LXHighlighter& highlighter) const;

    /// Deletes it with its note, on a later turn of the event loop. Lists hear of it from the engine. A key
    /// has to be confirmed, and the loss of a note always.
    void deleteHighlight(const LXHighlightCollection& collection, LXHighlightToken token,
                         Confirm confirm = Confirm::IfLosesWork);

    /// Over the window of `presenter`, unless the sheet is up already. Edits `highlighter`; without one,
    /// proposes a colour and a name that none of `existing` has.
    void showAddHighlighter(const std::optional<LXHighlighter>& highlighter,
                            const QList<LXHighlighter>& existing, QWidget* presenter, SheetTitle title);
    void showRemoveHighlighter(const LXHighlighter& highlighter, QWidget* presenter);

private:
    void createHighlighter(LXHighlighterColorEnum color, const QString& label, bool shared);
    void editHighlighter(const LXHighlighter& highlighter, LXHighlighterColorEnum color, const QString& label,
                         bool shared);

    UserViewModel& m_user;
    const QString m_bookId;
    QWidget& m_view;
    QPointer<QWidget> m_addSheet;
};
