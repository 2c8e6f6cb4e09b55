#pragma once

#include "praxion/PraxionEnums.h"

#include <QStringList>

#include <memory>

class Highlighters;

/// A highlighter colour as "#rrggbb", and the darker one of the same hue that outlines it.
QString hexColor(LXHighlighterColorEnum color);
QString darkHexColor(LXHighlighterColorEnum color);

/// One of an account's highlighters. A live handle, equal by GUID, that still answers after the
/// highlighter is deleted. A change that cannot be stored goes to `Session::storeFailures`.
class LXHighlighter
{
public:
    LXHighlighter(std::shared_ptr<Highlighters> owner, QString guid);

    const QString& getGUID() const { return m_guid; }
    QString getLabel() const;
    LXHighlighterColorEnum getColor() const;
    QString getHexColor() const { return hexColor(getColor()); }
    QString getDarkHexColor() const { return darkHexColor(getColor()); }
    bool isActive() const;
    bool isShared() const;

    /// Whether it is someone else's, and so cannot be changed.
    bool isSubscribed() const;

    void makeActive() const;
    void setLabel(const QString& label) const;
    void setColor(LXHighlighterColorEnum color) const;
    void setShared(bool shared) const;

    /// Its highlights in all titles, and how many of them have a note.
    struct Marks
    {
        int highlights = 0;
        int notes = 0;
        QStringList titles; ///< by id
    };
    Marks marks() const;

    /// Deletes it with its highlights and their notes, unless it is the account's last.
    void remove() const;

    bool operator==(const LXHighlighter& other) const { return m_guid == other.m_guid; }

private:
    std::shared_ptr<Highlighters> m_owner;
    QString m_guid;
};
