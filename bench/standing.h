#pragma once

#include "host/object/object.h"

#include <utility>

/// Sets a manager for the length of a benchmark.
template <class T>
struct Standing {
    explicit Standing(host::Ref<T>& place) : place(place), former(std::exchange(place, manager)) {}
    ~Standing() { place = former; }

    host::Held<T> manager = host::Make<T>();
    host::Ref<T>& place;
    host::Ref<T> former;
};
