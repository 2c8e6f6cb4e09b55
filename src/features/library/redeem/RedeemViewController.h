#pragma once

#include "ui/views/BasicView.h"

class BasicButton;
class BasicLabel;
class BasicTextField;
class QGridLayout;

/// The content of the sheet in which one to ten access codes are typed. Made for one showing.
class RedeemViewController : public BasicView
{
    Q_OBJECT

public:
    /// Starts with a field for each of `codes`, or else with an empty one.
    explicit RedeemViewController(const QStringList& codes = {});

    QStringList enteredCodes() const;

signals:
    /// Redeem was pressed while online, and the sheet has ended. The codes are as typed; none is empty.
    void codesEntered(const QStringList& codes);

protected:
    void showEvent(QShowEvent*) override { focusFirstEmptyField(); }

private:
    struct Row
    {
        BasicLabel* label;
        BasicTextField* field;
    };

    void addCodeField();
    void updateCodeLabels();
    void focusFirstEmptyField();
    void redeemPressed();

    QGridLayout* m_grid;
    BasicButton* m_addButton;
    BasicButton* m_cancelButton;
    BasicButton* m_redeemButton;
    QList<Row> m_rows;
};
