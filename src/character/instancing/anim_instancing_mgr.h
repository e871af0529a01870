#pragma once

#include "app/base_manager.h"
#include "character/instancing/anim_instancing_item.h"
#include "host/object/name_map.h"

namespace Draxen::AnimationInstancing
{

/// Advances, culls and draws the crowds of placed objects in a few instanced batches.
class AnimInstancingMgr : public DZ::Core::BaseManager
{
public:
    void Destroy() override
    {
        OnSceneUnLoaded();
        SetServerSwitch(true);
    }
    void CommonLateUpdate() override;
    void OnSceneUnLoaded();  // keeps only the scene data

    bool IsUseInstancing();
    void SetServerSwitch(bool on) { isActiveByServer = on; }
    std::optional<prefabInstancingData> FindPrefabNameBySceneAnimInstancingID(const std::string& id);
    /// Null for a missing file; throws for a broken one.
    std::shared_ptr<const AnimationBake> FindAnimationInfo(const std::string& bakePath);

    void AddInstance(AnimInstancingItem& item, const std::string& prefabName, const std::string& bakePath,
                     bool withoutInstancing);
    void ReleaseInstance(AnimInstancingItem& item);
    void RemoveInstance(AnimInstancingItem& item);

    void OnWindLevelChanged(WindLevel level);
    void InitAllSceneData();
    void RefreshMaterial() { pool.RefreshMaterial(); }

    static void Describe(TypeBuilder<AnimInstancingMgr>& t);

private:
    bool initSizeData();  // false while the asset is missing
    size_t CapacityOf(const std::string& prefabName) const;
    void ApplyBoneMatrix(const Camera& camera, float deltaTime);

    bool isActiveByServer = true;
    Ref<AnimationSceneData> animSizeData;
    NameMap<int> instanceSizeDic;  // by template name followed by scene name
    NameMap<std::shared_ptr<const AnimationBake>> bakes;
    VertexCachePool pool;
    std::vector<Held<AnimInstancingItem>> items;
};

}
