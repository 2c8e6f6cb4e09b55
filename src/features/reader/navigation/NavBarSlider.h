#pragma once

#include "platform/Timer.h"
#include "ui/views/BasicSlider.h"

#include <QPointer>

class Popovers;
class ReaderViewModel;
class SliderTooltipViewController;

/// The slider that runs over a title's pages, or its chapters, with one value for each. A drag names the
/// place in a bubble and goes there on release; a key goes at once. Owned by the navigation bar.
class NavBarSlider : public BasicSlider
{
    Q_OBJECT

public:
    explicit NavBarSlider(ReaderViewModel& reader, QWidget* parent = nullptr);

    /// Goes to the page or chapter with that index, or the nearest.
    void jump(int index);

    /// Where the reader is, for the bubble of a knob that is only pointed at.
    void setLocationText(const QString& pageLabel, const QString& chapterTitle);

    /// What a screen reader says in place of the number.
    QString spokenValue() const;

    void closeTooltip();

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void leaveEvent(QEvent* event) override;

private:
    void followReader();
    void followUser();
    void step(int action);
    float position() const;
    void showPosition();
    void showTooltipWithTimer(const QString& text);
    void setPointerOnKnob(bool isOn);

    ReaderViewModel& m_reader;
    QPointer<Popovers> m_popup;
    SliderTooltipViewController* m_tooltip = nullptr;
    Timer m_clearTooltipTimer;
    bool m_pointerIsOnKnob = false;
};
