/*
 * Keeps one hidden carrier for each wind asset and reads the computed wind from its renderer's
 * property block. Callers either pull the values with `ComputeWindProperties` or sign up a
 * material group, which `Update` then serves at intervals. Both ways share the carriers in
 * `trees`, while `autoUpdateMats` counts the users of each group. Disabling the manager drops all
 * carriers and counts; a later registration makes or finds a manager again.
 */
#include "render/environment/trees/speed_tree_wind_manager.h"

#include "host/object/describe.h"
#include "host/object/hide_flags.h"
#include "host/particles/wind.h"
#include "host/render/materials/material.h"
#include "host/render/renderer.h"
#include "host/scene/scenes.h"
#include "host/scene/time.h"
#include "render/shared_assets.h"

namespace Gazon
{

using Draxen::SharedAssets;

static constexpr float AutoUpdateInterval = 0.033f;  // seconds
static constexpr char HolderName[] = "InstancedWindManager";

SpeedTreeWindManager& SpeedTreeWindManager::GetOrMakeInstance()
{
    if (instance) return *instance;

    // Looks for a manager in the scene first, then for its holder by name, so that a second one
    // isn't made beside them.
    Ref<SpeedTreeWindManager> manager = FindFirst<SpeedTreeWindManager>();
    if (!manager) {
        Ref<GameObject> holder = GameObject::Find(HolderName);
        if (!holder) holder = GameObject::Create(HolderName);
        manager = holder->AddComponent<SpeedTreeWindManager>();
        manager->hideFlags = holder->hideFlags = HideFlags::NotSavedWithScenes;
    }
    instance = manager;
    // A manager that was found may be disabled, and `Update` would then not run.
    manager->SetEnabled(true);
    return *manager;
}

Ref<Material> SpeedTreeWindManager::GetOrMakeMaterial()
{
    return SharedAssets::LoadOnce(dummySpeedTreeMaterial, "Shader/Materials/WindExtractorMaterial.mat");
}

bool SpeedTreeWindManager::SpeedTreeItem::Validate() const
{
    // Fails if the carrier was destroyed from elsewhere or the shared material couldn't be loaded.
    return tree && renderer && renderer->sharedMaterial();
}

void SpeedTreeWindManager::SpeedTreeItem::DestroyCarrier() const
{
    if (tree) DestroyLater(&tree->gameObject());
}

bool SpeedTreeWindManager::Register(WindAsset* wind)
{
    if (!wind) return false;
    SpeedTreeWindManager& manager = GetOrMakeInstance();
    // Repeated calls keep the first carrier, so registering isn't counted here.
    if (manager.trees.Contains(wind)) return true;

    const Ref<GameObject> carrier = GameObject::Create("SpeedTreeWindItem_" + wind->name);
    carrier->transform().SetParent(&manager.transform());
    carrier->hideFlags = HideFlags::NotSavedWithScenes;
    const SpeedTreeItem item{carrier->AddComponent<SwayingTree>(), carrier->AddComponent<MeshRenderer>()};
    item.renderer->SetSharedMaterial(manager.GetOrMakeMaterial().Get());
    item.renderer->SetEnabled(false);
    item.tree->wind = wind;
    manager.trees.Add(wind, item);
    return true;
}

void SpeedTreeWindManager::Unregister(WindAsset* wind)
{
    auto& trees = GetOrMakeInstance().trees;
    if (const SpeedTreeItem* item = trees.Find(wind)) item->DestroyCarrier();
    trees.Remove(wind);
}

void SpeedTreeWindManager::ComputeWindProperties(WindAsset* wind, PropertyBlock& mpb, bool autoRegister)
{
    if (!wind) return;
    if (autoRegister) Register(wind);
    SpeedTreeItem* const item = GetOrMakeInstance().trees.Find(wind);
    if (!item) return;
    if (!item->Validate()) {
        // Drops the broken carrier, so that the next call with `autoRegister` builds a new one.
        if (autoRegister) Unregister(wind);
        return;
    }
    // Stores this frame and compares the one before. Of two calls in frame 120 the first computes
    // and the second reuses the block; the initial -1 makes the first call ever compute.
    if (std::exchange(item->updateTimestamp, Time::frameCount) != Time::frameCount) item->tree->ComputeWind();
    item->renderer->GetPropertyBlock(mpb);
}

bool SpeedTreeWindManager::RegisterAutoUpdate(WindAsset* wind, MaterialGroup* material)
{
    if (!material || !Register(wind)) return false;
    // `Register` has made sure of the instance. A new entry counts from 0, so the first user makes
    // it 1.
    ++instance->autoUpdateMats[wind][material];
    return true;
}

void SpeedTreeWindManager::UnregisterAutoUpdate(WindAsset* wind, MaterialGroup* material)
{
    // Uses `instance` directly, so that a late call after the manager is gone doesn't create
    // another.
    auto* const groups = wind && material && instance ? instance->autoUpdateMats.Find(wind) : nullptr;
    int* const users = groups ? groups->Find(material) : nullptr;
    // With two users the first call leaves 1 and returns; the second reaches 0 and removes the
    // group.
    if (!users || --*users >= 1) return;
    groups->Remove(material);
    if (!groups->IsEmpty()) return;
    instance->autoUpdateMats.Remove(wind);
    // The last group takes the wind's carrier with it; a caller that still pulls with
    // `autoRegister` gets a new one.
    Unregister(wind);
}

void SpeedTreeWindManager::Update()
{
    // At 60 frames a second two frames make 0.0333 s, so every second frame passes. If the clock
    // was set back, the first test fails and the update runs at once.
    if (Time::time > lastAutoUpdate && Time::time - lastAutoUpdate < AutoUpdateInterval) return;
    lastAutoUpdate = Time::time;
    for (const auto& [wind, groups] : autoUpdateMats) {
        // `windMpb` is refilled for each wind, so its groups must be served before the next one.
        ComputeWindProperties(wind.Get(), windMpb, false);
        for (const auto& [group, users] : groups) {
            for (const Ref<Material>& material : {group->GetMaterial(0, false), group->GetMaterialNoCreate(0, true)}) {
                if (material) CopyWind(*material);
            }
        }
    }
}

void SpeedTreeWindManager::CopyWind(Material& material) const
{
    static const PropertyKey windEnabled = "_WindEnabled";
    static const PropertyKey vectors[] = {
        "_ST_WindVector",      "_ST_WindGlobal",       "_ST_WindBranch",           "_ST_WindBranchTwitch",
        "_ST_WindBranchWhip",  "_ST_WindBranchAnchor", "_ST_WindBranchAdherences", "_ST_WindTurbulences",
        "_ST_WindLeaf1Ripple", "_ST_WindLeaf1Tumble",  "_ST_WindLeaf1Twitch",      "_ST_WindLeaf2Ripple",
        "_ST_WindLeaf2Tumble", "_ST_WindLeaf2Twitch",  "_ST_WindFrondRipple",      "_ST_WindAnimation"};
    // The block and the materials use the same names, so a key serves for both reading and
    // writing.
    for (const PropertyKey key : vectors) material.SetVector(key, windMpb.GetVector(key));
    material.SetFloat(windEnabled, windMpb.GetFloat(windEnabled));
}

void SpeedTreeWindManager::OnEnable()
{
    if (!instance) instance = this;
}

void SpeedTreeWindManager::OnDisable()
{
    autoUpdateMats.Clear();
    for (const auto& [wind, item] : trees) item.DestroyCarrier();
    trees.Clear();
    // Another manager may be the instance, and disabling this one must not clear it.
    if (instance.Get() == this) instance = nullptr;
}

void SpeedTreeWindManager::OnDestroy()
{
    // The material outlives disabling, when only the carriers go, and is given back here.
    SharedAssets::Unload(std::exchange(dummySpeedTreeMaterial, nullptr));
}

void SpeedTreeWindManager::Describe(TypeBuilder<SpeedTreeWindManager>& t)
{
    t.Name("Gazon.SpeedTreeWindManager").Base<Component>();
}

static const Registered<SpeedTreeWindManager> registered;

}
