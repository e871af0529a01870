/*
 * Names the fields of the flock settings and of the baked animation for the type system, which
 * saves them under these strings. A string has to stay as it is when its member is renamed, or
 * data saved earlier no longer finds it.
 */
#include "world/boids/boids_settings.h"

#include "host/object/describe.h"

namespace Draxen::Boids
{

void BoidsSettings::Describe(TypeBuilder<BoidsSettings>& t)
{
    t.Name("Draxen.Boids.BoidsSettings");
    t.Saved("cellSize", &BoidsSettings::cellSize);
    t.Saved("separationWeight", &BoidsSettings::separationWeight);
    t.Saved("alignmentWeight", &BoidsSettings::alignmentWeight);
    t.Saved("targetWeight", &BoidsSettings::targetWeight);
    t.Saved("targetSize", &BoidsSettings::targetSize);
    t.Saved("turnSpeed", &BoidsSettings::turnSpeed);
    t.Saved("speed", &BoidsSettings::speed);
    t.Saved("size", &BoidsSettings::size);
}

void BoidsAnimation::Describe(TypeBuilder<BoidsAnimation>& t)
{
    t.Name("Draxen.Boids.BoidsAnimation").Base<DataAsset>();
    t.Saved("frames", &BoidsAnimation::frames);
    t.Saved("boneBlend", &BoidsAnimation::boneBlend);
    t.Saved("boneCount", &BoidsAnimation::boneCount);
    t.Saved("aniTex", &BoidsAnimation::aniTex);
}

// Nothing reads it; constructing it is what registers both types.
static const Registered<BoidsSettings, BoidsAnimation> registered;

}
