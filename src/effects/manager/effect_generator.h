#pragma once

#include "core/containers/requests.h"
#include "effects/manager/effect_appearance_lod_type.h"
#include "effects/manager/effect_data.h"
#include "entities/lod_types.h"
#include "host/object/event.h"
#include "render/utility/separate_alpha_utility.h"

namespace Draxen::Game
{

class EffectLightParam;

/// Plays the effects of one owner: an entity, a scene avatar, or a character in the interface. Each effect ends once, is
/// reported to the scripts once, and gives its instance back as it got it. Scripts may use the generator from inside any of
/// its calls to them.
class EffectGenerator : public Shared
{
public:
    // ---- Life
    void Setup(Transform* posProvider, Transform* positionParent);
    void SetOverridePosSync(const Ref<Referable>& asker, Transform* provider);  // the last asker's counts; null withdraws his
    void CommonUpdate();
    void OnOwnerDestroy(bool ignoreEffectLifetime);
    void PrepareForReuse();
    void Recycle();
    bool IsEmpty() const { return effects.empty(); }

    // ---- Playing and stopping. With `reclaim` an effect ends after its fade; without, its particles die out first.
    /// Returns the effect's id, or 0 for a description that lacks slots.
    int PlayEffect(std::string_view key, Entites::EffectItemInfo* effect, bool newId, bool forceSync);
    void StopEffect(std::string_view key, bool reclaim);
    void StopEffectById(int id, bool reclaim);
    void DestroyAllEffect(bool ignoreLifetime);  // false spares the effects that outlive their owner
    void RemoveEffectsWhenDeform();
    void OnEffectItemLoaded(const Held<Load::EffectItem>& item, const Held<EffectData>& effectData);

    // ---- Queries
    bool HasEffect(std::string_view key) const;
    Held<EffectData> GetEffectDataById(int instanceId) const;
    Ref<Transform> GetEffectTransform(int instanceId) const;
    Ref<Transform> GetEffectTransformByKey(std::string_view key) const;
    std::vector<Ref<Transform>> GetAllEffectTransform(int instanceId) const;  // null for those without an instance
    std::vector<Ref<Transform>> GetAllEffectTransformsByKey(std::string_view key) const;
    const std::vector<Held<EffectData>>& GetAllEffects() const { return effects; }

    // ---- Visibility
    void ShowAllEffects() { SetAllVisible(true); }
    void HideAllEffects() { SetAllVisible(false); }
    /// While they are kept hidden, `ShowAllEffects` does nothing.
    void KeepHidden(bool hidden);
    int LayerOf(const Entites::EffectItemInfo& effect, bool isOnBody) const;
    void PutOnOwnLayer(const EffectData& effect) const;  // after another has hidden it
    void SetEffectVisibleByKey(EffectData& effect, bool visible, EffectVisibleKey key);

    // ---- Mounts
    Ref<Transform> FindBone(std::string_view bone, const Entites::EffectItemInfo* effect) const;
    void DropEffect(std::string_view key);  // it stays where it is, below the owner's root
    void DropEffectById(int id);
    void SetEffectSkillYDir(uint32_t entId, float yDir, int versionId);
    void OnChangeModelBegin();
    void OnChangeModelEnd();
    void BindEffectsToNewBones();  // also effects that began before the model or an attachment had loaded
    static bool IsEffectNeedHide(EffectMountType type) { return EffectMount::Of(type).isHiddenInRebuild; }
    static float GetEffectVoxelHeight(Vector3 position);

    // ---- Speed
    void SetEffectSpeedById(int id, float speed);
    void ChangeEffectSpeed(float speed);
    void RestoreEffectSpeed();
    bool FrameFreeze(float duration);
    void StartFrameFreeze();
    void StopFrameFreeze();
    static void PauseEffect(const EffectData& effect);
    static void ResumeEffect(const EffectData& effect);

    // ---- Other modifiers
    void StartMatAnim(std::string_view bone, std::string_view clip);
    LODLevel GetAppearanceLodLevel(EffectAppearanceLODType type) const;
    void OnLodChanged(EffectAppearanceLODType type);
    void SetGradientTime(int effectId, float curTime, float duration);
    Ref<Transform> GetSpecialEffectByType(int specialEffectType) const;
    Ref<RenderTexture> SetSpecialEffectDynamicMask(int width, int height, int specialEffectType);  // the caller owns it

    // ---- Materials, for an owner that is shown in the interface
    void ChangeBlendMode(bool useNewBlend, bool useSeparateAlpha);
    void RestoreBlendMode();
    void DisableDepthAdeonMinus();

    int ownerId = 0;
    uint32_t entityId = 0;           // 0 for an owner that is no entity
    uint32_t destroyedEntityId = 0;  // `entityId`, once the owner is gone
    bool ownerDestroyed = false;
    Ref<ModelView> modelView;
    Ref<SkeletonView> skeletonView;
    Ref<Transform> posSyncTransform;  // the provider of the owner's position and rotation
    Ref<Transform> positionRoot;      // has that position, and no rotation
    int fallbackLayer = -1;
    Event<EffectData*> eventCanGetEffectTrans;  // raised when an instance has been mounted

private:
    using BlendInfo = GraphicUtility::SeparateAlphaUtility::MaterialBlendInfo;
    class Walk;
    enum class Report : uint8_t { Never, AtOnce, WithOthers };

    // The list
    template <class F>
    void ForEachEffect(F&& visit);
    void RemoveAllPredicate();
    Ref<Entites::Entity> owner() const;
    void SetAllVisible(bool visible);

    // Beginning
    void PlayEffectInternal(const Held<EffectData>& effect, bool fromUpdate);
    void LoadEffect(const Held<EffectData>& effect);
    void TakeInstance(EffectData& effect, const Held<Load::EffectItem>& item);
    void PrepareInstance(EffectData& effect);
    void StartInstance(EffectData& effect);

    // Ending
    void UpdateSingleEffect(EffectData& effect, float deltaTime);
    void Stop(EffectData& effect, bool reclaim);
    void StopParticles(EffectData& effect);
    void DestroyEffect(EffectData& effect, Report report);
    void ReleaseInstance(EffectData& effect);
    void ReportDeadEffects();
    bool TryFade(EffectData& effect, void (*finished)(int, EffectData*));
    static void OnFadeDestroyCallback(int id, EffectData* data);
    static void OnFadeStopCallback(int id, EffectData* data);

    // Mounts
    void UpdateEffectTransform(EffectData& effect);
    void UpdateEffectTransformAtPosition(const Entites::EffectItemInfo& info, Transform& instance) const;
    static void UpdateEffectTransformOnCamera(const Entites::EffectItemInfo& info, Transform& instance);
    void UpdateEffectTransformOnCharacter(EffectData& effect);
    Ref<Transform> FindAttachmentNode(EffectData& effect) const;
    void PlaceOnCharacter(EffectData& effect);
    void BindLink(EffectData& effect);
    void UpdateEffectLinkTransform(EffectData& effect) const;
    void UpdateFollowTailTransform(Transform& instance) const;
    void FollowMount(EffectData& effect);
    static void AdjustSkillYDir(const EffectData& effect);
    void ReparentEffectsDependingOnBones(Transform* root);
    void Drop(EffectData& effect) const;

    // Modifiers
    static void InnerChangeSingleEffect(EffectData& effect, float speed);
    static void UpdateEffectSpeed(const EffectData& effect);
    void UpdateFrameFreeze(float deltaTime);
    void ApplyModifiers(EffectData& effect);
    void SetEffectLight(GameObject& instance);
    static void UpdateEffectAudioParam(EffectData& effect);
    static void CheckRevertSpecialAnimScale(EffectData& effect);

    // Materials
    void SetupRendererTable(EffectData& effect) const;
    void ReleaseRendererTable(EffectData& effect);
    void RestoreBlendSettings();

    std::vector<Held<EffectData>> effects;
    int walks = 0;  // how many `Walk`s exist
    bool hasEndedEffects = false;
    bool isVisible = true, isKeptHidden = false, isInFrameFreeze = false;
    Requests<Ref<Transform>> overridePosSyncTransform;
    std::vector<int> deadEffectGuidList;  // not reported yet
    int currentEffectId = 1;
    float leftFreezeTime = 0;
    Ref<EffectLightParam> effectLightParam;
    float effectLightTime = 0;
    std::vector<std::pair<Ref<Material>, BlendInfo>> materialBlendTable;
};

/// While one exists, ended effects stay in the list, so that it can be walked. The outermost one removes them when it ends.
class EffectGenerator::Walk
{
public:
    explicit Walk(EffectGenerator& generator) : generator(generator) { ++generator.walks; }
    Walk(const Walk&) = delete;
    ~Walk()
    {
        if (--generator.walks == 0 && generator.hasEndedEffects) generator.RemoveAllPredicate();
    }

private:
    EffectGenerator& generator;
};

/// Visits the effects that have not ended, but none that begins during the visit.
template <class F>
void EffectGenerator::ForEachEffect(F&& visit)
{
    const Walk walk(*this);
    for (size_t i = 0, count = effects.size(); i < count; ++i) {
        if (EffectData& effect = *effects[i]; !effect.hasEnded()) visit(effect);
    }
}

}
