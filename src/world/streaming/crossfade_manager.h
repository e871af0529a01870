#pragma once

#include "core/containers/ordered_map.h"
#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen::JobStream
{

class AssetLod;

/// Advances the fades of streamed variants. The shader dithers by a step from 0 to 15 while the fade keyword is on.
class CrossfadeManager : public Component
{
public:
    static constexpr float LOD_CROSSFADE_STARTPOINT = 0, LOD_CROSSFADE_ENDPOINT = 16, LOD_CROSSFADE_MAX = 15;

    static CrossfadeManager& instance();  // created on first use; it outlives scenes
    static bool hasInstance() { return static_cast<bool>(instance_); }

    bool Register(AssetLod& lod, bool fadeIn);  // false when it fades already
    bool Unregister(AssetLod& lod);
    bool IsCrossfading(AssetLod& lod) const { return crossfadeItems.Contains(&lod); }
    int count() const { return crossfadeItems.Count(); }
    void CleanUp();

    void CrossfadeUpdate(float deltaTime);  // fades stand still while the quality has none

protected:
    void LateUpdate() override;
    void OnDisable() override { CleanUp(); }

private:
    static inline Ref<CrossfadeManager> instance_;

    OrderedMap<Ref<AssetLod>, bool> crossfadeItems;  // true: fades in
    std::vector<Ref<AssetLod>> finishedItems;
};

/// Decides whether variants fade, and starts and stops their fades. A null variant is ignored.
class CrossFadeUtils
{
public:
    static bool CrossFadeEnabled();
    static bool NeedCrossFade(const AssetLod* lod);
    static void StartCrossFade(AssetLod* lod, bool fadeIn);  // restarts one that is running
    static void FinishCrossFade(AssetLod* lod);
};

}
