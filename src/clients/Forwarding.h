#pragma once

#include <functional>

/// A function that calls `member` on whatever `find` gives at the time of the call, so that a change
/// of user shows at once. When it gives nothing, the result is empty.
template <class Find, class Member>
auto forwardTo(Find find, Member member)
{
    return [=](const auto&... arguments) {
        const auto target = find();
        using Result = std::invoke_result_t<Member, decltype(*target), decltype(arguments)...>;
        return target ? std::invoke(member, *target, arguments...) : Result();
    };
}
