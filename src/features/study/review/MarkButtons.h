#pragma once

#include "features/study/flashcards/model/Proficiency.h"

#include <QWidget>

class ImageTextStateButton;

/// "I Don't Know it" and "I Know it", side by side under the card.
class MarkButtons : public QWidget
{
    Q_OBJECT

public:
    explicit MarkButtons(QWidget* parent = nullptr);

    void showMark(ProficiencyType mark);

signals:
    /// The buttons show it already.
    void marked(ProficiencyType mark);

private:
    ImageTextStateButton* addButton(ProficiencyType mark, const QString& title, const QString& toolTip);

    ImageTextStateButton* m_dontKnowButton;
    ImageTextStateButton* m_knowButton;
};
