/*
 * Turns a palette texture and a few measures into the vertices of a wheel, and tells the material
 * how to colour and turn them. InitMesh reads the colours, fits the widths to a full turn, then
 * shapes one cell outline per layer, which needs the fitted widths. BuildMesh stamps those
 * outlines for each sector and inner segment and may run again without a new InitMesh. After
 * InitMesh, filled `rings` mean that `layers` is ready too, and empty ones that there is nothing
 * to draw.
 */
#include "activities/palette/radial_pallets.h"

#include "core/game_log.h"
#include "host/device/screen_info.h"
#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/render/textures/texture.h"
#include "host/scene/game_object.h"
#include "host/scene/random.h"
#include "host/ui/canvas.h"
#include "host/ui/canvas_scaler.h"
#include "render/property_id.h"

namespace Draxen
{

namespace
{

constexpr float Pi = Mathx::Pi;
// Bounds the mesh: a segment of an inner ring costs 17 vertices, a sector 17 for each of its
// cells.
constexpr int MOST_SEGMENTS = 1024;  // of a ring

}

// A product of complex numbers, so the length of `v` is kept only if `direction` has length 1. (1,
// 0) turned by (0, 1) gives (0, 1).
Vector2 RadialPallets::Rotate(Vector2 v, Vector2 direction)
{
    return {v.x * direction.x - v.y * direction.y, v.x * direction.y + v.y * direction.x};
}

void RadialPallets::Init()
{
    resref = gameObject().InParents<CanvasScaler>(true)->referenceResolution;
}

void RadialPallets::InitMesh()
{
    // Cleared before the checks, so that a failed call leaves BuildMesh nothing to draw instead of
    // the previous wheel.
    rings.clear();
    // Width 2 gives one palette column, and SetStreamProperties divides by their count. The last
    // test leaves a layer beyond the rings: height 8 makes 4 + 2 = 6 layers, so at most 5 rings.
    if (!tex || !tex->isReadable() || tex->width() < 2 || std::ssize(ring) < INNER_LAYERS ||
        std::ssize(ring) >= tex->height() / 2 + INNER_LAYERS) {
        return GameLog::Error("RadialPallets {0} needs two inner rings and a readable palette with cells", name());
    }
    ReadPallet();
    if (!FitRings()) {
        // FitRings has already filled `rings` when it refuses.
        rings.clear();
        return GameLog::Error("RadialPallets {0} has segments without a width", name());
    }
    ShapeLayers();
}

// ---- Colours and shapes

void RadialPallets::ReadPallet()
{
    const int width = tex->width(), count = width / 2;
    const std::vector<Color32> pixels = tex->GetPixels32();
    const auto at = [&](int column, int row) { return Color(pixels[static_cast<size_t>(2 * column + row * width)]); };

    const int readColumns = (width + 1) / 2;
    // 0 stands for not found, so the search starts at column 1. With width 16 and columns 3 and 4
    // transparent, the first ring gets 3 colours and its empty entry, the second 8 - 4 = 4
    // entries.
    int firstGap = 0, lastGap = 0;
    for (int column = 1; column < readColumns && !lastGap; ++column) {
        const bool isGap = at(column, 0).a == 0;
        if (isGap && !firstGap) firstGap = column;
        if (!isGap && firstGap) lastGap = column - 1;
    }

    // Each inner ring has one empty entry: the first ring at its end, the second at its start.
    colorGroupList.assign(static_cast<size_t>(count + INNER_LAYERS), {});
    colorGroupList[0].resize(static_cast<size_t>(firstGap + 1));
    colorGroupList[1].resize(static_cast<size_t>(count - lastGap));
    for (int column = 0; column < readColumns; ++column) {
        if (column < firstGap) colorGroupList[0][static_cast<size_t>(column)] = at(column, 0);
        // Counting down from `count` reverses the order: of 8 columns, column 7 goes to entry 1
        // and column 5 to entry 3.
        if (column > lastGap) colorGroupList[1][static_cast<size_t>(count - column)] = at(column, 0);
    }

    for (int column = 0; column < count; ++column) {
        std::vector<Color>& cells = colorGroupList[static_cast<size_t>(column + INNER_LAYERS)];
        for (int cell = 0; cell < tex->height() / 2; ++cell) {
            const Color color = at(column, 2 * cell + 1);
            if (color.a == 0) continue;
            // Padding keeps each colour at its own index. Opaque cells 0 and 2 give three entries
            // with a default one between; transparent cells at the outer end add none.
            cells.resize(static_cast<size_t>(cell));
            cells.push_back(color);
        }
    }
}

/// Where a circle around the wheel's centre leaves the screen: at its right edge, or else at its top. The canvas may be hidden.
float RadialPallets::UpperEnd(float ringRadius) const
{
    const auto scaler = gameObject().InParents<CanvasScaler>(true);
    if (!scaler) return Pi;
    const auto onCanvas = [&](float x) {
        return scaler->transform().InverseTransformPoint(transform().TransformPoint({x, 0, 0})).XY();
    };
    // A negative `x` gives a negative arctangent, which the wrap lifts by Pi: for y = 3 and x =
    // -4, -0.64 becomes 2.50.
    const auto angleOf = [](float y, float x) { return Mathx::Repeat(std::atan(y / x), Pi); };
    const Vector2 screen{static_cast<float>(ScreenInfo::width), static_cast<float>(ScreenInfo::height)};
    // Dividing by the factor turns pixels into canvas units, in which the circle is measured too:
    // 1920 x 1080 at 1.5 gives a half size of 640 x 360.
    const Vector2 half = screen / scaler->FactorFor(screen) / 2, centre = onCanvas(0), fromCorner = centre - half;
    const float r = Vector2::Distance(onCanvas(ringRadius), centre);
    // Pythagoras gives the height where the circle meets the line of the right edge. It counts
    // only within the screen's height; otherwise the top is tried. A circle that reaches neither
    // gives Pi.
    if (r > std::abs(fromCorner.x)) {
        const float h = std::sqrt(r * r - fromCorner.x * fromCorner.x);
        if (std::abs(centre.y + h) < half.y) return angleOf(h, fromCorner.x);
    }
    return r > std::abs(fromCorner.y) ? angleOf(-fromCorner.y, std::sqrt(r * r - fromCorner.y * fromCorner.y)) : Pi;
}

/// The sectors and the last inner ring get a whole number of segments in a turn.
bool RadialPallets::FitRings()
{
    float r = radius;
    // One pass more than there are inner rings: the last is for the sectors and has height 0, so
    // `r` ends one gap.y beyond their start.
    for (size_t i = 0; i <= ring.size(); ++i) {
        const Vector2 segment = i < ring.size() ? ring[i] : Vector2{size.x, 0};
        // The angle that a width and its spacing take up at this radius. Rounding the count up
        // covers at least a full turn: 10 at radius 50 gives 0.1993, and 31.5 becomes 32 segments.
        const float arc = 2 * std::atan((segment.x + space.x) / r * 0.5f);
        rings.push_back({UpperEnd(r), arc, Mathx::ToInt(std::ceil(2 * Pi / arc))});
        r += segment.y + gap.y;
    }

    Ring &sectors = rings.back(), &lastInner = rings[ring.size() - 1];
    lastInner.segments = sectors.segments = Mathx::RoundToInt(2 * Pi / sectors.arc);
    lastInner.arc = sectors.arc = 2 * Pi / static_cast<float>(sectors.segments);
    // Tested before the widths are written, so a refusal leaves `size` and `ring` as they were.
    if (std::ranges::any_of(rings, [](const Ring& each) { return each.segments < 1 || each.segments > MOST_SEGMENTS; }))
        return false;

    // The arc formula solved for the width: 32 segments at radius 50 with spacing 1 give 50 *
    // 0.197 - 1 = 8.85. Fitting again from these widths finds the same count.
    const float widthPerRadius = std::tan(sectors.arc / 2) * 2;
    size.x = (r - gap.y) * widthPerRadius - space.x;
    ring.back().x = (r - ring.back().y - 2 * gap.y) * widthPerRadius - space.x;
    return true;
}

void RadialPallets::ShapeLayers()
{
    const Vector2 slope = Vector2{radius, size.x / 2}.Normalized();
    layers.clear();
    float r = radius;
    for (const Vector2 segment : ring) {
        layers.push_back(Skeleton(segment.x / 2, r, segment.y, slope));
        r += segment.y + gap.y;
    }
    const float sectorRadius = r;
    float heights = 0;
    while (layerCount() < tex->height() / 2 + INNER_LAYERS) {
        // The half width grows with the radius, so the sides stay on lines through the centre: 10
        // at radius 100 becomes 12 at 120.
        const Layer& cell = layers.emplace_back(Skeleton(r * (size.x / 2) / sectorRadius, r, size.y, slope));
        heights += cell.outer - cell.inner;
        r += size.y + space.y;
    }

    const Layer &first = layers[ring.size()], &last = layers.back();
    const auto cells = static_cast<float>(layers.size() - ring.size());
    material()->SetVector("_Ring"_id, {layers[1].inner, layers[1].outer, layers[2].inner, heights / cells});
    // The mean step from one cell to the next. Inner centres at 103, 133 and 163 and outer ones at
    // 117, 147 and 177 give (60 + 60) / 2 * 0.5 = 30.
    material()->SetFloat("_Range"_id, ((last.inner - first.inner) + (last.outer - first.outer)) / (cells - 1) * 0.5f);
    material()->SetTexture("_Pallet"_id, tex.Get());
}

RadialPallets::Layer RadialPallets::Skeleton(float halfWidth, float innerRadius, float height, Vector2 slope) const
{
    Layer layer;
    auto &inner = layer.points[0], &outer = layer.points[2];  // on the left

    // With inner radius 100, height 20 and rounding 3, the inner centres lie 103 below the wheel's
    // centre and the outer ones, one `side` further, 117.
    const float centreRadius = round + innerRadius;
    inner[0] = {-halfWidth, -innerRadius};
    inner[1] = {round / slope.x - halfWidth / innerRadius * centreRadius, -centreRadius};
    inner[2] = inner[1] + Vector2{-slope.x, slope.y} * round;
    inner[3] = inner[1] * (innerRadius / centreRadius);

    const Vector2 side = Vector2{halfWidth / innerRadius, 1} * (height - 2 * round);
    outer[1] = inner[1] - side;
    outer[2] = inner[2] - side;
    layer.inner = inner[1].Length();
    layer.outer = outer[1].Length();
    // The outer edge stands square to the line from the wheel's centre through the rounding's
    // centre. outer[0] is reached sideways from outer[3], so that point comes first.
    const Vector2 outwards = outer[1] / layer.outer;
    outer[3] = outer[1] + outwards * round;
    outer[0] = outer[3] + Vector2{outwards.y, -outwards.x} * (round / outer[2].Length() * (layer.outer + round));

    layer.boundary = (outer[1].x - outer[0].x) * 2;
    // Follows that edge on to the middle line, where it lies lower than at outer[3].
    layer.tailY = outer[3].y + outwards.x * outer[3].x / outwards.y;
    layer.tailV = round / outwards.y + 0.5f;

    for (const int left : {0, 2}) {
        for (int point = 0; point < 4; ++point) {
            const Vector2 place = layer.points[left][point];
            // Puts the rounding's centre at 0.5 and the outer left corner at u = 0; the right side
            // mirrors both.
            const Vector2 uv = (place - layer.points[left][1]) / layer.boundary + Vector2{0.5f, 0.5f};
            layer.points[left + 1][point] = {-place.x, place.y};
            layer.uvs[left][point] = uv;
            layer.uvs[left + 1][point] = {1 - uv.x, uv.y};
        }
    }
    return layer;
}

// ---- Vertices

void RadialPallets::BuildMesh(VertexStream& mesh)
{
    mesh.Clear();
    if (canvas()) canvas()->extraChannels |= TexCoord1 | Normal;
    if (rings.empty()) return;
    UiVertex cell{.color = {}, .tangent = {}};  // what all vertices of a cell share
    // Both methods share `cell` by reference: the inner rings start with the red and blue that the
    // last sector left, so the sectors come first.
    AddSectors(mesh, cell);
    AddInnerRings(mesh, cell);
    SetStreamProperties();
}

float RadialPallets::FirstAngle(const Ring& of) const
{
    // Every ring starts from the sectors' `upper`, one segment early. -Pi / 2 points straight
    // down, as the outlines hang.
    return -Pi / 2 - rings.back().upper - of.arc;
}

void RadialPallets::AddSectors(VertexStream& mesh, UiVertex& cell) const
{
    const Ring& sectors = rings.back();
    for (int sector = 0; sector < sectors.segments; ++sector) {
        const auto number = static_cast<float>(sector);
        // Drawn once per sector, so its cells share it, and anew at each rebuild.
        const float angle = FirstAngle(sectors) + number * sectors.arc, random = Random::Value();
        const Vector2 direction{std::cos(angle), std::sin(angle)};
        for (int i = INNER_LAYERS; i < layerCount(); ++i) {
            cell.color = Color32(Color{number / 255, 1, random});
            // Packs both numbers into one: sector 3, layer 2 gives 49. Values stay distinct while
            // `i` is at most 16, and multiples of 16 are left to the inner rings.
            cell.normal = direction.WithZ(static_cast<float>(16 * sector + i - 1));
            AddCell(mesh, cell, sector, i);
        }
    }
}

void RadialPallets::AddInnerRings(VertexStream& mesh, UiVertex& cell) const
{
    for (int i = 0; i < std::ssize(ring); ++i) {
        const Ring& inner = rings[static_cast<size_t>(i)];
        for (int segment = 0; segment < inner.segments; ++segment) {
            const float angle = FirstAngle(inner) + static_cast<float>(segment) * inner.arc;
            // The sign tells the first ring from the others: segment 3 gives 48 or -48. Segment 0
            // gives 0 in both, where green still differs.
            cell.normal = {std::cos(angle), std::sin(angle), static_cast<float>(16 * (i == 0 ? segment : -segment))};
            cell.color.g = i == 0 ? 0 : 127;
            AddCell(mesh, cell, segment, i);
            cell.color = Color32(Color{static_cast<float>(segment), 0, Random::Value()});  // the next one carries these
        }
    }
}

/// Four vertices at each corner and one in the middle of the outer edge. Their second coordinates are their places in the
/// custom square.
void RadialPallets::AddCell(VertexStream& mesh, UiVertex cell, int segment, int layerIndex) const
{
    // An index is corner * 4 + point, so 9 is the centre of the outer left rounding. The mirrored
    // corners list their points in another order to keep the same winding.
    static constexpr int quads[][4] = {
        {0, 3, 1, 2},  {4, 6, 5, 7},   {8, 10, 9, 11},  {12, 15, 13, 14},  // the corners
        {3, 7, 5, 1},  {6, 14, 13, 5}, {15, 11, 9, 13}, {10, 2, 1, 9},     // the bands between them
        {1, 5, 13, 9},                                                     // the middle
    };
    const Layer& layer = layers[static_cast<size_t>(layerIndex)];
    const auto row = static_cast<float>(segment), column = static_cast<float>(layerIndex);
    const bool isSector = layerIndex >= INNER_LAYERS;
    // As many layers as sectors, which makes a square: trim (4, 8) folds sectors 4 to 8 and layers
    // 2 to 6.
    const bool folds = isSector && row >= trim.x && row <= trim.y && column < trim.y - trim.x + 3;
    const Vector2 inSquare =
        folds ? Vector2{2.5f - column + tile.w, (trim.x + trim.y - 2 * row) / 2} * (tile.x + tile.z) : Vector2::Zero;
    const auto squareCorner = [&](int corner, int point) {
        const float outside = (tile.x + tile.y) / 2, inside = (tile.x - tile.y) / 2;
        const Vector2 offset{point == 1 || point == 2 ? inside : outside, point % 2 == 0 ? outside : inside};
        // The square is a quarter turn from the outline: outwards, which is down there, becomes -x
        // here, and left becomes +y.
        return isSector ? Vector2{corner > 1 ? -offset.x : offset.x, corner % 2 == 1 ? -offset.y : offset.y} : Vector2::Zero;
    };
    const auto add = [&](Vector2 place, bool isOpaque, Vector2 uv, Vector2 folded) {
        // Stored around the cell's own pivot, whose height goes into z so that the distance from
        // the wheel's centre is not lost.
        cell.position = (place - layer.pivot()).WithZ(layer.pivot().y);
        cell.color.a = isOpaque ? 255 : 0;
        cell.uv0 = {uv.x, uv.y};
        cell.uv1 = {inSquare.x + folded.x, inSquare.y + folded.y};
        mesh.AddVertex(cell);
    };

    const int first = mesh.count();
    for (int corner = 0; corner < 4; ++corner) {
        for (int point = 0; point < 4; ++point)
            add(layer.points[corner][point], point % 2 == 0, layer.uvs[corner][point], squareCorner(corner, point));
    }
    add({0, layer.tailY}, false, {0.5f, layer.tailV}, {squareCorner(1, 3).x, 0});

    for (const auto& [a, b, c, d] : quads) {
        mesh.AddTriangle(first + a, first + b, first + c);
        mesh.AddTriangle(first + a, first + c, first + d);
    }
    mesh.AddTriangle(first + 11, first + 15, first + 16);
}

void RadialPallets::SetStreamProperties()
{
    const auto count = static_cast<float>(columns());
    std::vector<Vector4> cycle;
    for (size_t i = 0; i < rings.size(); ++i) {
        const float colors =
            i < ring.size() && i < colorGroupList.size() ? static_cast<float>(colorGroupList[i].size()) / count : 1;
        const float arc = i + 1 == ring.size() ? -rings[i].arc : rings[i].arc;  // the last inner ring turns the other way
        cycle.push_back({static_cast<float>(rings[i].segments) / count, colors, rings[i].upper - rings.back().upper, arc});
    }
    material()->SetFloat("_Boundary"_id, layers.back().boundary);
    material()->SetVectorArray("_Cycle"_id, cycle);
    // The share of a turn that one pass through the palette takes: 16 columns over 64 sectors give
    // 0.25.
    material()->SetFloat("_Portion"_id, rings.back().arc * count / Pi * 0.5f);
}

void RadialPallets::Describe(TypeBuilder<RadialPallets>& t)
{
    t.Name("RadialPallets").Base<Graphic>();
    t.Saved<Access::None>("tex", &RadialPallets::tex);
    t.Saved<Access::None>("radius", &RadialPallets::radius);
    t.Saved<Access::None>("size", &RadialPallets::size);
    t.Saved<Access::None>("space", &RadialPallets::space);
    t.Saved<Access::None>("round", &RadialPallets::round);
    t.Saved<Access::None>("ring", &RadialPallets::ring);
    t.Saved<Access::None>("gap", &RadialPallets::gap);
    t.Saved<Access::None>("tile", &RadialPallets::tile);
    t.Saved<Access::None>("trim", &RadialPallets::trim);
}

static const Registered<RadialPallets> registered;

}
