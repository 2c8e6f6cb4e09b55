#pragma once

#include "ui/views/BasicView.h"

#include <QPointer>

/// A rounded, shadowed box of a given size around one view, which it owns.
class RoundWrapperViewController : public BasicView
{
    Q_OBJECT

public:
    explicit RoundWrapperViewController(QWidget* parent = nullptr);

    /// Takes the place of the former content. Changes nothing for none, or for the present content.
    void setContent(QWidget* content, QSize size);

private:
    QPointer<QWidget> m_content;
};
