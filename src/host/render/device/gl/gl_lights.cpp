/*
 * Gathers the light of one view into the numbers that programs read, and tells for an object which
 * lamps touch it. Choose picks a main light, derives the sky colours, and has ChooseLamps cull,
 * sort and cut the lamps of the scene, which stay in `lamps`. LampsOn reads that list afterwards,
 * so it answers for the view of the latest Choose, and bit i of its result means entry i of the
 * lamp arrays in Values. A view whose main light leaves out layer 0 counts as a panel and takes
 * lamps only from under that light's root.
 */
#include "host/render/device/gl/gl_lights.h"

#include "host/render/camera.h"
#include "host/render/light.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/render_settings.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"

#include <algorithm>

namespace host
{

namespace
{

Vector4 Numbers(const Color& color)
{
    return {color.r, color.g, color.b, color.a};
}

/// The sun, or for a camera whose objects it doesn't reach, such as that of a portrait, the strongest light that does. The first
/// of the camera's layers speaks for all.
const Light* MainLight(const Camera* camera)
{
    const uint32_t layers = camera ? static_cast<uint32_t>(camera->cullingMask.value) : 0;
    // `layers & (~layers + 1)` keeps the lowest set bit: a mask of 6 gives 2. Without a camera, or
    // with an empty mask, it is 0 and any layer will do.
    const auto reaches = [first = layers & (~layers + 1)](const Light& light) {
        return light.type == LightType::Directional && light.IsActiveAndEnabled() &&
               (!first || static_cast<uint32_t>(light.cullingMask.value) & first);
    };
    const Light* best = RenderSettings::sun.Get();
    if (best && reaches(*best)) return best;
    best = nullptr;
    for (const Ref<Light>& light : Light::All()) {
        if (light && reaches(*light) && (!best || light->intensity > best->intensity)) best = light.Get();
    }
    return best;
}

/// What holds all lights of a portrait or another panel, wherever it stands: the sun, the lamps and the weather of the world
/// don't light it. Null for views of the world, whose lights reach layer 0.
const Transform* LightsOfPanel(const Light* mainLight)
{
    return mainLight && !mainLight->cullingMask.Contains(0) ? mainLight->transform().root() : nullptr;
}

/// The game lights its people from a side of its choice, but not those in panels, who have lights of their own.
Vector4 PeoplesSun(Vector3 toSun, bool isInWorld)
{
    static const PropertyKey direction("_CharacterLightDir");
    const Vector4 wanted = ShaderGlobals::values().GetVector(direction);
    const Vector3 toLight = Vector3{wanted.x, wanted.y, wanted.z}.Normalized();
    const bool isWanted = isInWorld && toLight != Vector3();
    const Vector3& way = isWanted ? toLight : toSun;
    return {way.x, way.y, way.z, isWanted ? 1.0f : 0.0f};
}

}

// The least range of 0.01 keeps the division by its square in Choose finite, at 10000 or less. No
// cosine is below -1, the edge given here, so it shuts out no direction.
GlLights::Lamp::Lamp(Vector3 place, float range, const Color& light)
    : place(place), range(std::max(range, 0.01f)), color(light.r, light.g, light.b, 1), way(0, 0, 0, -1)
{}

GlLights::Lamp::Lamp(const Light& light) : Lamp(light.transform().position(), light.range, light.color * light.intensity)
{
    layers = light.cullingMask;
    if (light.type != LightType::Spot) return;
    const auto cosine = [](float angle) { return std::cos(angle * 0.5f * Mathx::DegreesToRadians); };
    const Vector3 forward = light.transform().forward();
    // Angles of 60 and 40 degrees give an edge of 0.866, an inner cosine of 0.940 and a factor of
    // about 13.6. Taking the smaller angle keeps the inner cosine from falling below the edge;
    // where both are equal, the factor stops at 1000.
    const float edge = cosine(light.spotAngle), inner = cosine(std::min(light.innerSpotAngle, light.spotAngle));
    way = {forward.x, forward.y, forward.z, edge};
    color.w = 1 / std::max(inner - edge, 0.001f);
}

GlLights::Values GlLights::Choose(const Camera* camera, Vector3 eye)
{
    Values values;
    const Light* const light = MainLight(camera);
    const Transform* const panel = LightsOfPanel(light);
    if (light) {
        const Vector3 direction = light->transform().forward() * -1;
        values.toSun = {direction.x, direction.y, direction.z, light->shadowStrength};
        values.sunColor = Numbers(light->color * light->intensity);
        values.toPeoplesSun = PeoplesSun(direction, light == RenderSettings::sun.Get());
    } else if (camera) {  // it falls from where one looks
        // For a level camera this points up and back at 45 degrees. The fourth number, which is
        // the strength of the shadow where there is a light, is 0.
        const Vector3 direction = (camera->transform().up() - camera->transform().forward()).Normalized();
        values.toSun = values.toPeoplesSun = {direction.x, direction.y, direction.z, 0};
        values.sunColor = {1, 1, 1, 1};
    }
    const float intensity = RenderSettings::ambientIntensity;
    const bool isEven = RenderSettings::ambientMode == AmbientMode::Flat;
    values.skyLight = Numbers(RenderSettings::ambientSky * intensity);
    values.sideLight = isEven ? values.skyLight : Numbers(RenderSettings::ambientEquator * intensity);
    values.groundLight = isEven ? values.skyLight : Numbers(RenderSettings::ambientGround * intensity);
    // Replaces the three colours set above. In a panel, 0.25 from the sky becomes 0.175 from the
    // sides and 0.1 from the ground.
    if (RenderSettings::ambientMode == AmbientMode::Custom) {
        static const PropertyKey ofWeather("_AmbientColor");
        values.skyLight = panel ? Vector4{0.25f, 0.25f, 0.25f, 1} : ShaderGlobals::values().GetVector(ofWeather);
        values.sideLight = values.skyLight * 0.7f, values.groundLight = values.skyLight * 0.4f;
    }
    // Cleared even without a camera, so that LampsOn finds no lamps of an earlier view.
    lamps.clear();
    if (camera) ChooseLamps(*camera, eye, panel);
    for (size_t i = 0; i < lamps.size(); ++i) {
        const Lamp& lamp = lamps[i];
        values.lampPlaces[i] = {lamp.place.x, lamp.place.y, lamp.place.z, 1 / (lamp.range * lamp.range)};
        values.lampColors[i] = lamp.color, values.lampWays[i] = lamp.way;
    }
    return values;
}

void GlLights::ChooseLamps(const Camera& camera, Vector3 eye, const Transform* panel)
{
    const auto planes = camera.FrustumPlanes();
    const auto add = [&](const Lamp& lamp) {
        if ((lamp.layers & camera.cullingMask) && Camera::Sees(planes, Bounds{lamp.place, Vector3::One * lamp.range}))
            lamps.push_back(lamp);
    };
    for (const Ref<Light>& light : Light::All()) {
        const bool isLamp =
            light && (light->type == LightType::Point || light->type == LightType::Spot || light->type == LightType::FastPoint);
        if (isLamp && light->intensity > 0 && light->range > 0 && (!panel || light->transform().root() == panel))
            add(Lamp(*light));
    }
    // This lamp comes from shader values instead of a Light and keeps the default mask, which has
    // all layers. A first number of 9 in its reach means a range of 3; a negative one becomes 0
    // before the root is taken.
    if (!panel && ShaderGlobals::IsKeywordEnabled("_SKILLLIGHT_ON")) {
        static const PropertyKey color("_SkillLightColor"), reach("_SkillLightAtten"), place("_SkillLightPos");
        const PropertyValues& globals = ShaderGlobals::values();
        const Vector4 at = globals.GetVector(place), far = globals.GetVector(reach);  // the square of its range, and its strength
        add(Lamp({at.x, at.y, at.z}, std::sqrt(std::max(far.x, 0.0f)), globals.GetColor(color) * far.y));
    }
    // Sorted by the distance to the edge of a lamp's reach, not to the lamp: one 10 away with a
    // range of 8 scores 2 and comes before one 5 away with a range of 1, which scores 4. The cut
    // to MaxLamps then keeps Choose within the arrays of Values.
    std::ranges::stable_sort(lamps, {}, [eye](const Lamp& lamp) { return (lamp.place - eye).Length() - lamp.range; });
    if (lamps.size() > MaxLamps) lamps.erase(lamps.begin() + MaxLamps, lamps.end());
}

uint32_t GlLights::LampsOn(const Renderer* renderer) const
{
    if (lamps.empty()) return 0;
    const int layer = renderer ? renderer->gameObject().layer : 0;
    const Bounds bounds = renderer ? renderer->bounds() : Bounds();
    uint32_t bits = 0;
    for (size_t i = 0; i < lamps.size(); ++i) {
        const Lamp& lamp = lamps[i];
        const bool isNear = !renderer || bounds.SquaredDistance(lamp.place) < lamp.range * lamp.range;
        if (isNear && lamp.layers.Contains(layer)) bits |= 1u << i;
    }
    return bits;
}

}
