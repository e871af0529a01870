#pragma once

#include <cstddef>
#include <cstdint>

namespace host
{

/// Starts to load an object that is used soon into the processor's cache.
template <class T>
void Prefetch(const T* object, size_t size = sizeof(T))
{
    constexpr size_t Line = 64;
    const auto begin = reinterpret_cast<uintptr_t>(object);  // may be 0, which does no harm
    for (size_t at = 0; at < size; at += Line) __builtin_prefetch(reinterpret_cast<const void*>(begin + at));
}

/// Visits objects that are scattered in memory, such as those of a crowd: otherwise the walk waits for the memory of each one,
/// which takes longer than the work on it. Each of `stages` gets an object some turns before the next stage does, and the last
/// one before `visit`. The first prefetches the object, a second one what the object points to.
template <class List, class Visit, class... Stages>
void WalkAhead(const List& list, Visit&& visit, Stages&&... stages)
{
    constexpr size_t Apart = 4;
    for (size_t turn = 0; turn < list.size() + Apart * sizeof...(Stages); ++turn) {
        size_t at = turn;  // wraps round before the first object
        ((at < list.size() ? stages(list[at]) : void(), at -= Apart), ...);
        if (at < list.size()) visit(list[at]);
    }
}

}
