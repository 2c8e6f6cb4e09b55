#pragma once

#include "praxion/view/ReaderContext.h"
#include "praxion/view/text/CaretMove.h"

#include <variant>

class Navigator;
class PageInteraction;
class TextLayer;

/// Reading with a caret: on while a screen reader runs, and switched with F7. The text layer then has the
/// keyboard in the page's stead. Its caret goes wherever the reader is moved, and the page, the saved place
/// and the selection go wherever the caret does. While it is off, no text is read. Owned by the reader view.
class CaretReading : public QObject
{
    Q_OBJECT

public:
    /// Lays the layer over `view`, and chooses the view's focus proxy.
    CaretReading(ReaderContext& context, Navigator& navigator, PageInteraction& interaction, QWidget* view);
    ~CaretReading() override;

    /// For a key that was pressed on the page itself. Says whether it was taken.
    bool takeKey(const QKeyEvent& key);
    /// Also before the page has told what its words are.
    bool hasSelection() const;
    /// Reading aloud has come to rest at `place`.
    void followVoice(const formats::Cfi& place);
    /// For good.
    void stop();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    using TranscriptPtr = std::shared_ptr<const Transcript>;

    // Switching
    void setOn(bool isOn);
    void keepTabOffThePage();

    // From the page to the caret
    void followMove(const LXNavigation& move);
    Job<> begin();
    std::pair<int, int> endsOf(const formats::CfiRange& selection) const;
    Job<> followScroll(formats::Cfi place);
    Job<> goTo(formats::Cfi place, bool introduces);
    Job<> rereadText();
    Job<TranscriptPtr> transcriptOf(int section);
    void followPointer(const std::optional<formats::CfiRange>& selection);
    void giveUpSelection();
    void followClick(const formats::CaretPlace& caret);
    Job<> goToClick(formats::CaretPlace caret);
    void introduce();
    void announceNotice();
    /// Beside a page's number, `namedChapter` is left out.
    QString nameOfPlace(const QString& namedChapter = {}) const;

    // From the caret to the page
    void showMove();
    void drawCaret();
    Job<> returnToCaret(Qt::FocusReason reason);
    Job<> locateCaret();
    Job<> reportSelection();

    // Keys
    bool takeLayerKey(const QKeyEvent& key);
    bool scrollByScreen(Direction direction);
    Job<> tellScreen(formats::Cfi place);
    bool isMoving() const;
    void takeTurn(std::function<void()> act);
    Job<> takeSteps();
    Job<> move(CaretMove move);
    Job<std::optional<int>> destination(CaretMove move, int caret, TranscriptPtr text);
    Job<std::optional<int>> endOfSelection(CaretMove move, int caret, TranscriptPtr text);
    Job<bool> selectInto(CaretMove move);
    Job<> untilIntroduced();
    Job<bool> leaveSection(CaretMove move);
    Job<bool> readOn();
    void announceMove(const CaretMove& move) const;
    std::optional<Transcript::Extent> stretchReachedBy(const CaretMove& move) const;
    Job<> copy();
    Job<> openMenu();
    Job<> activate();
    std::optional<DrawnHighlight> highlightToOffer() const;
    const Transcript::Landmark* landmarkToOpen() const;
    Job<> reportPicture(Transcript::Landmark picture);

    const Transcript& transcript() const;
    formats::Cfi caretPlace() const;
    formats::CaretPlace caret() const;

    ReaderContext& m_context;
    Navigator& m_navigator;
    PageInteraction& m_interaction;
    QWidget* const m_view;
    TextLayer* const m_layer;

    bool m_isOn = false;
    bool m_isStopped = false;
    /// Many desktops say that a screen reader runs when only a magnifier or another aid does.
    bool m_isReadByLine = false;
    /// Where F7 is to begin: while the caret is off, the latest click, until the reader moves on.
    std::optional<formats::CaretPlace> m_clicked;
    /// A key has scrolled the page, and the screen reader has yet to say where to.
    bool m_isScreenUntold = false;
    /// The page has folded its text otherwise since.
    bool m_isTextOutdated = false;
    QList<QPointer<QWidget>> m_leftOutOfTabOrder;
    /// The chapter that was named last, which need not be named again.
    QString m_namedChapter;
    QSet<int> m_sectionsWithNoticeTold;
    /// The move that takes the page to a section where the caret already is.
    LXNavigation m_ownMove;
    LatestJob<> m_loading;
    LatestJob<> m_moving;
    using Step = std::variant<CaretMove, std::function<void()>>;
    QList<Step> m_steps; ///< after the move that waits for the page
    CaretMove m_lastMove;
    LatestJob<> m_reporting;
    LatestJob<> m_returning;
    LatestJob<> m_locating;
};
