#pragma once

#include "platform/Job.h"
#include "ui/lists/BasicTableCellView.h"

class BasicButton;
class FlashcardPanelCoordinator;
class QHBoxLayout;

/// The base of the rows of decks and cards: a panel like an index card. Under the pointer or with the focus,
/// a row that has actions lifts and shows them.
class FlashcardRow : public BasicTableCellView
{
    Q_OBJECT

protected:
    explicit FlashcardRow(FlashcardPanelCoordinator& coordinator);

    FlashcardPanelCoordinator& coordinator() const { return m_coordinator; }
    BasicView* panel() const { return m_panel; }

    /// An image button at the end of `bar`, which is disabled during any edit.
    BasicButton* addAction(QHBoxLayout* bar, const QString& image, const QString& name,
                           std::function<void()> action);
    void disableDuringEdits(QWidget* control);

    bool eventFilter(QObject* watched, QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    struct Action
    {
        BasicButton* button;
        QString image;
    };

    void updateLift();

    FlashcardPanelCoordinator& m_coordinator;
    BasicView* m_panel;
    QList<Action> m_actions;
    bool m_isLifted = false;
    double m_lift = 0; ///< From 0 to 1.
    LatestJob<> m_lifting;
};
