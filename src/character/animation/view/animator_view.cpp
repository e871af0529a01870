/*
 * Sets up and tears down what animates a character model, and passes settings on to the animators
 * that belong to it. InitAnimatorView takes the host's animator first; InitPlayable may then build
 * a controller and its graph on top, and gives up without that animator. After such a change
 * ChooseDriver picks the target of later requests, with the controller ahead of the animator. The
 * animators sit in one slot per type, and the current skip and culling modes are kept beside them
 * so that one registered later can get the same.
 */
#include "character/animation/view/animator_view.h"

#include "app/app_facade.h"
#include "character/animation/controller/controller_util.h"
#include "character/animation/controller/playable_controller.h"
#include "character/animation/manager/playable_manager.h"
#include "character/animation/view/animator_driver.h"
#include "entities/combat/combat_entity.h"
#include "entities/managers/entity_manager.h"
#include "host/animation/animator.h"
#include "host/animation/animator_lod.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "render/quality/quality_manager.h"

namespace Draxen::Game
{

// ---- Life

AnimatorView::AnimatorView()
    : curSkipFrameMode(SkipFrameMode::SkipUpdateTransforms), curCullingMode(AnimatorCulling::AlwaysAnimate)
{
    // There is nothing to drive yet, but this already gives `driver` a value, which SetAnimSpeed
    // uses without a null check.
    ChooseDriver();
}

AnimatorView::~AnimatorView() = default;

// A null animator is accepted: the view keeps the id and the player flag but registers nothing.
// With `playable` the search for layers is left to InitPlayable, as the indices must come from the
// controller that will drive the model.
void AnimatorView::InitAnimatorView(bool playable, bool forMainPlayer, uint32_t ownerId, Animator* animator)
{
    anim = animator;
    entityId = ownerId;
    isMainPlayer = forMainPlayer;
    ChooseDriver();
    if (!animator) return;

    animator->SetEnabled(true);  // the former view's controller may have driven it alone
    // `isMainPlayer` must be set by now, because registration chooses the modes by it.
    RegistAnimatorByType(animator, ANIMATOR_TYPE::CHARACTER, false);
    animator->applyRootMotion = false;
    if (!playable) FindLayers();
    // After TakeOver the slots may already hold weapons and wings, so the mode is applied to all
    // of them and not just to the animator registered above.
    if (isMainPlayer)
        SetMainPlayerSkipFrameMode();
    else
        SetAnimatorSkipFrameMode(curSkipFrameMode);
    UpdateParamValues();
}

// The old controller goes even when no new one can be built, so a null `constant` leaves the view
// with the host's animator.
void AnimatorView::InitPlayable(const DZ::Animations::ControllerData& constant, const ReplaceClipInfo* replaceClipInfo,
                                bool forMainPlayer, bool forceSyncLoad)
{
    PlayableController::CheckReplaceInfo(replaceClipInfo);
    isMainPlayer = forMainPlayer;
    DestroyAllPlayable();
    if (!anim || usePlayable() || !constant) return;

    anim->speed = 1;  // this controller has its own
    playableGraph = PlayableGraph::Create();
    const auto controller = Make<PlayableController>(constant, playableGraph, anim.Get(), replaceClipInfo);
    if (forceSyncLoad) controller->PreloadClips(isMainPlayer);
    DZ::Animations::ControllerUtil::StartGraph(*controller);
    playableGraph.Evaluate();

    // The controller is published only after its graph has started and been evaluated once.
    // ChooseDriver must then come before FindLayers, so that the layers are looked up in the new
    // controller.
    playableController = controller;
    ChooseDriver();
    FindLayers();
    AppFacade::playableManager->AddPlayableController(controller.Get());
    const auto entity = Owner().As<Entites::CombatEntity>();
    // An owner that is missing or is no combat entity counts as a player.
    controller->isPlayer = !entity || entity->isPlayer();
    UpdateParamValues();
}

void AnimatorView::DestroyAllPlayable()
{
    DZ::Animations::ControllerUtil::DestroyPlayable(playableController);
    ChooseDriver();
}

// Call this before InitAnimatorView: it replaces all slots, the CHARACTER one included, which
// InitAnimatorView then fills with the new animator. The former view is left with empty slots and
// can no longer change these animators. If it was locked by Scripts and Ride, bits 0 and 1, only
// bit 1 comes along and the pose stays locked.
void AnimatorView::TakeOver(AnimatorView& former)
{
    poseLocks = former.poseLocks;
    poseLocks.reset(static_cast<size_t>(PoseLock::Scripts));  // they pose the entity again before they lock it
    slots = std::exchange(former.slots, {});
    curSkipFrameMode = former.curSkipFrameMode;
    curCullingMode = former.curCullingMode;
}

void AnimatorView::TakeBack(Animator* animator)
{
    anim = animator;
    ChooseDriver();
}

Ref<Entites::MovableEntity> AnimatorView::Owner() const
{
    return AppFacade::entityManager ? AppFacade::entityManager->GetMovableEntity(entityId) : nullptr;
}

// Has to run after every change of `playableController` or `anim`, or requests would still go to
// the former target.
void AnimatorView::ChooseDriver()
{
    driver = playableController ? AnimatorDriver::For(playableController) : AnimatorDriver::For(anim);
}

/// The upper-body skill layer follows the full-body one.
void AnimatorView::FindLayers()
{
    skillLayerAll = std::max(0, GetLayerIndex(SKILL_LAYER));
    // Index 0 is the base layer, so 0 can stand for "no skill layer". A skill layer at 3 gives 3
    // and 4; an absent one gives 0 and -1.
    skillLayerMask = skillLayerAll == 0 ? -1 : skillLayerAll + 1;
    SetLayerWeight(skillLayerMask, 0);
    mouthIdLayer = GetLayerIndex(MOUTH_LAYER);
    disengageIdleLayer = GetLayerIndex(DISENGAGE_IDLE_LAYER);
    disengageRunLayer = GetLayerIndex(DISENGAGE_RUN_LAYER);
}

// Like the two checks below, this is true without a controller, so a caller that waits for clips
// does not wait forever on a plain host animator.
bool AnimatorView::CheckInited() const
{
    return !playableController || playableController->clipInited;
}

bool AnimatorView::CheckFirstClipLoaded() const
{
    return !playableController || playableController->ClipInitedOrTimeOut();
}

bool AnimatorView::CheckInnerClipLoaded() const
{
    return !playableController || playableController->InnerClipInited();
}

Ref<AnimatorController> AnimatorView::GetController() const
{
    return anim ? anim->controller() : nullptr;
}

// ---- The model's animators

std::span<const AnimatorView::Slot> AnimatorView::Slots(ANIMATOR_TYPE type) const
{
    if (type == ANIMATOR_TYPE::ALL) return slots;
    const auto index = static_cast<size_t>(type);
    // ALL equals the size of the array and is no index of its own. An unknown type gives an empty
    // span here, whereas SlotOf throws for it and for ALL.
    return index < slots.size() ? std::span(slots).subspan(index, 1) : std::span<const Slot>();
}

template <class F>
void AnimatorView::ForEachAnimator(ANIMATOR_TYPE type, F&& visit) const
{
    for (const Slot& slot : Slots(type)) {
        if (slot.animator) visit(*slot.animator);
    }
}

Ref<Animator> AnimatorView::GetAnimatorByType(ANIMATOR_TYPE type) const
{
    const auto found = Slots(type);
    return found.size() == 1 ? found[0].animator : nullptr;
}

Ref<AnimatorView::PlayableController> AnimatorView::GetPlayableControllerByType(ANIMATOR_TYPE type) const
{
    const auto found = Slots(type);
    return found.size() == 1 ? found[0].controller.Get() : nullptr;
}

static void ApplySkipFrameMode(Animator& animator, SkipFrameMode mode)
{
    animator.skipFrame = mode;
    if (mode == SkipFrameMode::NotSkip || mode == SkipFrameMode::ForceNotSkip) animator.skipInterpolation = false;
}

// A null animator leaves the slot as it was; UnregistAnimatorByType empties it. The weapon
// controller in the slot is not touched.
void AnimatorView::RegistAnimatorByType(Animator* animator, ANIMATOR_TYPE type, bool fullAnim)
{
    if (!animator) return;
    SlotOf(type).animator = animator;
    SlotOf(type).fullAnim = fullAnim;
    animator->ClearExclusionsAndWriteModes();
    // The main player overrides even an animator's own ForceNotSkip or NeverCull.
    if (isMainPlayer) {
        ApplySkipFrameMode(*animator, SkipFrameMode::NotSkip);
        animator->culling = AnimatorCulling::AlwaysAnimate;
        return;
    }
    // This must precede ApplySkipFrameMode, which only ever clears the flag, when no frames are
    // skipped. An animator that came with ForceNotSkip or NeverCull keeps that setting whatever
    // the view's current modes are.
    animator->skipInterpolation = !AppFacade::qualityManager || AppFacade::qualityManager->GetAnimatorSkipFrameEnableLerp();
    ApplySkipFrameMode(*animator, animator->skipFrame == SkipFrameMode::ForceNotSkip ? animator->skipFrame : curSkipFrameMode);
    if (animator->culling != AnimatorCulling::NeverCull) animator->culling = curCullingMode;
}

void AnimatorView::SetMainPlayerSkipFrameMode()
{
    curSkipFrameMode = SkipFrameMode::NotSkip;
    if (!anim) return;
    anim->skipFrame = SkipFrameMode::NotSkip;
    AnimatorLod::center = &anim->transform();
}

void AnimatorView::SetAnimatorSkipFrameMode(SkipFrameMode mode)
{
    curSkipFrameMode = mode;
    ForEachAnimator(ANIMATOR_TYPE::ALL, [mode](Animator& animator) {
        if (animator.skipFrame != SkipFrameMode::ForceNotSkip) ApplySkipFrameMode(animator, mode);
    });
}

// This is the animator's own mode and can differ from `curCullingMode`, since SetAnimatorCullMode
// passes over animators set to NeverCull.
AnimatorCulling AnimatorView::GetAnimatorCullMode() const
{
    return anim ? anim->culling : AnimatorCulling::AlwaysAnimate;
}

// Without an animator the mode is not even remembered, unlike that of SetAnimatorSkipFrameMode.
void AnimatorView::SetAnimatorCullMode(AnimatorCulling mode)
{
    if (!anim) return;
    curCullingMode = mode;
    ForEachAnimator(ANIMATOR_TYPE::ALL, [mode](Animator& animator) {
        if (animator.culling != AnimatorCulling::NeverCull) animator.culling = mode;
    });
}

// Registration clears exclusions and write modes, so set both again after RegistAnimatorByType.
void AnimatorView::AddAnimatorNotBindingTransform(Transform* subtreeRoot, ANIMATOR_TYPE type)
{
    ForEachAnimator(type, [&](Animator& animator) { animator.ExcludeFromBinding(subtreeRoot); });
}

void AnimatorView::SetAnimatorTransformWriteMode(ANIMATOR_TYPE type, Transform* subtreeRoot, int writeMode)
{
    ForEachAnimator(type, [&](Animator& animator) { animator.SetWriteMode(subtreeRoot, writeMode); });
}

void AnimatorView::ApplyAnimatorWriteMode(ANIMATOR_TYPE type)
{
    ForEachAnimator(type, [](Animator& animator) { animator.ApplyWriteModes(); });
}

void AnimatorView::RebindAnimator(ANIMATOR_TYPE type)
{
    ForEachAnimator(type, [](Animator& animator) { animator.Rebind(); });
    playableGraph.Evaluate();
}

// ---- Who drives the model

void AnimatorView::ChangeAnimatorViewEnable(bool enable)
{
    // The slot is used because `anim` may have been cleared by TakeBack while the slot still holds
    // the animator.
    if (const auto own = SlotOf(ANIMATOR_TYPE::CHARACTER).animator) own->SetEnabled(enable);  // also while a timeline has it
    enableController = enable;
    RefreshControllerEnable();
}

// Also needed for a controller that was built after `enableController` was set.
void AnimatorView::RefreshControllerEnable()
{
    if (playableController) playableController->SetEnabled(enableController);
}

// The controller first advances its graph by this frame's time; only then does the evaluation pose
// the model with the result.
void AnimatorView::ManualUpdateAnimator()
{
    if (playableController) playableController->UpdateGraph(Time::deltaTime, Time::frameCount);
    playableGraph.Evaluate();
}

// The callback belongs to the present controller. Without one it is dropped, and after
// InitPlayable it has to be registered again.
void AnimatorView::RegistOnClipChangeEvent(Callback<void()> callback)
{
    if (playableController) playableController->OnChangeClipCallBack.Add(std::move(callback));
}

void AnimatorView::UnRegistOnClipChangeEvent(const Callback<void()>& callback)
{
    if (playableController) playableController->OnChangeClipCallBack.Remove(callback);
}

void AnimatorView::StartTimelineAnimation()
{
    if (playableController) playableController->OnStartTimelineAnimation();
}

void AnimatorView::StopTimelineAnimation()
{
    if (playableController) playableController->OnStopTimelineAnimation();
}

}
