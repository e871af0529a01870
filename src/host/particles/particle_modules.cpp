/*
 * Describes the settings of a particle system to the host's type registry, and works out which
 * picture of a texture sheet a particle shows. Each Describe names its type and pairs every field
 * with a text through a member pointer. The registration at the end lists the types, so a new
 * settings type needs both a Describe and a place there. Only TextureSheet::Uv computes anything;
 * the particle renderer calls it for each living particle that it draws.
 */
#include "host/particles/particle_modules.h"

#include "host/object/describe.h"

#include <algorithm>

namespace host
{

void ParticleMain::Describe(TypeBuilder<ParticleMain>& t)
{
    t.Name("Host.ParticleMain");
    // The text and the member pointer are separate, so renaming a field leaves the described name
    // as it was until the text changes too.
    t.Saved("duration", &ParticleMain::duration);
    t.Saved("loop", &ParticleMain::loop);
    t.Saved("autoPlay", &ParticleMain::autoPlay);
    t.Saved("startLifetime", &ParticleMain::startLifetime);
    t.Saved("startSpeed", &ParticleMain::startSpeed);
    t.Saved("startSize", &ParticleMain::startSize);
    t.Saved("startSizeY", &ParticleMain::startSizeY);
    t.Saved("startSizeZ", &ParticleMain::startSizeZ);
    t.Saved("startSize3D", &ParticleMain::startSize3D);
    t.Saved("startRotation", &ParticleMain::startRotation);
    t.Saved("startRotationX", &ParticleMain::startRotationX);
    t.Saved("startRotationY", &ParticleMain::startRotationY);
    t.Saved("startRotation3D", &ParticleMain::startRotation3D);
    t.Saved("startColor", &ParticleMain::startColor);
    t.Saved("simulationSpeed", &ParticleMain::simulationSpeed);
    t.Saved("maxParticles", &ParticleMain::maxParticles);
    t.Saved("gravity", &ParticleMain::gravity);
    t.Saved("flipRotation", &ParticleMain::flipRotation);
    t.Saved("ringBufferMode", &ParticleMain::ringBufferMode);
    t.Saved("worldSpace", &ParticleMain::worldSpace);
}

void ParticleBurst::Describe(TypeBuilder<ParticleBurst>& t)
{
    t.Name("Host.ParticleBurst");
    t.Saved("time", &ParticleBurst::time);
    t.Saved("count", &ParticleBurst::count);
    t.Saved("cycles", &ParticleBurst::cycles);
    t.Saved("interval", &ParticleBurst::interval);
}

void ParticleEmission::Describe(TypeBuilder<ParticleEmission>& t)
{
    t.Name("Host.ParticleEmission");
    t.Saved("enabled", &ParticleEmission::enabled);
    // rateOverTimeMultiplier() has no entry, as it only reads the scale inside rateOverTime.
    t.Saved("rateOverTime", &ParticleEmission::rateOverTime);
    t.Saved("rateOverDistance", &ParticleEmission::rateOverDistance);
    t.Saved("bursts", &ParticleEmission::bursts);
}

void ParticleShape::Describe(TypeBuilder<ParticleShape>& t)
{
    t.Name("Host.ParticleShape");
    t.Saved("enabled", &ParticleShape::enabled);
    t.Saved("kind", &ParticleShape::kind);
    t.Saved("radius", &ParticleShape::radius);
    t.Saved("angle", &ParticleShape::angle);
    t.Saved("size", &ParticleShape::size);
    t.Saved("position", &ParticleShape::position);
    t.Saved("rotation", &ParticleShape::rotation);
}

void ColorOverLifetime::Describe(TypeBuilder<ColorOverLifetime>& t)
{
    t.Name("Host.ColorOverLifetime");
    t.Saved("enabled", &ColorOverLifetime::enabled);
    t.Saved("color", &ColorOverLifetime::color);
}

void VelocityOverLifetime::Describe(TypeBuilder<VelocityOverLifetime>& t)
{
    t.Name("Host.VelocityOverLifetime");
    t.Saved("enabled", &VelocityOverLifetime::enabled);
    t.Saved("x", &VelocityOverLifetime::x);
    t.Saved("y", &VelocityOverLifetime::y);
    t.Saved("z", &VelocityOverLifetime::z);
}

void SizeOverLifetime::Describe(TypeBuilder<SizeOverLifetime>& t)
{
    t.Name("Host.SizeOverLifetime");
    t.Saved("enabled", &SizeOverLifetime::enabled);
    t.Saved("size", &SizeOverLifetime::size);
}

void RotationOverLifetime::Describe(TypeBuilder<RotationOverLifetime>& t)
{
    t.Name("Host.RotationOverLifetime");
    t.Saved("enabled", &RotationOverLifetime::enabled);
    t.Saved("z", &RotationOverLifetime::z);
}

Vector4 TextureSheet::Uv(float age, float chance) const
{
    if (!enabled) return {0, 0, 1, 1};
    // Zero or negative counts act as 1, which keeps the divisions below defined.
    const int across = std::max(columns, 1), down = std::max(rows, 1);
    const float pictures = static_cast<float>(across) * static_cast<float>(down);
    // Age stops just short of 1, as Repeat would wrap a full 1 back to 0 and show the first
    // picture again at the very end. With 2 cycles, an age of 0.75 becomes 1.5 and wraps to 0.5.
    const float shown = frame.Evaluate(Mathx::Repeat(std::min(age, 0.9999f) * cycles, 1), chance) * pictures;
    // A frame value of 1 lands one past the last picture: 8 of 8, where the last number is 7.
    const int number = Mathx::ToInt(Mathx::Clamp(shown, 0, pictures - 1));
    const float width = 1 / static_cast<float>(across), height = 1 / static_cast<float>(down);
    // Numbers run along the rows from the top, while texture heights count from the bottom. With 4
    // columns and 2 rows, a frame value of 0.5 gives picture 4, the first of the second row: left
    // 0, bottom 0, right 0.25, top 0.5.
    const float left = static_cast<float>(number % across) * width, top = 1 - static_cast<float>(number / across) * height;
    return {left, top - height, left + width, top};
}

void TextureSheet::Describe(TypeBuilder<TextureSheet>& t)
{
    t.Name("Host.TextureSheet");
    t.Saved("enabled", &TextureSheet::enabled);
    t.Saved("columns", &TextureSheet::columns);
    t.Saved("rows", &TextureSheet::rows);
    t.Saved("frame", &TextureSheet::frame);
    t.Saved("cycles", &TextureSheet::cycles);
}

void ParticleTrails::Describe(TypeBuilder<ParticleTrails>& t)
{
    t.Name("Host.ParticleTrails");
    t.Saved("enabled", &ParticleTrails::enabled);
    t.Saved("seconds", &ParticleTrails::seconds);
    t.Saved("width", &ParticleTrails::width);
}

static const Registered<ParticleMain, ParticleBurst, ParticleEmission, ParticleShape, ColorOverLifetime, SizeOverLifetime,
                        RotationOverLifetime, VelocityOverLifetime, TextureSheet, ParticleTrails>
    registered;

}
