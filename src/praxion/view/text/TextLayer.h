#pragma once

#include "platform/TextInParts.h"
#include "praxion/view/text/Transcript.h"

#include <QWidget>

#include <functional>

/// The title's text for a screen reader, which can't move through the web engine's own: a read-only
/// text field over the page that paints nothing. It holds a transcript, a caret and a selection, and
/// `CaretReading` keeps them and the page together. Owned by the reader view.
class TextLayer : public QWidget, public TextInParts
{
    Q_OBJECT

public:
    explicit TextLayer(QWidget* parent);

    const Transcript& transcript() const { return *m_transcript; }
    /// For work that waits, as another may take its place meanwhile.
    std::shared_ptr<const Transcript> sharedTranscript() const { return m_transcript; }
    /// Says nothing; `introduce` does.
    void setTranscript(std::shared_ptr<const Transcript> transcript, int caret);
    bool holds(int section) const { return m_transcript->size() > 0 && m_transcript->section() == section; }

    /// Has a screen reader take the layer for a new one, so that it says `name` and the caret's line.
    void introduce(const QString& name);
    const QString& name() const { return m_name; }
    /// For a reader who asks where they are, and may have gone on since the introduction.
    QString currentName() const { return m_hasGoneOn ? nameOfPlace() : m_name; }
    /// The reader is on the way elsewhere, so a screen reader is to hear of the layer only once it is
    /// introduced.
    void awaitIntroduction() { m_awaitsIntroduction = true; }
    bool awaitsIntroduction() const { return m_awaitsIntroduction; }
    /// Until the caret moves, the lines of `extent` are one for a screen reader. Of a text that is new to it,
    /// it says no more than the caret's line.
    void joinLines(Transcript::Extent extent);
    /// As a screen reader finds it.
    Transcript::Extent unitAt(int offset, Transcript::Unit unit) const;

    int caret() const { return m_caret; }
    /// The selection's other end, or else the caret.
    int anchor() const { return m_anchor; }
    Transcript::Extent selection() const
    {
        return {std::min(m_anchor, m_caret), std::max(m_anchor, m_caret)};
    }
    /// The notes that the selection began in, if it did.
    std::optional<Transcript::Extent> notesAtAnchor() const
    {
        return m_farEnd ? std::nullopt : m_transcript->notesAt(m_anchor);
    }
    bool hasSelection() const { return m_farEnd || m_anchor != m_caret; }
    /// With what is selected in other sections.
    std::optional<formats::CfiRange> selectedRange() const;
    /// For the student's own moves, by key or by screen reader.
    void select(int anchor, int caret);
    /// The page may mean more by it than the transcript: that is `range`.
    void selectAll(const std::optional<formats::CfiRange>& range);
    /// The same for a selection's moving end alone.
    void extendTo(int caret);
    /// A screen reader takes the caret along as it reads all of the text by itself.
    void followReading(int caret);
    Job<bool> readOn() override;
    /// Has the selection go on in another section, up to `caret`.
    void extendInto(std::shared_ptr<const Transcript> transcript, int caret);
    /// For what has happened on the page: `moved` is not sent.
    void adoptSelection(int anchor, int caret);

    /// The box of the caret's character on the page; empty until the page has told it. Screen magnifiers
    /// follow the caret there.
    QRect caretRect() const { return m_caretRect; }
    void setCaretRect(const QRect& rect);

    /// Names the page and the chapter that the caret is in.
    std::function<QString()> nameOfPlace = [] { return QString(); };
    /// Answers the title's highlights.
    std::function<QList<DrawnHighlight>()> highlights = [] { return QList<DrawnHighlight>(); };
    /// Puts the next section in the place of this one, unless this is the last.
    std::function<Job<bool>()> showNextSection;

signals:
    void moved();
    /// By a screen reader.
    void lineRead();

private:
    void put(int anchor, int caret);

    std::shared_ptr<const Transcript> m_transcript = std::make_shared<Transcript>();
    QString m_name;
    bool m_hasGoneOn = false;
    bool m_awaitsIntroduction = false;
    int m_anchor = 0;
    int m_caret = 0;
    bool m_isReadThrough = false; ///< by a screen reader, which has just come to the end
    Transcript::Extent m_joinedLines;
    /// Where a selection begins or ends that comes from another section.
    std::optional<formats::Cfi> m_farEnd;
    std::optional<formats::CfiRange> m_all; ///< while that is what is selected
    QRect m_caretRect;
};
