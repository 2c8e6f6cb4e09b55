#pragma once

#include <QList>
#include <QPointer>
#include <QWidget>

#include <array>

enum class Rotor { Heading, TextField, Link, Buttons, Landmark };

struct RotorSearch
{
    enum Direction { Next, Previous };

    Direction direction = Next;
    QWidget* currentItem = nullptr;
    QString filter;
};

/// What a rotor's filter is matched against.
QString rotorLabel(QWidget* item);

/// The headings, fields, buttons and landmarks of one screen or panel, in order of registration.
/// Owned by a `RotorHandler`. A widget that is destroyed drops out.
class RotorItemGroup
{
public:
    void removeAll();

    /// A label becomes a heading to screen readers, a container a pane.
    void addHeading(QWidget* item);
    void addTextField(QWidget* item);
    void addButton(QWidget* item);

    /// The item becomes a pane to screen readers, unless it is a list.
    void addGroup(QWidget* item);

    /// Adds `item` to the list for its kind, if there is one.
    void collectRotorItems(QWidget* item);

    QList<QWidget*> items(Rotor rotor) const;

    /// The neighbour of the current item among those that match the filter; null past either end.
    QWidget* itemResult(Rotor rotor, const RotorSearch& search) const;

private:
    void add(Rotor rotor, QWidget* item);

    std::array<QList<QPointer<QWidget>>, 5> m_lists;
};
