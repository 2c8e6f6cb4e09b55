#pragma once

#include "praxion/Book.h"
#include "praxion/LXFlashcardRecords.h"
#include "ui/views/BasicView.h"

class BasicButton;
class BasicLabel;
class BasicScrollView;
class FlashcardPictureView;
class QStackedLayout;

/// One side of the card under study, as large text or a picture, with the button that turns it. A page of the
/// card box.
class CardFace : public BasicView
{
    Q_OBJECT

public:
    explicit CardFace(BookPtr book, QWidget* parent = nullptr);

    BasicButton* const flipButton;

    /// Loads both sides' pictures, once for each card, so that the back is there for the flip.
    void setCard(const LXFlashcardCardRecord& card);
    void showSide(bool front);
    /// For a side that is still to be shown: its name is spoken as soon as the button has the focus.
    void nameFlipButton(bool front);

signals:
    void flipWanted();

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    const BookPtr m_book;
    LXFlashcardCardRecord m_card;
    QStackedLayout* m_contents;
    BasicScrollView* m_scrollView;
    BasicLabel* m_text;
    FlashcardPictureView* m_frontPicture;
    FlashcardPictureView* m_backPicture;
};
