/*
 * Darkens the world, the sky and the characters through global shader values, and sets a flag on
 * each model's materials for the character darkening. Callers pass brightness, with 1 as normal,
 * and the shaders get 1 minus that. One priority shared by all views decides whose request counts:
 * it follows each accepted request and goes back to NONE when ChangeGlobalDarkWorldValue restores
 * full brightness.
 */
#include "character/render/shader_view.h"

#include "app/const/shader_const.h"
#include "host/maths/values.h"
#include "host/render/materials/shader_globals.h"

namespace Draxen::Game
{

static const PropertyId worldScale = PropertyKey("_DarkWorldScale").id;  // x the world, y the sky
static const PropertyId characterScale = PropertyKey("_DarkCharacterScale").id;

/// A request below the present priority is ignored.
static bool TakePriority(ShaderView::DarkWorldPriority priority)
{
    const bool counts = priority >= ShaderView::currentDarkWorldPriority;
    if (counts) ShaderView::currentDarkWorldPriority = priority;
    return counts;
}

void ShaderView::EnableGlobalDarkWorld(bool enable, DarkWorldPriority priority)
{
    ChangeGlobalDarkWorldValue(enable ? 0 : 1, priority);
}

void ShaderView::ChangeGlobalDarkWorldValue(float value, DarkWorldPriority priority)
{
    if (!TakePriority(priority)) return;
    const bool isBright = Mathx::Approximately(value, 1);
    // A value of 0.3 gives 0.7; one that is nearly 1 gives exactly 0, so no trace of darkness
    // stays behind.
    const float darkness = isBright ? 0 : 1 - value;
    // Gives up the priority just taken, so a reset must first equal or outrank the present holder.
    if (isBright) currentDarkWorldPriority = NONE;
    ShaderGlobals::SetVector(worldScale, {darkness, darkness, 0, 0});
    ShaderGlobals::SetFloat(characterScale, darkness);
}

void ShaderView::ChangeGlobalDarkWorldAndSkyValue(float darkWorld, float darkSky, DarkWorldPriority priority)
{
    // Unlike the method above, this holds on to the priority even when both values are 1.
    if (TakePriority(priority)) ShaderGlobals::SetVector(worldScale, {1 - darkWorld, 1 - darkSky, 0, 0});
}

void ShaderView::ChangeGlobalDarkWorldCharValue(float darkChar, DarkWorldPriority priority)
{
    if (TakePriority(priority)) ShaderGlobals::SetFloat(characterScale, 1 - darkChar);
}

void ShaderView::SetDarkWorldAffectEntity(DarkWorldPriority priority, bool value)
{
    if (priority == SKILL) affectSkill = value;
    if (priority == BLINDNESS) affectBlindness = value;
    if (priority == TIMELINE) affectTimeline = value;
    RefreshAffectDarkWorldState();
}

void ShaderView::ResetDarkWorldAffectEntity()
{
    affectBlindness = affectTimeline = affectSkill = false;
    RefreshAffectDarkWorldState();
}

void ShaderView::RefreshAffectDarkWorldState()
{
    const auto write = [&](Material& material) { WriteDarkWorldState(material); };
    ForEachDrawnMaterial(write);
}

void ShaderView::WriteDarkWorldState(Material& material) const
{
    // One cause is enough for the main player; another model needs all three at once.
    const bool isDarkened =
        isMainPlayer ? affectBlindness || affectTimeline || affectSkill : affectBlindness && affectTimeline && affectSkill;
    material.SetFloat(ShaderConst::ID_DARK_CHARACTER_CTRL, isDarkened ? 1 : 0);
}

}
