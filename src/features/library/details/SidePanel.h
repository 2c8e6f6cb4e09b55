#pragma once

#include "platform/Job.h"
#include "ui/views/BasicView.h"

#include <QPointer>

class RotorHandler;

/// A panel that slides in at the trailing edge of its parent. It covers all of the parent, so that a click
/// beside the panel asks to close it, as Escape does, and it keeps Tab and F6 to itself while it shows.
class SidePanel : public BasicView
{
    Q_OBJECT

public:
    SidePanel(const QString& name, QWidget* parent);

    /// Shows the panel and gives its first control the focus. `announcement` follows once it has settled.
    void slideIn(const QString& announcement);

    /// Takes it away at once.
    void dismiss();

signals:
    void closeRequested();

protected:
    /// For the subclass to fill.
    BasicView* body() const { return m_body; }

    bool eventFilter(QObject* watched, QEvent* event) override;
    bool focusNextPrevChild(bool next) override;
    void keyPressEvent(QKeyEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;

private:
    void place();

    BasicView* m_body;
    double m_shownFraction = 0;
    LatestJob<> m_slide;
    Timer m_announcement;
    QPointer<RotorHandler> m_rotors;
};
