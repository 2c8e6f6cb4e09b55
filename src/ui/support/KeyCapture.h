#pragma once

#include <QObject>

class QKeyEvent;
class QWidget;

/// Takes chosen keys away from a widget, which owns it, and reports them on release. A release
/// whose press went elsewhere is left alone.
class KeyCapture : public QObject
{
    Q_OBJECT

public:
    enum Group {
        Activation = 1, ///< Return, Enter and Space, all reported as `Qt::Key_Space`.
        Tab = 2,        ///< Reported as `Qt::Key_Tab` or `Qt::Key_Backtab`.
        Arrows = 4,
        Escape = 8,
        EqualAndMinus = 16,
    };
    Q_DECLARE_FLAGS(Groups, Group)

    explicit KeyCapture(QWidget* widget, Groups groups = {});

    void setCaptured(Group group, bool captured) { m_groups.setFlag(group, captured); }

signals:
    void activationHeld(bool held);
    void repeated(Qt::Key key);
    void released(Qt::Key key);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    bool captures(Qt::Key key) const;
    bool press(const QKeyEvent& event);
    bool release(const QKeyEvent& event);
    void hold(Qt::Key key);

    QWidget* m_widget;
    Groups m_groups;
    Qt::Key m_held = Qt::Key_unknown;
};

Q_DECLARE_OPERATORS_FOR_FLAGS(KeyCapture::Groups)
