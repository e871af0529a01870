/*
 * Draws flat ribbons, either through given points or along the way an object has moved. Both kinds
 * end in AddBand, which takes points in world space, measures them, and lets a Weaver lay pairs of
 * vertices and join them into triangles. Lines hand over their stored positions, closed and moved
 * into the world first. Trails record points in Follow, from a hook before rendering, and Emit
 * cuts them into separate bands wherever emission paused.
 */
#include "host/particles/line_renderers.h"

#include "host/object/describe.h"
#include "host/object/lent.h"
#include "host/scene/frame_loop.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "host/ui/vertex_stream.h"

#include <algorithm>
#include <ranges>

namespace host
{

void BandRenderer::SetWidths(float start, float end)
{
    // Both widths arrive with the multiplier already applied, as startWidth() and endWidth()
    // return them, so it goes back to 1. With a multiplier of 2 over a flat curve of 1,
    // SetStartWidth(4) gives a curve from 4 to 2; keeping the 2 would double both.
    widthMultiplier = 1;
    widthCurve = AnimationCurve::Linear(0, start, 1, end);
}

void BandRenderer::SetColors(const Color& start, const Color& end)
{
    colorGradient.colorKeys = {{start, 0}, {end, 1}};
    colorGradient.alphaKeys = {{start.a, 0}, {end.a, 1}};
}

/// Adds two vertices across the ribbon for each place on it, and joins them with those before.
struct BandRenderer::Weaver {
    const BandRenderer& band;
    VertexStream& stream;
    bool isBegun = false;

    void Cross(Vector3 place, Vector3 side, Vector3 facing, float part, float share = 1)
    {
        const Vector3 reach = side * (band.widthCurve.Evaluate(part) * band.widthMultiplier / 2 * share);
        UiVertex vertex;
        vertex.color = Color32(band.colorGradient.Evaluate(part));
        vertex.normal = facing.Normalized();
        for (const float edge : {0.0f, 1.0f}) {
            vertex.position = place + reach * (1 - 2 * edge);
            vertex.uv0 = {part, edge, 0, 0};
            stream.AddVertex(vertex);
        }
        // The first pair has none before it to join. From the second on, the newest four vertices
        // are the two sides of the pair before and the two of this one.
        if (!std::exchange(isBegun, true)) return;
        const int last = stream.count() - 1;
        stream.AddTriangle(last - 3, last - 1, last - 2);
        stream.AddTriangle(last - 2, last - 1, last);
    }

    /// Half a disc before the start, or behind the end: `outwards` leads there.
    void Cap(Vector3 place, Vector3 side, Vector3 facing, Vector3 outwards, float part)
    {
        const float radius = band.widthCurve.Evaluate(part) * band.widthMultiplier / 2;
        const int count = std::clamp(band.numCapVertices, 0, MostRoundings);
        for (int i = 0; i < count; ++i) {
            // Start caps go from the tip inwards, end caps out to the tip, so that pairs follow
            // each other along the ribbon. A count of 2 gives 0 and 45 degrees: no width at a full
            // radius out, then 0.71 of both. The full-width pair is left to AddBand.
            const int step = part > 0 ? count - 1 - i : i;
            const float angle = static_cast<float>(step) / static_cast<float>(count) * Mathx::Pi / 2;
            Cross(place + outwards * (radius * std::cos(angle)), side, facing, part, std::sin(angle));
        }
    }
};

void BandRenderer::AddBand(std::span<const Vector3> points, const Matrix4& view, VertexStream& stream) const
{
    if (points.size() < 2) return;
    const Matrix4 viewer = view.Inverse();
    float length = 0;
    for (size_t i = 1; i < points.size(); ++i) length += Vector3::Distance(points[i - 1], points[i]);
    // Also turns away a length that is not a number; `part` below divides by it.
    if (!(length > 0)) return;

    const bool isClosed = points.front() == points.back();
    const int corners = std::clamp(numCornerVertices, 0, MostRoundings);
    Weaver weaver{*this, stream};
    float passed = 0;
    Vector3 side;
    for (size_t i = 0; i < points.size(); ++i) {
        const Vector3 point = points[i], before = points[i ? i - 1 : 0], after = points[std::min(i + 1, points.size() - 1)];
        passed += Vector3::Distance(before, point);
        const float part = passed / length;
        const Vector3 facing = alignment == LineAlignment::View ? viewer.position() - point : transform().forward();
        const auto turnTo = [&](Vector3 along) {
            const Vector3 across = Vector3::Cross(along, facing).Normalized();
            if (across != Vector3::Zero) side = !corners && Vector3::Dot(across, side) < 0 ? -across : across;  // untwisted
        };
        const bool isFirst = i == 0, isLast = i + 1 == points.size();
        if (corners && !isFirst && !isLast) {  // rounded: from across the last piece to across the next
            turnTo(point - before);
            const Vector3 from = side;
            turnTo(after - point);
            // With 2 corner vertices the shares are 0, 1/3, 2/3 and 1, so four pairs at one point
            // fan out around the bend.
            for (int k = 0; k <= corners + 1; ++k) {
                const float share = static_cast<float>(k) / static_cast<float>(corners + 1);
                weaver.Cross(point, Vector3::Lerp(from, side, share).Normalized(), facing, part);
            }
            continue;
        }
        // Without rounding, a middle point takes its direction from neighbour to neighbour. At the
        // ends, `before` or `after` is the point itself, which leaves the one adjoining piece.
        turnTo(after - before);
        if (isFirst && !isClosed) weaver.Cap(point, side, facing, (point - after).Normalized(), 0);
        weaver.Cross(point, side, facing, part);
        if (isLast && !isClosed) weaver.Cap(point, side, facing, (point - before).Normalized(), 1);
    }
}

template <class T>
void BandRenderer::DescribeBand(TypeBuilder<T>& t)
{
    t.Saved("widthMultiplier", &BandRenderer::widthMultiplier);
    t.Saved("widthCurve", &BandRenderer::widthCurve);
    t.Saved("colorGradient", &BandRenderer::colorGradient);
    t.Saved("alignment", &BandRenderer::alignment);
    t.Saved("numCornerVertices", &BandRenderer::numCornerVertices);
    t.Saved("numCapVertices", &BandRenderer::numCapVertices);
    t.Property("startWidth", &BandRenderer::startWidth, &BandRenderer::SetStartWidth);
    t.Property("endWidth", &BandRenderer::endWidth, &BandRenderer::SetEndWidth);
}

void LineRenderer::SetPositionCount(int count)
{
    constexpr int MostPositions = 1'000'000;
    if (count > MostPositions) throw std::out_of_range("a line can't have " + std::to_string(count) + " positions");
    positions_.resize(static_cast<size_t>(std::max(count, 0)));
}

void LineRenderer::SetPositions(std::span<const Vector3> positions)
{
    // Positions beyond the count are dropped and missing ones leave the old values, so the count
    // has to be set first.
    std::copy_n(positions.begin(), std::min(positions.size(), positions_.size()), positions_.begin());
}

Bounds LineRenderer::bounds() const
{
    if (positions_.empty()) return Renderer::bounds();
    Bounds all{positions_.front(), {}};
    for (const Vector3& position : positions_) all.Include(position);
    all.Expand(std::max(startWidth(), endWidth()));
    return useWorldSpace ? all : all.Placed(localToWorldMatrix());
}

void LineRenderer::Emit(const Matrix4& view, const Matrix4&, VertexStream& stream) const
{
    const Lent<std::vector<Vector3>> points;
    *points = positions_;
    // Closing before the transform gives both copies the same result, so AddBand finds them equal
    // and leaves out the caps. A single looped point has no length and draws nothing.
    if (loop && !points->empty()) points->push_back(points->front());
    if (!useWorldSpace) {
        for (Vector3& point : *points) point = localToWorldMatrix().TransformPoint(point);
    }
    AddBand(*points, view, stream);
}

void LineRenderer::Describe(TypeBuilder<LineRenderer>& t)
{
    t.Name("Host.LineRenderer").Base<Renderer>().RunsWhileEditing();
    DescribeBand(t);
    t.Saved("useWorldSpace", &LineRenderer::useWorldSpace);
    t.Saved("loop", &LineRenderer::loop);
    t.Saved<Access::None>("positions", &LineRenderer::positions_);
    t.Property("positionCount", &LineRenderer::positionCount, &LineRenderer::SetPositionCount);
    t.Method("SetPosition", &LineRenderer::SetPosition);
}

// ---- trails

void TrailRenderer::OnEnable()
{
    Renderer::OnEnable();
    all.push_back(this);
}

void TrailRenderer::OnDisable()
{
    std::erase(all, this);
    // Without its points, a trail enabled again elsewhere doesn't stretch a band from where it was
    // switched off.
    points.clear();
    Renderer::OnDisable();
}

void TrailRenderer::Clear()
{
    points.clear();
    ++clears;
}

void TrailRenderer::UpdateAll()
{
    for (TrailRenderer* const trail : all) trail->Follow();
}

void TrailRenderer::Follow()
{
    constexpr size_t MostPoints = 4096;
    const auto isOver = [](const Point& point) { return point.end <= Time::time; };
    // At the limit the search starts behind the oldest point, so that one goes even if its time
    // isn't over, and the push below can't take the list past 4096.
    const auto first = std::find_if_not(points.begin() + (points.size() < MostPoints ? 0 : 1), points.end(), isOver);
    points.erase(points.begin(), first);

    constexpr float Least = 0.001f;
    const Vector3 place = transform().position();
    if (!points.empty()) {
        Point& last = points.back();
        // A pause marks the newest point as the end of its piece. Once emission resumes, the
        // distance test is skipped and a new piece begins, even at the same place.
        last.isLast |= !emitting;
        // Distance counts from the last stored point, not the last frame: with 0.1, steps of 0.04
        // add a point on the third. `Least` keeps a setting of 0 from adding points at rest.
        if (!last.isLast && Vector3::Distance(last.place, place) < std::max(minVertexDistance, Least)) return;
    }
    if (emitting) points.push_back({place, Time::time + time});
}

Bounds TrailRenderer::bounds() const
{
    Bounds all{transform().position(), {}};
    for (const Point& point : points) all.Include(point.place);
    all.Expand(std::max(startWidth(), endWidth()));
    return all;
}

void TrailRenderer::Emit(const Matrix4& view, const Matrix4&, VertexStream& stream) const
{
    const Lent<std::vector<Vector3>> way;
    way->clear();
    if (emitting && !points.empty() && !(points.back().place == transform().position())) way->push_back(transform().position());
    for (const Point& point : std::views::reverse(points)) {
        // The way runs from the newest point back, so a band starts at the object. For stored
        // points A, B (last of its piece), C, D and the object at E, this draws E-D-C, then B-A,
        // each with the full run of widths.
        if (point.isLast) {
            AddBand(*way, view, stream);
            way->clear();
        }
        way->push_back(point.place);
    }
    AddBand(*way, view, stream);
}

void TrailRenderer::Describe(TypeBuilder<TrailRenderer>& t)
{
    t.Name("Host.TrailRenderer").Base<Renderer>().RunsWhileEditing();
    DescribeBand(t);
    t.Saved("emitting", &TrailRenderer::emitting);
    t.Saved("time", &TrailRenderer::time);
    t.Saved("minVertexDistance", &TrailRenderer::minVertexDistance);
    t.Method("Clear", &TrailRenderer::Clear);
}

static const Registered<LineRenderer, TrailRenderer> registered;

static const int trailsHook = FrameLoop::AddHook(FramePoint::BeforeRender, -20, &TrailRenderer::UpdateAll);

}
