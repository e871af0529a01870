/*
 * Publishes one light to the shaders through global values and a keyword. A static reference names
 * the light that shines: enabling takes it over, and only its holder may write the values or
 * switch the keyword off. The values are written again in each `LateUpdate`, and at once after a
 * clip is sampled.
 */
#include "effects/components/playback/effect_light_param.h"

#include "core/engine/animation_clip_ex.h"
#include "host/animation/animation_clip.h"
#include "host/animation/clip_player.h"
#include "host/object/describe.h"
#include "host/render/materials/shader_globals.h"
#include "host/scene/game_object.h"

namespace Draxen::Game
{

static const PropertyKey SkillLightColor("_SkillLightColor"), SkillLightAtten("_SkillLightAtten"),
    SkillLightPos("_SkillLightPos");
constexpr std::string_view SkillLightKeyword = "_SKILLLIGHT_ON";

void EffectLightParam::SetEffectLightEnabled()
{
    // Must come before `ApplyLight`, which does nothing for a light that isn't the current one.
    lastLightParam = this;
    if (const auto player = gameObject().GetComponent<ClipPlayer>(); player && !clip) clip = player->defaultClip;
    ShaderGlobals::EnableKeyword(SkillLightKeyword);
    // With a clip, the first values are left to `SampleAnimation` or the next `LateUpdate`.
    if (!clip) ApplyLight();
}

void EffectLightParam::SetEffectLightDisable()
{
    // A light that was replaced may be disabled later, and must not switch the keyword off for its
    // successor.
    if (!effectLightEnabled()) return;
    ShaderGlobals::DisableKeyword(SkillLightKeyword);
    lastLightParam = nullptr;
}

void EffectLightParam::ApplyLight() const
{
    if (!effectLightEnabled()) return;
    const Vector3 position = transform().position();
    ShaderGlobals::SetColor(SkillLightColor, color);
    // The range is passed squared, so the default of 10 arrives as 100.
    ShaderGlobals::SetVector(SkillLightAtten, {range * range, intensity, 0, 0});
    ShaderGlobals::SetVector(SkillLightPos, {position.x, position.y, position.z, 0});
}

void EffectLightParam::SampleAnimation(float time)
{
    if (!clip) return;
    AnimationClipEx::SampleAnimationEx(clip.Get(), &gameObject(), time);
    ApplyLight();
}

void EffectLightParam::Describe(TypeBuilder<EffectLightParam>& t)
{
    t.Name("Draxen.Game.EffectLightParam").Base<Component>();
    t.Saved("color", &EffectLightParam::color);
    t.Saved("intensity", &EffectLightParam::intensity);
    t.Saved("range", &EffectLightParam::range);
    t.Saved("clip", &EffectLightParam::clip);
}

static const Registered<EffectLightParam> registered;

}
