/*
 * Holds one view at a time in a shadowed box of fixed size, swapping views through `myPresent`.
 */
#include "ui/containers/RoundWrapperViewController.h"

#include "core/Colors.h"
#include "ui/containers/LayoutHelpers.h"

namespace {

constexpr int cornerRadius = 4;

}

RoundWrapperViewController::RoundWrapperViewController(QWidget* parent) : BasicView(parent)
{
    setShadow({.color = Colors::black20, .offset = {4, 4}, .radius = 4});
}

void RoundWrapperViewController::setContent(QWidget* content, QSize size)
{
    if (!content || content == m_content)
        return;
    // The pointer clears itself if the view is deleted elsewhere, so a new view at the same
    // address still counts as new.
    m_content = content;
    if (auto* view = qobject_cast<BasicView*>(content))
        view->setCornerRadius(cornerRadius);
    setFixedSize(size);
    myPresent(content, this);
}
