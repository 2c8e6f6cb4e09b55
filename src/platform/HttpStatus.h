#pragma once

/// Whether a proxy says with this status that it can't reach the service behind it.
constexpr bool isGatewayFailure(int httpStatus)
{
    return httpStatus >= 502 && httpStatus <= 504;
}
