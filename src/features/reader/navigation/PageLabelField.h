#pragma once

#include "features/reader/model/PageLabel.h"

#include <QWidget>

class BasicLabel;
class BasicTextField;

/// The field that shows the current page and takes another, with "/" and the last page number after it.
/// Hidden while there are no labels. Owned by the navigation bar.
class PageLabelField : public QWidget
{
    Q_OBJECT

public:
    explicit PageLabelField(QWidget* parent = nullptr);
    ~PageLabelField() override;

    void setPageLabels(const QList<PageLabel>& pages);

    /// What is being typed stays until it is entered or given up.
    void setCurrentLabel(const QString& label);

    /// Gives up what was typed.
    void revert();

signals:
    /// Exactly as typed, and never empty.
    void pageLabelEntered(const QString& text);

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    void commit();

    BasicTextField* m_field;
    BasicLabel* m_slash;
    BasicLabel* m_lastPage;
    QString m_currentLabel;
};
