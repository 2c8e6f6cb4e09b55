#include "ui/support/Accessibility.h"

#include "ui/support/PlainText.h"

#include <QAbstractButton>
#include <QAbstractItemView>
#include <QAbstractSlider>
#include <QAccessibleWidget>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>

namespace {

constexpr auto describedKey = "accessibleDescribed";
constexpr auto roleKey = "accessibleRole";
constexpr auto levelKey = "accessibleHeadingLevel";
constexpr auto valueKey = "accessibleValue";
constexpr auto expandedKey = "accessibleExpanded";
constexpr auto selectedKey = "accessibleSelected";
constexpr auto hiddenKey = "accessibilityHidden";

/// Answers from the properties above, which it reads afresh each time.
class DescribedWidget : public QAccessibleWidget
{
public:
    using QAccessibleWidget::QAccessibleWidget;

    QAccessible::Role role() const override
    {
        if (const QVariant role = widget()->property(roleKey); role.isValid())
            return QAccessible::Role(role.toInt());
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
        if (const QVariant expanded = widget()->property(expandedKey); expanded.isValid()) {
            state.expandable = true;
            state.expanded = expanded.toBool();
            state.collapsed = !expanded.toBool();
        }
        if (const QVariant selected = widget()->property(selectedKey); selected.isValid()) {
            state.selectable = true;
            state.selected = selected.toBool();
        }
        state.invisible = state.invisible || isHidden();
        return state;
    }

    int childCount() const override { return isHidden() ? 0 : QAccessibleWidget::childCount(); }

    QStringList actionNames() const override
    {
        QStringList names = QAccessibleWidget::actionNames();
        if (isPressable())
            names.prepend(pressAction());
        return names;
    }

    void doAction(const QString& name) override
    {
        if (name != pressAction())
            QAccessibleWidget::doAction(name);
        else if (isPressable())
            QMetaObject::invokeMethod(widget(), button() ? "click" : "takeAction");
    }

private:
    QAbstractButton* button() const { return qobject_cast<QAbstractButton*>(widget()); }
    bool isHidden() const { return widget()->property(hiddenKey).toBool(); }

    QString fallbackName() const
    {
        if (button())
            return button()->text().isEmpty() ? button()->toolTip() : unescapeMnemonics(button()->text());
        return widget()->property("text").toString();
    }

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

QAccessibleInterface* makeInterface(const QString&, QObject* object)
{
    // The web engine's own objects come here too. They have no type information, so a sanitized build
    // cannot call a member of theirs, as `qobject_cast` would.
    auto* widget = static_cast<QWidget*>(QWidget::staticMetaObject.cast(object));
    return widget && widget->property(describedKey).toBool() ? new DescribedWidget(widget) : nullptr;
}

bool hasRicherInterface(const QWidget* widget)
{
    return qobject_cast<const QAbstractItemView*>(widget) || qobject_cast<const QLineEdit*>(widget)
           || qobject_cast<const QAbstractSlider*>(widget) || qobject_cast<const QComboBox*>(widget)
           || widget->inherits("QTextEdit") || widget->inherits("QPlainTextEdit");
}

/// Stores the property, and says whether that changed it.
bool describe(QWidget* widget, const char* key, const QVariant& value)
{
    if (!widget->property(describedKey).toBool() && !hasRicherInterface(widget)) {
        QAccessible::installFactory(makeInterface);
        widget->setProperty(describedKey, true);

        // Qt may have made and cached its stock interface already.
        QAccessibleInterface* current = QAccessible::queryAccessibleInterface(widget);
        if (current && !dynamic_cast<DescribedWidget*>(current))
            QAccessible::deleteAccessibleInterface(QAccessible::uniqueId(current));
    }
    if (widget->property(key) == value)
        return false;
    widget->setProperty(key, value);
    return true;
}

void reportStateChange(QWidget* widget, QAccessible::State changed)
{
    QAccessibleStateChangeEvent event(widget, changed);
    QAccessible::updateAccessibility(&event);
}

} // namespace

void setAccessibleRole(QWidget* widget, QAccessible::Role role)
{
    describe(widget, roleKey, role == QAccessible::NoRole ? QVariant() : QVariant(int(role)));
}

void setAccessibleRole(QWidget* widget, QAccessible::Role role, const QString& name)
{
    setAccessibleRole(widget, role);
    widget->setAccessibleName(name);
}

QAccessible::Role accessibleRole(QWidget* widget)
{
    if (const QVariant role = widget->property(roleKey); role.isValid())
        return QAccessible::Role(role.toInt());
    const QAccessibleInterface* interface = QAccessible::queryAccessibleInterface(widget);
    return interface ? interface->role() : QAccessible::NoRole;
}

void setAccessibleHeading(QWidget* widget, int level)
{
    setAccessibleRole(widget, QAccessible::Heading);
    describe(widget, levelKey, level);
}

int accessibleHeadingLevel(const QWidget* widget)
{
    return widget->property(levelKey).toInt();
}

void setAccessibleValue(QWidget* widget, const QString& value)
{
    if (!describe(widget, valueKey, value))
        return;
    QAccessibleValueChangeEvent event(widget, value);
    QAccessible::updateAccessibility(&event);
}

void setAccessibleExpanded(QWidget* widget, bool expanded)
{
    QAccessible::State changed;
    changed.expanded = changed.collapsed = true;
    if (describe(widget, expandedKey, expanded))
        reportStateChange(widget, changed);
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
    if (!widget->accessibleName().isEmpty())
        return widget->accessibleName();
    const QAccessibleInterface* interface = QAccessible::queryAccessibleInterface(widget);
    return interface ? interface->text(QAccessible::Name) : QString();
}
