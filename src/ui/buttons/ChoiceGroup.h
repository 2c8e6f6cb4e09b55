#pragma once

#include <QWidget>

#include <optional>

class BasicButton;
class QGridLayout;

/// Buttons of which at most one is chosen. Tab stops at the group once, and the arrow keys choose within it.
class ChoiceGroup : public QWidget
{
    Q_OBJECT

public:
    /// Whether a button's spoken name ends in ", selected" or ", not selected".
    enum class SpokenState { Never, UnlessChosen, Always };

    ChoiceGroup(QString name, SpokenState spokenState, QWidget* parent = nullptr);

    /// Takes the button, which the caller then places in `grid()`. One without a tooltip gets one that tells
    /// its state.
    BasicButton* add(BasicButton* button, const QString& name);

    /// A radio button in a row of its own.
    BasicButton* addRadio(const QString& title, const QString& toolTip = {});

    QGridLayout* grid() const { return m_grid; }

    /// Sends no signal.
    void setChosen(std::optional<int> index);

signals:
    /// Also for the button that was chosen already.
    void chosen(int index);

private:
    struct Choice
    {
        BasicButton* button;
        QString name;
        bool hasOwnToolTip;
    };

    void chooseNeighbour(int index, int step);

    const QString m_name;
    const SpokenState m_spokenState;
    QGridLayout* m_grid;
    QList<Choice> m_choices;
};
