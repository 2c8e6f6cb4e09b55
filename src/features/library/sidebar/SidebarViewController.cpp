/*
 * Builds the library's sidebar once, from top to bottom, and keeps it in step with the view model.
 * Page rows only ask the model for a tab; the highlight comes back through a subscription, so a
 * tab change made elsewhere shows as well. The other rows and the account menu perform commands
 * through `CommandTable`. `addRow` records each row in the order of creation, and that order is
 * the path the arrow keys follow.
 */
#include "features/library/sidebar/SidebarViewController.h"

#include "clients/UserServiceClient.h"
#include "core/BrandImages.h"
#include "features/common/CommandTable.h"
#include "features/library/model/LibraryActions.h"
#include "features/library/model/TabTitle.h"
#include "features/library/sidebar/AccountButton.h"
#include "features/library/sidebar/SidebarEntry.h"
#include "platform/Announcements.h"
#include "ui/images/BasicImageView.h"
#include "ui/popups/MenuRows.h"
#include "ui/popups/PopupWindows.h"
#include "ui/support/Accessibility.h"
#include "ui/support/DelayedFocus.h"
#include "ui/support/Fonts.h"
#include "ui/support/MirroredMargins.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"
#include "ui/views/Divider.h"

#include <QBoxLayout>
#include <QPainter>

namespace {

constexpr int sidebarWidth = 224;
constexpr int sideMargin = 12;
constexpr QSize logoSize{32, 32};
constexpr auto pageFocusWait = 600ms;

} // namespace

SidebarViewController::SidebarViewController(LibraryActions& library, QWidget* parent)
    : BasicView(parent), m_library(library)
{
    setFixedWidth(sidebarWidth);
    setBackgroundColor(Colors::PaletteAllOnes);
    setAccessibleRole(this, QAccessible::Pane, tr("Sidebar"));

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(sideMargin, Spacing::large, sideMargin, sideMargin);
    column->setSpacing(Spacing::tiny);
    column->addWidget(makeBrand());
    // The column's own tiny spacing still applies between brand and pages, so the gap comes to
    // `Spacing::large` in total.
    column->addSpacing(Spacing::large - Spacing::tiny);
    // The order of these calls sets both the layout and the arrow key order.
    addPages(*column);
    column->addStretch();
    addActions(*column);
    addAccount(*column);
}

QWidget* SidebarViewController::selectedEntry() const
{
    // Null if the selected tab has no row here.
    return m_pages.value(m_selectedTab);
}

QWidget* SidebarViewController::makeBrand() const
{
    auto* logo = new BasicImageView;
    logo->setImage(applicationIcon().pixmap(logoSize));
    logo->setFixedSize(logoSize);

    auto* name = new BasicLabel(m_library.switches.brand, Fonts::semibold(20), Colors::PaletteBrightText);
    name->setMaxLines(1);

    auto* brand = new QWidget;
    auto* row = new QHBoxLayout(brand);
    row->setContentsMargins(mirroredMargins(Spacing::small, 0, 0, 0));
    row->setSpacing(Spacing::small);
    row->addWidget(logo);
    row->addWidget(name, 1);
    return brand;
}

void SidebarViewController::addPages(QBoxLayout& column)
{
    // The rows and subscriptions below use the model without a check, so the library must have one
    // before the sidebar is built.
    LibraryViewModel_V2* model = m_library.libraryViewModel();
    const std::pair<Tab, QString> pages[] = {{Tab::home, "house"},
                                             {Tab::search, "search_icon"},
                                             {Tab::myLibrary, "book_icon_new"},
                                             {Tab::favorites, "heart_icon"},
                                             {Tab::explore, "explore_icon"}};
    for (const auto& [tab, image] : pages) {
        auto* entry = new SidebarEntry(tabTitle(tab, m_library.switches.exploreName), image);
        connect(entry, &BasicButton::pressed, model, [model, tab, entry] {
            // Switches the page first and asks for the focus later, which gives the new page 600
            // ms to take the keyboard.
            model->setSelectedTab(tab);
            // A page that takes the keyboard is spoken by itself.
            moveFocusAfter(pageFocusWait, entry, [entry] {
                // Asked again after the wait, so that the row is announced only if it really holds
                // the focus.
                if (entry->hasFocus())
                    announceForAccessibility(tr("%1, current page").arg(entry->title()));
            });
        });
        m_pages.insert(tab, entry);
        addRow(column, entry);
    }

    // Relies on the loop above having filled `m_pages`. A hidden Explore row stays in `m_rows`,
    // and the arrow keys pass over it.
    model->hasExplore.subscribe(this, [this](bool offered) { m_pages[Tab::explore]->setVisible(offered); });
    model->selectedTab.subscribe(this, [this](Tab selected) {
        m_selectedTab = selected;
        // Goes through all pages, not just the new one, so that the row selected before loses its
        // highlight.
        for (const auto& [tab, entry] : m_pages.asKeyValueRange())
            entry->setSelected(tab == selected);
    });
}

void SidebarViewController::addActions(QBoxLayout& column)
{
    const auto add = [&](const QString& title, const QString& image, Command command) {
        auto* entry = new SidebarEntry(title, image);
        // The sidebar is passed along as the widget from which the command is performed.
        connect(entry, &BasicButton::pressed, this,
                [this, command] { CommandTable::perform(command, this); });
        addRow(column, entry);
    };
    // Read once, while the sidebar is built; a later change of the switch neither adds nor removes
    // the row.
    if (m_library.switches.redeemEnabled)
        add(tr("Redeem a Code"), "redeem_icon", Command::ShowRedeem);
    add(tr("Update Library"), "refresh_icon", Command::UpdateLibrary);
}

void SidebarViewController::addAccount(QBoxLayout& column)
{
    column.addSpacing(Spacing::tiny);
    column.addWidget(new Divider);
    column.addSpacing(Spacing::tiny);

    // Name and address are copied into the button here, so it goes on showing what the client held
    // when the sidebar was built.
    const auto& user = dependency<UserServiceClient>();
    auto* account = new AccountButton(user.getFirstName(), user.getLastName(), user.getEmail());
    connect(account, &BasicButton::pressed, this, [this, account] { showAccountMenu(account); });
    addRow(column, account);
}

void SidebarViewController::addRow(QBoxLayout& column, BasicButton* row)
{
    column.addWidget(row);
    m_rows.append(row);
    row->setFocusPolicy(Qt::StrongFocus); // the keyboard carries on from the row that was clicked
    row->setOverrideArrowHandling(true);
    connect(row, &BasicButton::upArrowPressed, this, [this, row] { focusRowBeside(row, -1); });
    connect(row, &BasicButton::downArrowPressed, this, [this, row] { focusRowBeside(row, 1); });
}

void SidebarViewController::focusRowBeside(BasicButton* row, int step)
{
    // Works on a copy, because a hidden row may be shown again and must keep its place in
    // `m_rows`.
    QList<BasicButton*> rows = m_rows;
    rows.removeIf(std::mem_fn(&QWidget::isHidden));
    // `value` gives null outside the list, so the keys stop at the ends and don't wrap: Up on the
    // first row asks for index -1 and does nothing.
    if (BasicButton* neighbour = rows.value(rows.indexOf(row) + step))
        neighbour->setFocus(Qt::TabFocusReason);
}

void SidebarViewController::showAccountMenu(BasicButton* anchor)
{
    // Built anew at each opening, so the rows match what is possible at that moment.
    auto* menu = new MenuRows;
    menu->setMinimumWidth(anchor->width());
    const auto add = [&](const QString& title, const QString& image, Command command) {
        // A command that is disabled now is left out of the menu, not greyed.
        if (CommandTable::stateOf(command, this).enabled)
            menu->addRow({title, image}, this, [this, command] { CommandTable::perform(command, this); });
    };
    add(tr("My Account"), "account_icon", Command::MyAccount);
    add(tr("Settings"), "settings_icon", Command::ShowPreferences);
    add(tr("Sign Out"), "sign_out_icon", Command::SignOut);
    (new PopupWindows(menu, {.title = tr("Account"), .sourceView = anchor}))->showBelowSource();
}

void SidebarViewController::paintEvent(QPaintEvent* event)
{
    BasicView::paintEvent(event);
    // Drawn after the base class, whose background would otherwise cover it. The line is on the
    // side facing the page: column 223 of 224, or column 0 in a right-to-left layout.
    QPainter(this).fillRect(isRightToLeft() ? 0 : width() - 1, 0, 1, height(), QColor(Colors::separator));
}
