#include "character/render/shader_view.h"

#include "app/const/shader_const.h"
#include "character/render/view/effect_materials.h"
#include "host/maths/values.h"
#include "host/render/materials/shader_globals.h"

#include <map>

namespace Draxen::Game
{

static const PropertyId worldScale = PropertyKey("_DarkWorldScale").id;  // x the world, y the sky
static const PropertyId characterScale = PropertyKey("_DarkCharacterScale").id;

struct Darkness {
    float world = 0, sky = 0, characters = 0;
};
static std::map<ShaderView::DarkWorldPriority, Darkness> darknesses;  // those that stand; the highest counts

static Darkness StrongestDarkness()
{
    return darknesses.empty() ? Darkness() : darknesses.rbegin()->second;
}

static void ShowDarkness()
{
    const Darkness shown = StrongestDarkness();
    ShaderView::currentDarkWorldPriority = darknesses.empty() ? ShaderView::NONE : darknesses.rbegin()->first;
    ShaderGlobals::SetVector(worldScale, {shown.world, shown.sky, 0, 0});
    ShaderGlobals::SetFloat(characterScale, shown.characters);
}

template <class F>
static void Darken(ShaderView::DarkWorldPriority priority, F change)
{
    if (priority < ShaderView::currentDarkWorldPriority && !darknesses.contains(priority)) return;
    change(darknesses.try_emplace(priority, StrongestDarkness()).first->second);  // some change only a part of it
    ShowDarkness();
}

static void Brighten(ShaderView::DarkWorldPriority priority)
{
    darknesses.erase(priority);
    ShowDarkness();
}

void ShaderView::EnableGlobalDarkWorld(bool enable, DarkWorldPriority priority)
{
    if (!enable) return Brighten(priority);
    Darken(priority, [](Darkness& darkness) { darkness = {1, 1, 1}; });
}

void ShaderView::ClearGlobalDarkWorld()
{
    darknesses.clear();
    ShowDarkness();
}

void ShaderView::ChangeGlobalDarkWorldValue(float value, DarkWorldPriority priority)
{
    if (Mathx::Approximately(value, 1)) return Brighten(priority);
    Darken(priority, [&](Darkness& darkness) { darkness = {1 - value, 1 - value, 1 - value}; });
}

void ShaderView::ChangeGlobalDarkWorldAndSkyValue(float darkWorld, float darkSky, DarkWorldPriority priority)
{
    Darken(priority, [&](Darkness& darkness) {
        darkness.world = 1 - darkWorld;
        darkness.sky = 1 - darkSky;
    });
}

void ShaderView::ChangeGlobalDarkWorldCharValue(float darkChar, DarkWorldPriority priority)
{
    Darken(priority, [&](Darkness& darkness) { darkness.characters = 1 - darkChar; });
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
    ForEachEffectMaterial(*this, write);
}

void ShaderView::WriteDarkWorldState(Material& material) const
{
    const bool isDarkened =
        isMainPlayer ? affectBlindness || affectTimeline || affectSkill : affectBlindness && affectTimeline && affectSkill;
    material.SetFloat(ShaderConst::ID_DARK_CHARACTER_CTRL, isDarkened ? 1 : 0);
}

}
