#pragma once

#include "features/reader/model/ReaderViewModel.h"
#include "fixtures/EpubBuilder.h"

#include <source_location>

/// A title's reader view and its model, in a window that has nothing else in its column yet. Calls that wait
/// throw if they wait in vain.
class OpenTitle : public QWidget
{
public:
    /// Not shown, so no page loads until `showFirstPage`.
    explicit OpenTitle(const BookPtr& book);

    ViewerBookViewController& view;
    ReaderViewModel model;

    void showFirstPage();

    /// Waits until the reader has arrived where `action` sends it.
    void move(const std::function<void()>& action,
              const std::source_location& where = std::source_location::current());
    void goToPage(const QString& label);
    QString pageLabel() const;
};

/// "Preface" with pages i and ii, "Tides & <b>Waves</b>" with 1 to 5 and "Appendix" with. Each
/// page is taller than a window, and page 2 has a section in its middle.
EpubBuilder tallPagedTitle();

/// The chapters "One", "Two" and "Three", each taller than a window.
EpubBuilder unlabelledTitle();

/// A cover with page 1, a preface with i, and a chapter with 1 and 2.
EpubBuilder titleWithNumberedCover();
