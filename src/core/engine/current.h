#pragma once

#include "core/names.h"
#include "host/object/ref.h"

#include <vector>

namespace Draxen
{

/// Of several enabled objects of a kind the last one counts. It is told by its `OnCurrent`, if it has one, whenever one has
/// joined or left: who leaves may have taken along what both share.
template <class T>
class Current
{
public:
    Current() = default;
    Current(const Current&) = delete;
    Current& operator=(const Current&) = delete;

    void Join(T* one)
    {
        enabledOnes.emplace_back(one);
        Tell();
    }
    /// Returns whether it was the one that counted.
    bool Leave(T* one)
    {
        const bool counted = Get() == one;
        std::erase(enabledOnes, one);
        Tell();
        return counted;
    }

    T* Get() const { return Last().Get(); }
    T* operator->() const { return Last().operator->(); }
    T& operator*() const { return *Last(); }
    operator Ref<T>() const { return Last(); }
    explicit operator bool() const { return static_cast<bool>(Last()); }

private:
    Ref<T> Last() const { return enabledOnes.empty() ? nullptr : enabledOnes.back(); }
    void Tell() const
    {
        if constexpr (requires(T& one) { one.OnCurrent(); }) {
            if (T* one = Get()) one->OnCurrent();
        }
    }

    std::vector<Ref<T>> enabledOnes;
};

}
