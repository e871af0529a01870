/*
 * Draws a lens flare in immediate mode after the camera has rendered. For each picture
 * OnPostRender updates the flicker, moves fadeScale by a visibility test and then draws, in this
 * order because drawing reads both finalIntensity and fadeScale. DrawFlare finds the light's place
 * in camera space and one strength from brightness, visibility and fog. DrawElement makes a square
 * of each element, with its image cut from the texture by the asset's layout. The strength can
 * change an element's size as well as its colour; the flicker touches the colour alone.
 */
#include "weather/effects/lens_flare.h"

#include "host/object/describe.h"
#include "host/physics/collision_scene.h"
#include "host/render/camera.h"
#include "host/render/immediate.h"
#include "host/render/light.h"
#include "host/render/materials/material.h"
#include "host/render/render_settings.h"
#include "host/render/textures/texture.h"
#include "host/scene/random.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "weather/weather_const.h"
#include "weather/weather_system.h"
#include "weather/weather_utils.h"

#include <algorithm>

namespace Draxen::Weather
{

void LensFlare::OnPostRender()
{
    if (!flare) return;
    const WeatherContext& context = WeatherSystem::context();
    // Comes before the test for camera and light, so lastCamPos and the flicker keep up while
    // nothing can be drawn.
    IntensityAdjust(context.cameraPos);
    if (!context.camera || !context.light) return;

    // A step for each picture, not for each second: the default fadeSpeed of 10 gives 0.1, so a
    // light that disappears takes ten pictures to fade out.
    const float step = fadeSpeed * 0.01f;
    fadeScale = Mathx::Clamp01(fadeScale + (IsLightVisible(context) ? step : -step));
    DrawFlare(context);
}

void LensFlare::OnDestroy()
{
    WeatherUtils::DestroyObject(flareMat);
}

void LensFlare::IntensityAdjust(Vector3 cameraPos)
{
    // The exchange stores the new position and yields the old one. Once the camera rests, the
    // intensity jumps back to its set value without easing.
    if (std::exchange(lastCamPos, cameraPos) == cameraPos)
        finalIntensity = intensity;
    else
        Flicker();
}

/// Three seconds of dipping and recovering, then a steady moment.
void LensFlare::Flicker()
{
    if (!continuous) {
        finalIntensity += intensityCorrection * Time::deltaTime;
        if (Time::time > intensityUpdateTime) {
            // A rate per second that holds for a quarter of a second, so the factor 4 makes it
            // cover the whole difference. Rising from 0.7 it is 4 * 0.3 = 1.2, which adds 0.3 and
            // ends near 1; a dip takes off about 0.5 at most.
            intensityCorrection = 4 * (ascent ? 1 - finalIntensity : Random::Range(-0.5f, 0.0f));
            ascent = !ascent;
            intensityUpdateTime = Time::time + 0.25f;
        }
    }
    if (Time::time <= nextUpdateTime) return;
    if (continuous) {
        intensityCorrection = 0;
        finalIntensity = intensity;
    }
    // `continuous` still names the phase that ends here: 3 seconds of flicker follow a steady
    // phase, 0.8 steady seconds follow a flicker. It may be turned over only after this.
    nextUpdateTime = Time::time + (continuous ? 3 : 0.8f);
    continuous = !continuous;
}

Vector3 LensFlare::LightDir(const WeatherContext& context) const
{
    return useCustomDir ? customDir : context.lightDir;
}

bool LensFlare::IsLightVisible(const WeatherContext& context) const
{
    const Vector3 toLight = directional ? -LightDir(context) : context.light->transform().position() - context.cameraPos;
    const Vector3 seen = context.camera->WorldToViewportPoint(context.cameraPos + toLight);
    const bool inView = seen.x > 0 && seen.x < 1 && seen.y > 0 && seen.y < 1 && (directional || seen.z < context.camera->farClip);
    RayHit hit;
    // Cast only if the light is in view. The ray ends at a light with a position, so that things
    // behind it don't hide it. The mask is inverted because ignoreLayer names the layers to leave
    // out.
    return inView && !CollisionScene::CastRay(Ray(context.cameraPos, toLight), hit, directional ? 10000 : toLight.Length(),
                                              ~static_cast<uint32_t>(ignoreLayer.value));
}

void LensFlare::DrawFlare(const WeatherContext& context)
{
    if (!flareMat) flareMat = New<Material>(LightFlare::shader().Get());
    if (flare->FlareTexture) flareMat->SetTexture(Ids::FLARE_TEX, flare->FlareTexture.Get());

    const Camera& camera = *context.camera;
    // A directional light has no position, so a short vector towards it stands in, turned without
    // the camera's own position.
    const Vector3 source = directional ? camera.worldToCamera().TransformVector(-LightDir(context) * (2 * camera.nearClip))
                                       : camera.worldToCamera().TransformPoint(context.light->transform().position());
    // Squared in the exponent below, so the sign of the depth doesn't matter. A density of 0.01 at
    // depth 50 gives 0.5, and exp(-0.25) leaves about 0.78.
    const float fog = flare->useFog && RenderSettings::fog ? RenderSettings::fogDensity * source.z : 0;
    const float strength = brightness * fadeScale * std::exp(-fog * fog);

    flareMat->SetPass(0);
    Immediate::PushMatrix();
    Immediate::SetModel(camera.cameraToWorld());
    Immediate::Begin(Immediate::Quads);
    for (const FlareElement& element : flare->FlareElements) DrawElement(element, source, strength);
    Immediate::End();
    Immediate::PopMatrix();
}

/// `corner` leads from the centre to one corner; the others follow by quarter turns.
static void DrawSquare(Vector2 corner, Vector3 center, Vector2 uv0, Vector2 uv1, const Color& color)
{
    const auto vertex = [center](float u, float v, float x, float y) {
        Immediate::TexCoord({u, v, 0});
        Immediate::Vertex(center + Vector3{x, y, 0});
    };
    Immediate::Color(color);
    // The corners go round in a ring, as a quad needs: a `corner` of (1, 1) gives (-1, -1), (1,
    // -1), (1, 1) and (-1, 1).
    vertex(uv1.x, uv0.y, -corner.x, -corner.y);
    vertex(uv0.x, uv0.y, corner.y, -corner.x);
    vertex(uv0.x, uv1.y, corner.x, corner.y);
    vertex(uv1.x, uv1.y, -corner.y, corner.x);
}

void LensFlare::DrawElement(const FlareElement& element, Vector3 source, float strength) const
{
    // Growing with depth cancels the perspective: a size of 0.5 gives 0.5 at depth 100 and 1 at
    // depth 200, which look equally big.
    const float halfSize = source.z * element.size * (element.zoom ? strength : 1) * 0.01f;
    // 1.4 is about the length of (1, 1), so a rotated square is as big as an upright one.
    const Vector2 corner = element.rotate ? source.XY().Normalized() * (1.4f * halfSize) : Vector2::One * halfSize;
    const Vector3 center = (source.XY() * (1 - element.position)).WithZ(source.z);

    const Texture* texture = flare->FlareTexture.Get();
    const Vector2 halfTexel = texture ? Vector2{0.5f / texture->width(), 0.5f / texture->height()} : Vector2::Zero;
    const auto [uv0, uv1] = CalculateFlareGetUVCoords(flare->TextureLayout, element.imageIndex, halfTexel);

    Color tint = element.useTintColor ? element.color * color : element.color;
    // An untinted element dims with the strength whatever its `fade` says. The strength goes in as
    // gamma because Linear() below undoes that.
    if (element.fade || !element.useTintColor) tint = tint * Color(strength, strength, strength).Gamma().r;
    DrawSquare(corner, center, {uv0.x, 1 - uv0.y}, {uv1.x, 1 - uv1.y}, tint.Linear() * (finalIntensity * color.a));
}

/// Of a grid with so many columns that begins at `origin`.
static Rect Cell(Vector2 origin, Vector2 size, int columns, int index)
{
    return {origin.x + size.x * static_cast<float>(index % columns), origin.y + size.y * static_cast<float>(index / columns),
            size.x, size.y};
}

static Rect ImageOf(FlareType layout, int index)
{
    constexpr Rect upperHalf{0, 0, 1, 0.5f};
    if (layout == FlareType::_1Large4Small) return index < 1 ? upperHalf : Cell({0, 0.5f}, {0.5f, 0.25f}, 2, index - 1);
    if (layout == FlareType::_1Laege2Medium8Small) {
        if (index < 1) return upperHalf;
        // Two medium images fill the lower left in one column, eight small ones the lower right in
        // two. Index 10 is cell 7, in column 1 of row 3, at (0.75, 0.875).
        return index < 3 ? Cell({0, 0.5f}, {0.5f, 0.25f}, 1, index - 1) : Cell({0.5f, 0.5f}, {0.25f, 0.125f}, 2, index - 3);
    }
    // The grids follow one another in the enum, so the value less one is the number of cells on a
    // side: _1Texture is 2 and gives 1, _4x4Grid is 5 and gives 4.
    const int side = static_cast<int>(std::clamp(layout, FlareType::_1Texture, FlareType::_4x4Grid)) - 1;
    return Cell({0, 0}, Vector2::One / static_cast<float>(side), side, index);
}

std::pair<Vector2, Vector2> LensFlare::CalculateFlareGetUVCoords(FlareType layout, int imageIndex, Vector2 pixOffset)
{
    const Rect image = ImageOf(layout, imageIndex);
    const bool startsAtEdge = layout == FlareType::_1Laege2Medium8Small && imageIndex < 3;
    return {startsAtEdge ? image.position() : image.position() + pixOffset, image.position() + image.size() - pixOffset};
}

void FlareElement::Describe(TypeBuilder<FlareElement>& t)
{
    t.Name("Draxen.Weather.FlareElement");
    t.Saved("imageIndex", &FlareElement::imageIndex);
    t.Saved("position", &FlareElement::position);
    t.Saved("size", &FlareElement::size);
    t.Saved("color", &FlareElement::color);
    t.Saved("useTintColor", &FlareElement::useTintColor);
    t.Saved("rotate", &FlareElement::rotate);
    t.Saved("zoom", &FlareElement::zoom);
    t.Saved("fade", &FlareElement::fade);
}

void FlareAsset::Describe(TypeBuilder<FlareAsset>& t)
{
    t.Name("Draxen.Weather.FlareAsset").Base<DataAsset>();
    t.Saved("FlareTexture", &FlareAsset::FlareTexture);
    t.Saved("TextureLayout", &FlareAsset::TextureLayout);
    t.Saved("FlareElements", &FlareAsset::FlareElements);
    t.Saved("useFog", &FlareAsset::useFog);
}

void LensFlare::Describe(TypeBuilder<LensFlare>& t)
{
    t.Name("Draxen.Weather.LensFlare").Base<Component>();
    t.Saved("flare", &LensFlare::flare);
    t.Saved("color", &LensFlare::color);
    t.Saved("brightness", &LensFlare::brightness);
    t.Saved("fadeSpeed", &LensFlare::fadeSpeed);
    t.Saved("intensity", &LensFlare::intensity);
    t.Saved("ignoreLayer", &LensFlare::ignoreLayer);
    t.Saved("directional", &LensFlare::directional);
}

static const Registered<FlareElement, FlareAsset, LensFlare> registered;

}
