/*
 * Builds a mesh in which a star is a quad without area: its four vertices share one position, and
 * the vertex colour carries what is needed to spread them. `CreateMesh` draws the scattered stars,
 * then those of the band, and sends both through `AddStar`, which appends to the same three
 * arrays. The mesh is touched after that, when the arrays are complete.
 */
#include "weather/effects/starry_asset.h"

#include "host/object/describe.h"
#include "host/render/mesh.h"
#include "host/scene/random.h"
#include "weather/weather_utils.h"

namespace Draxen::Weather
{

constexpr int MAX_STARS = 1'000'000;

static Vector3 RandomOnSphere()
{
    const float theta = 2 * Mathx::Pi * Random::Value();
    // The cosine of `phi` is drawn evenly, not the angle, or the stars would crowd at the poles. A
    // draw of 0.5 gives a quarter turn, so z = 0.
    const float phi = std::acos(2 * Random::Value() - 1);
    return {std::sin(theta) * std::sin(phi), std::cos(theta) * std::sin(phi), std::cos(phi)};
}

/// Near the great circle z = 0.
static Vector3 RandomOnBand(float falloff)
{
    const float angle = 2 * Mathx::Pi * Random::Value();
    const float away = WeatherUtils::NormalDist() * falloff;
    // The sign of `away` picks the pole and its size the share of the way there: 0.5 is halfway,
    // 45 degrees off the circle.
    return Vector3::Slerp({std::cos(angle), std::sin(angle), 0}, {0, 0, Mathx::Sign(away)}, std::abs(away));
}

Ref<Mesh> StarryAsset::CreateMesh(Ref<Mesh> mesh)
{
    // Checked before anything changes, so a throw leaves the mesh and `galaxyRotation` as they
    // were. A negative count adds no stars.
    if (starCount > MAX_STARS || galaxyStarCount > MAX_STARS) throw std::invalid_argument("too many stars");
    std::vector<Vector3> vertices;
    std::vector<Color> colors;
    std::vector<int> indices;
    for (int i = 0; i < starCount; ++i) AddStar(RandomOnSphere(), vertices, colors, indices);
    galaxyRotation = Quaternion::Euler(galaxyEulerAngles);
    for (int i = 0; i < galaxyStarCount; ++i) AddStar(galaxyRotation * RandomOnBand(galaxyFalloff), vertices, colors, indices);

    if (!mesh) mesh = New<Mesh>();
    mesh->name = "StarryMesh";
    mesh->Clear();
    mesh->SetVertices(vertices);
    mesh->SetTriangles(indices);
    mesh->SetColors(colors);
    return mesh;
}

void StarryAsset::AddStar(Vector3 pos, std::vector<Vector3>& vertices, std::vector<Color>& colors,
                          std::vector<int>& indices) const
{
    const float size = starMinSize + std::abs(WeatherUtils::NormalDist()) * (starMaxSize - starMinSize);
    const float phase = Random::Value();
    const int first = static_cast<int>(vertices.size());
    for (const Vector2 corner : {Vector2::Right, Vector2::Up, Vector2::Left, Vector2::Down}) {
        // Stars below the horizon are mirrored through the centre: (0.6, -0.8, 0) becomes (-0.6,
        // 0.8, 0).
        vertices.push_back(pos.y < 0 ? -pos : pos);
        colors.emplace_back(size, phase, corner.x, corner.y);
    }
    // Two triangles share the diagonal from right to left. The third star starts at vertex 8 and
    // adds 8, 9, 10 and 8, 10, 11.
    for (const int corner : {0, 1, 2, 0, 2, 3}) indices.push_back(first + corner);
}

void StarryAsset::Describe(TypeBuilder<StarryAsset>& t)
{
    t.Name("Draxen.Weather.StarryAsset").Base<DataAsset>();
    t.Saved("meshPath", &StarryAsset::meshPath);
    t.Saved("starCount", &StarryAsset::starCount);
    t.Saved("starMinSize", &StarryAsset::starMinSize);
    t.Saved("starMaxSize", &StarryAsset::starMaxSize);
    t.Saved("galaxyStarCount", &StarryAsset::galaxyStarCount);
    t.Saved("galaxyEulerAngles", &StarryAsset::galaxyEulerAngles);
    t.Saved("galaxyRotation", &StarryAsset::galaxyRotation);
    t.Saved("galaxyFalloff", &StarryAsset::galaxyFalloff);
}

static const Registered<StarryAsset> registered;

}
