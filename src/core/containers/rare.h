/*
 * Holds an optional value in a heap allocation of its own, with a null pointer standing for "no
 * value". Copies are deep, so two holders don't share a record, and conversion from or to
 * `std::optional` copies the value too.
 */
#pragma once

#include "core/names.h"

#include <memory>
#include <optional>
#include <utility>

namespace host
{

/// A `std::optional` for large records that are mostly missing: then it takes no more than a pointer.
template <class T>
class Rare
{
public:
    Rare() = default;
    Rare(std::nullopt_t) {}
    Rare(T value) : box(std::make_unique<T>(std::move(value))) {}
    Rare(const std::optional<T>& value) : box(value ? std::make_unique<T>(*value) : nullptr) {}
    Rare(const Rare& other) : box(other ? std::make_unique<T>(*other) : nullptr) {}
    Rare(Rare&& other) noexcept = default;
    // Taking `other` by value serves copy and move alike. A copy is complete before `box` changes,
    // so one that throws leaves the old value in place.
    Rare& operator=(Rare other) noexcept
    {
        box = std::move(other.box);
        return *this;
    }

    explicit operator bool() const { return box != nullptr; }
    bool has_value() const { return box != nullptr; }
    operator std::optional<T>() const { return box ? std::optional<T>(*box) : std::nullopt; }

    T& value() { return box ? *box : throw std::bad_optional_access(); }
    const T& value() const { return box ? *box : throw std::bad_optional_access(); }
    // Unlike `value()`, the operators don't check; test for a value first.
    T& operator*() { return *box; }
    const T& operator*() const { return *box; }
    T* operator->() { return box.get(); }
    const T* operator->() const { return box.get(); }

    template <class... Args>
    T& emplace(Args&&... args)
    {
        box = std::make_unique<T>(std::forward<Args>(args)...);
        return *box;
    }
    void reset() { box = nullptr; }

private:
    std::unique_ptr<T> box;
};

}
