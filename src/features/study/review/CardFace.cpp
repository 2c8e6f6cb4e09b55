/*
 * Shows either side of a card in a stack of three contents: one scrolling text that both sides
 * share, and a picture for each side. setCard stores the card and loads its pictures, and showSide
 * then picks the content and the accessible name from the stored card, so setCard has to come
 * first. A press on the face or on its button just emits flipWanted; the face turns when its user
 * calls showSide.
 */
#include "features/study/review/CardFace.h"

#include "core/Colors.h"
#include "features/study/flashcards/model/BookImageModel.h"
#include "features/study/flashcards/model/CardAlignment.h"
#include "features/study/flashcards/rows/FlashcardPictureView.h"
#include "ui/buttons/BasicButton.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"
#include "ui/views/BasicScrollView.h"

#include <QBoxLayout>
#include <QKeyEvent>
#include <QScrollBar>
#include <QStackedLayout>

namespace {

constexpr int flipIconSize = 22;

} // namespace

CardFace::CardFace(BookPtr book, QWidget* parent)
    : BasicView(parent), flipButton(BasicButton::withImage("arrow-curved-left", {}, this)),
      m_book(std::move(book)), m_contents(new QStackedLayout), m_scrollView(new BasicScrollView),
      m_text(new BasicLabel({}, {}, Colors::PaletteBrighterText)), m_frontPicture(new FlashcardPictureView),
      m_backPicture(new FlashcardPictureView)
{
    setAcceptsFirst(true);
    flipButton->setImage("arrow-curved-left", flipIconSize);
    flipButton->setImageColor(Colors::ThemeColor6A);

    m_text->setMaxLines(std::numeric_limits<int>::max()); // so that it breaks a word that is too long
    // The face itself takes the focus, and keyPressEvent hands the scrolling keys on to this view.
    m_scrollView->setAcceptsFirst(false);
    m_scrollView->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    m_scrollView->setDocumentView(m_text);
    for (QWidget* content : QWidgetList{m_scrollView, m_frontPicture, m_backPicture}) {
        setAccessibilityHidden(content); // the face itself is named after it
        m_contents->addWidget(content);
    }

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(Spacing::small, Spacing::huge + Spacing::small, Spacing::small,
                               Spacing::small);
    column->setSpacing(0);
    auto* inset = new QHBoxLayout;
    inset->setContentsMargins(Spacing::large, 0, Spacing::large, 0);
    inset->addLayout(m_contents);
    column->addLayout(inset, 1);
    column->addWidget(flipButton, 0, Qt::AlignTrailing);

    connect(flipButton, &BasicButton::pressed, this, &CardFace::flipWanted);
    connect(this, &BasicView::pressed, this, &CardFace::flipWanted);
}

void CardFace::setCard(const LXFlashcardCardRecord& card)
{
    // The new record is stored in either case, so showSide finds its current text. For the same
    // uuid only the loading of the pictures is skipped, which makes it cheap to call this at each
    // flip.
    if (std::exchange(m_card, card).uuid == card.uuid)
        return;
    for (const auto& [side, picture] : {std::pair(card.front, m_frontPicture), {card.back, m_backPicture}}) {
        // A side without a figure drops the picture that the previous card may have left there.
        if (side.isImage())
            picture->load(BookImageModel{m_book, side.value}.loadImage());
        else
            picture->clear();
    }
}

void CardFace::showSide(bool front)
{
    const LXFlashcardContentRecord& side = front ? m_card.front : m_card.back;
    setAccessibleRole(this, side.isImage() ? QAccessible::Graphic : QAccessible::Button);
    if (side.isImage()) {
        const QString name = front ? tr("Front card figure") : tr("Back card figure");
        const QString altText = side.metadata.value(LXFlashcardContentRecord::AltText);
        m_contents->setCurrentWidget(front ? m_frontPicture : m_backPicture);
        setAccessibleName(name);
        setAccessibleDescription(spokenText(side));
        setToolTip(altText.isEmpty() ? name : altText);
    } else {
        m_text->setFont(front ? Fonts::medium(30) : Fonts::light(22));
        m_text->setAlignment(cardAlignment(side.value));
        m_text->setText(side.value);
        // The view is shared by both sides and by all cards, so a new text would otherwise open
        // where the last one had been scrolled to.
        m_scrollView->verticalScrollBar()->setValue(0);
        m_contents->setCurrentWidget(m_scrollView);
        // Spaces alone count as blank too, since a screen reader would have nothing to say for
        // them.
        setAccessibleName(side.value.trimmed().isEmpty() ? tr("Blank") : side.value);
        // Clears what a figure shown before may have left behind.
        setAccessibleDescription({});
        setToolTip({});
    }
    nameFlipButton(front);
}

void CardFace::nameFlipButton(bool front)
{
    flipButton->setToolTip(front ? tr("Show back of card") : tr("Show front of card"));
}

void CardFace::keyPressEvent(QKeyEvent* event)
{
    switch (event->key()) {
    case Qt::Key_Up:
    case Qt::Key_Down:
    case Qt::Key_PageUp:
    case Qt::Key_PageDown:
        // The widget classes declare event as protected, while QObject has it public, hence the
        // cast. The call is virtual, so the scroll view's own handling still runs, and the focus
        // stays on the face.
        static_cast<QObject*>(m_scrollView)->event(event);
        break;
    default:
        BasicView::keyPressEvent(event);
    }
}
