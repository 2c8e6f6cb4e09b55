#pragma once

#include "ui/sheets/Sheet.h"

class BasicButton;
class BasicScrollView;
class QVBoxLayout;

/// What the question sheets are built from: an image, a header, a text and buttons that end the sheet,
/// all centred in one column.
class MessageView : public QWidget
{
    Q_OBJECT

protected:
    MessageView();

    /// The application's icon for a null image.
    void addImage(const QPixmap& image = {});
    void addTexts(const QString& header, const QString& text);

    /// The confirming button is the prominent one, and has the focus at first.
    BasicButton* makeButton(const QString& title, const QString& toolTip, SheetResponse response);
    /// Makes it the other way round: `button` is the prominent one, since that is what Return does.
    void setFirstFocus(BasicButton* button);

    /// The buttons are equally wide, and the sheet becomes wide enough for them.
    void addButtonRow(const QList<BasicButton*>& buttons);
    void addStackedButtons(const QList<BasicButton*>& buttons);

    void showEvent(QShowEvent* event) override;

private:
    void addButtons(const QList<BasicButton*>& buttons, int buttonWidth, Qt::Orientation orientation);
    void setColumnWidth(int width);

    QVBoxLayout* m_column;
    BasicScrollView* m_textArea = nullptr;
    BasicButton* m_firstFocus = nullptr;
};
