/*
 * Keeps the native libraries by name and looks up their functions for NativeFunction, which finds
 * the library anew at each call. The standard set is defined at the first Define or Find, and
 * again after a Reset.
 */
#include "host/kits/native_libraries.h"

namespace host
{

namespace
{

/// Kept until the very end: objects may call when statics go.
struct Registry {
    std::map<std::string, std::unique_ptr<NativeLibrary>, std::less<>> libraries;
    bool hasStandard = false;
};
Registry& registry = *new Registry;

}

NativeLibrary& NativeLibraries::Define(std::string_view name)
{
    // The flag is set first, since DefineStandard calls Define itself and would otherwise recurse.
    if (!std::exchange(registry.hasStandard, true)) DefineStandard();
    std::unique_ptr<NativeLibrary>& library = registry.libraries[std::string(name)];
    if (!library) library = std::make_unique<NativeLibrary>(name);
    return *library;
}

NativeLibrary& NativeLibraries::Find(std::string_view name)
{
    if (!std::exchange(registry.hasStandard, true)) DefineStandard();
    const auto found = registry.libraries.find(name);
    if (found == registry.libraries.end()) throw MissingLibrary("no native library " + std::string(name));
    return *found->second;
}

void NativeLibraries::Reset()
{
    registry = {};
}

void NativeLibrary::Record(Call call)
{
    if (calls.size() == 2000) calls.erase(calls.begin(), calls.begin() + 1000);
    calls.push_back(std::move(call));
}

std::shared_ptr<void> NativeLibrary::Find(std::string_view function, const std::type_info& type) const
{
    const auto found = entries.find(function);
    // A null result makes NativeFunction return R().
    if (found == entries.end() && acceptsAll) return nullptr;
    if (found == entries.end()) throw MissingLibrary("no function " + std::string(function) + " in " + name);
    // The caller casts the untyped pointer back to a std::function of its own signature, so the
    // types must match exactly.
    if (*found->second.type != type) throw MissingLibrary("other parameters for " + std::string(function) + " in " + name);
    return found->second.function;
}

}
