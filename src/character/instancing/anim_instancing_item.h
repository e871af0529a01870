#pragma once

#include "character/instancing/animation_scene_data.h"
#include "character/instancing/vertex_cache_pool.h"
#include "weather/names.h"

#include <optional>

namespace Draxen::AnimationInstancing
{

using WindLevel = Weather::WindLevel;

/// The clock of an item's baked clips. Clips are known by their place in the bake file, -1 is none.
struct GPUSkinData {
    BakeWrapMode wrapMode = BakeWrapMode::Default;
    float curFrame = 0, preAniFrame = 0;
    int aniIndex = -1, preAniIndex = -1, aniTextureIndex = -1;
    bool isInTransition = false;
    float transitionProgress = 0;                       // the weight of the current clip
    float transitionDuration = 0, transitionTimer = 0;  // seconds
};

/// One placed object of a crowd: plays its clips, floats and turns it.
class AnimInstancingItem : public Shared
{
public:
    bool isVisible = true;

    /// `bakePath` counts only for an id that the scene data lacks.
    void Init(GameObject& object, const std::string& id, const std::string& bakePath);
    void RefreshRenderState(const std::string& id);  // registers anew, which resets the clip clock
    void Unregister();
    bool IsUsingInstancing() const { return !curSceneData || (curSceneData->isUsingInstancing && managerSupportInstancing); }

    // Baked clips
    void PlayAnimation(int clip);
    void PlayAnimation(std::string_view name);
    void CrossFade(int clip, float duration);
    void CrossFade(std::string_view name, float duration);
    int FindAnimationInfo(int32_t nameHash) const;  // -1 when missing
    void Pause() { cacheSpeedParameter = std::exchange(speedParameter, 0.0f); }
    void Resume() { speedParameter = cacheSpeedParameter; }
    bool IsPause() const { return speedParameter == 0; }
    void Stop();
    bool IsReady() const { return bake != nullptr; }
    int GetAnimationCount() const { return bake ? static_cast<int>(bake->listAniInfo.size()) : 0; }
    GPUSkinData GetGPUSKinData() const { return gpuSkinData; }
    void SetGPUSKinData(const GPUSkinData& data);  // ignored when it names clips that the item lacks
    int GetAniTextureIndex() const { return bake ? gpuSkinData.aniTextureIndex : 0; }

    void UpdateAnimation(float deltaTime, WindLevel windLevel);
    void OnWindLevelChanged(WindLevel level, bool force);  // changes to the idle clip of that level
    void InitSceneData();                                  // draws the floating anew
    void ResetTransform();
    void UpdateAnimationComponent(float deltaTime);
    void StopAnimationComponent();

private:
    friend class AnimInstancingMgr;

    void SetUpTransformAndRenderData(GameObject& object);
    void FinishInit();
    void UpdateVisible();
    void ApplyLegacySpeed();
    void PlayLegacyIdle(std::string_view idleName, bool force);
    void Turn(float deltaTime, WindLevel windLevel);
    void Float(float deltaTime);

    const AnimationBakeClipInfo& Clip(int place) const { return bake->listAniInfo[static_cast<size_t>(place)]; }
    void AdvanceClip(float deltaTime);
    void WriteInstance(const RenderEntry& entry);

    std::string goName;
    Ref<Transform> thisGoTran;
    LodInfo lodInfo;
    std::optional<prefabInstancingData> curSceneData;
    bool managerSupportInstancing = false;

    Vector3 originPosition;
    Quaternion oriRotation;
    FloatingControlData floatingCtrData;
    float posTick = 0, rotateTick = 0;  // radians

    Ref<ClipPlayer> animation;  // moves objects that have no baked clips
    float preAnimationSpeed = -1;
    std::shared_ptr<const AnimationBake> bake;
    GPUSkinData gpuSkinData;
    float speedParameter = 1, cacheSpeedParameter = 1;
};

}
