#pragma once

#include "entities/actor_render_data.h"
#include "entities/entity_base.h"
#include "host/maths/values.h"
#include "host/object/callback.h"
#include "host/object/name_map.h"
#include "script/names.h"
#include "script/voxel_vector3.h"

#include <memory>
#include <optional>
#include <vector>

namespace Draxen::Game
{
enum class PoseLock : uint8_t;
}

namespace Draxen::Entites
{

/// One actor of the world: a scene object with what the scripts and the logic know of it. It reaches its views through its model
/// view and its effects through the effect manager; an operation that needs a missing one does nothing and returns a default.
class Entity : public EntityBase
{
public:
    using Transforms = std::vector<Ref<Transform>>;

    static constexpr uint32_t MAX_ACTOR_ID = 10000;  // from here on the ids are actors of the native logic library

    /// Whose colliders block movement: default, ground, air walls, walls for walkers only, homes and bodies of NPCs.
    static constexpr uint32_t MOVE_COLLIDER_LAYER = 0x20D0401;

    explicit Entity(GameObject* go);
    ~Entity() override;

    // ---- Identity

    /// Scripts hold entities after their teardown: one is live as long as its scene object exists. See also `Live`.
    bool IsLive() const { return static_cast<bool>(gameObject); }
    /// From the beginning of `OnDestroyEntity` on; the scene object stays until later in that frame.
    bool isTornDown() const { return isTornDown_; }

    std::string name() const;
    void SetName(std::string_view name);
    virtual bool isMainPlayer() const { return false; }
    virtual bool isPlayer() const { return false; }
    bool IsMainPlayer() const;  // by its class

    // ---- Set-up and teardown, driven by the scripts

    void SetProxy(uint32_t entityId, ViewInfoEntity* info);  // binds and registers it
    void RegPosAccess(LuaArrAccess* access);
    virtual void SetShareMemArr(LuaJitArrAccess* arr) {}
    void SetExtraId(int npcId, uint64_t staticId) {}
    void SetCloneMainPlayer(bool isclonemainplayer);

    virtual void PreInitialize() {}
    virtual void InitializeComponents();
    virtual void CreateViewComponents() {}
    virtual void InitializeViewComponents() {}
    virtual void LoadDefaultResources() {}

    virtual void OnDestroyEntity();  // a second call does nothing here
    void DestroyEffectGenerator(bool ignoreEffectLifetime);
    void DestroyTriggers();
    void DestroyModelObject();

    // ---- The block that the native logic library writes

    void CreateClientWorldDataPtr();
    void UpdateClientWorldData();  // copies it, after each logic frame
    void RemoveClientWorldDataPtr();
    virtual void AddActorPositionFilterData() {}  // the copy has a new position
    virtual void RefreshFilterTimeAndPos() {}     // it has none

    virtual bool NeedUpdateActorPos() const { return true; }
    virtual bool IsForbidPosSync() const { return false; }
    bool ForceActorPos() const { return clientWorldData.force_pos == 1; }
    bool CheckExitForceActorPos() const;
    int GetLogicDir() const { return clientWorldData.dir; }
    VoxelRuntime::VoxelVector3 GetVoxelPosition() const;
    Vector4 GetVoxelViewPosition() const;  // in world units, w is the yaw; the agent's outside a voxel space
    void ForceToVoxelPos(bool stickGround);

    // ---- The position agent. All moves go through these: they keep `serverPos` and the scripts' array up to date.

    void SetPositionAgent(Transform* agent);
    void SetAgentPositionAndRotation(Vector3 pos, const Quaternion& rot);
    void SetAgentPositionAndRotation(const Vector4& posRot);  // w is the yaw
    void SetAgentPosition(Vector3 pos, bool updateMaterialId);
    void SetAgentPos(Vector3 pos) { SetAgentPosition(pos, false); }
    void SetAgentRotation(const Quaternion& rot);  // the local one
    void SetAgentEulerAngles(float yaw);
    void SetAgentEulerAngles(Vector3 eulerAngles);
    void SetAgentLocalScale(Vector3 scale);
    void SetAgentLookAt(Vector3 pos);  // it stays upright
    virtual void SetServerPosAngle(float angle) {}
    Vector3 GetPositionVec3() const;
    Vector4 GetPositionVec4() const;
    void RefreshArrAccess(Vector3 pos, float w);
    void RefreshArrAccess(Vector3 pos);
    void RefreshArrAccess(float w);

    // ---- The model and its views

    Ref<Game::AnimatorView> animatorView() const;
    Ref<Game::AnimatorEventView> animatorEventView() const;
    Ref<Game::ShaderView> shaderView() const;
    Ref<Game::SkeletonView> skeletonView() const;
    virtual Ref<Transform> headNode() const { return positionAgent; }  // carries the name plate
    virtual void ResetHeadNode() {}
    bool isRayTracingTarget() const { return isRayTracingTarget_; }
    void SetIsRayTracingTarget(bool isTarget);

    void CreateModelRoot();
    void InitModelRelatedViews();  // needs the model view and its shader view
    void InitEffectGenerator();
    virtual void UpdateModelScale(Vector3 scale);
    void OnSkeletonLoaded();
    void UpdateTopLogoNode();

    void ChangeModel(ViewInfoEntity* info);
    virtual void SetModelVisible(bool visible);  // with its effects
    void SeModelVisibleIgnoreBlock(bool visible) { isModelVisibleIgnoreBlock = visible; }

    void ChangeRideFly(ViewInfoEntity* info);
    void ChangeVehicle(ViewInfoEntity* info);
    void ChangeAddon(ViewInfoEntity* info);
    void ResetDecorationSetting(int appearanceId);

    virtual void SetWeaponVisible(int equipId, bool state);
    virtual void SetWeaponMask(int inCombatMask, int outCombatMask) {}
    virtual void HideWeaponVisibleByMask(int equipId) {}
    void ChangeWeaponState(int weaponId, bool state);
    void ChangeWeaponNode(int weaponId, std::string_view node);

    Ref<Transform> GetBone(std::string_view bone) const;
    Vector3 GetBoneOffset(std::string_view bone) const;  // from the agent, along the world's axes

    // ---- How it is drawn

    void SetShadowCastingOn(bool on);
    void SetForceRealTimeShadow(bool enable);
    bool GetForceRealTimeShadow() const { return forceRealTimeShadow; }
    void SetEnableLowShadow(bool enable);
    bool GetEnableLowShadow() const { return useLowShadow; }
    void OpenSelfShadowCaster(bool npcLayer);
    void CloseSelfShadowCaster();

    // whether the darkened world of blindness, of a cutscene or of a skill concerns it
    void SetBlindnessBool();
    void RestoreBlindnessBool();
    void SetDarkWorldAffectedEntity();
    void RestoreDarkWorldAffectedEntity();
    void SetDarkWorldAffectedEntityWithSkill();
    void RestoreDarkWorldAffectedEntityWithSkill();

    void ChangerModeToGhost() { SetGhostMode(true, Color::White); }
    void ChangerModeToGhost(const Color& color) { SetGhostMode(true, color); }
    void ChangerModeToGhostColors(const Color& eyeColor, const Color& eyelashColor, const Color& skinColor,
                                  const Color& bodyColor, const Color& hairColor);
    void ClearGhost() { SetGhostMode(false, Color::White); }

    void ChangerModeAlphaToOne() { ChangerModeAlphaToOneWithTime(alphaAnimationTime); }
    void ChangerModeAlphaToZero() { ChangerModeAlphaToZeroWithTime(alphaAnimationTime); }
    void ChangerModeAlphaToOneWithTime(float time);
    void ChangerModeAlphaToZeroWithTime(float time);
    void SetModeAlphaImmediately(float alpha);

    void EnterOutlineMode(int mode, const Color& color, float intensity, float offset);  // a MODEL_OUTLINE_ value
    void UpdateOutlineIntensity(float intensity);
    void UpdateOutlineParam();
    void ExitOutlineMode();
    void CheckExitOutlineMode();

    void SetReplacementMaterial(std::string_view materialPath);
    void DirectSetMaterial(Material* mat, bool needRecover);
    void RecoverMaterial();
    void DirectReplaceMaterial(std::string_view target, std::string_view materialPath, int submesh);  // `target` is a bone
    void RecoverDirectReplaceMaterial(std::string_view target, int submesh);

    // ---- Animation. States need a view with an animator, parameters only the view.

    virtual void OnAnimatorLoaded();
    void PlayAction(std::string_view actionName);
    void CrossFade(std::string_view actionName, float duration);
    void PlayAnimation(std::string_view animName, int layer, float transitionDuration);
    void PlayAnimation(int animHash, int layer, float transitionDuration);
    void ForcePlayAnimation(int animHash, int layer, float transitionDuration);  // also while animations are forbidden
    void SetForbidAnim(bool forbid);                                             // for scripts
    void LockPose(Game::PoseLock by, bool on);

    void SetAnimatorTrigger(std::string_view paramName, bool value);
    void SetAnimatorTrigger(int paramHash, bool value);
    void SetAnimatorBool(std::string_view paramName, bool value);
    void SetAnimatorBool(int paramHash, bool value);
    void SetAnimatorFloat(std::string_view paramName, float value);
    void SetAnimatorFloat(int paramHash, float value);
    void SetAnimatorInt(std::string_view paramName, int value);
    void SetAnimatorInt(int paramHash, int value);
    void SetAnimatorSkipFrameMode(int mode);
    int GetOutClipFrame() const;

    // ---- Effects

    Held<Game::EffectGenerator> GetEffectGenerator() const;
    bool IsEffectGeneratorAvailable() const;
    int PlayEffect(std::string_view key, EffectItemInfo* effect, bool newId);  // returns the effect's id
    void StopEffect(std::string_view key, bool reclaim);
    void StopEffectById(int effectId, bool reclaim);
    Ref<Transform> GetEffectByKey(std::string_view key) const;
    std::optional<Transforms> GetAllEffects(int instanceId) const;
    std::optional<Transforms> GetAllEffectsByKey(std::string_view key) const;
    void PauseAllEffect(bool pause);
    void ShowEffect();
    void HideEffect();
    void PlayEffectAnim(std::string_view key, std::string_view anim);
    void SetEffectSkillYDir(float yDir);
    virtual void InitSkillYDir(float yDir, int versionId) {}
    virtual void AdjustSkillYDir(float yDir) {}

    // ---- Sound

    int PlayAudioBind(std::string_view audio);  // returns the sound's id
    void SetAniEventEnablePlayAudio(bool enable);
    virtual void PlayFootsteps(int right) {}
    virtual void PlayJump() {}
    virtual void PlayFall() {}
    virtual void PlayMountAudio(int audioId) {}
    void InitAnimAudio(LuaTable* indexData, LuaTable* prefabAudioData);  // fills the two tables of all entities

    static inline std::unordered_map<int, std::string> audioIndexDict;        // sound events by id
    static inline NameMap<std::unordered_map<int, int>> prefabAnimAudioDict;  // by template: which id replaces which

    // ---- Triggers. They take the entity's id, so they are made after `SetProxy`.

    Held<Game::SphereTrigger> CreateSphereTrigger(int triggerType, float radius, float heightOffset);
    Held<Game::SphereTrigger> CreateSphereTriggerWithOffset(int triggerType, float radius, Vector3 offset);
    Held<Game::CapsuleTrigger> CreateCapsuleTrigger(int triggerType, float radius, float height, float heightOffset);
    Held<Game::CapsuleTrigger> CreateCapsuleTriggerWithOffset(int triggerType, float radius, float height, Vector3 offset);
    Held<Game::BoxTrigger> CreateBoxTrigger(int triggerType, Transform* posProvider, Vector3 size, float heightOffset);
    Held<Game::BoxTrigger> CreateBoxTriggerWithOffset(int triggerType, Transform* posProvider, Vector3 size, Vector3 offset);
    void AddTrigger(Game::TriggerBase* trigger);
    void CreateMobileTrigger(int triggerType, Vector3 size, float heightOffset);  // of a moving platform
    void CreateMobileTriggerWithOffset(int triggerType, Vector3 size, Vector3 offset);
    void ResizeTriggerRadius(float radius);  // of the agent's collider

    // ---- Where it is

    uint32_t GetMoveColliderLayer() const { return MOVE_COLLIDER_LAYER; }
    uint32_t GetFlyColliderLayer() const;  // water too
    bool CalculateInRange(float x, float y, float z, float sqrDist) const;

    Vector3 GetCenterPoint() const;
    float GetCenterHeight(float rate) const;  // 0 at the head, 1 at the feet
    float GetLockedCenterHeight() const;      // where lock-on markers go
    void SetCalLockedCenterByBounds(bool value) { calLockedCenterByBounds = value; }
    bool CheckCalLockedCenterByBounds() const;

    bool CheckCameraDiscern() const;
    bool CheckQuestDiscern() const;
    float GetDistanceToScreenCenter() const;                                         // pixels; -1 when it can't be made out
    Rect GetEntityBounds() const;                                                    // on the screen; x and y are the centre
    Vector3 WorldPos2CanvasPosWithCameraOffset(float xOffset, float yOffset) const;  // z is negative behind the camera

    bool OnWater() const;
    bool OnIce() const;
    bool OnGrass() const;
    bool OnSand() const;
    bool OnShoal() const;
    bool InShelter() const;  // the main player's, whichever entity is asked
    int GetVoxelLayerId() const;

    static void Describe(TypeBuilder<Entity>& t);

    Ref<GameObject> gameObject;
    Ref<Transform> transform;
    Ref<Transform> positionAgent;  // carries the position and yaw in the world
    Ref<Transform> modelRoot;
    Ref<Game::ModelView> modelView;
    Held<ViewInfoEntity> viewInfo;
    int effectGeneratorId = 0;

    Callback<void(Transform*)> actionEffectLoaded;
    Callback<void()> actionSkeletonLoaded;

    ActorRenderData clientWorldData;
    std::unique_ptr<ActorRenderData> clientWorldDataPtr;  // at this address as long as the library knows the actor
    Held<LuaArrAccess> luaArrAccess;                      // slots 1 to 4: x, y, z and the yaw
    Vector4 serverPos;                                    // the same
    int materialId = 0;                                   // of the ground below it, a `PhysxDef` value
    int tempMaterialId = 0;                               // of the last ground query; a move commits it

    float skillYDir = 0;
    int skillYDirVersionId = 0;
    bool calLockedCenterByBounds = false;

    bool notHideByCamera = false;
    bool isModelVisible = true;
    bool isModelVisibleIgnoreBlock = true;  // it can be picked by touch
    bool useLowShadow = true;
    bool forceRealTimeShadow = false;
    bool aniEventPlaysAudio = true;
    float alphaAnimationTime = 5;  // seconds
    int outlineMode = 0;
    Color outlineColor{0, 0, 0, 0};  // alpha is the intensity
    float outlineOffset = 0;

protected:
    Ref<Game::AnimatorView> ReadyAnimatorView() const;  // null while it has nothing to play on
    Ref<Transform> SkeletonHeadNode() const;
    Ref<Renderer> FindBoneRenderer(std::string_view bone) const;

private:
    void DestroyTrails();
    void SetGhostMode(bool on, const Color& color);

    bool isRayTracingTarget_ = false;
    bool isTornDown_ = false;
};

/// The entity while it is live, else null.
template <class T>
Ref<T> Live(const Ref<T>& entity)
{
    return entity && entity->IsLive() ? entity : nullptr;
}

}
