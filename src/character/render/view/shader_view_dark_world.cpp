#include "character/render/shader_view.h"

#include "app/const/shader_const.h"
#include "character/render/view/transparent_copies.h"
#include "host/maths/values.h"
#include "host/render/materials/shader_globals.h"

namespace Draxen::Game
{

static const PropertyId worldScale = PropertyKey("_DarkWorldScale").id;  // x the world, y the sky
static const PropertyId characterScale = PropertyKey("_DarkCharacterScale").id;

static void SetDarkness(float darkness)
{
    ShaderGlobals::SetVector(worldScale, {darkness, darkness, 0, 0});
    ShaderGlobals::SetFloat(characterScale, darkness);
}

void ShaderView::EnableGlobalDarkWorld(bool enable, DarkWorldPriority priority)
{
    if (priority < currentDarkWorldPriority) return;
    currentDarkWorldPriority = enable ? priority : NONE;
    SetDarkness(enable ? 1 : 0);
}

void ShaderView::ChangeGlobalDarkWorldValue(float value, DarkWorldPriority priority)
{
    if (priority < currentDarkWorldPriority) return;
    const bool isBright = Mathx::Approximately(value, 1);
    currentDarkWorldPriority = isBright ? NONE : priority;
    SetDarkness(isBright ? 0 : 1 - value);
}

void ShaderView::ChangeGlobalDarkWorldAndSkyValue(float darkWorld, float darkSky, DarkWorldPriority priority)
{
    if (priority < currentDarkWorldPriority) return;
    currentDarkWorldPriority = priority;
    ShaderGlobals::SetVector(worldScale, {1 - darkWorld, 1 - darkSky, 0, 0});
}

void ShaderView::ChangeGlobalDarkWorldCharValue(float darkChar, DarkWorldPriority priority)
{
    if (priority < currentDarkWorldPriority) return;
    currentDarkWorldPriority = priority;
    ShaderGlobals::SetFloat(characterScale, 1 - darkChar);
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
    ForEachInstance(write);
    ForEachTransparentCopy(*this, write);
}

void ShaderView::WriteDarkWorldState(Material& material) const
{
    const bool isDarkened =
        isMainPlayer ? affectBlindness || affectTimeline || affectSkill : affectBlindness && affectTimeline && affectSkill;
    material.SetFloat(ShaderConst::ID_DARK_CHARACTER_CTRL, isDarkened ? 1 : 0);
}

}
