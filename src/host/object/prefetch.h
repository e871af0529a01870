#pragma once

#include <algorithm>
#include <cstddef>

namespace host
{

/// Starts to load an object that is used soon into the processor's cache.
template <class T>
void Prefetch(const T* object, size_t size = sizeof(T))
{
    constexpr size_t Line = 64;
    for (size_t at = 0; at < size; at += Line) __builtin_prefetch(reinterpret_cast<const char*>(object) + at);
}

/// Visits objects that are scattered in memory, such as those of a crowd. `prepare` gets each one some turns before `visit`, to
/// prefetch it: otherwise the walk waits for the memory of each object, which takes longer than the work on it.
template <class List, class Prepare, class Visit>
void WalkAhead(const List& list, Prepare&& prepare, Visit&& visit)
{
    constexpr size_t Ahead = 8;
    for (size_t i = 0; i < std::min(Ahead, list.size()); ++i) prepare(list[i]);
    for (size_t i = 0; i < list.size(); ++i) {
        if (i + Ahead < list.size()) prepare(list[i + Ahead]);
        visit(list[i]);
    }
}

}
