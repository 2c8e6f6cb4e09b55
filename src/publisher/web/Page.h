#pragma once

#include "publisher/http/Reply.h"
#include "publisher/http/Request.h"
#include "publisher/web/Html.h"

namespace publisher {

/// A web page, to be set in the one template that they all share.
struct Page
{
    enum class Layout {
        Article,  ///< in a browser, with a masthead and a footer
        Form,     ///< in the sign-in sheet
        Shelf,    ///< filling the library window
        Panel,    ///< in a side panel, on the background that the program names
        Practice, ///< in the reader's panel of practice questions, which it talks to by script
    };

    QString title;
    Html content;
    Layout layout = Layout::Article;
    int status = 200;
    /// The content names the control where the keyboard starts.
    bool hasOwnFocus = false;

    /// In the sign-in sheet. The keyboard starts in one of its fields.
    static Page form(const QString& title, const Html& content);
    /// Of a form that was posted, with a link back to it.
    static Page explaining(const Refusal& refusal, const Request& request);
    /// A message that screen readers speak as the page loads; nothing for an empty one.
    static Html alert(const QString& message);

    Reply replyTo(const Request& request) const;
    /// The same, with the status of what the page complains about.
    Reply replyTo(const Request& request, const Refusal& refusal) const;
};

} // namespace publisher
