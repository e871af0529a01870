/*
 * Lets callers drive an animation without knowing whether a playable controller or the host's
 * animator plays it. The type given to For settles that once, and everything afterwards goes
 * through the virtual calls.
 */
#pragma once

#include "character/animation/name_or_hash.h"
#include "character/animation/names.h"
#include "host/object/object.h"

#include <optional>

namespace Draxen::Game
{

/// What a playable controller and the host's animator can both do.
class AnimatorDriver : public Shared
{
public:
    using NameOrHash = DZ::Animations::NameOrHash;

    static Held<AnimatorDriver> For(const Held<DZ::Animations::PlayableController>& controller);
    static Held<AnimatorDriver> For(const Ref<Animator>& animator);  // does nothing without one

    // True sets the trigger and false takes it back.
    virtual void SetTrigger(int hash, bool value) = 0;
    virtual void SetBool(int hash, bool value) = 0;
    virtual void SetFloat(int hash, float value) = 0;
    virtual void SetInt(int hash, int value) = 0;
    virtual bool GetBool(int hash) const = 0;

    // With the host's animator gone this is -1, which HaveLayer refuses.
    virtual int GetLayerIndex(std::string_view name) const = 0;
    virtual bool HaveLayer(int index) const = 0;
    virtual void SetLayerWeight(int index, float weight) = 0;
    virtual float GetLayerWeight(int index) const = 0;

    virtual void Play(NameOrHash state, int layer) = 0;  // from its beginning
    virtual void PlayInFixedTime(int hash, int layer, float seconds) = 0;
    virtual void CrossFade(NameOrHash state, float duration, int layer, float offset) = 0;
    virtual void SetSpeed(float speed) = 0;
    virtual DZ::Animations::AnimatorStateInfo CurrentState(int layer) const = 0;
    // From the host's animator this is the first of the layer's clips, or nothing if there are
    // none.
    virtual std::optional<std::string> CurrentClipName(int layer) const = 0;
};

}
