#pragma once

#include <sys/types.h>

#include <optional>

struct sockaddr_in;

namespace publisher {

/// The user whose program opened the loopback connection that `peer` has made to `port`. Loopback is open to
/// everybody on the machine, and unlike a local socket it doesn't say who called.
std::optional<uid_t> ownerOfPeer(const sockaddr_in& peer, quint16 port);

} // namespace publisher
