/*
 * Turns the stored lists into look-up tables and answers queries by asset name from them. The
 * queries never search the lists, so OnEnable has to run first; until then they find nothing.
 */
#include "entities/managers/lod_settings.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void LODSettings::OnEnable()
{
    // Each list is moved out as it is read, so a repeated OnEnable finds it empty and leaves the
    // tables as they are. Duplicate names collapse into one.
    for (const std::string& key : std::exchange(lodList, {})) lodSet.insert(key);
    for (const std::string& key : std::exchange(lodHDList, {})) lodHDSet.insert(key);
    for (const ItemPrefab& item : std::exchange(itemLodList, {})) itemLodSet[item.accessory].insert(item.key);
    // If a key occurs twice, the later entry wins, here and for the radii.
    for (const ColliderMesh& collider : std::exchange(colliders, {})) colliderDict[collider.key] = collider;
    for (const BodyRadius& body : std::exchange(bodyRadiusList, {})) bodyRadiusDict[body.key] = body.radius;
}

bool LODSettings::HasItemLod(int accessory, std::string_view assetName) const
{
    // Uses find because indexing would add an empty set for an unknown accessory, which a const
    // method cannot do.
    const auto names = itemLodSet.find(accessory);
    return names != itemLodSet.end() && names->second.contains(assetName);
}

// The result points into colliderDict, so it is valid only as long as that entry and these
// settings exist.
const LODSettings::ColliderMesh* LODSettings::GetColliderMesh(std::string_view assetName) const
{
    const auto found = colliderDict.find(assetName);
    return found == colliderDict.end() ? nullptr : &found->second;
}

// A stored radius of 0 looks the same to the caller as an unknown name.
float LODSettings::GetBodyRadius(std::string_view assetName) const
{
    const auto found = bodyRadiusDict.find(assetName);
    return found == bodyRadiusDict.end() ? 0 : found->second;
}

void LODSettings::ItemPrefab::Describe(TypeBuilder<ItemPrefab>& t)
{
    t.Name("Draxen.Manager.LODSettings.ItemPrefab");
    t.Saved("accessory", &ItemPrefab::accessory);
    t.Saved("key", &ItemPrefab::key);
}

void LODSettings::ColliderMesh::Describe(TypeBuilder<ColliderMesh>& t)
{
    t.Name("Draxen.Manager.LODSettings.ColliderMesh");
    t.Saved("key", &ColliderMesh::key);
    t.Saved("path", &ColliderMesh::path);
    t.Saved("mesh", &ColliderMesh::mesh);
}

void LODSettings::BodyRadius::Describe(TypeBuilder<BodyRadius>& t)
{
    t.Name("Draxen.Manager.LODSettings.BodyRadius");
    t.Saved("key", &BodyRadius::key);
    t.Saved("radius", &BodyRadius::radius);
}

void LODSettings::Describe(TypeBuilder<LODSettings>& t)
{
    // Only the lists are declared as saved. The tables are not, which is why OnEnable has to build
    // them.
    t.Name("Draxen.Manager.LODSettings").Base<DataAsset>();
    t.Saved<Access::None>("lodList", &LODSettings::lodList);
    t.Saved<Access::None>("itemLodList", &LODSettings::itemLodList);
    t.Saved<Access::None>("lodHDList", &LODSettings::lodHDList);
    t.Saved<Access::None>("colliders", &LODSettings::colliders);
    t.Saved<Access::None>("bodyRadiusList", &LODSettings::bodyRadiusList);
}

static const Registered<LODSettings, LODSettings::ItemPrefab, LODSettings::ColliderMesh, LODSettings::BodyRadius> registered;

}
