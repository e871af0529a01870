#pragma once

#include <memory>
#include <vector>

namespace host
{

/// Borrows working storage for a scope. It keeps its memory for the next borrower; nested scopes get separate ones.
template <class T>
class Lent
{
public:
    Lent() : taken(Take()) {}
    ~Lent() { --lent; }
    Lent(const Lent&) = delete;

    T* operator->() const { return &taken; }
    T& operator*() const { return taken; }

private:
    static T& Take()
    {
        static auto& all = *new std::vector<std::unique_ptr<T>>;
        if (lent == all.size()) all.push_back(std::make_unique<T>());
        return *all[lent++];
    }

    inline static size_t lent = 0;
    T& taken;
};

}
