#pragma once

#include "ui/views/BasicView.h"

class BasicButton;
class HeaderTextField;
class QHBoxLayout;

/// The look of a reader's trailing panel: a card with a title and a Close button over its content.
class PanelFrame : public BasicView
{
    Q_OBJECT

public:
    /// Takes `content`, which fills the card under the header.
    PanelFrame(const QString& title, QWidget* content, QWidget* parent = nullptr);

    /// Focuses the Close button once the panel has slid in, unless the student has moved on by then.
    void takeFocus();

signals:
    void closeWanted();
    /// It has taken the focus. An editor that was left open in it may have it now.
    void entered();

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    HeaderTextField* m_heading;
    QHBoxLayout* m_header;
    BasicButton* m_closeButton;
};
