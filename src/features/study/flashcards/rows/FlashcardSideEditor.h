#pragma once

#include "platform/Published.h"
#include "praxion/Book.h"
#include "praxion/LXFlashcardRecords.h"

#include <QWidget>

class BasicButton;
class FlashcardPictureView;
class TextViewWithPlaceholder;

/// Edits one side of a card: a text that grows to five lines, or a figure in its place.
class FlashcardSideEditor : public QWidget
{
    Q_OBJECT

public:
    struct Texts
    {
        QString caption;
        QString placeholder;
        QString figure;
        QString insertFigure;
        QString insertFigureTip;
        QString deleteFigureTip;
    };

    /// `input` must outlive it.
    FlashcardSideEditor(const Texts& texts, Published<LXFlashcardContentRecord>& input, BookPtr book);

    TextViewWithPlaceholder* textView() const { return m_textView; }
    QList<QWidget*> controls() const;

    /// False for a side that is a figure.
    bool focusText();

    void setOffersFigures(bool offers);
    bool isEmpty() const { return m_input.value().value.isEmpty(); }
    /// Only an empty side takes a figure.
    bool takesFigure() const { return m_offersFigures && isEmpty(); }
    void setFigure(const LXFlashcardContentRecord& figure) { m_input.set(figure); }

signals:
    void figureWanted();
    void returnPressed();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void makeTextView(const QString& placeholder);
    void showInput();
    void alignText();
    void fitTextView();
    void deleteFigure();

    Published<LXFlashcardContentRecord>& m_input;
    BookPtr m_book;
    TextViewWithPlaceholder* m_textView;
    FlashcardPictureView* m_picture;
    BasicButton* m_insertFigureButton;
    BasicButton* m_deleteFigureButton;
    bool m_offersFigures = false;
    /// The text is on its way between the view and the input.
    bool m_isCopying = false;
};
