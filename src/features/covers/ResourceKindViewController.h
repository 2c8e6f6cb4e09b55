#pragma once

#include "state/BookViewModel.h"

#include <QWidget>

#include <array>

class BasicLabel;

/// The badge that says whether a title is an eBook, an access code or both: one rounded label for each.
/// It is as large as its labels, and a card that is reused configures it again.
class ResourceKindViewController : public QWidget
{
    Q_OBJECT

public:
    explicit ResourceKindViewController(QWidget* parent = nullptr);

    /// One or two kinds; with none, nothing shows.
    void configure(const QList<ResourceKind>& kinds);

private:
    std::array<BasicLabel*, 2> m_labels;
    QList<ResourceKind> m_kinds;
};
