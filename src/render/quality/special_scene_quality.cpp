/*
 * Sets the global per-pixel light count when the component starts and zeroes it on destruction,
 * unless a different, later-started instance is still there.
 */
#include "render/quality/special_scene_quality.h"

#include "host/object/describe.h"
#include "host/render/quality_settings.h"

namespace Draxen::Quality
{

void SpecialSceneQuality::Start()
{
    latest = this;
    QualitySettings::pixelLightCount = pixelLightCount;
}

void SpecialSceneQuality::OnDestroy()
{
    // If A starts and then B, destroying A leaves B's count in place.
    const bool isNextThere = latest && latest.Get() != this;
    if (!isNextThere) QualitySettings::pixelLightCount = 0;
}

void SpecialSceneQuality::Describe(TypeBuilder<SpecialSceneQuality>& t)
{
    t.Name("Draxen.Quality.SpecialSceneQuality").Base<Component>();
    t.Saved("pixelLightCount", &SpecialSceneQuality::pixelLightCount);
}

static const Registered<SpecialSceneQuality> registered;

}
