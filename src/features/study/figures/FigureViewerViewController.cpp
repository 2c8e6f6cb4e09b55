/*
 * Brings the picture pane, caption pane, toolbar, commands and keys together around one subject.
 * The picture is loaded from the subject's path at once, while the list of the title's figures
 * arrives separately; setFigures() then looks for the subject in it, which makes stepping
 * possible. A step changes m_figureIndex and m_subject first and then starts loadPicture(), which
 * shows the picture and goes on to updateCaptions(). The index is empty as long as the subject is
 * not found in the list, so it is checked before m_figures is read.
 */
#include "features/study/figures/FigureViewerViewController.h"

#include "core/Colors.h"
#include "core/Log.h"
#include "features/study/figures/FigureDescriptionViewController.h"
#include "features/study/figures/FigureToolbar.h"
#include "features/study/figures/FigureViewViewController.h"
#include "features/study/figures/model/FigureCaptions.h"
#include "features/study/figures/model/FigureListViewModel.h"
#include "platform/Announcements.h"
#include "state/UserState.h"
#include "ui/support/Accessibility.h"
#include "ui/support/PlainText.h"
#include "ui/support/TabOrder.h"
#include "ui/views/Divider.h"

#include <QApplication>
#include <QBoxLayout>
#include <QShortcut>
#include <QSplitter>

namespace {

constexpr auto announcementDelay = 1s;
constexpr int descriptionHeight = 150;

/// A title may use one picture in several places, so the place is the better guide.
std::optional<qsizetype> indexOf(const FigureViewerViewController::Subject& subject,
                                 const QList<FigureViewModel>& figures)
{
    auto found = std::ranges::find_if(figures, [&](const FigureViewModel& figure) {
        return figure.location().compare(subject.imageLocation) == LXLocationOrder::Same;
    });
    if (found == figures.end())
        found = std::ranges::find(figures, subject.imagePath, &FigureViewModel::imageDataPath);
    // Empty for a picture that is not among the figures. It is still shown, but canStep() then
    // refuses both ways.
    return found == figures.end() ? std::nullopt : std::optional(found - figures.begin());
}

} // namespace

// The members are set in the order the header declares them: m_figure refers into the image pane
// and the toolbar takes m_figure, so neither may be declared earlier.
FigureViewerViewController::FigureViewerViewController(WindowManaging& windows, BookViewModelPtr book,
                                                       Subject subject, QWidget* parent)
    : BasicView(parent), m_windows(windows), m_book(std::move(book)),
      m_imagePane(new FigureViewViewController), m_figure(*m_imagePane->figureScrollView),
      m_descriptionPane(new FigureDescriptionViewController), m_toolbar(new FigureToolbar(m_figure)),
      m_splitView(new QSplitter(Qt::Vertical)), m_subject(std::move(subject))
{
    layOut();
    offerCommands();
    bindKeys();
    connect(m_imagePane, &FigureViewViewController::stepWanted, this, &FigureViewerViewController::step);
    connect(m_descriptionPane, &FigureDescriptionViewController::viewInBookPressed, this,
            &FigureViewerViewController::showInBook);
    const auto metadata = m_book->book->metadata();
    // Without metadata, or with a copy limit of 0, copying is not allowed.
    m_figure.imageView->setAllowImageCopy(metadata && metadata->getCopyLimit() != 0);

    m_loading = loadPicture(false);
    auto* list = m_book->childViewModel<FigureListViewModel>();
    list->items.subscribe(this, [this](const QList<FigureViewModel>& figures) { setFigures(figures); });
    // Activating the list starts its loading, so the subscription is made first.
    list->setActive(true);
}

bool FigureViewerViewController::event(QEvent* event)
{
    // Otherwise a tab would give the keyboard to the first button.
    if (event->type() == QEvent::Show && !focusWidget())
        m_figure.imageView->setFocus();
    if (event->type() == QEvent::Show || event->type() == QEvent::WindowActivate)
        callSoon(this, [this] { greet(); });
    return BasicView::event(event);
}

void FigureViewerViewController::resizeEvent(QResizeEvent*)
{
    // Caps the caption pane at half the height, 300 of 600 pixels, unless its minimum is larger.
    m_descriptionPane->setMaximumHeight(
        std::max(m_splitView->height() / 2, m_descriptionPane->minimumSizeHint().height()));
}

void FigureViewerViewController::layOut()
{
    setBackgroundColor(Colors::PaletteAllOnes);
    setAccessibleRole(m_splitView, QAccessible::Client);
    m_splitView->addWidget(m_imagePane);
    m_splitView->addWidget(m_descriptionPane);
    m_splitView->setCollapsible(0, false);
    m_splitView->setStretchFactor(0, 1);
    m_splitView->setSizes({descriptionHeight, descriptionHeight}); // the picture takes all that is left over

    // Handle 1 lies between the two panes; QSplitter keeps handle 0 hidden.
    auto* line = new QVBoxLayout(m_splitView->handle(1));
    line->setContentsMargins({});
    line->addWidget(new Divider);

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addWidget(m_toolbar);
    column->addWidget(new Divider);
    column->addWidget(m_splitView, 1);
    arrangeTabOrder({m_toolbar, m_imagePane, m_descriptionPane});
}

void FigureViewerViewController::offerCommands()
{
    // The state is given as a function, so that it follows the current index instead of being
    // fixed here.
    const auto offerStep = [this](Command command, int distance) {
        m_commands.add(
            command, [=, this] { step(distance); },
            [=, this] { return CommandState::enabledIf(canStep(distance)); });
    };
    offerStep(Command::PreviousFigure, -1);
    offerStep(Command::NextFigure, 1);
    m_commands.add(Command::ViewInBook, [this] { showInBook(); });
    m_commands.add(
        Command::IncreaseTextSizeOrZoom, [this] { m_figure.zoomIn(); },
        [this] { return CommandState{.title = tr("Zoom In"), .enabled = m_figure.canZoomIn()}; });
    m_commands.add(
        Command::DecreaseTextSizeOrZoom, [this] { m_figure.zoomOut(); },
        [this] { return CommandState{.title = tr("Zoom Out"), .enabled = m_figure.canZoomOut()}; });
    m_commands.add(
        Command::ShowHelp, [this] { m_toolbar->toggleHelp(); },
        [] { return CommandState{.title = tr("Image Viewer Help")}; });
}

void FigureViewerViewController::bindKeys()
{
    const auto bind = [this](QKeyCombination key, auto action) {
        // Works wherever the focus is within the viewer, including the buttons and the caption.
        return new QShortcut(key, this, this, action, Qt::WidgetWithChildrenShortcut);
    };
    const auto performOrBeep = [this](Command command) {
        return [=, this] {
            if (!CommandTable::perform(command, this))
                QApplication::beep();
        };
    };
    bind(Qt::Key_Plus, performOrBeep(Command::IncreaseTextSizeOrZoom));
    // Plus often shares its key with the equals sign, so this zooms in without Shift.
    bind(Qt::Key_Equal, performOrBeep(Command::IncreaseTextSizeOrZoom));
    bind(Qt::Key_Minus, performOrBeep(Command::DecreaseTextSizeOrZoom));
    bind(Qt::Key_Left, [this] { m_figure.pan({-1, 0}); });
    bind(Qt::Key_Right, [this] { m_figure.pan({1, 0}); });
    bind(Qt::Key_Up, [this] { m_figure.pan({0, -1}); });
    bind(Qt::Key_Down, [this] { m_figure.pan({0, 1}); });

    // Held down, a step would ask for pictures faster than they are decoded.
    for (QShortcut* shortcut :
         {bind(Qt::Key_Less, [this] { step(-1); }), bind(Qt::Key_Greater, [this] { step(1); }),
          bind(Qt::CTRL | Qt::Key_V, [this] { showInBook(); }),
          bind(Qt::Key_Escape, [this] { closeViewer(); })})
        shortcut->setAutoRepeat(false);
}

/// Not before the window is in front, since its coming there would close the help.
void FigureViewerViewController::greet()
{
    // m_hasGreeted is set last, only once the window is visible and active. An earlier call leaves
    // it unset, and the next activation tries again.
    if (!isVisible() || !isActiveWindow() || std::exchange(m_hasGreeted, true))
        return;
    if (UserState state; !state.hasSeenFigureViewer()) {
        state.setHasSeenFigureViewer(true);
        m_toolbar->toggleHelp();
    }
    callAfter(announcementDelay, this, [this] {
        // Asked again, since the student may have gone elsewhere during the delay.
        if (isVisible() && isActiveWindow())
            announceForAccessibility(tr("%1 window opened").arg(tr("Figure Viewers")));
    });
}

void FigureViewerViewController::setFigures(const QList<FigureViewModel>& figures)
{
    m_figures = figures;
    // Looks up m_subject, which step() keeps current, so a list that arrives again leaves the
    // student at the same figure.
    m_figureIndex = indexOf(m_subject, m_figures);
    updateSteps();
    updateCaptions();
}

bool FigureViewerViewController::canStep(int distance) const
{
    // With 5 figures and an index of 4, a distance of 1 gives 5, which is refused.
    return m_figureIndex && *m_figureIndex + distance >= 0 && *m_figureIndex + distance < m_figures.size();
}

void FigureViewerViewController::step(int distance)
{
    if (!canStep(distance))
        return;
    if (m_book->hasExpired())
        return closeViewer();
    // Moves the index and reads the figure there; canStep() has already made sure that it is in
    // range.
    const FigureViewModel& figure = m_figures.at(*m_figureIndex += distance);
    m_subject = {figure.location(), figure.imageDataPath(), figure.altText()};
    updateSteps();
    m_loading = loadPicture(true);
}

void FigureViewerViewController::updateSteps()
{
    m_imagePane->enableSteps(canStep(-1), canStep(1));
}

/// The picture and its caption change together.
Job<> FigureViewerViewController::loadPicture(bool isStep)
{
    m_imagePane->expectPicture();
    const QByteArray data = co_await loadImageData();
    FigureImageView::Picture picture;
    // Empty data skips the decoding and leaves the overview null, which counts as a missing
    // picture.
    if (!data.isEmpty())
        picture = co_await FigureImageView::decode(data);
    // Set before updateCaptions(), which drops the figure's own words when the picture is missing.
    m_isMissing = picture.overview.isNull();
    m_imagePane->showPicture(picture);
    updateCaptions();
    // The first picture is not announced here, since greet() announces the window. The title is
    // read after updateCaptions() has set it, and trimming removes the line break when there is no
    // description.
    if (isStep && isActiveWindow())
        announceForAccessibility(
            (windowTitle() + '\n' + m_figure.imageView->accessibleDescription()).trimmed());
}

Job<QByteArray> FigureViewerViewController::loadImageData()
{
    // A failure becomes empty data, so that loadPicture() has one path for it.
    try {
        co_return co_await m_book->book->getImageData(m_subject.imagePath);
    } catch (const std::exception&) {
        qCWarning(Log::error) << "Load figure failed";
    }
    co_return QByteArray();
}

void FigureViewerViewController::updateCaptions()
{
    const QString bookTitle = m_book->book->title();
    FigureCaptions captions =
        FigureCaptions::of(m_isMissing ? QString() : m_subject.altText, {}, {}, bookTitle);
    QString altText;
    // Captions from the list replace those made from the subject. A missing picture is named by
    // the book's title alone.
    if (m_figureIndex && !m_isMissing) {
        const FigureViewModel& figure = m_figures.at(*m_figureIndex);
        altText = figure.altText();
        captions = FigureCaptions::of(figure.captionTitle(), figure.captionBody(), altText, bookTitle);
    }

    setWindowTitle(captions.name);
    setPlainToolTip(m_figure.imageView, captions.name);
    // The alternative text is left out where the name already has it: the name "Alt Text: [A
    // cell]" contains "A cell", while "Figure 2" does not.
    m_figure.imageView->setAccessibleDescription(captions.name.contains(altText) ? QString() : altText);
    m_figure.imageView->setAccessibleName(captions.name);
    m_descriptionPane->setFigureText(captions.title, captions.description);
}

void FigureViewerViewController::showInBook()
{
    m_windows.openBookAtLocationWithQuery(m_book, m_subject.imageLocation, std::nullopt);
}

void FigureViewerViewController::closeViewer()
{
    // The viewer adds no Close command of its own, so closing is left to what holds it.
    CommandTable::perform(Command::Close, this);
}
