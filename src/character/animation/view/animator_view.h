#pragma once

#include "character/animation/name_or_hash.h"
#include "character/animation/names.h"
#include "character/animation/view/animator_names.h"
#include "core/text.h"
#include "entities/names.h"
#include "host/animation/playable.h"
#include "host/maths/vectors.h"
#include "host/object/callback.h"
#include "host/scene/routine.h"

#include <array>
#include <bitset>
#include <optional>
#include <span>
#include <utility>

namespace Draxen::Game
{

class AnimatorDriver;

/// What the skill layer plays.
struct SkillAnimStateInfo {
    int stateHash;
    float normalizedTime, speed;
};

/// Why the base layer of a character takes no other state. Only scripts may end the lock of another.
enum class PoseLock : uint8_t { Scripts, Ride, Fly, Swim, Dive, Float, Dead };

/// Takes all animation requests for one character model and hands them to its playable controller or, without one, to the
/// host's animator. It also keeps the animators of the model's weapons, mount and wings.
class AnimatorView : public Shared, public AnimatorNames
{
public:
    using PlayableController = DZ::Animations::PlayableController;
    using NameOrHash = DZ::Animations::NameOrHash;
    using ParameterType = DZ::Animations::ParameterType;
    using ReplaceClipInfo = DZ::Animations::ReplaceClipInfo;

    AnimatorView();
    ~AnimatorView() override;

    // ---- Life
    void InitAnimatorView(bool playable, bool isMainPlayer, uint32_t entityId, Animator* animator);
    void InitPlayable(const DZ::Animations::ControllerData& constant, const ReplaceClipInfo* replaceClipInfo, bool isMainPlayer,
                      bool forceSyncLoad);
    void DestroyAllPlayable();            // the weapons keep theirs
    void TakeOver(AnimatorView& former);  // the weapons and wings of the view that it replaces
    void OnDestroy() { TakeBack(nullptr); }
    void TakeBack(Animator* animator);  // that it had let go of

    /// A view counts as present only while it exists and has an animator.
    static bool IsPresent(const AnimatorView* view) { return view && view->HasAnimator(); }
    bool HasAnimator() const { return static_cast<bool>(anim); }
    bool IsInitialized() const { return usePlayable() || HasAnimator(); }
    bool CheckInited() const;
    bool CheckFirstClipLoaded() const;  // or it has taken too long
    bool CheckInnerClipLoaded() const;

    bool usePlayable() const { return static_cast<bool>(playableController); }
    PlayableGraph GetPlayableGraph() const { return playableGraph; }
    Ref<AnimatorController> GetController() const;
    Ref<Animator> GetAnimatorByType(ANIMATOR_TYPE type) const;
    Ref<PlayableController> GetPlayableControllerByType(ANIMATOR_TYPE type) const;  // only weapons have one here

    // ---- The model's animators and their settings
    void RegistAnimatorByType(Animator* animator, ANIMATOR_TYPE type, bool fullAnim);
    void UnregistAnimatorByType(ANIMATOR_TYPE type) { SlotOf(type).animator = nullptr; }
    void SetMainPlayerSkipFrameMode();
    void SetAnimatorSkipFrameMode(SkipFrameMode mode);
    AnimatorCulling GetAnimatorCullMode() const;
    void SetAnimatorCullMode(AnimatorCulling mode);
    void AddAnimatorNotBindingTransform(Transform* subtreeRoot, ANIMATOR_TYPE type);
    void SetAnimatorTransformWriteMode(ANIMATOR_TYPE type, Transform* subtreeRoot,
                                       int writeMode);  // position 4, rotation 2, scale 1
    void ApplyAnimatorWriteMode(ANIMATOR_TYPE type);
    void RebindAnimator(ANIMATOR_TYPE type);

    void ChangeAnimatorViewEnable(bool enable);
    void RefreshControllerEnable();
    void ManualUpdateAnimator();  // poses the model at once
    void RegistOnClipChangeEvent(Callback<void()> callback);
    void UnRegistOnClipChangeEvent(const Callback<void()>& callback);
    void StartTimelineAnimation();
    void StopTimelineAnimation();

    // ---- Parameters and layers
    void SetTrigger(NameOrHash param, bool value);  // false resets it
    void SetBool(NameOrHash param, bool value);
    void SetFloat(NameOrHash param, float value);
    void SetInt(NameOrHash param, int value);
    bool GetBool(NameOrHash param) const;

    int GetLayerIndex(std::string_view name) const;  // -1 when absent
    bool HaveLayer(int index) const;
    void SetLayerWeight(int index, float weight);
    float GetLayerWeight(int index) const;
    void SetDisengageLayer();  // after the entity has changed its posture

    // ---- States. Durations are in lengths of the current state.
    void PlayAnimation(NameOrHash state, int layer, float transitionDuration, float speed);
    void PlayAction(std::string_view state);
    void PlayActionHash(int hash, int layer);
    void CrossFade(std::string_view state, float duration);
    void PlayInFixedTime(int hash, int layer, float fixedTime);
    void UpdateParamValues();  // brings a new controller into the entity's posture

    // ---- The lock on the pose: the base layer takes no other state while anybody holds it
    bool forbidAnim() const { return poseLocks.any(); }
    void SetForbidAnim(bool forbid);      // for scripts, which may also end every lock
    void LockPose(PoseLock by, bool on);  // the end of one also ends that of scripts
    template <class F>
    void ForcePlay(const F& play)  // as if there were no lock
    {
        const auto held = std::exchange(poseLocks, {});
        play();
        poseLocks = held;
    }

    void StartMove(float moveAnimSpeed);
    void StopMove();
    void OnChangeSpeed(float moveAnimSpeed);
    void OnCombatChanged(bool inCombat, bool isPlayer, bool hasWeapon);
    void OnEnterEngage(bool hasWeapon);
    void OnQuitEngage(bool hasWeapon);

    std::optional<std::string> GetCurStateClipName(int layer) const;
    std::optional<std::string> GetClipNameByState(std::string_view state) const;
    Vector4 GetAnimPosAndRot() const;  // of the body; w is its yaw in degrees

    // ---- Weapons and wings. Without a weapon id: both hands. Only full-body weapons take parameters and cross-fades.
    static ANIMATOR_TYPE GetAnimWeaponKeyByWeaponId(int weaponId);
    void SetWeaponAnim(int weaponId, PlayableController* weaponController, Animator* weaponAnim, bool inCombat, bool fullAnim);
    void DestroyWeaponAnim();

    void SetWeaponAnimBoolByWeaponId(int weaponId, int hash, bool value);
    void SetWeaponAnimTriggerByWeaponId(int weaponId, int hash, bool value);
    void SetWeaponAnimIntByWeaponId(int weaponId, int hash, int value);
    void SetWeaponAnimFloatByWeaponId(int weaponId, int hash, float value);
    void PlayWeaponAnimByWeaponId(int weaponId, std::string_view state);
    void PlayWeaponAnimByWeaponId(int weaponId, int hash, float transitionDuration);

    void SetWeaponAnimBool(int hash, bool value);
    void SetWeaponAnimTrigger(int hash, bool value);
    void SetWeaponAnimInt(int hash, int value);
    void SetWeaponAnimFloat(int hash, float value);
    void SetWeaponAnimValue(ParameterType type, int hash, float floatVal, bool boolVal);
    void SetWeaponFullAnim(ParameterType type, int hash, float floatVal, bool boolVal)
    {
        SetWeaponAnimValue(type, hash, floatVal, boolVal);
    }
    void PlayWeaponAnim(std::string_view state);
    void PlayWeaponAnim(int hash, float transitionDuration);
    void PlayWeaponFullAnim(int hash, float transitionDuration) { PlayWeaponAnim(hash, transitionDuration); }

    void ChangeFlyBoost(bool boost, Entites::MovableEntity* entity);

    // ---- Skills. With `mask` they play on the upper body.
    void PlaySkillAnim(int skillAnimHash, float transitionDuration, float speed, bool mask);
    void BreakSkillAnim(float transitionDuration);
    void BreakMaskSkillAnim();
    void OnSkillAnimEnd();
    void SwitchSkillLayer(bool mask);
    void SimplePlaySkillAnim(int skillAnimHash, float transitionDuration, float speed);
    void SetSkillAnimationInFixedTime(int skillAnimHash, float normalizedTime, float speed);
    std::optional<SkillAnimStateInfo> GetSkillAnimStateInfo() const;  // none without a skill layer
    void SetMaskMoveAnim(float moveAnimType);

    // ---- Outer clips and replaced clips: only with a playable controller
    void PlayOuterAction(std::string_view path, std::string_view clip, bool quitLoop, bool forceLoop, float fadeInTime,
                         bool force);
    void PlayOuterAnimationClip(std::string_view path, std::string_view clip, bool quitLoop, bool forceLoop, float fadeInTime);
    void PlayOuterActions(const std::vector<std::string>& paths, const std::vector<std::string>& clips, bool isKeepLastLoop,
                          float fadeInTime);
    void SetOuterActionFade(float fadeTime);
    void StopOuterAction();
    void JumpOuterFrame(int frameCount);
    void JumpOuterTime(float normalizedTime);

    bool InOuterAction() const;
    std::string GetOuterClipName() const;  // also while it loads or is paused
    std::string GetOuterAnimName() const;
    double GetOuterAnimSpeed() const;
    int GetOutClipStatus() const;
    int GetOutClipFrame() const;
    double GetOutClipTime() const;
    int GetOutClipTotalFrame() const;

    bool ResetReplaceClipInfo(const ReplaceClipInfo* replaceInfo, bool loadAll, bool noResetBake);
    void ChangeAnimationClip(std::string_view state, std::string_view path, std::string_view clip);

    // ---- Speed
    void SetAnimSpeed(float speed);
    void ChangeAnimSpeed(float speed);  // unless frozen or paused
    void RestoreAnimSpeed();
    void PauseAnim();
    void ResumeAnim();
    void ResumeAnimAndJump();  // as if it had never paused
    bool FrameFreeze(float duration);
    Routine FrameFreezeRoutine(float duration);
    void StartFrameFreeze();
    void StopFrameFreeze();

    uint32_t entityId = 0;
    Ref<Animator> anim;
    Held<PlayableController> playableController;
    bool isMainPlayer = false;
    bool enableController = true;  // see `RefreshControllerEnable`
    bool forceEnableIk = false;    // whatever the animation
    SkipFrameMode curSkipFrameMode;
    AnimatorCulling curCullingMode;

    int skillLayerAll = 0;  // 0 without one
    int skillLayerMask = -1, disengageIdleLayer = -1, disengageRunLayer = -1, mouthIdLayer = -1;
    int wingBoostLayer = 1;

    bool isInSkill = false, inMaskSkillAnim = false;
    float skillSpeed = 1;
    bool freeze = false;
    bool isRunning = false;

private:
    struct Slot {
        Ref<Animator> animator;
        Held<PlayableController> controller;  // of a weapon
        bool fullAnim = false;                // it mirrors the character's parameters
    };

    Slot& SlotOf(ANIMATOR_TYPE type) { return slots.at(static_cast<size_t>(type)); }
    std::span<const Slot> Slots(ANIMATOR_TYPE type) const;  // none for an unknown type
    template <class F>
    void ForEachAnimator(ANIMATOR_TYPE type, F&& visit) const;
    PlayableController* FullBodyWeapon(int weaponId) const;

    Ref<Entites::MovableEntity> Owner() const;  // none for a portrait
    void ChooseDriver();
    void FindLayers();
    void SetDisengageWeights(float idle, float run);
    void SetMoving(bool moving, float speed);
    void SwitchTriggers(int reset, int set, bool hasWeapon);
    void PlayAnimationInternal(NameOrHash state, int layer, float transitionDuration, float offset, float speed);
    bool Refuses(TextValue what) const;
    void JumpHostAnimator(float seconds);
    bool CanFreeze() const;
    void Freeze(float duration);

    Held<AnimatorDriver> driver;  // never null
    PlayableGraph playableGraph;
    std::array<Slot, static_cast<size_t>(ANIMATOR_TYPE::ALL)> slots;

    std::bitset<8> poseLocks;                      // by `PoseLock`
    double animatorPauseStartTime = 0;             // of the host's animator
    double freezeEndTime = 0;                      // real time
    std::optional<RoutineRef> frameFreezeRoutine;  // stays after it has finished
};

}
