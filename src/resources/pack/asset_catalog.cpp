/*
 * Keeps a short outline of each asset by bundle and looks up references among them. Add has to
 * come before the lookups that need its bundle, and Find tells a missing bundle, a missing asset
 * and a wrong class apart in its errors.
 */
#include "resources/pack/asset_catalog.h"

#include "core/text.h"
#include "host/assets/references.h"
#include "host/scene/game_object.h"

#include <algorithm>

namespace Draxen::Pack
{

void AssetCatalog::Add(const std::string& bundle, const std::vector<Json>& assets)
{
    // Find returns references into this vector, so a later Add to the same bundle can make them
    // invalid.
    std::vector<Json>& outlines = bundles[bundle];
    for (const Json& asset : assets) {
        Json& outline = outlines.emplace_back(Json::Object());
        for (const char* key : {"type", "names", "objects"}) {
            if (const Json* value = asset.Find(key)) outline.Set(key, *value);
        }
    }
}

static bool IsNamed(const Json& asset, std::string_view name)
{
    const Json* names = asset.Find("names");
    return names && std::ranges::any_of(names->Items(), [&](const Json& its) { return NoCase::Equal(its.AsText(), name); });
}

const Json& AssetCatalog::Find(std::string_view reference, const Type& wanted) const
{
    const AssetName name(reference);
    const auto bundle = bundles.find(name.bundle);
    if (bundle == bundles.end()) throw JsonError(Format("there is no bundle \"{0}\"", NoCase::Lower(name.bundle)));
    const Json* other = nullptr;
    for (const Json& asset : bundle->second) {
        const Type* type = ClassOf(asset);
        // Skipping assets without a class also means that ClassOf can be dereferenced for the one
        // kept in other.
        if (!type || !IsNamed(asset, name.asset)) continue;
        if (type->Is(wanted)) return asset;
        // Remembered for the error only: the name exists, but with another class.
        other = &asset;
    }
    if (other) throw JsonError(WrongClass(*ClassOf(*other), wanted));
    throw JsonError(Format("the bundle \"{0}\" has no asset \"{1}\"", bundle->first, name.asset));
}

const Type* AssetCatalog::ClassOf(const Json& asset)
{
    const std::string name = asset.Text("type");
    if (name == "Scene") return nullptr;
    return name == "Template" ? &TypeOf<GameObject>() : Type::Find(name);
}

}
