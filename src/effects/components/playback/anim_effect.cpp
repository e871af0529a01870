/*
 * Runs its own clock beside a clip: the effect is spawned once when the offset is reached, and the
 * same instance is restarted in each later loop. `effectId` tells whether there is an effect,
 * `needReset` whether this loop has had its trigger. After `StopEffect` nothing happens until
 * `OnEnable` finds the model again.
 */
#include "effects/components/playback/anim_effect.h"

#include "character/model/appearance_effects.h"
#include "character/model/model_view.h"
#include "effects/manager/effect_generator.h"
#include "host/animation/animation_clip.h"
#include "host/animation/clip_player.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"

namespace Draxen::ParticleEffect
{

using Game::AppearanceEffects;

void AnimEffect::OnEnable()
{
    // An effect that already runs keeps its clock and its instance when the object is enabled
    // again.
    if (effectKey == 0 || effectId != 0) return;
    if (!anim) anim = gameObject().GetComponent<ClipPlayer>();
    if (!anim || !anim->defaultClip) return;
    animLength = anim->defaultClip->length();
    startTime = Time::time;
    modelView = gameObject().InParents<Game::ModelView>();
}

void AnimEffect::Update()
{
    if (!modelView || !anim || !anim->enabled()) return;
    // Clip and clock restart together, so they can't drift apart. With a length of 2 s and an
    // offset of 0.5 s, the triggers come about 0.5, 2.5 and 4.5 s after the start.
    if (effectId != 0 && Time::time - startTime >= animLength) {
        anim->Stop();
        anim->Play();
        startTime = Time::time;
        needReset = false;
    }
    if (Time::time - startTime < effectOffset || (effectId != 0 && needReset)) return;
    if (const auto generator = modelView->GetEffectGenerator()) effectId == 0 ? Spawn(*generator) : Retrigger(*generator);
}

void AnimEffect::Spawn(Game::EffectGenerator& generator)
{
    // Model 12 with sub-id 3 gives -12003. The product is formed as a double, so it can't overflow
    // an int before the conversion.
    const int appearanceId = Mathx::ToInt(-(modelId * 1000.0 + modelSubId));
    const AppearanceEffects::Items items = AppearanceEffects::OfAnimation(effectKey, appearanceId);
    if (items.empty()) return;
    effectId = AppearanceEffects::PlayAsOne(generator, std::to_string(effectKey), items);
    needReset = true;
}

void AnimEffect::Retrigger(const Game::EffectGenerator& generator)
{
    const Ref<Transform> instance = generator.GetEffectTransform(effectId);
    if (instance && instance->gameObject().activeSelf()) {  // a hidden one stays hidden
        // The clips are stopped while the instance is off, so that switching it on plays them from
        // the beginning.
        instance->gameObject().SetActive(false);
        std::vector<Ref<ClipPlayer>> clips;
        instance->gameObject().Collect(clips, true);
        for (const Ref<ClipPlayer>& clip : clips) {
            if (clip->playAutomatically) clip->Stop();  // else it would go on where it was
        }
        instance->gameObject().SetActive(true);
    }
    // Set even if the instance is gone or hidden, so the next attempt waits for the next loop.
    needReset = true;
}

void AnimEffect::StopEffect()
{
    const auto generator = effectId != 0 && modelView ? modelView->GetEffectGenerator() : nullptr;
    if (generator) generator->StopEffectById(effectId, true);
    effectId = 0;
    needReset = false;
    modelView = nullptr;
}

void AnimEffect::Describe(TypeBuilder<AnimEffect>& t)
{
    t.Name("Draxen.ParticleEffect.AnimEffect").Base<Component>();
    t.Saved("effectKey", &AnimEffect::effectKey);
    t.Saved("effectOffset", &AnimEffect::effectOffset);
    t.Saved("modelId", &AnimEffect::modelId);
    t.Saved("modelSubId", &AnimEffect::modelSubId);
}

static const Registered<AnimEffect> registered;

}
