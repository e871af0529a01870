/*
 * Offers two animation back ends behind one set of calls. The For overloads pick the driver by the
 * type of their argument. PlayableDriver passes calls straight to a controller that it keeps
 * alive, while HostDriver refers to an animator it doesn't own and tests it at each call. Once
 * that animator is gone, its commands do nothing and its queries give neutral answers such as
 * false, 0 or -1.
 */
#include "character/animation/view/animator_driver.h"

#include "character/animation/controller/playable_controller.h"
#include "core/game_log.h"
#include "host/animation/animation_clip.h"
#include "host/animation/animator.h"

namespace Draxen::Game
{

using namespace DZ::Animations;

namespace
{

// The controller is called without a null test, so one must be given. Checking of layers and
// states is left to it as well.
class PlayableDriver final : public AnimatorDriver
{
public:
    explicit PlayableDriver(Held<PlayableController> controller) : controller(std::move(controller)) {}

    // Triggers go in as plain bools, so a trigger and a bool with the same hash would share one
    // value.
    void SetTrigger(int hash, bool value) override { controller->SetBool(hash, value); }
    void SetBool(int hash, bool value) override { controller->SetBool(hash, value); }
    void SetFloat(int hash, float value) override { controller->SetFloat(hash, value); }
    void SetInt(int hash, int value) override { controller->SetInteger(hash, value); }
    bool GetBool(int hash) const override { return controller->GetBool(hash); }

    int GetLayerIndex(std::string_view name) const override { return controller->GetLayerIndex(name); }
    bool HaveLayer(int index) const override { return controller->ValidateLayerIndex(index); }
    void SetLayerWeight(int index, float weight) override { controller->SetLayerWeight(index, weight); }
    float GetLayerWeight(int index) const override { return controller->GetLayerWeight(index); }

    void Play(NameOrHash state, int layer) override { controller->Play(state, layer, 0); }
    void PlayInFixedTime(int hash, int layer, float seconds) override { controller->PlayInFixedTime(hash, layer, seconds); }
    void CrossFade(NameOrHash state, float duration, int layer, float offset) override
    {
        controller->CrossFade(state, duration, layer, offset);
    }
    void SetSpeed(float speed) override { controller->SetSpeed(speed); }
    AnimatorStateInfo CurrentState(int layer) const override { return controller->GetCurrentAnimatorStateInfo(layer); }
    std::optional<std::string> CurrentClipName(int layer) const override { return controller->GetCurStateAnimationName(layer); }

private:
    const Held<PlayableController> controller;
};

/// The animator may be destroyed with its model at any time.
class HostDriver final : public AnimatorDriver
{
public:
    explicit HostDriver(const Ref<Animator>& animator) : anim(animator) {}

    void SetTrigger(int hash, bool value) override
    {
        // The host has separate calls for the two values: false takes back a trigger that no
        // transition has used yet.
        if (anim) value ? anim->SetTrigger(hash) : anim->ResetTrigger(hash);
    }
    void SetBool(int hash, bool value) override
    {
        if (anim) anim->SetBool(hash, value);
    }
    void SetFloat(int hash, float value) override
    {
        if (anim) anim->SetFloat(hash, value);
    }
    void SetInt(int hash, int value) override
    {
        if (anim) anim->SetInteger(hash, value);
    }
    bool GetBool(int hash) const override { return anim && anim->GetBool(hash); }

    // HaveLayer rejects the -1, so a failed lookup can be passed on to the weight methods without
    // a test.
    int GetLayerIndex(std::string_view name) const override { return anim ? anim->LayerIndex(name) : -1; }
    // Guards both weight methods. With three layers, 0 to 2 pass, and nothing passes once the
    // animator is gone.
    bool HaveLayer(int index) const override { return anim && index >= 0 && index < anim->LayerCount(); }
    void SetLayerWeight(int index, float weight) override
    {
        if (HaveLayer(index)) anim->SetLayerWeight(index, weight);
    }
    float GetLayerWeight(int index) const override { return HaveLayer(index) ? anim->LayerWeight(index) : 0; }

    void Play(NameOrHash state, int layer) override
    {
        // Only the hash is handed on, here and in CrossFade, whereas the playable controller
        // receives the whole NameOrHash.
        if (anim) anim->Play(state.hash, layer, 0);
    }
    void PlayInFixedTime(int hash, int layer, float seconds) override
    {
        if (anim) anim->PlayInFixedTime(hash, layer, seconds);
    }
    void CrossFade(NameOrHash state, float duration, int layer, float offset) override
    {
        if (anim) anim->CrossFade(state.hash, duration, layer, offset);
    }
    void SetSpeed(float speed) override
    {
        // Infinity and NaN are logged and dropped, so the animator keeps its former speed. Zero
        // and negative speeds pass.
        if (!std::isfinite(speed)) return GameLog::DevError("[AnimatorView] speed {0} is ignored.", speed);
        if (anim) anim->speed = speed;
    }
    AnimatorStateInfo CurrentState(int layer) const override
    {
        // Without an animator a default state is repacked, so callers get a value in either case
        // and needn't test for one.
        const PlayingState state = anim ? anim->CurrentState(layer) : PlayingState();
        return {state.nameHash, state.loop, state.normalizedTime, state.length};
    }
    std::optional<std::string> CurrentClipName(int layer) const override
    {
        if (!anim) return std::nullopt;
        anim->CurrentClips(layer, currentAnimatorClips);
        // When several clips blend on the layer, the first one listed gives the name; a layer
        // without clips gives none.
        return currentAnimatorClips.empty() ? std::nullopt : std::optional(currentAnimatorClips[0].clip->name);
    }

private:
    const Ref<Animator> anim;
    // Kept between calls to reuse its memory, and mutable because the query is const. Two threads
    // must therefore not ask one driver at once.
    mutable std::vector<ClipInfo> currentAnimatorClips;
};

}

Held<AnimatorDriver> AnimatorDriver::For(const Held<PlayableController>& controller)
{
    // The driver takes its own hold on the controller, which lives at least as long as the driver.
    return Make<PlayableDriver>(controller);
}

Held<AnimatorDriver> AnimatorDriver::For(const Ref<Animator>& animator)
{
    return Make<HostDriver>(animator);
}

}
