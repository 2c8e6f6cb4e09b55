#include "platform/Appearance.h"
#include "ui/buttons/BasicPopupButton.h"
#include "ui/buttons/NewBigButton.h"
#include "ui/support/Accessibility.h"
#include "ui/support/ControlTest.h"
#include "ui/text/LinkCursorTextView.h"
#include "ui/views/GradientView.h"

#include <QDir>

namespace {

class BaseGallery : public ControlTest
{
protected:
    void addRow(const QList<QWidget*>& widgets)
    {
        auto* row = new QHBoxLayout;
        column->addLayout(row);
        for (QWidget* widget : widgets) {
            row->addWidget(widget);
            widget->show();
        }
        row->addStretch();
    }

    static QList<QWidget*> buttons()
    {
        using enum BasicButton::Look;
        auto* share = new BasicButton("Share");
        share->setImage("sharing_icon");
        return {new BasicButton("Open Book", Primary),
                new BasicButton("Q&A"),
                share,
                new BasicButton("Remove", Destructive),
                new BasicButton("Expand", Plain),
                new BasicButton("Learn more", Link),
                BasicButton::withImage("3-dot_menu", "More"),
                popUpButton(),
                callToAction()};
    }

    static QWidget* callToAction()
    {
        auto* button = new NewBigButton;
        button->applyTitle("Continue Reading");
        return button;
    }

    static QWidget* popUpButton()
    {
        auto* button = new BasicPopupButton;
        button->setAccessibleName("Font");
        button->addItems({"Publisher's font", "Serif"});
        return button;
    }

    static QList<QWidget*> drawings()
    {
        auto* notice = new LinkCursorTextView;
        notice->setAccessibleName("Notice");
        notice->setTextWithLink("A beta feature.", "Give Feedback", "action://giveFeedback");
        const QList<QWidget*> views{new GradientView, new SlantedGradientView, notice};
        for (QWidget* view : views)
            view->setFixedSize(128, 72);
        return views;
    }

    static QList<QWidget*> icons()
    {
        QList<QWidget*> icons;
        for (const QString& name : QDir(":/icons").entryList().mid(0, 24))
            icons << BasicButton::withImage(name, name);
        return icons;
    }
};

TEST_F(BaseGallery, EveryControlHasAName)
{
    Appearance::shared().reducedMotion.set(true);
    column->setSpacing(16);
    const QList hovered = buttons();
    const QList disabled = buttons();
    addRow(buttons());
    addRow(hovered);
    addRow(disabled);
    addRow(drawings());
    addRow(icons());
    drainEvents();
    for (QWidget* widget : hovered)
        hover(widget);
    for (QWidget* widget : disabled)
        widget->setEnabled(false);
    pressKey(Qt::Key_Tab);
    findNamed("Open Book")->setFocus();
    saveSnapshots(window, "base-controls");
    Appearance::shared().reducedMotion.set(false);

    for (QWidget* widget : window.findChildren<QWidget*>()) {
        if (widget->isVisible() && widget->focusPolicy() != Qt::NoFocus)
            EXPECT_NE(spokenName(widget), "") << widget->metaObject()->className();
    }
}

} // namespace
