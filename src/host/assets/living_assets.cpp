/*
 * Keeps, for each bundle name, the assets made from it with their numbers and names. `Numbered`
 * looks in this table alone, while `Find` asks an open bundle first. An entry outlives its asset,
 * so lookups by name skip empty references. Entries go when their number is added again or their
 * bundle is forgotten.
 */
#include "host/assets/living_assets.h"

#include "host/assets/asset_bundle.h"

namespace host
{

namespace
{

struct Living {
    int64_t number;
    std::vector<std::string> names;
    Ref<Object> asset;
};

NoCaseMap<std::vector<Living>>& ByBundle()
{
    // Allocated and never freed, so that the table is still there while other statics are
    // destroyed at exit.
    static auto& byBundle = *new NoCaseMap<std::vector<Living>>;
    return byBundle;
}

}

void LivingAssets::Add(std::string_view bundle, int64_t number, JsonView names, Object& asset)
{
    auto& all = ByBundle()[std::string(bundle)];
    // A number has one entry per bundle, so an asset that is made again replaces its old names
    // too.
    std::erase_if(all, [&](const Living& living) { return living.number == number; });
    Living& living = all.emplace_back(number);
    living.asset = &asset;
    for (const JsonView name : names) living.names.emplace_back(name.AsText());
}

Ref<Object> LivingAssets::Numbered(std::string_view bundle, int64_t number)
{
    const auto found = ByBundle().find(bundle);
    if (found == ByBundle().end()) return {};
    for (const Living& living : found->second) {
        if (living.number == number) return living.asset;
    }
    return {};
}

Ref<Object> LivingAssets::Find(std::string_view bundle, std::string_view asset, const Type* wanted)
{
    const std::string_view name = asset.empty() ? bundle : asset;
    // No type, or one without a name, accepts all objects.
    const Type& type = wanted && !wanted->name.empty() ? *wanted : TypeOf<Object>();
    if (const Ref<AssetBundle> open = AssetBundle::FindOpen(bundle)) {
        if (AssetBundle::Entry* entry = open->Find(name, type)) return open->Load(*entry);
    }
    const auto found = ByBundle().find(bundle);
    if (found == ByBundle().end()) return {};
    for (const Living& living : found->second) {
        // Assets of different types may share a name, so a mismatch moves on instead of ending the
        // search.
        if (!living.asset || !living.asset.TypeOf()->Is(type)) continue;
        for (const std::string& its : living.names) {
            if (NoCase::Equal(its, name)) return living.asset;
        }
    }
    return {};
}

void LivingAssets::Forget(std::string_view bundle)
{
    const auto found = ByBundle().find(bundle);
    if (found != ByBundle().end()) ByBundle().erase(found);
}

void LivingAssets::DestroyAll()
{
    // The table is emptied before the first asset goes, so whatever runs during destruction can't
    // change the list under this loop.
    for (const auto& [bundle, assets] : std::exchange(ByBundle(), {})) {
        for (const Living& living : assets) DestroyNow(living.asset.Get(), true);
    }
}

void LivingAssets::ForgetAll()
{
    ByBundle().clear();
}

}
