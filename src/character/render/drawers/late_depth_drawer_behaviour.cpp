/*
 * Re-records the depth draws of one renderer at a fixed interval instead of in every frame. A
 * refresh begins the pass, lets the virtual method record the draws, and hands its answer to the
 * end of the pass, which attaches or detaches the buffer. The cloud variant first sets its active
 * flag from the weather switches and then records like its base.
 */
#include "character/render/drawers/late_depth_drawer_behaviour.h"

#include "host/object/describe.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "weather/weather_context.h"

namespace Draxen::Game
{

static PassCache casterPasses("Caster");

void LateDepthDrawerBehaviour::OnEnable()
{
    renderer = gameObject().GetComponent<Renderer>();
    Refresh();
}

void LateDepthDrawerBehaviour::Update()
{
    tickPassed += Time::deltaTime;
    // With frames of 0.02 s the third one refreshes, at 0.06. The excess is dropped, so a long
    // frame causes one refresh and no catching up.
    if (tickPassed < tickInterval) return;
    tickPassed = 0;
    Refresh();
}

void LateDepthDrawerBehaviour::Refresh()
{
    if (renderer)
        RefreshMaterials(renderer->sharedMaterials());
    else
        pass.Release();
}

void LateDepthDrawerBehaviour::RefreshMaterials(const Materials& materials)
{
    // Without a world camera the recording and the end of the pass are both skipped.
    if (pass.Begin()) pass.End(RefreshCommandBuffer(materials));
}

bool LateDepthDrawerBehaviour::RefreshCommandBuffer(const Materials& materials)
{
    if (!active || !pass.IsSeen(renderer.Get())) return false;
    for (size_t slot = 0; slot < materials.size(); ++slot) {
        if (Material* material = materials[slot].Get())
            pass.Draw(renderer.Get(), material, static_cast<int>(slot), casterPasses.Find(*material));
    }
    return true;
}

bool CloudDepthDrawerBehaviour::RefreshCommandBuffer(const Materials& materials)
{
    // Overwritten at each recording, so a value set from outside doesn't last.
    active = Weather::WeatherContext::sunShaftOn && Weather::WeatherContext::cloudSunShaftOn;
    return LateDepthDrawerBehaviour::RefreshCommandBuffer(materials);
}

void LateDepthDrawerBehaviour::Describe(TypeBuilder<LateDepthDrawerBehaviour>& t)
{
    t.Name("Draxen.Game.LateDepthDrawerBehaviour").Base<Component>();
    t.Field("active", &LateDepthDrawerBehaviour::active);
}

void CloudDepthDrawerBehaviour::Describe(TypeBuilder<CloudDepthDrawerBehaviour>& t)
{
    t.Name("Draxen.Game.CloudDepthDrawerBehaviour").Base<LateDepthDrawerBehaviour>();
}

static const Registered<LateDepthDrawerBehaviour, CloudDepthDrawerBehaviour> registered;

}
