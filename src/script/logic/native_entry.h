#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace Draxen::Core
{

/// How an argument crosses to the native library. Most stay as they are.
template <class T>
struct Crossing {
    using Native = T;
    T native;
};
template <>
struct Crossing<void> {
    using Native = void;
};
template <>
struct Crossing<bool> {
    using Native = int32_t;
    int32_t native;
};
template <>
struct Crossing<std::string_view> {
    using Native = const char*;
    explicit Crossing(std::string_view text) : copy(text), native(copy.c_str()) {}
    std::string copy;  // the library copies what it keeps
    const char* native;
};
template <class T>
struct Crossing<T&> {
    using Native = T*;
    explicit Crossing(T& value) : native(&value) {}
    T* native;
};
template <>
struct Crossing<bool&> {
    using Native = int32_t*;
    explicit Crossing(bool& value) : value(value), number(value) {}
    ~Crossing() { value = number != 0; }
    bool& value;
    int32_t number;
    int32_t* native = &number;
};

/// Throws when the library has no entry of that name.
void* FindNativeEntry(const char* name);

template <class F>
class NativeEntry;

/// An entry of the native logic library `clientworld`, called like a function. The first call looks it up.
template <class R, class... A>
class NativeEntry<R(A...)>
{
public:
    using Function = typename Crossing<R>::Native (*)(typename Crossing<A>::Native...);

    explicit constexpr NativeEntry(const char* name) : name(name) {}

    R operator()(A... args)
    {
        if (!function) function = reinterpret_cast<Function>(FindNativeEntry(name));
        return static_cast<R>(function(Crossing<A>(args).native...));
    }

    Function function = nullptr;  // a test may put its own here

private:
    const char* name;
};

}
