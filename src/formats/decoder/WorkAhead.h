#pragma once

#include "platform/process/Channel.h"
#include "platform/process/Packing.h"

namespace formats {

/// Answers what is asked of a page, and then reads the one that will be asked for next, while the owner makes
/// use of the first.
class WorkAhead
{
public:
    void answer(const QByteArray& request, Channel& channel, const auto& read)
    {
        quint8 kind = 0;
        int page = 0, next = 0;
        unpack(request, kind, page, next);
        channel.send(page == m_page ? m_reply : pack(read(page)));
        m_page = next;
        m_reply = next < 0 ? QByteArray() : pack(read(next));
    }

private:
    int m_page = -1;
    QByteArray m_reply;
};

} // namespace formats
