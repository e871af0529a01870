#pragma once

#include "effects/manager/effect_appearance_lod_type.h"
#include "entities/names.h"
#include "host/object/event.h"
#include "host/object/object.h"

#include <vector>

namespace Draxen::Load
{
class EffectItem;
}

namespace Draxen::Game
{

/// One effect of a generator.
class EffectData : public Shared
{
public:
    Held<Load::EffectItem> effectItem;  // what shows it, from the effect cache
    Ref<Transform> effectTrans;
};

/// Plays the effects of one owner: an entity, or a character in the interface.
class EffectGenerator : public Shared
{
public:
    int ownerId = 0;
    uint32_t entityId = 0;  // 0 for a model that belongs to no entity
    Ref<ModelView> modelView;
    Ref<SkeletonView> skeletonView;
    Ref<Transform> posSyncTransform;  // carries the owner's position; from `Setup`
    int fallbackLayer = 0;
    Event<EffectData*> eventCanGetEffectTrans;  // its object is there

    /// The effect cache brings what it was asked for; none when it couldn't be made.
    void OnEffectItemLoaded(const Held<Load::EffectItem>& item, const Held<EffectData>& effectData);

    // TODO(effects/manager): load, place, find and end the effects
    void Setup(Transform* posProvider, Transform* positionParent) {}
    Ref<Transform> FindBone(std::string_view bone, Entites::EffectItemInfo* effect) const { return nullptr; }
    int PlayEffect(std::string_view key, Entites::EffectItemInfo* effect, bool newId, bool forceSync) { return 0; }
    void StopEffect(std::string_view key, bool reclaim) {}
    void StopEffectById(int id, bool reclaim) {}
    void DropEffect(std::string_view key) {}
    void DropEffectById(int id) {}
    bool HasEffect(std::string_view key) const { return false; }
    Ref<Transform> GetEffectTransform(int instanceId) const { return nullptr; }
    Ref<Transform> GetEffectTransformByKey(std::string_view key) const { return nullptr; }
    std::vector<Ref<Transform>> GetAllEffectTransform(int instanceId) const { return {}; }
    std::vector<Ref<Transform>> GetAllEffectTransformsByKey(std::string_view key) const { return {}; }
    Ref<Transform> GetSpecialEffectByType(int specialEffectType) const { return nullptr; }
    Ref<RenderTexture> SetSpecialEffectDynamicMask(int width, int height, int specialEffectType) { return nullptr; }
    void SetGradientTime(int effectId, float curTime, float duration) {}
    void SetEffectSpeedById(int id, float speed) {}
    void ChangeEffectSpeed(float speed) {}
    void FrameFreeze(float duration) {}
    void StartFrameFreeze() {}
    void StopFrameFreeze() {}
    void StartMatAnim(std::string_view bone, std::string_view clip) {}
    void RestoreEffectSpeed() {}
    std::vector<Held<EffectData>> GetAllEffects() const { return {}; }
    void DestroyAllEffect(bool ignoreLifetime) {}
    void RemoveEffectsWhenDeform() {}
    void OnChangeModelBegin() {}
    void OnChangeModelEnd() {}
    void OnLodChanged(EffectAppearanceLODType type) {}
    void ShowAllEffects() {}
    void HideAllEffects() {}
    void SetEffectSkillYDir(uint32_t entId, float yDir, int versionId) {}
};

}
