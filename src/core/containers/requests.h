#pragma once

#include "core/names.h"
#include "host/object/ref.h"

#include <algorithm>
#include <vector>

namespace Draxen
{

/// One value that several ask for. Of the requests that stand the last one counts, and one whose asker has ended is gone.
/// Whoever asks again changes his request where it stands; to become the last, he withdraws it first.
template <class T>
class Requests
{
public:
    explicit Requests(T unasked = {}) : unasked(std::move(unasked)) {}

    /// The scripts ask as `LuaState::current()`, which ends at a restart.
    void Ask(const Ref<Referable>& asker, T value)
    {
        std::erase_if(standing, [](const Request& request) { return !request.asker; });
        const auto own = std::ranges::find(standing, asker, &Request::asker);
        if (own != standing.end())
            own->value = std::move(value);
        else if (asker)
            standing.push_back({asker, std::move(value)});
    }
    void Withdraw(const Ref<Referable>& asker)
    {
        std::erase_if(standing, [&](const Request& request) { return request.asker == asker; });
    }
    void Clear() { standing.clear(); }

    const T& value() const
    {
        const auto last = std::find_if(standing.rbegin(), standing.rend(), [](const Request& r) { return bool(r.asker); });
        return last == standing.rend() ? unasked : last->value;
    }

private:
    struct Request {
        Ref<Referable> asker;
        T value;
    };

    std::vector<Request> standing;
    T unasked;
};

}
