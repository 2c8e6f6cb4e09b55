#pragma once

#include "formats/markup/Styles.h"

namespace formats {

/// Counts exercises, figures and the like as a browser does by a title's styles. A counter holds for the
/// element that starts it, for all inside, and for what follows in the same parent.
class Counters
{
public:
    Counters();

    /// The rules that `count` and `wordsBefore` go by. Of one that `isSure` says may not hold for all that
    /// `selector` finds, they learn only that nobody knows these numbers.
    static QStringList rulesFrom(const QString& selector, bool isBefore, const QString& declarations,
                                 bool isSure);

    void count(xml::Node element, std::vector<QCss::Declaration> declarations);
    /// What the page puts before the element just counted, as "Exercise 4.2 ". Empty if it has no word or
    /// number, or one that isn't known, or is a whole text.
    QString wordsBefore(const std::vector<QCss::Declaration>& declarations);
    void leave(xml::Node element);

private:
    struct Counter
    {
        QString name;
        xml::Node parent;
        std::optional<int> value; ///< none if some rule for it can't be followed
    };

    std::optional<int>& start(const QString& name, xml::Node parent);
    /// Of the innermost that holds there, or else of a new one.
    std::optional<int>& numberOf(const QString& name, xml::Node parent);
    bool mayLookFor(const QList<QCss::Value>& values);
    /// What a `content` shows for "counter(…)"; none for any other function.
    std::optional<QString> numbersIn(const QStringList& function) const;

    std::vector<Counter> m_counters; ///< the innermost last
    qsizetype m_looksLeft;
};

} // namespace formats
