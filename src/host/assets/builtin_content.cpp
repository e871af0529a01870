/*
 * Answers a path first with an object made in code, then with an asset of the built-in bundle,
 * each made or opened at its first use.
 */
#include "host/assets/builtin_content.h"

#include "host/assets/asset_bundle.h"
#include "host/device/host_paths.h"

#include <filesystem>

namespace host
{

namespace
{

struct Entry {
    BuiltinContent::Maker maker;
    Ref<Object> made;
};

NoCaseMap<Entry>& Entries()
{
    // Allocated and never deleted, so the map can be used by static objects at any time during
    // start and exit.
    static auto& entries = *new NoCaseMap<Entry>;
    return entries;
}

Ref<AssetBundle> Bundle()
{
    static Ref<AssetBundle>& bundle = *new Ref<AssetBundle>;
    const std::string path = HostPaths::streamingAssetsPath() + '/' + BuiltinContent::BundleName;
    // A missing file isn't remembered: the next call looks for it again.
    if (!bundle && std::filesystem::exists(path)) bundle = AssetBundle::LoadFromFile(path);
    return bundle;
}

}

void BuiltinContent::Add(std::string_view path, Maker maker)
{
    Entries()[std::string(path)] = {maker, nullptr};
}

Ref<Object> BuiltinContent::MadeInCode(std::string_view path)
{
    const auto found = Entries().find(path);
    if (found == Entries().end()) return {};
    Entry& entry = found->second;
    if (!entry.made) entry.made = entry.maker();
    return entry.made;
}

Ref<Object> BuiltinContent::Load(std::string_view path, const Type& type)
{
    // An object of another class doesn't end the search; the bundle may have a fitting one under
    // the same path.
    if (const Ref<Object> made = MadeInCode(path); made && made.TypeOf()->Is(type)) return made;
    const Ref<AssetBundle> bundle = Bundle();
    return bundle ? bundle->LoadAsset(path, type) : nullptr;
}

}
