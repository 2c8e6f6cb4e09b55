/*
 * Finds the user behind a loopback connection by looking up the client's end of it, first by a
 * netlink query and then in the kernel's table of TCP connections. The result is empty if neither
 * knows.
 */
#include "publisher/http/PeerOwner.h"

#include <QScopeGuard>

#include <linux/inet_diag.h>
#include <linux/netlink.h>
#include <linux/sock_diag.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

namespace publisher {
namespace {

// Asks for one socket, not a list. Any failure, even that of opening the netlink socket, ends in
// an empty result.
std::optional<uid_t> askKernel(const sockaddr_in& peer, quint16 port)
{
    struct
    {
        nlmsghdr header{
            .nlmsg_len = sizeof(*this), .nlmsg_type = SOCK_DIAG_BY_FAMILY, .nlmsg_flags = NLM_F_REQUEST};
        inet_diag_req_v2 socket{.sdiag_family = AF_INET, .sdiag_protocol = IPPROTO_TCP, .idiag_states = ~0U};
    } question;
    // Seen from the client: its port is the source and the service's the destination. The peer's
    // port is already in network order.
    question.socket.id = {.idiag_sport = peer.sin_port,
                          .idiag_dport = htons(port),
                          .idiag_src = {peer.sin_addr.s_addr},
                          .idiag_dst = {htonl(INADDR_LOOPBACK)},
                          .idiag_cookie = {INET_DIAG_NOCOOKIE, INET_DIAG_NOCOOKIE}};
    struct
    {
        nlmsghdr header;
        inet_diag_msg socket;
        char attributes[512];
    } answer;

    const int kernel = ::socket(AF_NETLINK, SOCK_DGRAM | SOCK_CLOEXEC, NETLINK_SOCK_DIAG);
    const auto closed = qScopeGuard([&] { ::close(kernel); });
    if (::send(kernel, &question, sizeof question, 0) != sizeof question
        || ::recv(kernel, &answer, sizeof answer, 0) < ssize_t(sizeof answer.header + sizeof answer.socket)
        || answer.header.nlmsg_type != SOCK_DIAG_BY_FAMILY)
        return {};
    return answer.socket.idiag_uid;
}

/// Reads the whole machine's connections, so it is slower.
std::optional<uid_t> searchConnections(const sockaddr_in& peer, quint16 port)
{
    constexpr int ownColumn = 1;
    constexpr int userColumn = 7;
    // The table prints the address as the raw number in memory, but the port in host order.
    // Loopback with port 8080 reads 0100007F:1F90 on a little-endian machine.
    const auto place = [](in_addr_t address, quint16 port) {
        return QString::asprintf("%08X:%04X", address, port);
    };
    // The client's end comes first. The reversed line is the service's own socket and would name
    // the wrong user.
    const QByteArray wanted =
        (place(peer.sin_addr.s_addr, ntohs(peer.sin_port)) + ' ' + place(htonl(INADDR_LOOPBACK), port))
            .toLatin1();

    QFile connections("/proc/net/tcp");
    if (!connections.open(QFile::ReadOnly))
        return {};
    for (const QByteArray& line : connections.readAll().split('\n')) {
        const QList<QByteArray> columns = line.simplified().split(' ');
        // The heading and the empty last line don't pass this test.
        if (columns.size() > userColumn && columns[ownColumn] + ' ' + columns[ownColumn + 1] == wanted)
            return columns[userColumn].toUInt();
    }
    return {};
}

} // namespace

std::optional<uid_t> ownerOfPeer(const sockaddr_in& peer, quint16 port)
{
    const auto owner = askKernel(peer, port); // which takes a module that may be locked or missing
    // Tests whether there is an owner, not the number, so root's 0 counts as found.
    return owner ? owner : searchConnections(peer, port);
}

} // namespace publisher
