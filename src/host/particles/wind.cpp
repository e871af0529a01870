#include "host/particles/wind.h"

#include "host/object/describe.h"
#include "host/render/property_block.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "host/scene/scenes.h"
#include "host/scene/time.h"

namespace host
{

/// No more than a steady sway: the vectors swing one after the other, as far as the zone blows.
void Tree::ComputeWind()
{
    static constexpr const char* Properties[] = {
        "_ST_WindVector",      "_ST_WindGlobal",       "_ST_WindBranch",           "_ST_WindBranchTwitch",
        "_ST_WindBranchWhip",  "_ST_WindBranchAnchor", "_ST_WindBranchAdherences", "_ST_WindTurbulences",
        "_ST_WindLeaf1Ripple", "_ST_WindLeaf1Tumble",  "_ST_WindLeaf1Twitch",      "_ST_WindLeaf2Ripple",
        "_ST_WindLeaf2Tumble", "_ST_WindLeaf2Twitch",  "_ST_WindFrondRipple",      "_ST_WindAnimation"};
    const Ref<Renderer> renderer = gameObject().GetComponent<Renderer>();
    if (!renderer) return;
    ++evaluations;

    const Ref<WindZone> zone = wind ? FindFirst<WindZone>() : nullptr;
    const float strength = zone ? zone->strength : 0;
    const Vector3 direction = zone ? zone->transform().forward() : Vector3::Forward;
    PropertyBlock block;
    renderer->GetPropertyBlock(block);
    block.SetVector(Properties[0], {direction.x, direction.y, direction.z, strength});
    for (size_t i = 1; i < std::size(Properties); ++i) {
        const float phase = Time::time + static_cast<float>(i);
        block.SetVector(Properties[i], {phase, std::sin(phase) * strength, std::cos(phase) * strength, strength});
    }
    block.SetFloat("_WindEnabled", strength > 0 ? 1 : 0);
    renderer->SetPropertyBlock(&block);
}

void WindZone::Describe(TypeBuilder<WindZone>& t)
{
    t.Name("Host.WindZone").Base<Component>().RunsWhileEditing();
    t.Saved("strength", &WindZone::strength);
    t.Saved("turbulence", &WindZone::turbulence);
    t.Saved("pulseMagnitude", &WindZone::pulseMagnitude);
    t.Saved("pulseFrequency", &WindZone::pulseFrequency);
}

void WindAsset::Describe(TypeBuilder<WindAsset>& t)
{
    t.Name("Host.WindAsset").Base<Object>();
}

void Tree::Describe(TypeBuilder<Tree>& t)
{
    t.Name("Host.Tree").Base<Component>().RunsWhileEditing();
    t.Saved("wind", &Tree::wind);
}

static const Registered<WindZone, WindAsset, Tree> registered;

}
