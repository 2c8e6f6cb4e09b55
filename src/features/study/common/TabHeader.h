#pragma once

#include "ui/views/BasicView.h"

class HeaderTextField;
class QHBoxLayout;

/// The grey bar at the top of a panel's tab: a heading, with buttons before and after it.
class TabHeader : public BasicView
{
    Q_OBJECT

public:
    explicit TabHeader(const QString& title, QWidget* parent = nullptr);

    HeaderTextField* heading() const { return m_heading; }
    void setTitle(const QString& title);

    /// Each goes to the outer end of its side.
    void addLeading(QWidget* control);
    void addTrailing(QWidget* control);

private:
    HeaderTextField* m_heading;
    QHBoxLayout* m_row;
};
