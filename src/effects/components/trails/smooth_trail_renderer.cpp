/*
 * Records where the object has been and shows it as a smoothed line. Each `Update` ages the
 * points, drops the expired ones, adds or moves the newest and then rebuilds the whole line. The
 * rebuild turns the points into a curve in `points`, whose size drives the positions, the width
 * keys and the material parameter, so the curve has to come first.
 */
#include "effects/components/trails/smooth_trail_renderer.h"

#include "host/object/describe.h"
#include "host/particles/line_renderers.h"
#include "host/render/materials/material.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"

#include <algorithm>

namespace Draxen
{

static const PropertyKey TRAILPARAMS_PID("_VTOTrailParams1");

void SmoothTrailRenderer::Awake()
{
    lineRenderer = gameObject().GetComponent<LineRenderer>();
    // The recorded points are world positions, so the line must not be moved along with its
    // object.
    if (lineRenderer) lineRenderer->useWorldSpace = true;
    lastPosition = transform().position();
}

void SmoothTrailRenderer::ClearTrail()
{
    trailPoints.clear();
    if (lineRenderer) lineRenderer->SetPositionCount(0);
    lastPosition = transform().position();
}

void SmoothTrailRenderer::Update()
{
    for (TrailPoint& point : trailPoints) point.timeAlive += Time::deltaTime;
    std::erase_if(trailPoints, [this](const TrailPoint& point) { return point.timeAlive >= trailTime; });
    // In the frame after emission stops, one last point is still taken, so the trail reaches the
    // place where it ended.
    const bool wasEmitting = std::exchange(previousEmittingState, emitting);
    if (emitting || (wasEmitting && !trailPoints.empty())) AddTrailPoint();
    if (lineRenderer) UpdateLineRenderer();
}

void SmoothTrailRenderer::AddTrailPoint()
{
    const Vector3 position = transform().position();
    // `lastPosition` stays where the newest point was created while that point follows the object,
    // so short steps add up. With a minimum of 0.1 and steps of 0.04, the first two only move the
    // point and the third, at 0.12, creates another. The moved point keeps its age, so the trail
    // of a resting object still runs out.
    if (!trailPoints.empty() && Vector3::Distance(lastPosition, position) < minVertexDistance) {
        trailPoints.back().position = position;
    } else {
        trailPoints.push_back({position});
        lastPosition = position;
    }
}

void SmoothTrailRenderer::UpdateLineRenderer()
{
    // A single point makes no line. From two on the curve has at least two positions as well,
    // which `UpdateWidth` relies on.
    trailPointCount = trailPoints.size() > 1 ? static_cast<int>(GenerateSmoothCurve().size()) : 0;
    lineRenderer->SetPositionCount(trailPointCount);
    if (trailPointCount == 0) return;
    lineRenderer->SetPositions(points);
    UpdateWidth(trailPointCount);
    UpdateMaterialParams(trailPointCount);
}

const std::vector<Vector3>& SmoothTrailRenderer::GenerateSmoothCurve()
{
    positions.clear();
    for (const TrailPoint& point : trailPoints) positions.push_back(point.position);
    const size_t count = positions.size();
    if (count < 4) return points = positions;

    // The ends get mirrored neighbours.
    positions.push_back(2 * positions[count - 1] - positions[count - 2]);
    // Inserting in front shifts the real points to the indices 1 to `count`, with a mirrored one
    // at 0 and at `count + 1`. Each pass below can therefore read one neighbour on either side of
    // its piece.
    positions.insert(positions.begin(), 2 * positions[0] - positions[1]);
    points.clear();
    for (size_t k = 1; k < count; ++k) {
        const Vector3 p0 = positions[k - 1], p1 = positions[k], p2 = positions[k + 1], p3 = positions[k + 2];
        // At least one sample per piece keeps every recorded point on the curve, and the upper
        // bound limits the work whatever the segment settings are.
        const int samples = std::clamp(CalculateDynamicSegments(p0, p1, p2, p3), 1, 1000);
        for (int i = 0; i < samples; ++i)
            points.push_back(CatmullRom(p0, p1, p2, p3, static_cast<float>(i) / static_cast<float>(samples)));
    }
    // Each piece leaves out its own end, since that is the start of the next one, so the last
    // point has to be added here. Four points with two samples per piece give 3 * 2 + 1 = 7
    // positions.
    points.push_back(positions[count]);
    std::ranges::reverse(points);
    return points;
}

// Gives `p1` at a `t` of 0 and `p2` at 1, so neighbouring pieces meet. The outer two points only
// shape the direction: the curve leaves `p1` along `p2 - p0`.
Vector3 SmoothTrailRenderer::CatmullRom(Vector3 p0, Vector3 p1, Vector3 p2, Vector3 p3, float t)
{
    return 0.5f *
           (2 * p1 + (p2 - p0) * t + (2 * p0 - 5 * p1 + 4 * p2 - p3) * (t * t) + (3 * p1 - p0 - 3 * p2 + p3) * (t * t * t));
}

int SmoothTrailRenderer::CalculateDynamicSegments(Vector3 p0, Vector3 p1, Vector3 p2, Vector3 p3) const
{
    const Vector3 before = (p1 - p0).Normalized(), along = (p2 - p1).Normalized(), after = (p3 - p2).Normalized();
    // The sharper of the two corners decides, as a share of a half turn. Squaring it saves
    // segments on gentle bends: with limits of 2 and 10, a right angle gives 0.5, then 0.25, and
    // so 4 segments.
    const float bend = std::max(Vector3::Angle(before, along), Vector3::Angle(along, after)) / 180;
    return Mathx::RoundToInt(
        Mathx::Lerp(static_cast<float>(minSegmentsPerCurve), static_cast<float>(maxSegmentsPerCurve), bend * bend));
}

// Samples the authored curve once per position, evenly by index and not by length: five positions
// get keys at 0, 0.25, 0.5, 0.75 and 1. It needs at least two, as one would divide zero by zero.
void SmoothTrailRenderer::UpdateWidth(int pointCount)
{
    AnimationCurve sampled;
    for (int i = 0; i < pointCount; ++i) {
        const float time = static_cast<float>(i) / static_cast<float>(pointCount - 1);
        sampled.AddKey(time, widthCurve.Evaluate(time));
    }
    lineRenderer->widthCurve = std::move(sampled);
}

void SmoothTrailRenderer::UpdateMaterialParams(int pointCount) const
{
    const Ref<Material> trailMaterial = lineRenderer->sharedMaterial();
    if (!trailMaterial || !trailMaterial->HasProperty(TRAILPARAMS_PID)) return;
    // Only `z` belongs to the trail. The other three components are read first and written back
    // unchanged.
    Vector4 params = trailMaterial->GetVector(TRAILPARAMS_PID);
    params.z = static_cast<float>(pointCount);
    trailMaterial->SetVector(TRAILPARAMS_PID, params);
}

void SmoothTrailRenderer::Describe(TypeBuilder<SmoothTrailRenderer>& t)
{
    t.Name("SmoothTrailRenderer").Base<Component>();
    t.Saved("trailTime", &SmoothTrailRenderer::trailTime);
    t.Saved("minVertexDistance", &SmoothTrailRenderer::minVertexDistance);
    t.Saved("minSegmentsPerCurve", &SmoothTrailRenderer::minSegmentsPerCurve);
    t.Saved("maxSegmentsPerCurve", &SmoothTrailRenderer::maxSegmentsPerCurve);
    t.Saved("emitting", &SmoothTrailRenderer::emitting);
    t.Saved("widthCurve", &SmoothTrailRenderer::widthCurve);
    t.Method("ClearTrail", &SmoothTrailRenderer::ClearTrail);
}

static const Registered<SmoothTrailRenderer> registered;

}
