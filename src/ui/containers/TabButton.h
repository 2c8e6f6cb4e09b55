#pragma once

#include "ui/buttons/BasicButton.h"

/// One tab of a `TabbedViewController`, which owns it: its title or its icon, its count, and a line
/// under it while it is selected.
class TabButton : public BasicButton
{
    Q_OBJECT

public:
    TabButton(QString title, QString icon, QWidget* parent);

    void setCount(const QString& count);
    void setNew(bool isNew);
    bool isNew() const { return m_isNew; }
    void setShowsIcon(bool shows);
    bool showsIcon() const { return m_showsIcon; }
    void setSelected(bool selected) override;

    int widthWithTitle() const;
    QSize sizeHint() const override;

protected:
    void paintBackground(QPainter& painter) override;
    void paintContent(QPainter& painter) override;

private:
    QString label() const;
    int badgeWidth() const;
    void updateContent();

    const QString m_title;
    const QString m_icon;
    QString m_count;
    bool m_showsIcon = false;
    bool m_selected = false;
    bool m_isNew = false;
};
