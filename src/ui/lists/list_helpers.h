#pragma once

#include "core/names.h"
#include "host/maths/vectors.h"
#include "host/object/object.h"

#include <vector>

namespace Draxen
{

/// The way in which a list runs along an axis: to the right on 0, downwards on 1. Times a coordinate it gives one that grows
/// from the list's start to its end.
constexpr float ListDirection(int axis)
{
    return axis == 0 ? 1.0f : -1.0f;
}

/// Into 0 to `count` - 1. Without a count above 0 the index stays as it is.
constexpr int WrapIndex(int index, int count)
{
    if (count <= 0) return index;
    const int rest = index % count;
    return rest < 0 ? rest + count : rest;
}

/// Throws for a count or an index from the scripts that would overflow the arithmetic of a list.
int CheckedListNumber(int number, const char* what, int lowest = -(1 << 29));

Vector2 PointerIn(const RectTransform& rect, const PointerEvent& event);  // zero when it misses the rectangle's plane
std::vector<Ref<RectTransform>> ActiveChildrenOf(const Transform& parent);

/// Sets a flag for the time of a call into the scripts, which may throw.
class ScopedFlag
{
public:
    explicit ScopedFlag(bool& flag) : flag(flag), before(flag) { flag = true; }
    ~ScopedFlag() { flag = before; }
    ScopedFlag(const ScopedFlag&) = delete;

private:
    bool& flag;
    const bool before;
};

/// Calls the scripts for a recycling list. They may change the list meanwhile, and even fill it anew or close it.
class CellCalls
{
public:
    /// False when the list was filled anew: then the caller's work was for cells that are gone, and ends.
    template <class Call, class... A>
    bool Make(const Call& call, A... args)
    {
        const unsigned before = filling;
        const ScopedFlag now(isRunning);
        call(args...);
        return filling == before;
    }

    unsigned filling = 0;  // whoever fills the list anew counts it up
    bool isRunning = false;
};

}
