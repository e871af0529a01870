#pragma once

#include <utility>

namespace host
{

/// Runs a step, which must not throw, at the end of the scope: also by an exception, or when a routine is stopped.
template <class F>
class [[nodiscard]] Finally
{
public:
    explicit Finally(F step) : step(std::move(step)) {}
    Finally(const Finally&) = delete;
    ~Finally() { step(); }

private:
    F step;
};

/// Puts the present value back at the end of the scope.
template <class T>
auto KeepValue(T& value)
{
    return Finally([&value, saved = value] { value = saved; });
}

}
