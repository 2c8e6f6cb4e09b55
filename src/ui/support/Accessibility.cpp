/*
 * Keeps what a screen reader should hear about a widget in dynamic properties on that widget, and
 * answers Qt's queries from them. The setters go through `describe`, which marks a widget on first
 * use, installs the interface factory and drops a stock interface that was cached; some then send
 * an event about the change. When Qt next asks, the factory gives marked widgets and plain labels
 * a `DescribedWidget`. Item views, text editors, sliders and combo boxes are not marked: the
 * properties are stored on them too, but Qt's own interface keeps answering.
 */
#include "ui/support/Accessibility.h"

#include "platform/Announcements.h"
#include "ui/support/PlainText.h"

#include <QAbstractButton>
#include <QAbstractItemView>
#include <QAbstractSlider>
#include <QAccessibleWidget>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>

namespace {

// Set by `describe` and looked up by `makeInterface` to tell which widgets get a
// `DescribedWidget`.
constexpr auto describedKey = "accessibleDescribed";
constexpr auto roleKey = "accessibleRole";
constexpr auto valueKey = "accessibleValue";
constexpr auto expandedKey = "accessibleExpanded";
constexpr auto selectedKey = "accessibleSelected";
constexpr auto hiddenKey = "accessibilityHidden";

// The search begins at the parent and ends with the window, which may itself be the pane. Null if
// there is none.
QWidget* paneAround(QWidget* widget)
{
    while (!widget->isWindow() && (widget = widget->parentWidget())) {
        if (widget->property(roleKey) == int(QAccessible::Pane))
            return widget;
    }
    return nullptr;
}

// QLabel starts out as AutoText, so a label counts only once it is set to PlainText. One with a
// buddy names another control and one with a pixmap is a picture, so both keep Qt's interface
// unless they are described.
bool isPlainLabel(const QWidget* widget)
{
    const auto* label = qobject_cast<const QLabel*>(widget);
    return label && label->textFormat() == Qt::PlainText && !label->buddy() && label->pixmap().isNull();
}

/// Answers from the properties above, which it reads afresh each time.
class DescribedWidget : public QAccessibleWidget, public QAccessibleValueInterface
{
public:
    using QAccessibleWidget::QAccessibleWidget;

    QAccessible::Role role() const override
    {
        if (const QVariant role = widget()->property(roleKey); role.isValid())
            return QAccessible::Role(role.toInt());
        // What counts is whether the expanded property exists, not its value: a checkable button
        // that was told `false` is still reported as a Button and not as a CheckBox.
        if (button() && button()->isCheckable() && !widget()->property(expandedKey).isValid())
            return button()->autoExclusive() ? QAccessible::RadioButton : QAccessible::CheckBox;
        if (button())
            return QAccessible::Button;
        return qobject_cast<QLabel*>(widget()) ? QAccessible::StaticText : QAccessible::Client;
    }

    QString text(QAccessible::Text kind) const override
    {
        if (kind == QAccessible::Value)
            return widget()->property(valueKey).toString();
        if (kind == QAccessible::Help)
            return widget()->toolTip();
        const QString text = QAccessibleWidget::text(kind);
        // Qt falls back on the tooltip when there is no description. A button without text whose
        // tooltip is "Close" gets that as its name from `fallbackName`, and would otherwise be
        // read as "Close" twice.
        if (kind == QAccessible::Description && text == widget()->toolTip()
            && (text == this->text(QAccessible::Name) || widget()->property(expandedKey).isValid()))
            return {}; // it would only repeat the name, or whether the widget is expanded
        return kind == QAccessible::Name && text.isEmpty() ? fallbackName() : text;
    }

    QAccessible::State state() const override
    {
        QAccessible::State state = QAccessibleWidget::state();
        if (button()) {
            state.checkable = button()->isCheckable();
            state.checked = button()->isChecked();
            state.pressed = button()->isDown();
        }
        // The property's existence makes the widget expandable, and its value says which way:
        // `false` gives expandable and collapsed, while a widget that was never told gets none of
        // the three flags.
        if (const QVariant expanded = widget()->property(expandedKey); expanded.isValid()) {
            state.expandable = true;
            state.expanded = expanded.toBool();
            state.collapsed = !expanded.toBool();
        }
        if (const QVariant selected = widget()->property(selectedKey); selected.isValid()) {
            state.selectable = true;
            state.selected = selected.toBool();
        }
        // Hiding only adds to Qt's own answer, so a widget that is really invisible stays so.
        state.invisible = state.invisible || isHidden();
        return state;
    }

    /// Entering a pane, a screen reader reads out every label in it that belongs to nothing.
    QList<std::pair<QAccessibleInterface*, QAccessible::Relation>>
    relations(QAccessible::Relation match) const override
    {
        auto found = QAccessibleWidget::relations(match);
        // Only a widget whose role is StaticText is linked, to the nearest pane around it. A label
        // that was made a heading has another role and gets no link.
        if (QWidget* pane = role() == QAccessible::StaticText ? paneAround(widget()) : nullptr;
            pane && match & QAccessible::Labelled)
            found.append({QAccessible::queryAccessibleInterface(pane), QAccessible::Labelled});
        return found;
    }

    // The invisible state covers this widget alone; reporting no children keeps a reader from
    // going on to what is inside.
    int childCount() const override { return isHidden() ? 0 : QAccessibleWidget::childCount(); }

    /// A value that is a plain number is spoken as it changes.
    void* interface_cast(QAccessible::InterfaceType type) override
    {
        // The answer follows the current value: "42" offers the value interface, while "42 %" or
        // an empty text doesn't parse and is left to the base class.
        bool isNumber = false;
        text(QAccessible::Value).toInt(&isNumber);
        if (type == QAccessible::ValueInterface && isNumber)
            return static_cast<QAccessibleValueInterface*>(this);
        return QAccessibleWidget::interface_cast(type);
    }
    QVariant currentValue() const override { return text(QAccessible::Value).toInt(); }
    // A reader can't change the value, which belongs to whoever called `setAccessibleValue`.
    void setCurrentValue(const QVariant&) override {}
    // Both limits are 0 because the stored text carries no range.
    QVariant maximumValue() const override { return 0; }
    QVariant minimumValue() const override { return 0; }
    QVariant minimumStepSize() const override { return 1; }

    QStringList actionNames() const override
    {
        QStringList names = QAccessibleWidget::actionNames();
        if (isPressable())
            names.prepend(pressAction());
        return names;
    }

    void doAction(const QString& name) override
    {
        // The widget may have been disabled since its actions were listed, so a press is checked
        // again and does nothing if it no longer applies.
        if (name != pressAction())
            QAccessibleWidget::doAction(name);
        else if (isPressable())
            QMetaObject::invokeMethod(widget(), button() ? "click" : "takeAction");
    }

private:
    QAbstractButton* button() const { return qobject_cast<QAbstractButton*>(widget()); }
    bool isHidden() const { return widget()->property(hiddenKey).toBool(); }

    // Used when Qt's base class finds no name. A button gives its text without the mnemonic marks,
    // or else its tooltip; another widget gives its `text` property, which is empty if it has
    // none.
    QString fallbackName() const
    {
        if (button())
            return button()->text().isEmpty() ? button()->toolTip() : unescapeMnemonics(button()->text());
        return widget()->property("text").toString();
    }

    // A button qualifies whatever its role. Other widgets need both a role from the list and an
    // invokable `takeAction()` without parameters, so a ListItem that lacks the slot offers no
    // press. `doAction` relies on this when it calls the slot by name.
    bool isPressable() const
    {
        static const QList pressableRoles{
            QAccessible::Button,      QAccessible::ButtonMenu, QAccessible::Cell,     QAccessible::CheckBox,
            QAccessible::Link,        QAccessible::ListItem,   QAccessible::MenuItem, QAccessible::PageTab,
            QAccessible::RadioButton, QAccessible::TreeItem};
        if (!widget()->isEnabled())
            return false;
        return button()
               || (pressableRoles.contains(role())
                   && widget()->metaObject()->indexOfMethod("takeAction()") >= 0);
    }
};

// Null makes Qt try its other factories. Plain labels need no mark, but they get this interface
// only once the first marked widget has installed the factory.
QAccessibleInterface* makeInterface(const QString&, QObject* object)
{
    auto* widget = qobject_cast<QWidget*>(object);
    return widget && (widget->property(describedKey).toBool() || isPlainLabel(widget))
               ? new DescribedWidget(widget)
               : nullptr;
}

bool hasRicherInterface(const QWidget* widget)
{
    // The text editors are matched by class name, which includes their subclasses.
    return qobject_cast<const QAbstractItemView*>(widget) || qobject_cast<const QLineEdit*>(widget)
           || qobject_cast<const QAbstractSlider*>(widget) || qobject_cast<const QComboBox*>(widget)
           || widget->inherits("QTextEdit") || widget->inherits("QPlainTextEdit");
}

/// Stores the property, and says whether that changed it.
bool describe(QWidget* widget, const char* key, const QVariant& value)
{
    // This runs once for each widget. Qt ignores a factory that it already has, so installing it
    // again changes nothing.
    if (!widget->property(describedKey).toBool() && !hasRicherInterface(widget)) {
        QAccessible::installFactory(makeInterface);
        widget->setProperty(describedKey, true);

        // Qt may have made and cached its stock interface already.
        QAccessibleInterface* current = QAccessible::queryAccessibleInterface(widget);
        // A plain label may already have a `DescribedWidget`, which reads the properties afresh
        // and can stay. A stock interface must go, or Qt would keep answering from it and never
        // ask the factory.
        if (current && !dynamic_cast<DescribedWidget*>(current))
            QAccessible::deleteAccessibleInterface(QAccessible::uniqueId(current));
    }
    // A property that was never set differs even from `false`, so the first call counts as a
    // change.
    if (widget->property(key) == value)
        return false;
    widget->setProperty(key, value);
    return true;
}

// The flags in `changed` say which states differ, not their new values; those are read from the
// interface, so the property must be stored first.
void reportStateChange(QWidget* widget, QAccessible::State changed)
{
    QAccessibleStateChangeEvent event(widget, changed);
    QAccessible::updateAccessibility(&event);
}

} // namespace

void setAccessibleRole(QWidget* widget, QAccessible::Role role)
{
    // An invalid value removes the property, after which `role()` goes by the widget's class
    // again.
    describe(widget, roleKey, role == QAccessible::NoRole ? QVariant() : QVariant(int(role)));
}

void setAccessibleRole(QWidget* widget, QAccessible::Role role, const QString& name)
{
    setAccessibleRole(widget, role);
    widget->setAccessibleName(name);
}

QAccessible::Role accessibleRole(QWidget* widget)
{
    // The property comes first because an item view or a text field stores its role there too,
    // while its interface knows nothing of it.
    if (const QVariant role = widget->property(roleKey); role.isValid())
        return QAccessible::Role(role.toInt());
    const QAccessibleInterface* interface = QAccessible::queryAccessibleInterface(widget);
    return interface ? interface->role() : QAccessible::NoRole;
}

void setAccessibleHeading(QWidget* widget)
{
    setAccessibleRole(widget, QAccessible::Heading);
}

void setAccessibleValue(QWidget* widget, const QString& value)
{
    // Setting the same value again sends no event, so callers may repeat it freely.
    if (!describe(widget, valueKey, value))
        return;
    QAccessibleValueChangeEvent event(widget, value);
    QAccessible::updateAccessibility(&event);
}

void setAccessibleExpanded(QWidget* widget, bool expanded)
{
    QAccessible::State changed;
    // One flag goes on as the other goes off, so both have changed.
    changed.expanded = changed.collapsed = true;
    // Must be read before `describe` stores the property. The first call only gives the starting
    // state, which is not announced.
    const bool wasKnown = widget->property(expandedKey).isValid();
    if (!describe(widget, expandedKey, expanded))
        return;
    reportStateChange(widget, changed);
    // Qt 6.4 doesn't pass that change on to the desktop.
    if (wasKnown && widget->hasFocus())
        announceForAccessibility(expanded ? QObject::tr("expanded") : QObject::tr("collapsed"));
}

void setAccessibleSelected(QWidget* widget, bool selected)
{
    QAccessible::State changed;
    changed.selected = true;
    if (describe(widget, selectedKey, selected))
        reportStateChange(widget, changed);
}

void setAccessibilityHidden(QWidget* widget, bool hidden)
{
    describe(widget, hiddenKey, hidden);
}

QString spokenName(QWidget* widget)
{
    // An explicit name needs no interface. Otherwise the interface answers, which for a marked
    // widget leads to `fallbackName`.
    if (!widget->accessibleName().isEmpty())
        return widget->accessibleName();
    const QAccessibleInterface* interface = QAccessible::queryAccessibleInterface(widget);
    return interface ? interface->text(QAccessible::Name) : QString();
}
