#pragma once

#include <algorithm>
#include <utility>

namespace DZ::Utils
{

/// Counts the users of a shared resource. Its owner disposes of the resource when the count is 0.
template <class T>
class ReferenceCount
{
public:
    explicit ReferenceCount(T obj) : refObj_(std::move(obj)) {}

    const T& refObj() const { return refObj_; }
    T& refObj() { return refObj_; }

    void IncRef() { ++refCount; }
    void DecRef() { --refCount; }  // below 0 too
    void SaveDecRef() { refCount = std::max(0, refCount - 1); }
    int GetRefCount() const { return refCount; }
    bool HasRef() const { return refCount > 0; }

    template <class S>
    void Copy(const ReferenceCount<S>& rc)  // only the count
    {
        refCount = rc.GetRefCount();
    }

private:
    T refObj_;
    int refCount = 1;
};

}
