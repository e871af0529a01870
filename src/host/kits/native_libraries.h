#pragma once

#include "host/object/value.h"

#include <functional>
#include <map>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

namespace host
{

/// A library that this device doesn't have, or one without the function.
struct MissingLibrary : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// What stands for a native library: its functions by name.
class NativeLibrary
{
public:
    explicit NativeLibrary(std::string_view name) : name(name) {}

    /// Parameters and result are exactly those that the client declares. The function given last counts.
    template <class F>
    NativeLibrary& Function(std::string_view function, F run)
    {
        return Add(function, std::function(std::move(run)));
    }

    /// Answers every other function with 0 and keeps a record of all calls.
    NativeLibrary& AcceptAll()
    {
        acceptsAll = true;
        return *this;
    }

    struct Call {
        std::string function;
        std::vector<Value> args;  // numbers and texts; none for pointers and records
    };
    std::vector<Call> calls;  // the latest ones, at least 1000

    const std::string name;

private:
    template <class F>
    friend class NativeFunction;

    struct Entry {
        const std::type_info* type;
        std::shared_ptr<void> function;
    };

    template <class F>
    NativeLibrary& Add(std::string_view function, std::function<F> run)
    {
        entries[std::string(function)] = {&typeid(F), std::make_shared<std::function<F>>(std::move(run))};
        return *this;
    }
    std::shared_ptr<void> Find(std::string_view function, const std::type_info& type) const;  // none: answer with 0

    void Record(Call call);
    template <class T>
    static Value Recorded(const T& value)
    {
        if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>)
            return Value::Of(value);
        else if constexpr (std::is_convertible_v<T, const char*>)
            return value ? Value::Of(static_cast<const char*>(value)) : Value();
        else if constexpr (std::is_convertible_v<T, std::string_view>)
            return Value::Of(std::string_view(value));
        else
            return {};
    }

    bool acceptsAll = false;
    std::map<std::string, Entry, std::less<>> entries;
};

/// The native libraries of this device. It starts with a standard set.
class NativeLibraries
{
public:
    static NativeLibrary& Define(std::string_view name);
    static NativeLibrary& Find(std::string_view name);  // throws `MissingLibrary`
    static void Reset();                                // to the standard set

private:
    static void DefineStandard();
};

/// A function of a native library, looked up when it is called. Throws `MissingLibrary`.
///     constexpr NativeFunction<int(const char* name)> LoadPack{"packs", "LoadPack"};
///     const int code = LoadPack("level");
template <class F>
class NativeFunction;

template <class R, class... A>
class NativeFunction<R(A...)>
{
public:
    constexpr NativeFunction(const char* library, const char* name) : library(library), name(name) {}

    R operator()(A... args) const
    {
        NativeLibrary& found = NativeLibraries::Find(library);
        if (found.acceptsAll) found.Record({name, {NativeLibrary::Recorded(args)...}});
        const std::shared_ptr<void> function = found.Find(name, typeid(R(A...)));
        if (function) return (*static_cast<std::function<R(A...)>*>(function.get()))(args...);
        return R();
    }

private:
    const char *library, *name;
};

}
