#pragma once

#include "praxion/Book.h"

#include <QWidget>

class BasicButton;
class BasicLabel;
class CardBox;
class CardFace;
class CardMenu;
class MarkButtons;
class ReviewProgressView;

/// All of the study screen but its summary: the card with its controls around it, over the deck's bar. It
/// only lays them out and shows those of one scene; the screen, which owns it, makes them work.
class StudyTable : public QWidget
{
    Q_OBJECT

public:
    enum class Scene { Loading, NoCards, StudyMenu, Card, SummaryMenu };

    StudyTable(const BookPtr& book, const QString& deckTitle, QWidget* parent = nullptr);

    // In the order of the Tab key.
    CardBox* const cardBox;
    CardFace* const face;
    CardMenu* const studyMenu;
    CardMenu* const summaryMenu;
    MarkButtons* const marks;
    BasicButton* const nextButton;
    BasicButton* const previousButton;
    BasicButton* const shuffleButton;
    BasicButton* const repeatButton;
    ReviewProgressView* const progress;

    Scene scene() const { return m_scene; }
    void setScene(Scene scene);

protected:
    void showEvent(QShowEvent* event) override;

private:
    QWidget* makeBar(const QString& deckTitle);

    BasicLabel* m_noCardsLabel;
    Scene m_scene = Scene::Loading;
};
