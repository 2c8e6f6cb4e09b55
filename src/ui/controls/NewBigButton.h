#pragma once

#include "ui/controls/BasicButton.h"

/// A large call to action, in the brand colour at first. Under the pointer it grows a little and casts
/// a shadow.
class NewBigButton : public BasicButton
{
    Q_OBJECT

public:
    explicit NewBigButton(const QString& title = {}, QWidget* parent = nullptr);

    /// Sets the title and the accessible name.
    void applyTitle(const QString& title);

    /// How many lines the title may wrap to; 2 at first.
    void setMaxRows(int rows);
    void setButtonDropShadow(const Shadow& shadow) { m_shadow = shadow; }

    /// What the title needs on one line.
    int minWidth() const;

    QSize sizeHint() const override { return {minWidth(), height()}; }

protected:
    void paintContent(QPainter& painter) override;

private:
    void setRaised(bool raised);
    int imageRoom() const;

    Shadow m_shadow;
    int m_maxRows = 2;
};
