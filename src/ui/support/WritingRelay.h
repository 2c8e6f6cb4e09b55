#pragma once

#include <QWidget>

#include <functional>

/// Lets a student write on a control that takes no text, such as the card of a note: the first letter, or
/// what an input method begins to compose, opens the text that it belongs in and goes there.
class WritingRelay : public QObject
{
public:
    /// Passes over those of `controls` that take text themselves. `focusText` moves the focus into the text,
    /// or leaves it where it is if there is none.
    WritingRelay(QObject* parent, const QWidgetList& controls, std::function<void()> focusText);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    std::function<void()> m_focusText;
};
