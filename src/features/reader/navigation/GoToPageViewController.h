#pragma once

#include <QWidget>

/// The content of the sheet that asks for a page label. Made for one showing, and owned by its sheet.
class GoToPageViewController : public QWidget
{
    Q_OBJECT

public:
    explicit GoToPageViewController(QWidget* parent = nullptr);

signals:
    /// Exactly as typed, once the sheet has closed.
    void pageLabelEntered(const QString& text);
};
